/*
 * Runs whole snapshots through `mergeSnapshots` and pins down both the merged state and the counts
 * in its summary. Most cases merge two small literals in both directions, or merge a result once
 * more, since two phones must end up with the same records and a second merge must find nothing
 * new. Settings and the shared availability profile follow rules of their own, and are checked
 * apart from the record lists. The last block starts from a store, where tombstones lie in
 * `deletedRecords`: `toBackupState` puts them among the records before a merge, and
 * `splitTombstones` takes them out again afterwards.
 */
import { describe, expect, it } from 'vitest';
import { splitTombstones, toBackupState } from '../backup/backup-state';
import { DEFAULT_FILTER_RULES } from '../calendar/default-filter-rules';
import { FIRST_VALUES } from '../storage/stored-data';
import type { Snapshot } from '../values/snapshot';
import { mergeSnapshots } from './merge-snapshots';
import { syncedPartOf } from './setting-stamps';
import { syncMergeSnapshots } from './sync-merge';

/**
 * One hour lies between the two. Cases that need an edit after LATER write out 14:00 themselves,
 * so moving LATER past that would turn their order round.
 */
const NOW = '2026-03-01T12:00:00.000Z';
const LATER = '2026-03-01T13:00:00.000Z';
/**
 * Spread first in each expected count, so that `toEqual` also demands zero for whatever a case
 * doesn't name.
 */
const none = { added: 0, updated: 0, removed: 0, keptBoth: 0, unchanged: 0 };

