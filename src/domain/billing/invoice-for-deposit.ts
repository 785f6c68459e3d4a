import { nearestFirst } from '../assignments/assignments-by-day';
import { daysBetween } from '../dates/calendar-days';
import type { Assignment, Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import type { Cents } from '../values/cents';
import type { Id } from '../values/id';
import { workOfAssignment, type AssignmentWork, type WorkRecords } from './assignment-work';
import { feeCents } from './deposits';
import { isInNotes, openSum, proposedInvoiceCents, shiftsOver } from './invoice-amount';
import { payerNameSimilarity } from './payer-in-bank-text';
import { payersByAssignment } from './payers';

// Some payers pay without an invoice. Their pay counts once the user makes one for the deposit.

/** Tells whether the expenses of some assignment came to an amount. */
type Claims = Pick<ReadonlyMap<Cents, unknown>, 'has'>;

/** Among so many assignments of a payer, the one is looked for that a deposit pays. */
const NEAREST_STAYS = 8;
/** So many days after a stay, its pay may well come. */
const LATE_PAY_DAYS = 45;

/**
 * The assignments that a deposit may be for: those of a payer whom the bank names come first, and of
 * these the one whose open pay comes to just that, alone or together with expenses. A part of some pay
 * is most likely for the stay that was over last: it mostly comes when the next one has begun.
 */
export function assignmentsByLikelyPayer(
  { date, description, amountCents }: Pick<Deposit, 'date' | 'description' | 'amountCents'>,
  records: WorkRecords,
  claims: Claims,
): Assignment[] {
  const payers = payersByAssignment(records);
  const likeness = ({ id }: Assignment) => payerNameSimilarity(payers.get(id)!.name, description);
  const likely = nearestFirst(records.assignments, date).sort((a, b) => likeness(b) - likeness(a));
  const openCents = ({ id }: Assignment) =>
    proposedInvoiceCents(workOfAssignment(records, id)!, date) ?? 0;
  const isPaid = (assignment: Assignment) => {
    const restCents = amountCents - openCents(assignment);
    return Math.abs(restCents) <= feeCents(openCents(assignment)) || claims.has(restCents);
  };
  const open = likely
    .slice(0, NEAREST_STAYS)
    .filter((each) => likeness(each) === likeness(likely[0]!) && openCents(each) > 0);
  const isOver = ({ endDate }: Assignment) =>
    endDate < date && daysBetween(endDate, date) <= LATE_PAY_DAYS;
  const paid = open.find(isPaid) ?? open.find(isOver);
  return paid ? [paid, ...likely.filter((each) => each !== paid)] : likely;
}

/**
 * What an invoice asks for at first if it is made for a deposit: all of that, unless the rest seems to
 * pay for another assignment of the same payer, or pays expenses back, which is no income.
 */
export function centsForDeposit(
  records: WorkRecords,
  assignmentId: Id,
  { date, amountCents }: Pick<Deposit, 'date' | 'amountCents'>,
  claims: Claims,
): Cents {
  const work = workOfAssignment(records, assignmentId);
  const ownCents = work && proposedInvoiceCents(work, date);
  if (!ownCents) return amountCents;
  if (claims.has(amountCents - ownCents)) return ownCents;
  const restCents = amountCents - ownCents + feeCents(ownCents);
  // An invoice for less, by what a bank has kept, would leave the rest of a shift to be invoiced.
  if (amountCents <= ownCents) return restCents < 0 ? amountCents : ownCents;
  const paysShiftOf = ({ id }: Assignment) =>
    shiftsOver(workOfAssignment(records, id)!, { sentOn: date }).some(
      ({ openCents }) => openCents && openCents <= restCents,
    );
  const others = records.assignments.filter(({ id }) => work.others?.includes(id));
  return others.some(paysShiftOf) ? ownCents : amountCents;
}

/** The shifts that an invoice bills at first if it is made for a deposit. */
export function tickedForDeposit(
  work: AssignmentWork,
  invoice: Pick<Invoice, 'sentOn' | 'amountCents'>,
): Id[] {
  const over = shiftsOver(work, invoice);
  const { amountCents } = invoice;
  const dearestCents = Math.max(...over.map(({ openCents = 0 }) => openCents));
  const isForWork = amountCents >= dearestCents / 2 && !isInNotes(amountCents, work);
  return isForWork || amountCents === openSum(over) ? over.map(({ id }) => id) : [];
}
