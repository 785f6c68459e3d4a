/*
 * Checks what a merge does with hospitals, assignments and shifts that two phones entered
 * separately for the same work. Most cases let both phones make the records before their first
 * sync, through `make` or a plain save, then let one or both edit them, and sync at the end. What
 * was entered alike has to become one record that keeps what either phone was told and what either
 * one cleared. Records that were made apart on purpose, or anew after a deletion, have to stay
 * apart.
 */
import { describe, expect, test } from 'vitest';
import { workOfAssignment } from '@/domain/billing/assignment-work';
import { uninvoicedCents } from '@/domain/billing/invoice-amount';
import { isStanding } from '@/domain/calendar/event-links';
import { eventOf } from '@/domain/calendar/test-world/records';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { RecordInput } from '../edits/records';
import { startFresh } from '../test-store';
import type { Phone } from '../test-world/phone';
import { at, block, inBothOrders, night } from '../test-world/two-phones';

startFresh();

const lakeshore = { name: 'Lakeshore General', location: 'Duluth, MN' };
const hourly = { rateCents: 20_000, unit: 'hour' } as const;

/** Makes an assignment as its form does: for one shift, and the others then join. */
function make(
  phone: Phone,
  hour: number,
  fields: Partial<RecordInput<Assignment>> = {},
  hospital: RecordInput<Hospital> = lakeshore,
) {
  // The hospital is saved first, as the assignment needs its id. The first shift goes in with the
  // new assignment and the others with a second save under the same id; a phone without shifts
  // makes the assignment with an empty list.
  return phone.at(at(hour), (store) => {
    const hospitalId = store.saveHospital(hospital);
    const [first, ...others] = store.shifts.map(({ id }) => id);
    const assignment = { ...block, hospitalId, ...fields };
    const id = store.saveAssignment(assignment, first ? [first] : []);
    if (others.length > 0) store.saveAssignment({ ...assignment, id }, others);
    return id;
  });
}

test.each([
  ['one phone', [true, false]],
  ['the other phone', [false, true]],
  ['both phones', [true, true]],
])('work that was entered on two phones is billed once, by %s', (_who, billing) => {
  inBothOrders((syncAt, ...phones) => {
    for (const [number, phone] of phones.entries()) {
      // Each phone reads the same three days from a calendar of its own, with other event ids, so
      // neither id can tell the merge that the shifts are the same. Their title and times have to.
      const calendar = { provider: 'device', calendarId: `${number}` } as const;
      const events = [10, 11, 12].map((day) => {
        const times = { start: at(7, day), end: at(19, day) };
        return eventOf({ ...calendar, externalId: `${number}-${day}`, title: 'ED day', ...times });
      });
      phone.read(at(1 + number), calendar, events);
      phone.at(at(3 + number), (store) =>
        store.acceptCandidates(store.candidates.map(({ id }) => id)),
      );
      const assignmentId = make(phone, 5 + number, { pay: hourly });
      if (!billing[number]) continue;
      phone.at(at(9 + number, 13), (store) =>
        store.saveInvoice(assignmentId, {
          amountCents: 720_000,
          sentOn: '2026-03-13',
          dueOn: '2026-04-12',
          billedShifts: store.shifts.map(({ id, start, end }) => ({
            id,
            start,
            end,
            cents: 240_000,
          })),
        }),
      );
    }
    syncAt(13 + 24 * 11);
    for (const { state } of phones) {
      expect(state.hospitals).toMatchObject([lakeshore]);
      // The list of invoices must have just this one, also where both phones billed the work.
      expect(state.assignments).toMatchObject([{ invoices: [{ amountCents: 720_000 }] }]);
      const [{ id, hospitalId }] = state.assignments as [Assignment];
      expect(state.hospitals).toMatchObject([{ id: hospitalId }]);
      // The doubles of the shifts may remain in the state, but exactly three may stand, and they
      // belong to the one assignment that is left.
      expect(state.shifts.filter(isStanding).map((shift) => shift.assignmentId)).toEqual([
        id,
        id,
        id,
      ]);
      // The invoice names the shifts by the ids of the phone that billed them. If it didn't cover
      // the ones that stand after the merge, their pay would show up here as still to be billed.
      expect(uninvoicedCents(workOfAssignment(state, id)!)).toBe(0);
    }
  });
});

test.each([
  ['stays away', 'there', 'Lakeshore General Hospital, Duluth, MN', 1],
  ['is back', 'in another town', 'Lakeshore General Hospital, Fargo, ND', 2],
])('a hospital that was entered twice %s after a shift %s', (_stays, _where, location, count) => {
  inBothOrders((syncAt, a, b) => {
    // Phone a enters the hospital twice: here without a place, and in hour 2 under a shorter name
    // with its town.
    const id = make(a, 1, {}, { name: 'Lakeshore General Hospital' });
    const hospitalId = a.at(at(2), (store) => store.saveHospital(lakeshore));
    syncAt(3);
    a.at(at(4), (store) => store.saveAssignment({ ...block, id, hospitalId }));
    b.at(at(5), (store) => {
      // Phone b still knows the assignment under its first hospital, as a moved it to the other
      // one in hour 4 without a sync. So the new shift points to the entry that a has left.
      const second = store.assignments[0]!.hospitalId;
      store.saveShift({ ...night, location, hospitalId: second });
    });
    syncAt(6);
    for (const { state } of [a, b]) {
      expect(state.hospitals).toHaveLength(count);
      expect(state.assignments).toMatchObject([{ hospitalId }]);
      // With one hospital left, the shift has to follow to the one that was kept. With a shift in
      // Fargo there are two, and at least one shift must not be at the hospital of the assignment.
      expect(state.shifts.every((shift) => shift.hospitalId === hospitalId)).toBe(count === 1);
    }
  });
});