describe('mergeSnapshots', () => {
  // The user's edit goes before the app's own change: r1 has the later `updatedAt` here, 13:00,
  // but was edited by the user at 12:00, against 13:00 there. Without an edit on either side, as
  // in r2, the time of making decides.
  it('takes the later edit of a record and adds what is missing here', () => {
    const current = {
      receipts: [
        { id: 'r1', merchant: 'Here', updatedAt: LATER, userEditedAt: NOW },
        { id: 'r2', merchant: 'Here', createdAt: LATER },
      ],
      consumedDraftIds: ['d1', 'd2'],
    };
    const incoming = {
      receipts: [
        { id: 'r1', merchant: 'There', userEditedAt: LATER },
        { id: 'r2', merchant: 'There', createdAt: NOW },
        { id: 'r3', merchant: 'There', createdAt: NOW },
        'no record',
      ],
      consumedDraftIds: ['d2', 'd3'],
    };
    const { state, summary } = mergeSnapshots(current, incoming);
    const [later, , missing] = incoming.receipts;
    expect(state.receipts).toEqual([later, current.receipts[1], missing]);
    // The draft ids are no records: the lists are united without doubles, here d1, d2 and d2, d3,
    // and the totals below don't count them.
    expect(state.consumedDraftIds).toEqual(['d1', 'd2', 'd3']);
    expect(summary.collections.receipts).toEqual({ ...none, added: 1, updated: 1, unchanged: 1 });
    expect(summary.totals).toEqual(summary.collections.receipts);
  });

  it('keeps both versions of what the user entered at the same time, once', () => {
    const current = { hospitals: [{ id: 'h1', name: 'Mercy', updatedAt: NOW }] };
    const other = { hospitals: [{ id: 'h1', name: 'Mercy West', updatedAt: NOW }] };
    const third = { hospitals: [{ id: 'h1', name: 'Mercy East', updatedAt: NOW }] };

    const first = mergeSnapshots(current, other);
    expect(first.summary.totals).toEqual({ ...none, keptBoth: 1, unchanged: 1 });
    // The copy must be recognised by what it says. If the second merge compared 'Mercy West' with
    // h1 alone, each sync would add one more copy.
    expect(mergeSnapshots(first.state, other).summary.totals).toEqual({ ...none, unchanged: 2 });
    // A phone that has the copies already brings them back to one that has not.
    expect(mergeSnapshots(first.state, first.state).summary.totals).toEqual({
      ...none,
      unchanged: 2,
    });
    // Now `h1~restored` is taken by another version, so the next copy gets a number. The first
    // version keeps its plain id, and with it whatever refers to h1.
    expect(mergeSnapshots(first.state, third).state.hospitals).toEqual([
      { id: 'h1', name: 'Mercy', updatedAt: NOW },
      { id: 'h1~restored', name: 'Mercy West', updatedAt: NOW },
      { id: 'h1~restored-2', name: 'Mercy East', updatedAt: NOW },
    ]);
  });

  // Receipts keep both on a tie, so each case here needs a reason why one result is enough.
  describe('of two versions that the user edited at the same time', () => {
    const receipt = { id: 'r1', merchant: 'Inn', updatedAt: NOW, userEditedAt: NOW };
    const receiptsOf = (own: object, other: object) =>
      mergeSnapshots({ receipts: [own] }, { receipts: [other] }).state.receipts;

    // `classification` and `history` are derived fields of receipts. A difference in them alone
    // makes no second version, so no copy may appear, and the filed version stays whichever side
    // has it.
    it('keeps the one that new rules have filed since, here or there', () => {
      const refiled = { ...receipt, classification: 'personal', history: [{ by: 'rule' }] };
      expect(receiptsOf(receipt, refiled)).toEqual([refiled]);
      expect(receiptsOf(refiled, receipt)).toEqual([refiled]);
    });

    // `location` is neither derived nor minor, so with equal times this would leave two receipts.
    // The later `updatedAt` settles it, although `userEditedAt` is the same.
    it('keeps the one that was changed last', () => {
      const changed = { ...receipt, location: 'Reno', updatedAt: LATER };
      expect(receiptsOf(receipt, changed)).toEqual([changed]);
      expect(receiptsOf(changed, receipt)).toEqual([changed]);
    });
  });

  // Both versions of the shift carry the same edit time, and `hospitalId` is derived for shifts,
  // so the shift itself can't tell which hospital is right. The assignment can: it was moved to h2
  // at 13:00, and the shift has to go along.
  it('leaves one shift, at the hospital of its assignment, when that moved on either side', () => {
    const at = (hospitalId: string, userEditedAt: string) => ({
      assignments: [{ id: 'a1', hospitalId, userEditedAt }],
      shifts: [{ id: 's1', assignmentId: 'a1', hospitalId, userEditedAt: NOW }],
    });
    const before = at('h1', NOW);
    const moved = at('h2', LATER);
    expect(mergeSnapshots(moved, before).state).toMatchObject(moved);
    const restored = mergeSnapshots(before, moved);
    expect(restored.state).toMatchObject(moved);
    expect(restored.summary.collections.shifts).toEqual({ ...none, updated: 1 });

    // The user sent this shift elsewhere than its assignment.
    const [shift] = before.shifts;
    // Here the shift is at h3 while its assignment is at h1. As it wasn't at its assignment's
    // hospital before the merge, the assignment's move to h2 must not drag it along.
    const own = { ...before, shifts: [{ ...shift, hospitalId: 'h3' }] };
    expect(mergeSnapshots(own, moved).state.shifts).toEqual(own.shifts);
  });

  it.each(['transactions', 'deposits'])(
    'never lets %s that were only imported wipe what the user did with them',
    (collection) => {
      // `touchedByUser` gives 1 to the matched version and 0 to the imported one, so the import
      // loses although it is an hour later. The deleted one gets 1 as well, and between equals the
      // later edit wins.
      const matched = { id: 'd1', importedAt: NOW, matchedAt: NOW, userEditedAt: NOW };
      const imported = { id: 'd1', importedAt: LATER };
      const deleted = { ...imported, deletedAt: LATER, userEditedAt: LATER };
      const mergedOf = (own: object, other: object) =>
        mergeSnapshots({ [collection]: [own] }, { [collection]: [other] }).state[collection];
      expect(mergedOf(matched, imported)).toEqual([matched]);
      expect(mergedOf(imported, matched)).toEqual([matched]);
      expect(mergedOf(matched, deleted)).toEqual([deleted]);
    },
  );

  // Neither version was touched by the user, and the rule for these keeps no copy on a tie. Then
  // what is here stays, so a merge changes nothing without need.
  it("keeps this phone's version of what was imported at the same time", () => {
    const current = { transactions: [{ id: 't1', note: 'a', importedAt: NOW }] };
    const incoming = { transactions: [{ id: 't1', note: 'b', importedAt: NOW }] };
    expect(mergeSnapshots(current, incoming).state.transactions).toEqual(current.transactions);
  });

  // A counter that is missing or no whole number counts as 1. So 1.5 against 2 gives 2, just as
  // nothing against 2 does.
  it.each([
    [7, 9, 9],
    [9, 7, 9],
    [undefined, 2, 2],
    [1.5, 2, 2],
  ])('never gives an invoice number out twice: %s and %s', (own, other, next) => {
    const profile = (nextInvoiceNumber?: number, userEditedAt = NOW) => ({
      payerProfiles: [{ payer: 'Mercy', userEditedAt, nextInvoiceNumber }],
    });
    const merged = (current: Snapshot, incoming: Snapshot) =>
      mergeSnapshots(current, incoming).state.payerProfiles;
    // The time of the edit and the counter are settled apart. With 9 here and 7 edited later
    // there, the result has the later time but still 9.
    expect(merged(profile(own), profile(other))).toEqual(profile(next).payerProfiles);
    const later = profile(next, LATER).payerProfiles;
    expect(merged(profile(own), profile(other, LATER))).toEqual(later);
    expect(merged(profile(own, LATER), profile(other))).toEqual(later);
  });

  // Two count as removed: t1 by its tombstone and t3 by its entry in `syncDeletions`, which holds
  // just an id and a time. The deletion of t4 here outlasts the older version there, and t5 was
  // never here, so neither is counted.
  it('tells what goes because it was deleted on the other side, and nothing else of deletions', () => {
    const trip = (id: string) => ({ id, updatedAt: NOW });
    const deleted = (id: string) => ({ ...trip(id), deletedAt: LATER, userEditedAt: LATER });
    const current = { trips: [trip('t1'), trip('t2'), trip('t3'), deleted('t4')] };
    const incoming = {
      trips: [deleted('t1'), trip('t2'), trip('t4'), deleted('t5')],
      syncDeletions: { trips: { t3: LATER } },
    };
    const { summary } = mergeSnapshots(current, incoming);
    expect(summary.totals).toEqual({ ...none, removed: 2, unchanged: 1 });
  });

  // The doubles have to be settled among themselves before anything is counted. Otherwise the
  // second t1 would show up as an update of the first.
  it('counts a record once that the other side holds twice', () => {
    const trip = (updatedAt: string) => ({ id: 't1', updatedAt });
    const twice = { trips: [trip(NOW), trip(LATER)] };
    const { state, summary } = mergeSnapshots({}, twice);
    expect(state.trips).toEqual([{ id: 't1', updatedAt: LATER }]);
    expect(summary.totals).toEqual({ ...none, added: 1 });
  });

  // The trip edited at 13:00 makes the other side the later one. Its unstamped `taxOptions` are
  // taken, but `taxHome` is stamped here and stays. Of `filterRules` the keywords come over and
  // `calendarIds` does not, while the `autoAdd` inside it ends up as `calendarAutoAdd`.
  it('takes settings from the side edited last, and stamped ones by their stamps', () => {
    const current = {
      trips: [{ id: 't1', updatedAt: NOW }],
      taxHome: { state: 'TX' },
      taxOptions: { mealMethod: 'actual' },
      filterRules: { includeKeywords: ['er'], calendarIds: ['mine'] },
      billingIdentity: { name: 'Dr. Roe' },
      settingStamps: { taxHome: NOW },
    };
    const incoming = {
      trips: [{ id: 't2', updatedAt: LATER }],
      taxHome: { state: 'NM' },
      taxOptions: { mealMethod: 'per_diem' },
      globalRules: null,
      filterRules: { includeKeywords: [], calendarIds: ['theirs'], autoAdd: { enabled: true } },
      billingIdentity: { name: 'Dr. Doe' },
      reminderTemplate: { subject: 'Theirs' },
    };
    const { state, summary } = mergeSnapshots(current, incoming);
    expect(summary.settingsFrom).toBe('remote');
    expect(state).toMatchObject({
      taxHome: { state: 'TX' },
      taxOptions: { mealMethod: 'per_diem' },
      filterRules: { includeKeywords: [], calendarIds: ['mine'] },
      calendarAutoAdd: { enabled: true },
      billingIdentity: { name: 'Dr. Roe' },
      reminderTemplate: { subject: 'Theirs' },
      settingStamps: { taxHome: NOW },
    });
  });

  // Each value must differ from the first values of its key, or the cases below would have nothing
  // to tell apart.
  const chosen = {
    filterRules: { ...DEFAULT_FILTER_RULES, includeKeywords: ['nocturnist'] },
    calendarAutoAdd: { enabled: true },
    globalRules: { reimbursableCategories: ['lodging'], taxDeductibleCategories: [] },
    taxOptions: { mealMethod: 'per_diem', dotHoursOfService: false },
    taxHome: { state: 'TX' },
    taxHomeRecord: { answers: { returns_home: 'yes' }, evidence: {} },
    retirementInputs: { birthYear: 1980 },
    travelBufferHours: 24,
    detectionLearning: { version: 1, bias: 0.5, weights: {}, steps: 3 },
    billingIdentity: { name: 'Dr. Roe' },
    reminderTemplate: { subject: 'Mine', body: 'Please pay.' },
    homeCurrency: 'CAD',
  };

  // A key with several first values gives a case for each of them; one without an entry in
  // `FIRST_VALUES` gives none.
  const againstFirst = Object.entries(chosen).flatMap(([key, value]) =>
    (FIRST_VALUES.get(key) ?? []).map((first): [string, unknown, unknown] => [key, value, first]),
  );
  it.each([
    ...againstFirst,
    // Which calendars a phone reads is no choice of rules.
    ['filterRules', chosen.filterRules, { ...DEFAULT_FILTER_RULES, calendarIds: ['theirs'] }],
  ])('keeps or takes %s that the user chose, whatever was edited last', (key, value, first) => {
    const older = { trips: [{ id: 't1', updatedAt: NOW }] };
    const newer = { trips: [{ id: 't2', updatedAt: LATER }] };
    // Each row goes through eight merges: with and without a stamp, with the choice on the older
    // and on the newer side, and in both directions. An unchanged first value must never win, not
    // even from the side edited last.
    for (const settingStamps of [{}, { [key]: NOW }]) {
      for (const [one, other] of [
        [older, newer],
        [newer, older],
      ]) {
        const set = { ...one, [key]: value, settingStamps };
        const unset = { ...other, [key]: first };
        for (const { state } of [mergeSnapshots(set, unset), mergeSnapshots(unset, set)]) {
          // The object around the value lets plain ones, such as 24 or 'CAD', pass through the
          // same check as objects. `syncedPartOf` is applied to both, so what belongs to one phone
          // doesn't count.
          const merged = { value: syncedPartOf(key, state[key]) };
          expect(merged).toMatchObject({ value: syncedPartOf(key, value) });
        }
      }
    }
  });

  // `typed` has equal times of making and editing, which marks it as untouched since it was made.
  // `stored` was made an hour before its last edit, so it counts as changed.
  describe('a hospital that was typed in the first steps', () => {
    const typed = {
      id: 'typed',
      name: 'Mercy',
      createdAt: LATER,
      updatedAt: LATER,
      userEditedAt: LATER,
    };
    const stored = { ...typed, id: 'stored', location: 'Joplin, MO', createdAt: NOW };
    const own = {
      hospitals: [typed],
      assignments: [{ id: 'a1', hospitalId: 'typed', userEditedAt: LATER, updatedAt: LATER }],
      extractionRules: [
        { match: { kind: 'titleKey', value: 'er' }, effect: { hospitalId: 'typed' } },
      ],
    };
    // Takes the incoming side first, the other way round than `mergeSnapshots`. The tombstones are
    // split off, so `state.hospitals` holds live records alone.
    const merge = (incoming: Snapshot, current: Snapshot = own) => {
      const { state, summary } = mergeSnapshots(current, incoming);
      return { ...splitTombstones(state), summary };
    };

    // Case and outer spaces don't matter for the name. The assignment keeps its edit time, as
    // pointing it to another hospital is no edit by the user, and it counts as unchanged, like the
    // rule.
    it('gives way to the one that comes in, which takes over what refers to it', () => {
      const { deletedRecords, state, summary } = merge({
        hospitals: [{ ...stored, name: 'MERCY ' }],
      });
      expect(state).toMatchObject({
        hospitals: [{ id: 'stored', location: 'Joplin, MO' }],
        assignments: [{ id: 'a1', hospitalId: 'stored', userEditedAt: LATER }],
        extractionRules: [{ effect: { hospitalId: 'stored' } }],
      });
      expect(deletedRecords.hospitals).toMatchObject([{ id: 'typed' }]);
      expect(summary.totals).toEqual({ ...none, added: 1, unchanged: 2 });
      // Whoever has changed it elsewhere since keeps it.
      const edited = { ...typed, pay: {}, userEditedAt: '2026-03-01T14:00:00.000Z' };
      // In the current side `typed` is a tombstone already. The edit at 14:00 is later than that
      // deletion, and it no longer equals the time of making, so the hospital comes back and
      // doesn't give way again.
      const { state: again } = merge(
        { hospitals: [edited] },
        mergeSnapshots(own, { hospitals: [stored] }).state,
      );
      expect(again.hospitals).toHaveLength(2);
    });

    // Each row breaks one condition for giving way, and leaves the others as they were. The third
    // entry changes the typed hospital itself, for instance to an edit at 14:00 where it was made
    // at 13:00.
    it.each<[string, object[], object?]>([
      ['two of that name come in', [stored, { ...stored, id: 'other' }]],
      ['it was changed since', [stored], { userEditedAt: '2026-03-01T14:00:00.000Z' }],
      ['it lies elsewhere', [stored], { location: 'Fort Smith, AR' }],
      ['its work would be priced anew', [stored], { pay: { unit: 'hour', rateCents: 22_000 } }],
      [
        'only it says where it lies',
        [{ ...stored, location: undefined }],
        { location: 'Joplin, MO' },
      ],
      ['the other is only a tombstone', [{ ...stored, deletedAt: LATER }]],
    ])('stays when %s', (_case, hospitals, change = {}) => {
      const { state } = merge({ hospitals }, { ...own, hospitals: [{ ...typed, ...change }] });
      expect(state.hospitals).toContainEqual(expect.objectContaining({ id: 'typed' }));
      expect(state.assignments).toEqual(own.assignments);
    });

    it('stays when others would pay for what was billed there', () => {
      const assignments = [{ ...own.assignments[0], invoices: [{ id: 'i1' }] }];
      // The same invoice stands in both cases. Only the agency differs, and with it who pays, so
      // the typed hospital has to stay beside the other one.
      const takesOver = (hospital: object) =>
        merge({ hospitals: [hospital] }, { ...own, assignments }).state.hospitals;
      expect(takesOver(stored)).toHaveLength(1);
      expect(takesOver({ ...stored, agency: 'Acme' })).toHaveLength(2);
    });
  });

  // Of the five that come in, two are taken: one has a share of a receipt, one an assignment.
  // 'left' has neither and is the one counted as left out; 'deleted' has an assignment but is a
  // tombstone, so it is neither taken nor counted.
  it('takes shifts of the sample calendar only where money or an assignment hangs on them', () => {
    const shift = (id: string, more = {}) => ({
      id,
      source: 'demo',
      title: 'ER',
      updatedAt: NOW,
      ...more,
    });
    // Two shares of 9,000 make up exactly the 18,000 of the receipt, so both can stay without
    // claiming its money twice.
    const share = (shiftId: string) => ({
      id: `of ${shiftId}`,
      receiptId: 'r1',
      shiftId,
      amountCents: 9_000,
    });
    const incoming = {
      assignments: [{ id: 'a1', updatedAt: NOW }],
      receipts: [{ id: 'r1', updatedAt: NOW, amountCents: 18_000 }],
      allocations: [share('with receipt'), share('here')],
      shifts: [
        shift('with receipt'),
        shift('assigned', { assignmentId: 'a1' }),
        shift('here', { title: 'Theirs' }),
        shift('left'),
        shift('deleted', { assignmentId: 'a1', deletedAt: NOW }),
      ],
    };
    // Equal times, but `source` isn't 'manual', so no copy is made and the own title stays. The
    // share that refers to this shift still comes in.
    const here = shift('here', { title: 'Own' });
    const { state, summary } = mergeSnapshots({ shifts: [here] }, incoming);
    expect(state.shifts).toEqual([here, incoming.shifts[0], incoming.shifts[1]]);
    expect(state.allocations).toHaveLength(2);
    expect(summary.sampleShiftsLeft).toBe(1);
    // A sync takes none of them, not even those with a share or an assignment.
    expect(syncMergeSnapshots({ shifts: [here] }, incoming).shifts).toEqual([here]);
  });

  it('names the settings in which the user sees a change', () => {
    const current = {
      taxHome: {},
      taxOptions: { mealMethod: 'actual', dotHoursOfService: false, usdRates: { CAD: 0.7 } },
      filterRules: { ...DEFAULT_FILTER_RULES, calendarIds: ['mine'] },
    };
    const incoming = {
      ...current,
      taxHome: { state: 'TX' },
      taxOptions: { ...current.taxOptions, adjustments: { 2026: {} }, setAt: { rest: NOW } },
      filterRules: { ...DEFAULT_FILTER_RULES, calendarIds: ['theirs'] },
      settingStamps: { taxOptions: LATER },
    };
    // `calendarIds`, `adjustments` and `setAt` differ too, but are no change that the user would
    // see, so `taxOptions` isn't named in spite of its later stamp.
    const { state, summary } = mergeSnapshots(current, incoming);
    expect(summary.settings).toEqual(['taxHome']);
    expect(mergeSnapshots(state, incoming).summary.settings).toEqual([]);
  });

  it('never shares a profile that comes from elsewhere', () => {
    const profile = {
      visibility: 'anonymous',
      specialty: 'urgent_care',
      boardStatus: 'eligible',
      openRanges: [],
      shiftTimes: [],
      shiftLengths: [],
      travelRange: 'anywhere',
      willingStates: [],
      contactPreference: 'in_app',
      publishedAt: NOW,
    };
    const current = { availabilityProfile: { ...profile, editedAt: NOW } };
    const incoming = { availabilityProfile: { ...profile, specialty: 'emergency_medicine' } };
    // Without an `editedAt` the incoming profile can't take the place of an edited one. `toBe`
    // asks for the very same object, not just an equal one.
    expect(mergeSnapshots(current, incoming).state.availabilityProfile).toBe(
      current.availabilityProfile,
    );
    const edited = { availabilityProfile: { ...incoming.availabilityProfile, editedAt: LATER } };
    const { publishedAt: _publishedAt, ...adopted } = edited.availabilityProfile;
    const copy = { deletePending: true, publishedAt: NOW };
    // The answers come over, but sharing ends: `visibility` goes to 'off', while `deletePending`
    // and `publishedAt` keep in mind that something published from here has still to be deleted.
    const ended = { ...adopted, ...copy, visibility: 'off', endedElsewhere: true };
    const merged = mergeSnapshots(current, edited).state;
    expect(merged.availabilityProfile).toEqual(ended);

    // The user hears of it also after the next answer, and on this phone alone.
    const editedAt = '2031-01-01T12:00:00.000Z';
    const next = { availabilityProfile: { ...adopted, editedAt } };
    // Newer answers move `editedAt` on, but must not clear the pending deletion or the notice,
    // neither of which the incoming profile has.
    expect(mergeSnapshots(merged, next).state.availabilityProfile).toEqual({ ...ended, editedAt });
    // On another phone `deletePending`, `publishedAt` and `endedElsewhere` are dropped, since that
    // one has published nothing itself.
    expect(mergeSnapshots({}, merged).state.availabilityProfile).toEqual({
      ...adopted,
      visibility: 'off',
    });
  });

  // Both sides are broken at once, so neither can stand in for the other. Lists come out empty,
  // and null, an array or a number isn't taken for a record.
  it('survives anything in the place of a list', () => {
    const odd = { receipts: 'odd', trips: [null, [], 5], consumedDraftIds: {}, settingStamps: 3 };
    const { state, summary } = mergeSnapshots(odd, odd);
    expect([state.receipts, state.trips, state.consumedDraftIds]).toEqual([[], [], []]);
    expect(summary.totals).toEqual(none);
  });
});

