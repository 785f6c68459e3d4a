import { latestFirst } from '../assignments/assignment-shifts';
import type { Hospital } from '../records/hospital';
import type { PayTerms } from '../records/pay-terms';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { presentFields } from '../values/present-fields';
import { termsOn } from './pay';
import { isRespelled, type PaidRecords } from './payers';

/**
 * What a new assignment most likely pays: what the last one at its hospital does, by the rate of that
 * day. Nothing where the hospital has a rate of its own, or names an agency that didn't pay then.
 */
export function startingPay(
  hospital: Pick<Hospital, 'id' | 'agency' | 'pay'> | undefined,
  startDate: DateKey,
  { assignments, hospitals }: PaidRecords,
): PayTerms | undefined {
  const { id, agency = '', pay } = hospital ?? {};
  const there = latestFirst(assignments.filter(({ hospitalId }) => hospitalId === id));
  // What is entered late has others after it.
  const last = there.find((other) => other.startDate <= startDate) ?? there.at(-1);
  if (!last?.pay || pay?.rateCents) return undefined;

  const { earlier: _earlier, payer, ...terms } = termsOn(last.pay, startDate);
  const paidBy = payer?.trim() || findById(hospitals, id)?.agency?.trim();
  if (!agency.trim()) return presentFields({ ...terms, payer });
  // The agency pays without being named once more, also by a name that is corrected later.
  return !paidBy || isRespelled(paidBy, agency) ? terms : undefined;
}
