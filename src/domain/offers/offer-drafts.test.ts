/*
 * Follows the draft shifts of one accepted offer, first to see which still count as mere guesses,
 * then through changes of their assignment's days or hospital. One block from March 2 to 8 with
 * four nights serves as the starting point, and a case overrides just what it is about. Results
 * are read by the hospital's clock, so that a shift in UTC or in daylight saving time can't pass
 * for a move.
 */
import { describe, expect, it, test } from 'vitest';
import { clockInZone } from '../dates/zone-times';
import type { Assignment } from '../records/assignment';
import type { Shift } from '../records/shift';
import { isUntouchedDraft, OFFER_DRAFT_SHIFT_NOTE } from '../shifts/one-job';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { draftsAfterChange, openDrafts, type AssignmentChange } from './offer-drafts';

/**
 * Lies between the nights of March 4 and 6, which splits the drafts into two that have begun and
 * two that haven't.
 */
const NOW = '2026-03-05T18:00:00.000Z';
const block = assignmentOf('block', { startDate: '2026-03-02', endDate: '2026-03-08' });
const hospitals = [hospitalOf('alder', { state: 'MA' }), hospitalOf('birch', { state: 'HI' })];

/** A night from seven to seven in Boston, where it is an hour later than here. */
const night = (day: string, fields: Partial<Shift> = {}) => {
  const { createdAt } = block;
  const start = `2026-03-${day} 18:00`;
  // Twelve hours are added as elapsed time, so a night keeps its length even where the clocks
  // change during it.
  const end = new Date(new Date(start).getTime() + 12 * 3_600_000).toISOString();
  const draft = { userEditedAt: createdAt, notes: OFFER_DRAFT_SHIFT_NOTE, assignmentId: 'block' };
  return { ...shiftOf(day, start, start), end, hospitalId: 'alder', ...draft, ...fields };
};
const drafts = ['02', '04', '06', '08'].map((day) => night(day));
/**
 * A named field is what makes it a correction: a later `userEditedAt` with an empty list still
 * leaves a draft untouched, as the last case of the table below shows.
 */
const corrected = { userEditedAt: NOW, userEditedFields: ['start' as const] };

const nothing = { allocations: [], trips: [], timesheets: [] };
/**
 * Fields that an allocation, a trip, a timesheet and a timesheet line can share. Its `shiftId` is
 * what ties the night of March 2 to the record, and so proves it worked.
 */
const named = { id: 'one', shiftId: '02', createdAt: NOW, updatedAt: NOW };

test.each([
  ['all of them', {}, ['02', '04', '06', '08']],
  [
    'but for one with a receipt',
    { allocations: [{ ...named, receiptId: 'taxi', amountCents: 900 }] },
    ['04', '06', '08'],
  ],
  [
    'but for one with a trip',
    { trips: [{ ...named, date: '', from: '', to: '', miles: 9, purpose: '', roundTrip: true }] },
    ['04', '06', '08'],
  ],
  [
    'but for one on a timesheet',
    {
      timesheets: [
        {
          ...named,
          assignmentId: 'block',
          periodStart: '2026-03-02',
          periodEnd: '2026-03-08',
          status: 'draft' as const,
          lines: [{ ...named, start: '', end: '', breakMinutes: 0, callHours: 0 }],
        },
      ],
    },
    ['04', '06', '08'],
  ],
  [
    'but for those corrected, deleted or of another assignment',
    {
      shifts: [
        night('02', corrected),
        night('04', { deletedAt: NOW }),
        night('06', { assignmentId: 'other' }),
        night('08', { userEditedAt: NOW, userEditedFields: [] }),
      ],
    },
    ['08'],
  ],
])('the drafts that nothing shows to have been worked are %s', (_name, records, ids) => {
  // The records of a case come last, so that they replace the empty lists or the four drafts.
  const open = openDrafts(block, { ...nothing, shifts: drafts, ...records }, NOW);
  expect(open.map(({ id }) => id)).toEqual(ids);
});

