import { latestFirst } from '../assignments/assignments-by-day';
import type { Hospital } from '../records/hospital';
import type { PayTerms } from '../records/pay-terms';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { presentFields } from '../values/present-fields';
import { termsOn } from './pay';
import { isRespelled, type PaidRecords } from './payers';

/**
 * What a new assignment most likely pays: what the last one at its hospital does, by the rate of that
 * day. Nothing where the hospital has a rate of its own, or names an agency that didn't pay then. What
 * one payer pays says nothing about another that the user has named for this one.
 */
export function startingPay(
  hospital: Pick<Hospital, 'id' | 'agency' | 'pay'> | undefined,
  startDate: DateKey,
  { assignments, hospitals }: PaidRecords,
  namedPayer = '',
): PayTerms | undefined {
  const { id, agency = '', pay } = hospital ?? {};
  const there = latestFirst(assignments.filter(({ hospitalId }) => hospitalId === id));
  // One that is entered late has later ones there.
  const last = there.find((other) => other.startDate <= startDate) ?? there.at(-1);
  if (!last?.pay || pay?.rateCents) return undefined;

  const { earlier: _earlier, payer, ...terms } = termsOn(last.pay, startDate);
  const paidBy = payer?.trim() || findById(hospitals, id)?.agency?.trim();
  const isPaidBy = (name: string) => !name.trim() || !paidBy || isRespelled(paidBy, name);
  if (!isPaidBy(agency)) return undefined;
  const likely = isPaidBy(namedPayer) ? terms : { rateCents: 0, unit: terms.unit };
  // The hospital names its agency. Named here too, it would keep a name that is corrected there.
  return agency.trim() ? likely : presentFields({ ...likely, payer });
}
