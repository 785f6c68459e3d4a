import { shiftsOf } from '../assignments/assignment-shifts';
import { timestampToDateKey } from '../dates/local-dates';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { EarlierRate, PayTerms } from '../records/pay-terms';
import type { Shift } from '../records/shift';
import { shiftInstants } from '../shifts/shift-days';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { isSame } from '../values/is-same';
import { presentFields } from '../values/present-fields';
import type { Timestamp } from '../values/timestamp';
import { workOfAssignment, type WorkRecords } from './assignment-work';
import { invoicesWithLines } from './invoice-document';
import { effectivePay, hasRate, isSameRate, ratesOf, ratesUntil } from './pay';

// A new rate is for the work from a day on, and leaves alone what was worked before.

/** From which day on a rate holds: null for all days, empty while the user hasn't said. */
export type RateSince = DateKey | '' | null;

type RateChange = {
  /** The terms in force before, and those that the user has typed. */
  before: PayTerms | undefined;
  typed: PayTerms | undefined;
  since: RateSince;
  /** From when on it holds unless the user says otherwise; nothing where it corrects the present rate. */
  usualSince: DateKey | undefined;
};

/** What the days before are paid once the typed terms hold. */
export function ratesBefore({ before, typed, since, usualSince }: RateChange): EarlierRate[] {
  const { earlier = [], ...last } = before ?? {};
  if (since === null) return [];
  // A rate for work that was missing is for all days.
  const known =
    before && typed && !before.rateCents ? { ...before, ...rateForWork(typed) } : before;
  if (known && hasRate(before) && !isSameRate(known, typed)) {
    const day = since || usualSince;
    return day ? ratesUntil(day, known) : earlier;
  }
  // The present rate stays: at most the day of the last raise is another one.
  const raise = earlier.at(-1);
  if (!since || !raise) return earlier;
  const first = { ...last, ...ratesOf(raise), earlier: earlier.slice(0, -1) };
  return ratesUntil(since, first);
}

function rateForWork({ rateCents, unit }: PayTerms): Pick<PayTerms, 'rateCents' | 'unit'> {
  return { rateCents, unit };
}

/**
 * Terms without the rate for work, on earlier days neither, as when a job turns out to be paid by other
 * means. Hours on call keep their own rates.
 */
export function withoutWorkRate(terms: PayTerms): PayTerms {
  const { earlier, ...last } = terms;
  const onCall = earlier?.map((rate) => ({ ...rate, rateCents: 0 })) ?? [];
  return { ...last, rateCents: 0, ...(onCall.some(hasRate) && { earlier: onCall }) };
}

/** An assignment's own terms with what was paid before; nothing where neither says anything. */
export function withEarlierRates(
  own: PayTerms | undefined,
  earlier: EarlierRate[],
): PayTerms | undefined {
  const { earlier: _replaced, ...terms } = own ?? { rateCents: 0, unit: 'hour' as const };
  if (earlier.length > 0) return { ...terms, earlier };
  return own && terms;
}

/** Whether a shift of an assignment is over, which a new rate could price anew. */
export function hasWorkedShift(
  assignmentId: Id,
  shifts: readonly Shift[],
  now: Timestamp,
): boolean {
  return shiftsOf(assignmentId, shifts).some(
    (shift) => !shift.deletedAt && shiftInstants(shift).end <= Date.parse(now),
  );
}

/**
 * The assignments at a hospital that its new default pay would price anew, with what they paid, and
 * their invoices as they are. The records are those from before.
 */
export function assignmentsWithOldRate(
  before: Hospital,
  after: Hospital,
  records: WorkRecords,
  now: Timestamp,
): Assignment[] {
  const { assignments, shifts } = records;
  return assignments.flatMap((assignment) => {
    const { id, hospitalId, pay } = assignment;
    if (hospitalId !== after.id) return [];
    const [old, typed] = [before, after].map((hospital) => effectivePay(pay, hospital.pay));
    if (!hasWorkedShift(id, shifts, now)) return [];
    const change = { before: old, typed, since: '', usualSince: timestampToDateKey(now) } as const;
    const raised = withEarlierRates(pay, ratesBefore(change));
    if (isSame(raised, pay)) return [];
    const invoices = invoicesWithLines(workOfAssignment(records, id)!);
    return [presentFields({ ...assignment, pay: raised, invoices })];
  });
}
