/*
 * Checks that the draft shifts of an accepted offer follow their assignment through moves,
 * deletions, undos and edits that conflict. Each case lets phone a accept the offer in hour 1 and
 * syncs in hour 2, so that both phones start from the same drafts. The edits after that get rising
 * hours, which settle whose change is the later one, and a last sync has to bring both phones to
 * the same days.
 */
import { expect, test } from 'vitest';
import type { Assignment } from '@/domain/records/assignment';
import { isUntouchedDraft } from '@/domain/shifts/one-job';
import { applyRevertibly } from '../edits/revert';
import { startFresh } from '../test-store';
import type { Phone } from '../test-world/phone';
import { at, inBothOrders, offer } from '../test-world/two-phones';

startFresh();

// The drafts of an accepted offer go where their assignment goes, on whichever phone.

const accept = (phone: Phone) =>
  phone.at(at(1), (store) => store.acceptOffer(store.saveOffer(offer))!);
/**
 * Deleted shifts can still be in the list with their `deletedAt`, so they are left out here.
 */
const daysOf = ({ state }: Phone) =>
  state.shifts.flatMap(({ deletedAt, start }) => (deletedAt ? [] : start.slice(0, 10))).sort();
const offered = ['2026-04-01', '2026-04-04', '2026-04-07'];
const nextMonth = { startDate: '2026-05-01', endDate: '2026-05-10' };
const moved = ['2026-05-01', '2026-05-04', '2026-05-07'];
/**
 * The whole assignment is saved as this phone knows it, so fields that it didn't change go along
 * with their old values.
 */
const change = (phone: Phone, hour: number, fields: Partial<Assignment>) =>
  phone.at(at(hour), (store) => store.saveAssignment({ ...store.assignments[0]!, ...fields }));
const move = (phone: Phone, hour: number) => change(phone, hour, nextMonth);

test('the drafts move with the days of their assignment', () => {
  inBothOrders((syncAt, a, b) => {
    accept(a);
    syncAt(2);
    expect(daysOf(b)).toEqual(offered);
    move(b, 3);
    syncAt(4);
    expect([daysOf(a), daysOf(b)]).toEqual([moved, moved]);
  });
});

test.each([
  ['moves it', nextMonth],
  ['ends it earlier', { endDate: '2026-04-02' }],
])('where one phone %s and the other gives it more days later, the later days count', (_, days) => {
  inBothOrders((syncAt, a, b) => {
    accept(a);
    syncAt(2);
    change(a, 3, days);
    change(a, 4, { notes: 'Gate 4' });
    // Phone b hasn't heard of the edits in hours 3 and 4. Its later end wins, yet the notes from a
    // stay, and drafts that a had moved to May or cut off after April 2 are back on April 1, 4 and
    // 7.
    change(b, 5, { endDate: '2026-04-20' });
    syncAt(6);
    for (const { state } of [a, b]) {
      expect(state.assignments).toMatchObject([{ endDate: '2026-04-20', notes: 'Gate 4' }]);
    }
    expect([daysOf(a), daysOf(b)]).toEqual([offered, offered]);
  });
});

test.each([false, true])(
  'drafts that were brought back with their assignment still go with it (synced between: %s)',
  (isSynced) => {
    inBothOrders((syncAt, a, b) => {
      const id = accept(a);
      syncAt(2);
      const undo = a.at(at(3), (store) => applyRevertibly(() => store.deleteAssignment(id)));
      expect(daysOf(a)).toEqual([]);
      if (isSynced) {
        syncAt(4);
        expect(daysOf(b)).toEqual([]);
      }
      a.at(at(5), undo);
      syncAt(6);
      expect([daysOf(a), daysOf(b)]).toEqual([offered, offered]);
      // Bringing drafts back may not count as an edit of them. Otherwise they would stay behind
      // like a corrected draft when the assignment is deleted in hour 9.
      expect(b.state.shifts.every(isUntouchedDraft)).toBe(true);
      move(b, 7);
      syncAt(8);
      expect([daysOf(a), daysOf(b)]).toEqual([moved, moved]);
      for (const { state } of [a, b]) {
        // An array must match in length too, so this also rules out that old drafts are left
        // beside the moved ones.
        expect(state.shifts).toMatchObject([1, 2, 3].map(() => ({ assignmentId: id })));
      }
      a.at(at(9), (store) => store.deleteAssignment(id));
      syncAt(10);
      expect([daysOf(a), daysOf(b)]).toEqual([[], []]);
    });
  },
);

test('drafts that were brought back on one phone go once the other one deletes their assignment', () => {
  inBothOrders((syncAt, a, b) => {
    const id = accept(a);
    syncAt(2);
    const undo = a.at(at(3), (store) => applyRevertibly(() => store.deleteAssignment(id)));
    a.at(at(4), undo);
    // This deletion is later than the undo in hour 4, of which b knows nothing, so it wins.
    b.at(at(5), (store) => store.deleteAssignment(id));
    syncAt(6);
    expect([daysOf(a), daysOf(b)]).toEqual([[], []]);
  });
});

test('a draft that was corrected elsewhere outlives its assignment', () => {
  inBothOrders((syncAt, a, b) => {
    const id = accept(a);
    syncAt(2);
    const [first] = b.state.shifts;
    // A new end makes this draft the user's own shift. It stays although the deletion in hour 4 is
    // later, while the two untouched drafts go.
    b.at(at(3), (store) => store.saveShift({ ...first!, end: '2026-04-02T02:00:00.000Z' }));
    a.at(at(4), (store) => store.deleteAssignment(id));
    syncAt(5);
    expect([daysOf(a), daysOf(b)]).toEqual([['2026-04-01'], ['2026-04-01']]);
  });
});

test('an assignment that stands again, as it was edited elsewhere later, has its drafts', () => {
  inBothOrders((syncAt, a, b) => {
    const id = accept(a);
    syncAt(2);
    a.at(at(3), (store) => store.deleteAssignment(id));
    // The move is later than the deletion, so the assignment stands. Phone a has to get back the
    // drafts it deleted, on the days that b gave them.
    move(b, 4);
    syncAt(5);
    for (const phone of [a, b]) {
      expect(phone.state.assignments).toMatchObject([nextMonth]);
      expect(daysOf(phone)).toEqual(moved);
      expect(phone.state.shifts).toMatchObject([1, 2, 3].map(() => ({ assignmentId: id })));
    }
  });
});
