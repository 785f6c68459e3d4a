import { nearestFirst } from '../assignments/assignment-shifts';
import { addDays, daysBetween, isWithin } from '../dates/calendar-days';
import { sumCents } from '../money/sums';
import type { Assignment } from '../records/assignment';
import type { Deposit, DepositApplication } from '../records/deposit';
import { compareText } from '../text/compare-text';
import { foldText } from '../text/fold-text';
import { appendTo } from '../values/append-to';
import { timesCents, type Cents } from '../values/cents';
import { rememberedByText } from '../values/remembered';
import { inDepositWindow, type OpenInvoice, type PayableInvoices } from './open-invoices';
import { payerKey, payersByAssignment, type PaidRecords } from './payers';

// Which open invoices a deposit is likely to pay, and how the money is shared out among those that
// the user chose.

/** How the amount of a deposit stands to that of the invoices. */
export type MatchKind = 'exact' | 'within_fees' | 'short';

export type DepositMatch = {
  /** Up to four of one payer, the earliest due first. */
  invoices: OpenInvoice[];
  kind: MatchKind;
  /** By how much the deposit exceeds the balances. */
  differenceCents: Cents;
  /** From 0 to 1. */
  score: number;
};

/** The lowest score that is worth showing. */
export const DEPOSIT_MATCH_THRESHOLD = 0.55;

/** Of one payer, the earliest due. Without these two bounds the search would never end. */
const INVOICES_PER_PAYER = 10;
const INVOICES_PER_MATCH = 4;

const KIND_WEIGHT: Readonly<Record<MatchKind, number>> = {
  exact: 0.5,
  within_fees: 0.4,
  short: 0.2,
};
const NAME_WEIGHT = 0.3;
const PROMPT_WEIGHT = 0.2;
const LATE_WEIGHT = 0.1;
/** Up to so many days after the due date, a payment counts as prompt. */
const PROMPT_DAYS = 15;

/**
 * What a deposit is likely to pay, or to have paid already; the likeliest first. The search takes
 * its time: ask only for what is shown.
 */
export function likelyMatches(
  deposit: Deposit,
  { open, paidByHand, payers }: PayableInvoices,
  limit = 3,
): DepositMatch[] {
  const leastNameScore = namedPayerScore(deposit, payers);
  const marked = matchPaidByHand(deposit, paidByHand, leastNameScore);
  // An invoice marked as paid on its very day may have had a part of it, as when another one that it
  // paid was deleted since. How much is left for others is then the user's to say.
  const paidThatDay = paidByHand.filter(({ invoice }) => invoice.paidOn === deposit.date);
  const payersThatDay = new Set(paidThatDay.map(({ payer }) => payerKey(payer)));
  const suggestions = depositMatchSuggestions(deposit, open, limit, leastNameScore).filter(
    ({ kind, invoices }) => kind !== 'short' || !payersThatDay.has(payerKey(invoices[0]!.payer)),
  );
  return (marked ? [marked, ...suggestions] : suggestions)
    .sort((a, b) => b.score - a.score)
    .slice(0, limit);
}

/**
 * The same where an assignment's expenses came to just the deposit. What is paid back is no part of
 * an invoice's payment.
 */
export function likelyMatchesBesideExpenses(
  deposit: Deposit,
  payable: PayableInvoices,
  limit = 3,
): DepositMatch[] {
  return likelyMatches(deposit, payable, Infinity)
    .filter(({ kind }) => kind !== 'short')
    .slice(0, limit);
}

/**
 * How much of its payer's name the bank must say for an invoice to be likely: as much as of a payer
 * whom it names. That one's pay pays nobody else's invoice, also when all of its own are paid.
 */
function namedPayerScore({ description }: Deposit, payers: readonly string[]): number {
  const named = payers.filter((payer) => isNamedIn(description, payer));
  return Math.max(0, ...named.map((payer) => payerNameSimilarity(payer, description)));
}

