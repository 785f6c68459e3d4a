/*
 * Compares what is on record for a tax year with what one would expect there, and turns the gaps
 * into suggestions that can prefill a form. Four sources are asked: credential fees, travel to
 * away assignments, repeating charges and common costs. The statement lines of the year are first
 * matched with receipts, as the last two sources need to know which charges have none. Repeating
 * charges go before common costs, so that one statement line isn't named twice. Dismissed
 * suggestions are dropped at the very end, by id.
 */
import { z } from 'zod';
import { CREDENTIAL_TYPE_LABELS, credentialTitle } from '../credentials/credential-title';
import { addDays, daysBetween, isWithin, yearOf } from '../dates/calendar-days';
import { recordsAround } from '../dates/records-around';
import { NOT_TAX_ADVICE } from '../printing/disclaimers';
import { isPersonalByRule } from '../receipts/classification';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { CardTransaction } from '../records/card-transaction';
import type { Credential, CredentialType } from '../records/credential';
import type { Hospital } from '../records/hospital';
import type { Receipt } from '../records/receipt';
import { ReceiptCategorySchema } from '../records/receipt-category';
import type { Shift } from '../records/shift';
import type { TaxHome } from '../records/tax-settings';
import type { Trip } from '../records/trip';
import { matchTransactions } from '../statements/match-transactions';
import { merchantFromDescription } from '../statements/merchant-name';
import { movesOwnMoney } from '../statements/own-money';
import { assignmentAwayFromTaxHome } from '../tax/away-from-tax-home';
import { CentsSchema } from '../values/cents';
import { DateKeySchema, type DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { IdSchema, type Id } from '../values/id';
import { remembered, rememberedByText } from '../values/remembered';
import { COMMON_COSTS, costsMentioned, isHealthInsurer } from './common-costs';
import { trackableRecurringCosts } from './detect-recurring-costs';
import { DUE_WINDOW_DAYS, receiptCharge, statementCharge } from './recurring-charge';
import type { RecurringCost } from './recurring-cost';

/**
 * The kinds of COMMON_COSTS are passed on as they are, so a kind added there has to be added here,
 * or commonCostSuggestions no longer compiles.
 */
export const DeductionSuggestionKindSchema = z.enum([
  'credential_fee',
  'cme',
  'malpractice',
  'phone_internet',
  'professional_dues',
  'health_insurance',
  'travel_mileage',
  'recurring',
]);

/** What the user is asked to add. */
export const DeductionActionSchema = z.enum(['receipt', 'trip']);

/** A cost that may be missing from a tax year's records, with what is known to fill in the form. */
export const DeductionSuggestionSchema = z.object({
  /** Stored when the user dismisses it, so it must come out the same each time. */
  id: IdSchema,
  kind: DeductionSuggestionKindSchema,
  title: z.string(),
  detail: z.string(),
  action: DeductionActionSchema,
  category: ReceiptCategorySchema,
  merchant: z.string().optional(),
  amountCents: CentsSchema.optional(),
  date: DateKeySchema.optional(),
  /** Where a trip went. */
  place: z.string().optional(),
  transactionId: IdSchema.optional(),
});
export type DeductionSuggestion = z.infer<typeof DeductionSuggestionSchema>;

export const DEDUCTION_SUGGESTION_DISCLAIMER = `Educational prompts based on costs physicians commonly track. ${NOT_TAX_ADVICE} Whether a cost is deductible, and how much, depends on your situation; confirm with a tax professional.`;

/**
 * Receipts and transactions are expected from other years too: a fee for January may have been
 * paid in October, and a repeating cost shows itself over time. The year picks what is asked
 * about, and today decides what has already fallen due. Without shifts and allocations, a ticket
 * can count by its date alone.
 */
type Records = {
  year: number;
  today: DateKey;
  credentials: readonly Credential[];
  receipts: readonly Receipt[];
  transactions: readonly CardTransaction[];
  trips: readonly Trip[];
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
  shifts?: readonly Shift[];
  allocations?: readonly Allocation[];
  taxHome?: TaxHome | undefined;
};

/** What a physician would commonly have recorded for the year and has not. */
export function deductionSuggestions({
  dismissedIds,
  ...records
}: Records & { dismissedIds: readonly Id[] }): DeductionSuggestion[] {
  // A year without receipts or assignments would otherwise get the whole list of common costs.
  if (!workedIn(records)) return [];
  const { year, transactions, receipts } = records;
  // The year is handed over as text because it serves as the key of the innermost cache.
  const { lines, matches } = chargesOfYear(transactions)(receipts)(String(year));
  const recurring = recurringSuggestions(records, matches);
  // Holds undefined as well, from recurring suggestions that have no statement line. That is why
  // the filter below first lets through what has no transactionId.
  const named = new Set(recurring.map(({ transactionId }) => transactionId));
  // Lines that still lack a receipt: neither set aside nor linked by the user, nor matched, nor a
  // mere move of the user's own money.
  const openLines = lines.filter(
    (line) => !line.ignoredAt && !line.receiptId && !matches.has(line.id) && !movesOwnMoney(line),
  );
  // A common cost whose line is already named goes altogether; it doesn't come back in its general
  // form without the line.
  const common = commonCostSuggestions(records, openLines).filter(
    ({ transactionId }) => !transactionId || !named.has(transactionId),
  );
  // Dismissals are applied last, after the lines were named. Filtering the recurring suggestions
  // earlier would let a dismissed charge return as a common cost.
  return [
    ...credentialFeeSuggestions(records),
    ...travelSuggestions(records),
    ...recurring,
    ...common,
  ].filter(({ id }) => !dismissedIds.includes(id));
}

/**
 * The statement lines of a year, with the receipts of those that have one. To find these takes a phone
 * several frames, and a trip or a dismissed suggestion says nothing new of them.
 */
const chargesOfYear = remembered((transactions: readonly CardTransaction[]) =>
  remembered((receipts: readonly Receipt[]) =>
    rememberedByText((year) => {
      const lines = transactions.filter(({ date }) => yearOf(date) === Number(year));
      return { lines, matches: matchTransactions(lines, receipts) };
    }),
  ),
);

/**
 * An assignment counts for every year it touches: one from December 2024 to February 2025 makes
 * both years worked in.
 */
function workedIn({ year, receipts, assignments }: Records): boolean {
  return (
    receipts.some(({ date }) => yearOf(date) === year) ||
    assignments.some(
      ({ startDate, endDate }) => yearOf(startDate) <= year && yearOf(endDate) >= year,
    )
  );
}

/** Days after which a cost that was due counts as missing. */
const DAYS_OF_GRACE = 7;

/**
 * Gives at most one suggestion for a cost: either its latest charge lacks a receipt, or the next
 * one is overdue. The first case returns early, so the second is reached when the latest charge
 * has a match or didn't come from a statement.
 */
function recurringSuggestions(
  records: Records,
  matches: ReadonlyMap<Id, Id>,
): DeductionSuggestion[] {
  const { year, today, receipts, transactions } = records;
  return trackableRecurringCosts(receipts, transactions).flatMap((cost) => {
    const { merchant, lastDate, nextDueDate, latestTransactionId } = cost;
    const unit = cost.cadence === 'monthly' ? 'month' : 'year';
    // With the date in the id, a dismissal holds for that one charge, and a later one is asked
    // about anew.
    const suggestion = (date: DateKey, words: { title: string; detail: string }) => ({
      id: `recurring:${cost.merchantKey}:${date}`,
      kind: 'recurring' as const,
      ...words,
      action: 'receipt' as const,
      category: cost.category,
      merchant,
      amountCents: cost.typicalCents,
      date,
    });

    if (latestTransactionId && !matches.has(latestTransactionId)) {
      // The matches were made from the lines of this year alone, so a charge from another year has
      // none here, whether or not it has a receipt. It must not be named as lacking one.
      if (yearOf(lastDate) !== year) return [];
      const repeats = suggestion(lastDate, {
        title: `${merchant} repeats every ${unit}`,
        detail: `The latest charge (${lastDate}) has no receipt yet. Add it so each ${unit}'s cost is on record.`,
      });
      return [{ ...repeats, transactionId: latestTransactionId }];
    }
    // The last day of grace doesn't count yet: what was due on 5 April is missing from 13 April
    // on.
    const isMissing = yearOf(nextDueDate) === year && today > addDays(nextDueDate, DAYS_OF_GRACE);
    if (!isMissing || wasCharged(cost, records)) return [];
    return [
      suggestion(nextDueDate, {
        title: `${merchant} receipt missing`,
        detail: `This usually repeats every ${unit}; the one due around ${nextDueDate} isn't recorded yet.`,
      }),
    ];
  });
}

/** Whether the merchant was paid around the due date, if at another price than before. */
function wasCharged(
  { merchantKey, cadence, nextDueDate }: RecurringCost,
  { receipts, transactions }: Records,
): boolean {
  // Merchant keys are compared and amounts are not, so a raised price doesn't make the cost look
  // unpaid. The days reach across the turn of the year, as the records aren't narrowed to one
  // year.
  const days = DUE_WINDOW_DAYS[cadence];
  return [
    ...recordsAround(receipts, nextDueDate, days).map(receiptCharge),
    ...recordsAround(transactions, nextDueDate, days).map(statementCharge),
  ].some(({ key }) => key === merchantKey);
}

const TYPES_WITH_FEES: readonly CredentialType[] = [
  'state_license',
  'dea',
  'board_cert',
  'acls',
  'pals',
  'atls',
  'bls',
];

/**
 * Counted to both sides of the date, with the 90th day included.
 */
const FEE_WINDOW_DAYS = 90;

function credentialFeeSuggestions({
  year,
  today,
  credentials,
  receipts,
}: Records): DeductionSuggestion[] {
  // Taken from all years on purpose, for dates early in January. A fee isn't tied to a credential,
  // so one licensing receipt can settle several whose dates lie near it.
  const fees = receipts.filter(({ category }) => category === 'licensing');
  return credentials.flatMap((credential) => {
    const { id, type, issuer, issuedOn, expiresOn } = credential;
    // The issue date comes first, so it wins when both dates fall in the year. A licence issued in
    // 2023 that expires in January 2025 is asked about by its issue date for 2023 and by its
    // expiry for 2025.
    const date = [issuedOn, expiresOn].find((day) => day !== undefined && yearOf(day) === year);
    // What falls due when a licence expires isn't missing before.
    if (date === undefined || date > today || !TYPES_WITH_FEES.includes(type)) return [];
    if (fees.some((fee) => Math.abs(daysBetween(fee.date, date)) <= FEE_WINDOW_DAYS)) return [];
    const title = credentialTitle(credential);
    return [
      {
        id: `credential_fee:${id}:${date}`,
        kind: 'credential_fee' as const,
        title: `${title} fee`,
        detail: `${CREDENTIAL_TYPE_LABELS[type]} renewal and registration fees are commonly recorded under taxes and licenses. No licensing receipt was found near ${date}.`,
        action: 'receipt' as const,
        category: 'licensing' as const,
        merchant: issuer ?? title,
        date,
      },
    ];
  });
}

/**
 * An away assignment is asked about in the year it starts, even if it runs into the next. It is
 * left alone if a fare is linked to one of its shifts, or if any trip or fare is dated near its
 * start.
 */
function travelSuggestions(records: Records): DeductionSuggestion[] {
  const { year, today, assignments, hospitals, taxHome } = records;
  const fares = records.receipts.filter(({ category }) =>
    ['airfare', 'rental_car'].includes(category),
  );
  const travelDates = [...records.trips, ...fares].map(({ date }) => date);
  const travelledTo = assignmentsOfReceipts(fares, records);

  return assignments.flatMap((assignment) => {
    const { id, title, startDate, hospitalId } = assignment;
    if (yearOf(startDate) !== year || startDate > today) return [];
    if (!assignmentAwayFromTaxHome(assignment, hospitals, taxHome)) return [];
    // A ticket is bought weeks ahead, and says nothing by its date.
    if (travelledTo.has(id)) return [];
    // From a week before the start to the day after it: for 10 March, that is 3 to 11 March.
    const from = addDays(startDate, -7);
    const to = addDays(startDate, 1);
    if (travelDates.some((date) => isWithin(date, from, to))) return [];
    // The hospital may not be found, or have an empty name or location; the assignment's title
    // then stands in.
    const hospital = findById(hospitals, hospitalId);
    return [
      {
        id: `travel_mileage:${id}`,
        kind: 'travel_mileage' as const,
        title: `Travel to ${hospital?.name || title}`,
        detail:
          'No mileage or flight is logged around the start of this away assignment. Driving between your tax home and the assignment is commonly recorded at the IRS mileage rate, but not for a job with a W-2.',
        action: 'trip' as const,
        category: 'ground' as const,
        date: startDate,
        place: hospital?.location || hospital?.name || title,
      },
    ];
  });
}

/** The assignments to whose shifts the receipts are linked. */
function assignmentsOfReceipts(
  receipts: readonly Receipt[],
  { shifts = [], allocations = [] }: Records,
): ReadonlySet<Id | undefined> {
  const ids = new Set(receipts.map(({ id }) => id));
  // A shift that isn't found puts undefined into the set. That does no harm, as the set is asked
  // for the ids of assignments.
  return new Set(
    allocations
      .filter(({ receiptId }) => ids.has(receiptId))
      .map(({ shiftId }) => findById(shifts, shiftId)?.assignmentId),
  );
}

function commonCostSuggestions(
  { year, credentials, receipts }: Records,
  openLines: readonly CardTransaction[],
): DeductionSuggestion[] {
  // One receipt can settle several kinds, as its merchant, notes and text are searched for the
  // terms of each. Receipts that a rule made personal are passed over, so the cost is still asked
  // about.
  const recorded = new Set(
    receipts
      .filter((receipt) => yearOf(receipt.date) === year && !isPersonalByRule(receipt))
      .flatMap(costsMentioned),
  );
  // The agency that gave the certificate pays for the cover.
  if (credentials.some(({ type }) => type === 'malpractice_coi')) recorded.add('malpractice');

  return COMMON_COSTS.filter(({ kind }) => !recorded.has(kind)).map(
    ({ kind, terms, title, detail }) => {
      // What remains when no statement line fits: a general reminder without merchant, amount or
      // date.
      const suggestion = {
        id: `${kind}:${year}`,
        kind,
        title,
        detail,
        action: 'receipt' as const,
        category: 'other' as const,
      };
      // "Kaiser Dues" are none of a society.
      const isPaid = ({ description }: CardTransaction) =>
        terms.test(description) && (kind === 'health_insurance' || !isHealthInsurer(description));
      // The terms have no g flag, so test starts at the beginning of each description. With that
      // flag it would keep its position from one line to the next and could miss a match.
      const line = latestOf(openLines.filter(isPaid));
      if (!line) return suggestion;
      const merchant = merchantFromDescription(line.description);
      return {
        ...suggestion,
        detail: `${merchant} is on your statement without a receipt. ${detail}`,
        merchant,
        amountCents: line.amountCents,
        date: line.date,
        transactionId: line.id,
      };
    },
  );
}

/** The first of those with the latest date. */
function latestOf(lines: readonly CardTransaction[]): CardTransaction | undefined {
  // Date keys sort as text in the order of their days. The undefined at the start matters: without
  // it, reduce would throw on an empty list instead of returning undefined.
  return lines.reduce<CardTransaction | undefined>(
    (latest, line) => (latest && latest.date >= line.date ? latest : line),
    undefined,
  );
}