describe('what two phones have made alike', () => {
  test('keeps what only one of them was told', () => {
    inBothOrders((syncAt, a, b) => {
      const perDiem = { enabled: true, dailyMieCents: 8000 };
      const id = make(a, 1, { pay: hourly, perDiem });
      make(b, 2, { notes: 'Gate 4', endDate: '2026-03-28' });
      const [{ id: hospitalId }] = a.state.hospitals as [Hospital];
      // Phone b is told things under the id that a gave the hospital, although the two haven't
      // synced yet.
      const tell = (phone: Phone, hour: number, fields: Partial<Hospital>) =>
        phone.at(at(hour), (store) =>
          store.saveHospital({ ...lakeshore, id: hospitalId, ...fields }),
        );
      tell(a, 3, { agency: 'Northstar' });
      tell(b, 4, { submissionMethod: 'portal' });
      tell(b, 5, { pay: hourly });
      syncAt(6);
      for (const { state } of [a, b]) {
        expect(state.hospitals).toMatchObject([
          { agency: 'Northstar', submissionMethod: 'portal', pay: hourly },
        ]);
        expect(state.assignments).toMatchObject([{ id, pay: hourly, perDiem, notes: 'Gate 4' }]);
      }
    });
  });

  test('doesn’t get back what was cleared on one of them', () => {
    inBothOrders((syncAt, a, b) => {
      const agency = { ...lakeshore, agency: 'Northstar' };
      const fields = { pay: { ...hourly, payer: 'Northstar' }, notes: 'Gate 4' };
      const id = make(a, 1, fields, agency);
      // Clearing is an edit that has to outlast the merge, even though b enters the old values an
      // hour later: b entered them for the first time and didn't answer the clearing.
      a.at(at(2), (store) => {
        const [hospital] = store.hospitals as [Hospital];
        store.saveHospital({ ...hospital, agency: undefined });
        store.saveAssignment({ ...block, id, hospitalId: hospital.id, notes: undefined });
      });
      make(b, 3, fields, agency);
      syncAt(4);
      for (const { state } of [a, b]) {
        expect(state.hospitals.map((hospital) => hospital.agency)).toEqual([undefined]);
        expect(state.assignments.map(({ notes }) => notes)).toEqual([undefined]);
      }
    });
  });

  test('doesn’t get the agency back that it lost on one of them, as the other was told its pay', () => {
    inBothOrders((syncAt, a, b) => {
      const entered = { ...lakeshore, agency: 'Northstar' };
      const id = a.at(at(1), (store) => store.saveHospital(entered));
      b.at(at(2), (store) => store.saveHospital(entered));
      // The whole hospital is saved again, so the agency goes along, but the pay is all that is
      // new in this edit.
      b.at(at(3), (store) => store.saveHospital({ ...entered, id, pay: hourly }));
      a.at(at(4), (store) => store.saveHospital({ ...entered, id, agency: undefined }));
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.hospitals.map(({ agency, pay }) => [agency, pay])).toEqual([
          [undefined, hourly],
        ]);
      }
    });
  });

  test('stands where it was made after the other one was deleted', () => {
    inBothOrders((syncAt, a, b) => {
      const id = make(a, 1);
      a.at(at(2), (store) => store.deleteAssignment(id));
      // Phone b makes the same assignment an hour after a deleted its own, and knows nothing of
      // that. The later making wins, and the assignment stands under the id that a had given it.
      make(b, 3);
      syncAt(4);
      for (const { state } of [a, b]) expect(state.assignments).toMatchObject([{ id }]);
    });
  });

  test('stays two where it was made so on purpose, or made anew after its deletion', () => {
    inBothOrders((syncAt, a, b) => {
      const first = make(a, 1);
      // The same hospital and block, but made on a phone that already has the first one, so it is
      // meant as a second assignment.
      const second = a.at(at(2), (store) =>
        store.saveAssignment({ ...block, hospitalId: store.hospitals[0]!.id, title: 'Nights' }),
      );
      syncAt(3);
      expect(b.state.assignments.map(({ id }) => id)).toEqual([first, second]);
      b.at(at(4), (store) => store.deleteAssignment(first));
      const anew = b.at(at(5), (store) =>
        store.saveAssignment({ ...block, hospitalId: store.hospitals[0]!.id }),
      );
      // The deleted assignment keeps its id to itself. If the new one took it, the deletion and
      // the new assignment would be about the same record.
      expect([first, second]).not.toContain(anew);
      syncAt(6);
      expect(a.state.assignments.map(({ id }) => id).sort()).toEqual([second, anew].sort());
    });
  });
});
