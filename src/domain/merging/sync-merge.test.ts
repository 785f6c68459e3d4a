/*
 * Runs whole sync merges between two phones and checks that both end with the same records,
 * settings and ledger of deletions. Small builders make records whose times differ by the hour,
 * and synced merges them in both directions before a test looks at the result. The cases cover
 * ties and their copies, edits by the user against changes by a calendar or an import, deletions,
 * and settings with and without stamps.
 */
import { describe, expect, it } from 'vitest';
import { toBackupState } from '../backup/backup-state';
import type { Snapshot } from '../values/snapshot';
import { contentText } from './same-content';
import { syncMergeSnapshots } from './sync-merge';

const at = (hour: number) => `2026-03-01T${String(hour).padStart(2, '0')}:00:00.000Z`;
const edited = (id: string, hour: number, fields: object = {}) => ({
  id,
  createdAt: at(1),
  updatedAt: at(hour),
  userEditedAt: at(hour),
  ...fields,
});
/**
 * The deletion carries the same hour as the edit, so a tombstone competes with live versions by
 * that hour.
 */
const deleted = (id: string, hour: number) => ({ ...edited(id, hour), deletedAt: at(hour) });

/** What both phones end with, whichever merges first. Merging once more must change nothing. */
function synced(first: Snapshot, second: Snapshot): Snapshot {
  // The second phone merges with the first one's result, not with its original state, as in a sync
  // that goes one phone after the other.
  const onFirst = syncMergeSnapshots(first, second);
  const onSecond = syncMergeSnapshots(second, onFirst);
  // Which side is current may change the order of records, so lists are compared as sorted texts.
  const inOneOrder = (state: Snapshot) =>
    Object.fromEntries(
      Object.entries(state).map(([key, value]) => [
        key,
        Array.isArray(value) ? value.map((entry) => contentText(entry)).sort() : value,
      ]),
    );
  expect(inOneOrder(onSecond)).toEqual(inOneOrder(onFirst));
  expect(inOneOrder(syncMergeSnapshots(second, first))).toEqual(inOneOrder(onFirst));
  // The order is compared too here: a phone that gets its own result back must not even move a
  // record.
  expect(syncMergeSnapshots(onFirst, onSecond)).toEqual(onFirst);
  return onFirst;
}

