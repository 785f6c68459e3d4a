/*
 * Checks which shifts move to another assignment when one is saved and days have changed hands.
 * Most cases start from a job of 2 to 8 March and a stay of 9 to 15 March at the same hospital,
 * with the job's shifts on the 8th, 10th and 12th, and change some of these records. In the table,
 * the last assignment listed is the one just saved.
 */
import { expect, test } from 'vitest';
import { invoiceOf } from '../billing/test-records';
import type { Assignment } from '../records/assignment';
import type { Shift } from '../records/shift';
import { OFFER_DRAFT_SHIFT_NOTE } from '../shifts/one-job';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf } from '../timesheets/test-records';
import { shiftsOfOtherStays } from './stays';

const NOW = '2026-03-11T18:00:00.000Z';
const PAY = { rateCents: 20_000, unit: 'hour' } as const;
/**
 * The job pays 20,000 cents an hour and the hospital 15,000. A stay without a rate of its own
 * would thus pay less for the same shift, which matters once it has shifts already.
 */
const alder = hospitalOf('alder', { pay: { rateCents: 15_000, unit: 'hour' } });

const job = assignmentOf('job', { startDate: '2026-03-02', endDate: '2026-03-08', pay: PAY });
const stay = assignmentOf('stay', { startDate: '2026-03-09', endDate: '2026-03-15' });

const day = (id: string, fields = {}) =>
  shiftOf(id, `2026-03-${id} 07:00`, `2026-03-${id} 19:00`, { assignmentId: 'job', ...fields });
/**
 * The 8th is still a day of the job, so it is expected in none of the results.
 */
const shifts = ['08', '10', '12'].map((id) => day(id));
const nothing = { assignments: [job, stay], hospitals: [alder], shifts, timesheets: [] };
const { createdAt } = job;
/**
 * Such a draft can return. In the table, one whose deletion has the same time as the user's edit
 * does not, nor does the one of the 13th, where a live shift has taken its place.
 */
const gone = { notes: OFFER_DRAFT_SHIFT_NOTE, userEditedAt: createdAt, deletedAt: NOW };
const line = lineOf('10', '2026-03-10 07:00', '2026-03-10 19:00');
/**
 * The period also covers the 12th, but only the 10th has a line, so the 12th may still move.
 */
const week = { assignmentId: 'job', periodStart: '2026-03-08', periodEnd: '2026-03-14' };
const withAssignments = (...assignments: Assignment[]) => ({ ...nothing, assignments });

// An invoice that names no shifts holds back the whole job, whereas one that names the 10th keeps
// just that shift.
test.each([
  ['all of its days', nothing, ['10', '12']],
  [
    'none that is at another hospital, deleted or without an assignment',
    {
      ...nothing,
      shifts: [
        day('09', { hospitalId: 'birch' }),
        day('10', { deletedAt: NOW }),
        day('11', { assignmentId: undefined }),
      ],
    },
    [],
  ],
  [
    'none that an approver has read',
    {
      ...nothing,
      timesheets: [{ ...approvedTimesheetOf('sent', [line], week), status: 'submitted' as const }],
    },
    ['12'],
  ],
  [
    'none while an invoice of the job asks for work that it doesn’t name',
    withAssignments({ ...job, invoices: [invoiceOf('ahead')] }, stay),
    [],
  ],
  [
    'those of another payer whom nobody has billed',
    withAssignments(
      { ...job, invoices: [invoiceOf('sent', { billedShifts: [day('10')] })] },
      { ...stay, pay: { ...PAY, payer: 'Northstar' } },
    ),
    ['12'],
  ],
  [
    'none that it would pay otherwise, as it has work at the rate of the hospital',
    { ...nothing, shifts: [...shifts, day('13', { assignmentId: 'stay' })] },
    [],
  ],
  [
    'those at its own rate',
    {
      ...withAssignments(job, { ...stay, pay: { ...PAY, rateCents: 25_000 } }),
      shifts: [...shifts, day('13', { assignmentId: 'stay' })],
    },
    ['10', '12'],
  ],
  [
    'the drafts that went with their days, unless those came meanwhile',
    {
      ...nothing,
      shifts: [
        day('09', { ...gone, deletedAt: createdAt }),
        day('10', gone),
        day('12', gone),
        day('13', gone),
        { ...day('13'), id: 'known' },
      ],
    },
    ['known', '10', '12'],
  ],
])('another stay of a job takes %s', (_which, records, ids) => {
  const saved = records.assignments.at(-1)!;
  const moves = shiftsOfOtherStays(saved, undefined, records, NOW);
  // A stay that gets nothing has no entry in the map. Live shifts come ahead of returning drafts,
  // hence "known" before "10".
  expect(moves.get('stay')?.map(({ id }) => id) ?? []).toEqual(ids);
  // Nothing follows once it was there before.
  expect(shiftsOfOtherStays(saved, saved, records, NOW).size).toBe(0);
});

test('what joins a stay by itself is some of the work that was planned there', () => {
  const records = { ...nothing, shifts: [day('12', gone), day('13', gone)] };
  const saved = records.assignments.at(-1)!;
  // The joining shift of the 14th makes up for one of the two drafts: the 13th stays deleted and
  // the 12th returns.
  const moves = shiftsOfOtherStays(saved, undefined, records, NOW, [day('14')]);
  expect(moves.get('stay')?.map(({ id }) => id)).toEqual(['12']);
});

test('a job that is shortened leaves its shifts to another payer there only if that has none', () => {
  const other = { ...stay, pay: { ...PAY, payer: 'Northstar' } };
  const before = { ...job, endDate: '2026-03-15' };
  // The size counts the assignments that receive shifts: the 10th and the 12th go to the same one,
  // which makes 1.
  const left = (worked: readonly Shift[]) =>
    shiftsOfOtherStays(job, before, { ...withAssignments(job, other), shifts: worked }, NOW).size;
  expect(left(shifts)).toBe(1);
  // Its end may have been mistyped, with work for both on the same days.
  expect(left([...shifts, day('13', { assignmentId: 'stay' })])).toBe(0);
});