test('once an assignment has an invoice, what has begun may be billed', () => {
  const invoices = [{ id: 'bill', amountCents: 1, sentOn: '2026-03-05', dueOn: '2026-04-05' }];
  const open = openDrafts({ ...block, invoices }, { ...nothing, shifts: drafts }, NOW);
  // The nights of March 2 and 4 began before `NOW`. None has a receipt, trip or timesheet line
  // here, so the invoice alone holds them back.
  expect(open.map(({ id }) => id)).toEqual(['06', '08']);
});

describe('the drafts after a change of their assignment', () => {
  /** The day and hour at the hospital of each draft that has changed, or that it is gone. */
  const after = (
    fields: Partial<Assignment>,
    shifts: readonly Shift[] = drafts,
    more: Partial<AssignmentChange> = {},
  ) => {
    // `fields` alter the assignment after the change, and `more` can replace what it was before or
    // add fitting shifts. With neither, both sides are the block as it stands.
    const change = { before: block, after: { ...block, ...fields }, fitting: [], ...more };
    const changed = draftsAfterChange(change, { ...nothing, shifts, hospitals }, NOW);
    // Must agree with the state of the hospital after the change, since the new hours are meant by
    // its clock.
    const zone = fields.hospitalId === 'birch' ? 'Pacific/Honolulu' : 'America/New_York';
    return Object.fromEntries(
      changed.map((draft) => {
        const { date, minutes } = clockInZone(draft.start, zone);
        const hours = (Date.parse(draft.end) - Date.parse(draft.start)) / 3_600_000;
        // Also holds for those moved or deleted: if a change counted as the user's edit, the next
        // one would no longer take the draft along.
        expect(isUntouchedDraft(draft)).toBe(true);
        return [draft.id, draft.deletedAt ? 'gone' : `${date} ${minutes / 60}+${hours}`];
      }),
    );
  };

  it('stay where they are as long as they are in its days', () => {
    expect(after({ endDate: '2026-03-20' })).toEqual({});
    expect(after({ startDate: '2026-02-20' })).toEqual({});
    expect(after({ title: 'Spring' })).toEqual({});
    // The night of March 20 was outside the block before and after. It lost no day through the
    // change, so it isn't deleted.
    expect(after({ title: 'Spring' }, [night('20')])).toEqual({});
  });

  it('are spread over its new days at the same hours, also when the clocks have changed', () => {
    // Four drafts over seven days land at the offsets 0, 1, 3 and 5, which is i * 7 / 4 rounded
    // down: March 9, 10, 12 and 14.
    expect(after({ startDate: '2026-03-09', endDate: '2026-03-15' })).toEqual({
      '02': '2026-03-09 19+12',
      '04': '2026-03-10 19+12',
      '06': '2026-03-12 19+12',
      '08': '2026-03-14 19+12',
    });
    // The hour is read in Boston and set again in Honolulu: 19:00 stays 19:00, though the instant
    // differs by more than the days between.
    const moved = { startDate: '2026-04-01', endDate: '2026-04-01', hospitalId: 'birch' };
    expect(after(moved, [night('02')])).toEqual({ '02': '2026-04-01 19+12' });
  });

  it('take no day of another shift, and go where no day is left', () => {
    const known = [night('09', corrected), night('10', corrected), night('03', corrected)];
    const shifts = [...drafts, ...known];
    // Six shifts are wanted with the two corrected ones inside the new days, but there are only
    // four days. March 9 and 10 are taken, so the two earliest drafts get March 11 and 12. The
    // corrected night of March 3 is outside and takes no day.
    expect(after({ startDate: '2026-03-09', endDate: '2026-03-12' }, shifts)).toEqual({
      '02': '2026-03-11 19+12',
      '04': '2026-03-12 19+12',
      '06': 'gone',
      '08': 'gone',
    });
  });

  it('go with the days that it loses', () => {
    // The new days lie within the old ones, so this is a cut and not a move: the remaining drafts
    // aren't spread again.
    expect(after({ endDate: '2026-03-06' })).toEqual({ '08': 'gone' });
    expect(after({ startDate: '2026-03-04' })).toEqual({ '02': 'gone' });
    // Also before the job begins, when it may be divided: they don't crowd into its first stay.
    const ahead = { ...block, startDate: '2026-03-09', endDate: '2026-03-29' };
    const weekends = ['14', '15', '21', '22'].map((day) => night(day));
    const stay = { ...ahead, endDate: '2026-03-15' };
    expect(after(stay, weekends, { before: ahead })).toEqual({ '21': 'gone', '22': 'gone' });
  });

  it('make way for known shifts of their days, and elsewhere stay as many as were offered', () => {
    const calledOff = night('04', { sourceState: 'cancelled' });
    const fitting = [night('06'), night('12'), calledOff].map((shift) => ({
      ...shift,
      id: `known ${shift.id}`,
      assignmentId: undefined,
    }));
    const longer = { startDate: '2026-03-01', endDate: '2026-03-15' };
    // The block grows, so nothing moves. The known shift of March 6 replaces the draft of that
    // day, while the cancelled one of March 4 doesn't take place and leaves its draft alone.
    expect(after(longer, drafts, { fitting })).toEqual({ '06': 'gone' });
    const later = { startDate: '2026-03-09', endDate: '2026-03-15' };
    // Of the spread days 9, 10, 12 and 14, the known shift holds March 12. It also counts as one
    // of the four offered, which leaves three days for four drafts.
    expect(after(later, drafts, { fitting: fitting.slice(1) })).toEqual({
      '02': '2026-03-09 19+12',
      '04': '2026-03-10 19+12',
      '06': '2026-03-14 19+12',
      '08': 'gone',
    });
  });

  it('are there again once a mistyped day is put right, unless theirs came meanwhile', () => {
    const gone = (day: string, fields = {}) => night(day, { deletedAt: NOW, ...fields });
    // Those of March 4, 6 and 8 are plain deleted drafts. The others each differ in one respect,
    // such as when they were deleted, a correction, a link to another job, a day already worked
    // elsewhere or a day beyond the block, and stay deleted.
    const shifts = [
      gone('03', { deletedAt: block.createdAt }),
      gone('04'),
      gone('06'),
      gone('08'),
      gone('10', { ...corrected }),
      gone('11', { sameJobAs: 'known' }),
      gone('12'),
      night('12', { id: 'elsewhere', hospitalId: 'birch', assignmentId: 'other' }),
      gone('20'),
    ];
    const mistyped = { before: { ...block, endDate: '2026-03-02' } };
    expect(after({ endDate: '2026-03-15' }, shifts, mistyped)).toEqual({
      '04': '2026-03-04 19+12',
      '06': '2026-03-06 19+12',
      '08': '2026-03-08 19+12',
    });
    // The mistyped start left just March 8, so the days regained are March 2 to 7. The draft of
    // March 8 stays deleted, as its day was never lost.
    const late = { before: { ...block, startDate: '2026-03-08' } };
    expect(Object.keys(after({}, shifts, late))).toEqual(['04', '06']);
    // Three that were accepted meanwhile are some of the five that were offered.
    const accepted = ['13', '14', '15'].map((day) =>
      night(day, { source: 'ics', notes: undefined }),
    );
    const joining = { ...mistyped, fitting: accepted };
    expect(after({ endDate: '2026-03-15' }, [...shifts, ...accepted], joining)).toEqual({
      '04': '2026-03-04 19+12',
      '06': '2026-03-06 19+12',
    });
    // Here the block had March 2 to 8 all along. Drafts deleted on those days didn't go through a
    // lost day, so a longer block doesn't bring them back.
    expect(after({ endDate: '2026-03-15' }, shifts)).toEqual({});
  });
});