describe('a sync', () => {
  it('leaves one version of what was edited at once, and the other beside it', () => {
    const phone = { trips: [edited('t1', 9, { miles: 12 })] };
    const tablet = { trips: [edited('t1', 9, { miles: 20 })] };
    const { trips } = synced(phone, tablet);
    // Both were edited at hour 9, so content decides and 20 miles stay. The copy's id holds a hash
    // of what the copy says, so either phone would make the same id, and merging again adds no
    // second copy.
    expect(trips).toEqual([
      edited('t1', 9, { miles: 20 }),
      edited(expect.stringMatching(/^t1~conflict-\w+$/), 9, { miles: 12 }),
    ]);
  });

  const photo = (folder: string) => ({ imageUri: `file:///${folder}/receipts/1.jpg` });
  const fromCalendar = (title: string) => ({ source: 'google', title });
  // The two objects are laid over the same record edited at hour 9, so no time can settle these
  // pairs. They differ in ways that don't deserve a copy.
  it.each<[string, string, object, object]>([
    ['that says the same in another photo folder', 'receipts', photo('a'), photo('b')],
    ['that has no id', 'trips', { id: undefined }, { id: undefined }],
    ['that was deleted on both', 'trips', { ...deleted('x', 9), miles: 1 }, deleted('x', 9)],
    ['that comes from a calendar', 'shifts', fromCalendar('ED'), fromCalendar('ER')],
    ['to which a newer version of the app gave a new field', 'trips', { isNew: false }, {}],
    ['that the app filed anew', 'receipts', { classification: 'a' }, { classification: 'b' }],
  ])('makes no copy of a record %s', (_case, collection, one, other) => {
    const merged = synced(
      { [collection]: [edited('x', 9, one)] },
      { [collection]: [edited('x', 9, other)] },
    );
    expect(merged[collection]).toHaveLength(1);
  });

  it('goes by what the user did where a calendar or a statement made the records', () => {
    const shift = { id: 's1', source: 'google', createdAt: at(1), updatedAt: at(1) };
    const withNote = { ...shift, notes: 'Overtime', updatedAt: at(5), userEditedAt: at(5) };
    const renamed = { ...shift, title: 'ED', updatedAt: at(9) };
    // The note was written by the user at hour 5. The new title came at hour 9 but without
    // userEditedAt, so it doesn't win.
    expect(synced({ shifts: [withNote] }, { shifts: [renamed] }).shifts).toEqual([withNote]);
    const later = { ...shift, createdAt: at(3), updatedAt: at(3) };
    // Neither shift was touched by the user, and the one created at hour 1 stays over the one from
    // hour 3.
    expect(synced({ shifts: [shift] }, { shifts: [later] }).shifts).toEqual([shift]);

    const line = { id: 't1', importedAt: at(9) };
    const store = { transactions: [], deletedRecords: { transactions: [deleted('t1', 5)] } };
    // Importing the line at hour 9 doesn't undo a deletion at hour 5, because an import is no edit
    // by the user.
    expect(synced(toBackupState(store), { transactions: [line] }).transactions).toEqual([
      deleted('t1', 5),
    ]);
    const back = { ...line, userEditedAt: at(6) };
    // An edit by the user at hour 6 is later than the deletion, so the line lives again.
    expect(synced(toBackupState(store), { transactions: [back] }).transactions).toEqual([back]);
  });

  it('keeps the assignment of an offer that was accepted before another phone edited it', () => {
    const accepted = edited('o1', 5, { status: 'accepted', assignmentId: 'a1', rateCents: 1 });
    const repriced = edited('o1', 9, { status: 'open', rateCents: 2 });
    const merged = synced({ offers: [accepted] }, { offers: [repriced] });
    // The later edit gives the price and the times, but its 'open' must not undo the acceptance:
    // the status and the assignment come from hour 5.
    expect(merged.offers).toEqual([{ ...accepted, ...repriced, status: 'accepted' }]);
    // A third phone that still has the edited version makes no copy of it.
    expect(synced({ offers: [repriced] }, merged)).toEqual(merged);

    // Declined since its assignment was deleted.
    const declined = edited('o1', 7, { status: 'declined', assignmentId: 'a1' });
    expect(synced({ offers: [declined] }, { offers: [accepted] }).offers).toEqual([declined]);
  });

  it('removes for a year what was deleted after its last edit', () => {
    const ledger = { syncDeletions: { receipts: { r1: at(9), r2: at(9) } } };
    const receipts = [edited('r1', 8), edited('r2', 10)];
    // r1 was last edited at 8, before its deletion at 9, and goes. r2 was edited at 10, so it
    // stays and its entry leaves the ledger, which lists nothing that is there again.
    expect(synced(ledger, { receipts })).toEqual({
      receipts: [edited('r2', 10)],
      syncDeletions: { receipts: { r1: at(9) } },
    });
  });

  it('copes with a payer of any name, and knows one by any spelling', () => {
    const payer = (name: string, hour: number, nextInvoiceNumber: number) => ({
      payer: name,
      userEditedAt: at(hour),
      nextInvoiceNumber,
    });
    // On a plain object, assigning to this name would set the prototype instead of adding an
    // entry, so a lookup by payer could lose the tombstone.
    const gone = { ...payer('__proto__', 5, 1), deletedAt: at(5) };
    const merged = synced(
      { payerProfiles: [payer('Mercy West', 9, 4), gone] },
      { payerProfiles: [payer('mercy  west', 8, 7), payer('__proto__', 3, 1)] },
    );
    // Case and spacing don't make another payer. The newer spelling stays, yet the next invoice
    // number is the higher 7 from the older side.
    expect(merged.payerProfiles).toEqual([payer('Mercy West', 9, 7), gone]);
  });

  it('carries the settings that say when they were edited, and leaves out the others', () => {
    const merged = synced(
      { taxHome: { state: 'TX' }, calendarAutoAdd: { enabled: true }, settingStamps: {} },
      { taxHome: { state: 'NM' }, settingStamps: { taxHome: at(5) } },
    );
    // 'TX' has no stamp and loses to the stamped 'NM' without any comparison of times.
    // calendarAutoAdd is stamped by neither side, so it is absent from the result.
    expect(merged).toEqual({ taxHome: { state: 'NM' }, settingStamps: { taxHome: at(5) } });
  });
});