/** The likeliest of the open invoices first. */
export function depositMatchSuggestions(
  deposit: Deposit,
  openInvoices: readonly OpenInvoice[],
  limit = 3,
  leastNameScore = 0,
): DepositMatch[] {
  const byPayer = new Map<string, OpenInvoice[]>();
  for (const each of openInvoices) {
    if (!inDepositWindow(deposit, each.invoice)) continue;
    appendTo(byPayer, payerKey(each.payer), each);
  }
  return [...byPayer.values()]
    .flatMap((invoices) => {
      const considered = invoices.slice(0, INVOICES_PER_PAYER);
      const nameScore = payerNameSimilarity(considered[0]!.payer, deposit.description);
      if (nameScore < leastNameScore) return [];
      return payerCandidates(deposit.amountCents, considered).map((candidate) => ({
        ...candidate,
        score: scoreOf(deposit, candidate, nameScore),
      }));
    })
    .filter(({ score }) => score >= DEPOSIT_MATCH_THRESHOLD)
    .sort((a, b) => b.score - a.score || a.invoices.length - b.invoices.length)
    .slice(0, limit);
}

/**
 * The invoice that the user marked as paid with just this money, around the day on which it came:
 * surer than any open one of the same payer, but not than that of a payer whom the bank names.
 */
function matchPaidByHand(
  deposit: Deposit,
  paidByHand: readonly OpenInvoice[],
  leastNameScore: number,
): DepositMatch | undefined {
  const { amountCents, description } = deposit;
  return paidAround(deposit, paidByHand)
    .filter((each) => each.balanceCents === amountCents)
    .filter((each) => daysFromPayment(deposit, each) <= PROMPT_DAYS)
    .map((each) => ({ each, nameScore: payerNameSimilarity(each.payer, description) }))
    .filter(({ nameScore }) => nameScore >= leastNameScore)
    .map(({ each, nameScore }): DepositMatch => {
      const score = totalScore('exact', PROMPT_WEIGHT, nameScore);
      return { invoices: [each], kind: 'exact', differenceCents: 0, score };
    })
    .sort((a, b) => b.score - a.score)[0];
}

/** Those marked as paid that the deposit can be for, the nearest to its date first. */
export function paidAround(deposit: Deposit, paidByHand: readonly OpenInvoice[]): OpenInvoice[] {
  return paidByHand
    .filter(({ invoice }) => inDepositWindow(deposit, invoice))
    .sort((a, b) => daysFromPayment(deposit, a) - daysFromPayment(deposit, b));
}

function daysFromPayment({ date }: Deposit, { invoice }: OpenInvoice): number {
  return Math.abs(daysBetween(invoice.paidOn ?? date, date));
}

type Candidate = Omit<DepositMatch, 'score'>;

function scoreOf({ date }: Deposit, { invoices, kind }: Candidate, nameScore: number): number {
  const isPrompt = invoices.some(({ invoice: { sentOn, dueOn } }) =>
    isWithin(date, sentOn, addDays(dueOn, PROMPT_DAYS)),
  );
  return totalScore(kind, isPrompt ? PROMPT_WEIGHT : LATE_WEIGHT, nameScore);
}

function totalScore(kind: MatchKind, timingWeight: number, nameScore: number): number {
  const score = KIND_WEIGHT[kind] + timingWeight + NAME_WEIGHT * nameScore;
  // 0.545 is a little less in binary, and must still be 0.55.
  return Math.round(Number((score * 100).toPrecision(12))) / 100;
}

/** What of one payer's invoices the amount may be for. */
function payerCandidates(depositCents: Cents, invoices: readonly OpenInvoice[]): Candidate[] {
  const found: Candidate[] = [];
  const grow = (chosen: readonly OpenInvoice[], chosenCents: Cents, from: number) => {
    for (let i = from; i < invoices.length; i += 1) {
      const next = [...chosen, invoices[i]!];
      const totalCents = chosenCents + invoices[i]!.balanceCents;
      const kind = amountKind(depositCents, totalCents);
      if (kind && kind !== 'short') {
        found.push({ invoices: next, kind, differenceCents: depositCents - totalCents });
      } else if (totalCents > depositCents) {
        // Every further invoice only makes it more.
        continue;
      }
      if (next.length < INVOICES_PER_MATCH) grow(next, totalCents, i + 1);
    }
  };
  grow([], 0, 0);
  const partPayment = partPaymentOf(depositCents, invoices);
  return partPayment ? [...found, partPayment] : found;
}

/** Who pays a part pays the earliest first: the deposit ends in the middle of the last of these. */
function partPaymentOf(
  depositCents: Cents,
  invoices: readonly OpenInvoice[],
): Candidate | undefined {
  let totalCents = 0;
  for (const [i, { balanceCents }] of invoices.slice(0, INVOICES_PER_MATCH).entries()) {
    totalCents += balanceCents;
    if (totalCents <= depositCents) continue;
    if (amountKind(depositCents, totalCents) !== 'short') return undefined;
    const differenceCents = depositCents - totalCents;
    return { invoices: invoices.slice(0, i + 1), kind: 'short', differenceCents };
  }
  return undefined;
}