describe('deletions in a merge', () => {
  const deleted = { id: 'r1', deletedAt: LATER, userEditedAt: LATER };
  // r2 is live and also has an older tombstone, and `unknown` is no collection of the app. Neither
  // of these tombstones may travel.
  const store = {
    receipts: [{ id: 'r2', userEditedAt: NOW }],
    deletedRecords: { receipts: [deleted, { id: 'r2', deletedAt: NOW }], unknown: [deleted] },
    cloudBackup: { enabled: true, syncDeletions: { trips: { t1: NOW } } },
    onboarded: true,
  };

  it('travel among the records, unless the record is back', () => {
    // `syncDeletions` moves from `cloudBackup` to the top level, where a merge looks for it. The
    // switch beside it and `onboarded` concern this phone and stay behind.
    expect(toBackupState(store)).toEqual({
      receipts: [store.receipts[0], deleted],
      syncDeletions: { trips: { t1: NOW } },
    });
  });

  // r1 was deleted at 13:00. An edit at 12:00 loses to that and the tombstone stays; one at 14:00
  // wins, and the tombstone must go, or the record would be both live and deleted.
  it('hold against an older edit and give way to a newer one', () => {
    const mergedWith = (userEditedAt: string) =>
      splitTombstones(
        mergeSnapshots(toBackupState(store), { receipts: [{ id: 'r1', userEditedAt }] }).state,
      );
    const older = mergedWith(NOW);
    expect(older.state.receipts).toEqual(store.receipts);
    expect(older.deletedRecords.receipts).toEqual([deleted]);
    const newer = mergedWith('2026-03-01T14:00:00.000Z');
    expect(newer.state.receipts).toHaveLength(2);
    expect(newer.deletedRecords.receipts).toEqual([]);
  });
});