/** Nothing when the deposit is too much, or less than half of what is owed. */
function amountKind(depositCents: Cents, totalCents: Cents): MatchKind | undefined {
  if (depositCents === totalCents) return 'exact';
  const feeCents = Math.max(100, timesCents(totalCents, 0.01));
  if (Math.abs(depositCents - totalCents) <= feeCents) return 'within_fees';
  return depositCents < totalCents && depositCents * 2 >= totalCents ? 'short' : undefined;
}

/** The assignments that a deposit may be for: those of a payer whom the bank names come first. */
export function assignmentsByLikelyPayer(deposit: Deposit, records: PaidRecords): Assignment[] {
  const payers = payersByAssignment(records);
  const likeness = ({ id }: Assignment) =>
    payerNameSimilarity(payers.get(id)!.name, deposit.description);
  return nearestFirst(records.assignments, deposit.date).sort((a, b) => likeness(b) - likeness(a));
}

/** How much of a payer's name a bank's description holds, from 0 to 1. */
export function payerNameSimilarity(payer: string, description: string): number {
  const [name, bank] = [nameForms(payer), nameForms(description)];
  if (isWhollyIn(bank, name)) return 1;
  if (name.words.size === 0) return 0;
  return [...name.words].filter((word) => bank.words.has(word)).length / name.words.size;
}

/** "MERCY HOSP" names Mercy Hospital, "HOSPITAL PAYROLL" may be any: the first word tells. */
function isNamedIn(description: string, payer: string): boolean {
  const [name, bank] = [nameForms(payer), nameForms(description)];
  return bank.words.has(name.first) || isWhollyIn(bank, name);
}

/** Banks also write a name as one word. */
function isWhollyIn(bank: NameForms, { compact }: NameForms): boolean {
  return compact.length >= 4 && bank.compact.includes(compact);
}

/** Words that say nothing about who pays. */
// prettier-ignore
const STOP_WORDS = new Set([
  'ach', 'credit', 'deposit', 'dep', 'payment', 'pmt', 'ppd', 'ccd', 'corp', 'inc', 'llc', 'ltd',
  'co', 'the', 'and', 'from', 'transfer', 'direct', 'group', 'services',
]);

type NameForms = {
  compact: string;
  words: ReadonlySet<string>;
  /** The first of the words; empty when none tells who pays. */
  first: string;
};

const nameForms = rememberedByText((text): NameForms => {
  const words = foldText(text).split(/[^a-z0-9]+/);
  const telling = words.filter(
    (word) => word.length >= 3 && !/^\d+$/.test(word) && !STOP_WORDS.has(word),
  );
  return { compact: words.join(''), words: new Set(telling), first: telling[0] ?? '' };
});

export type DepositAllocation = {
  /** The earliest due first. */
  applications: DepositApplication[];
  /** How much of the chosen balances stays open. Of an invoice marked as paid, nothing does. */
  shortCents: Cents;
  /** What of that nothing is left for: it stays open whatever the user accepts. */
  untouchedCents: Cents;
  /** How much of the deposit is left over. */
  overCents: Cents;
};

/** Pays the chosen invoices out of a deposit, the earliest due first, until nothing is left. */
export function allocateDeposit(
  depositCents: Cents,
  chosen: readonly OpenInvoice[],
): DepositAllocation {
  const applications: DepositApplication[] = [];
  let leftCents = depositCents;
  const inOrder = [...chosen].sort((a, b) => compareText(a.invoice.dueOn, b.invoice.dueOn));
  for (const { assignmentId, invoice, balanceCents } of inOrder) {
    const amountCents = Math.min(balanceCents, leftCents);
    if (amountCents <= 0) break;
    applications.push({ assignmentId, invoiceId: invoice.id, amountCents });
    leftCents -= amountCents;
  }
  const stillOpen = inOrder.map(({ invoice, balanceCents }, i) =>
    invoice.paidOn ? 0 : balanceCents - (applications[i]?.amountCents ?? 0),
  );
  return {
    applications,
    shortCents: sumCents(stillOpen),
    untouchedCents: sumCents(stillOpen.slice(applications.length)),
    overCents: Math.max(0, leftCents),
  };
}
