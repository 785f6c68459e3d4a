import { addDays, daysBetween, isWithin } from '../dates/calendar-days';
import { sumCents } from '../money/sums';
import type { Invoice } from '../records/assignment';
import type { Deposit, DepositApplication } from '../records/deposit';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { isSame } from '../values/is-same';
import { remembered, rememberedByText } from '../values/remembered';
import { feeCents } from './deposits';
import { saysInvoiceNumber } from './invoice-numbers';
import { inDepositWindow, type OpenInvoice, type PayableInvoices } from './open-invoices';
import { isNamedIn, payerNameSimilarity } from './payer-in-bank-text';
import { payerKey } from './payers';

// Which invoices a deposit is likely to pay, or to have paid, and how the money is shared out among
// those that the user chose.

/** How the amount of a deposit stands to that of the invoices. */
export type MatchKind = 'exact' | 'within_fees' | 'short' | 'more';

export type DepositMatch = {
  /** Of one payer, the earliest due first. */
  invoices: OpenInvoice[];
  /** How many of them nobody has marked as paid. */
  openCount: number;
  kind: MatchKind;
  /** By how much the deposit exceeds the balances. */
  differenceCents: Cents;
  /** From 0 to 1, and 1 more where the bank's text says the invoices' numbers. */
  score: number;
};

/** The lowest score that is worth showing. */
export const DEPOSIT_MATCH_THRESHOLD = 0.55;

/** Without these two bounds the search for several invoices would never end. */
const COMBINED_INVOICES = 12;
const INVOICES_PER_MATCH = 4;

const KIND_WEIGHT: Readonly<Record<MatchKind, number>> = {
  exact: 0.5,
  within_fees: 0.4,
  short: 0.2,
  more: 0.2,
};
const NUMBER_WEIGHT = 1;
const NAME_WEIGHT = 0.3;
const PROMPT_WEIGHT = 0.2;
const LATE_WEIGHT = 0.1;
/** Up to so many days after the due date, a payment counts as prompt. */
const PROMPT_DAYS = 15;
/**
 * So many days before its money came, an invoice may have been marked as paid. It may be marked
 * however late: the form proposes the day on which the user gets to it.
 */
const MARKED_EARLY_DAYS = 15;

/**
 * What a deposit is likely to pay, or to have paid where the user marked that by hand; the likeliest
 * first. The search takes its time: ask only for what is shown.
 */
export function likelyMatches(
  deposit: Deposit,
  payable: PayableInvoices,
  limit = 3,
): DepositMatch[] {
  const leastNameScore = namedPayerScore(deposit, payable.payers);
  const byPayer = new Map<string, OpenInvoice[]>();
  for (const each of [...paidAround(deposit, payable.paidByHand), ...payable.open]) {
    if (!inDepositWindow(deposit, each.invoice) || isForAnother(deposit, each, payable)) continue;
    appendTo(byPayer, payerKey(each.payer), each);
  }
  return [...byPayer.values()]
    .flatMap((invoices) => {
      const nameScore = payerNameSimilarity(invoices[0]!.payer, deposit.description);
      return nameScore < leastNameScore ? [] : matchesOfPayer(deposit, invoices, nameScore);
    })
    .filter(({ score }) => score >= DEPOSIT_MATCH_THRESHOLD)
    .sort(likelierFirst)
    .slice(0, limit)
    .map((match) => ({ ...match, invoices: inOrderOfDueDate(match.invoices) }));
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
 * The same while claims for expenses are awaited. Agencies often pay the work and its expenses at
 * once, to the cent, which would pass for a part payment of more invoices.
 */
export function likelyMatchesWithExpenses(
  deposit: Deposit,
  payable: PayableInvoices,
  claims: readonly Cents[],
  limit = 3,
): DepositMatch[] {
  const matches = likelyMatches(deposit, payable, limit);
  if (matches[0] && matches[0].kind !== 'short') return matches;
  const withExpenses = claims.flatMap((claimCents) =>
    likelyMatches({ ...deposit, amountCents: deposit.amountCents - claimCents }, payable)
      .filter(({ kind }) => kind === 'exact')
      .map((match): DepositMatch => ({ ...match, kind: 'more', differenceCents: claimCents })),
  );
  return [...withExpenses, ...matches].slice(0, limit);
}

function likelierFirst(a: DepositMatch, b: DepositMatch): number {
  return (
    b.score - a.score ||
    // A fee makes a deposit smaller, never larger.
    Number(a.differenceCents > 0) - Number(b.differenceCents > 0) ||
    // What the user marked was paid, and what is open may still have to be asked for.
    a.openCount - b.openCount ||
    Math.abs(a.differenceCents) - Math.abs(b.differenceCents)
  );
}

function inOrderOfDueDate(invoices: readonly OpenInvoice[]): OpenInvoice[] {
  return [...invoices].sort((a, b) => compareText(a.invoice.dueOn, b.invoice.dueOn));
}

/**
 * How much of its payer's name the bank must say for an invoice to be likely. Where the bank names some
 * payer, it is as much as of that name: such a deposit pays nobody else's invoice, even when all of that
 * payer's own are paid.
 */
function namedPayerScore({ description }: Deposit, payers: readonly string[]): number {
  const named = payers.filter((payer) => isNamedIn(payer, description));
  return Math.max(0, ...named.map((payer) => payerNameSimilarity(payer, description)));
}

/** Whether the bank says the number of an invoice with another deposit, and not with this one. */
function isForAnother(
  { description }: Deposit,
  { invoice, payer }: OpenInvoice,
  { payers, undecided }: PayableInvoices,
): boolean {
  const { reference = '' } = invoice;
  const isSaidOfOther = depositsSaying(undecided)(reference).some(
    (other) =>
      inDepositWindow(other, invoice) &&
      payerNameSimilarity(payer, other.description) >= namedPayerScore(other, payers),
  );
  return isSaidOfOther && !saysInvoiceNumber(description, reference);
}

const depositsSaying = remembered((deposits: readonly Deposit[]) => {
  // Most numbers are in none of them, which one look at all tells.
  const descriptions = deposits.map(({ description }) => description).join('\n');
  return rememberedByText((reference) =>
    saysInvoiceNumber(descriptions, reference)
      ? deposits.filter(({ description }) => saysInvoiceNumber(description, reference))
      : [],
  );
});

/** Those marked as paid that the deposit can be for, the nearest to its date first. */
export function paidAround(deposit: Deposit, paidByHand: readonly OpenInvoice[]): OpenInvoice[] {
  return paidByHand
    .filter(({ invoice }) => inDepositWindow(deposit, invoice))
    .sort((a, b) => daysFromPayment(deposit, a) - daysFromPayment(deposit, b));
}

function daysFromPayment({ date }: Deposit, { invoice }: OpenInvoice): number {
  return Math.abs(daysBetween(invoice.paidOn ?? date, date));
}

/** What of one payer's invoices the deposit may be for; those marked as paid come first. */
function matchesOfPayer(
  deposit: Deposit,
  invoices: readonly OpenInvoice[],
  nameScore: number,
): DepositMatch[] {
  const { amountCents, date, description } = deposit;
  const isNumbered = ({ invoice }: OpenInvoice) =>
    saysInvoiceNumber(description, invoice.reference);
  const numbered = invoices.filter(isNumbered);
  const markedFrom = addDays(date, -MARKED_EARLY_DAYS);
  const others = invoices
    .filter((each) => !numbered.includes(each))
    .filter(({ invoice: { paidOn = markedFrom } }) => paidOn >= markedFrom);

  const found = fittingCandidates(amountCents, [...numbered, ...others]);
  // A deposit that may have paid a marked one is no part payment of others.
  const isAllOpen = others.every(({ invoice }) => !invoice.paidOn);
  const guess =
    numbered.length > 0
      ? candidateOf(amountCents, numbered)
      : isAllOpen && partPaymentOf(amountCents, others);
  if (guess && !found.some((each) => isSame(each.invoices, guess.invoices))) found.push(guess);

  return found.map((candidate) => {
    const isAsNumbered =
      numbered.length > 0 && numbered.every((each) => candidate.invoices.includes(each));
    return {
      ...candidate,
      openCount: candidate.invoices.filter(({ invoice }) => !invoice.paidOn).length,
      score: scoreOf(date, candidate, nameScore) + (isAsNumbered ? NUMBER_WEIGHT : 0),
    };
  });
}

type Candidate = Pick<DepositMatch, 'invoices' | 'kind' | 'differenceCents'>;

/** Hundreds of sets ask for that of the same invoice. */
const lastPromptDay = remembered(({ dueOn }: Invoice) => addDays(dueOn, PROMPT_DAYS));

function scoreOf(date: DateKey, { invoices, kind }: Candidate, nameScore: number): number {
  const isPrompt = invoices.some(
    ({ invoice }) =>
      invoice.paidOn !== undefined || isWithin(date, invoice.sentOn, lastPromptDay(invoice)),
  );
  const timingWeight = isPrompt ? PROMPT_WEIGHT : LATE_WEIGHT;
  const score = KIND_WEIGHT[kind] + timingWeight + NAME_WEIGHT * nameScore;
  // 0.545 is a little less in binary, and must still be 0.55.
  return Math.round(Number((score * 100).toPrecision(12))) / 100;
}

/**
 * The sets of invoices that come to the amount, give or take a fee. Payers pay in order: of two sets,
 * the one whose last invoice comes first is the likelier.
 */
function fittingCandidates(depositCents: Cents, invoices: readonly OpenInvoice[]): Candidate[] {
  const found: Candidate[] = [];
  const grow = (chosen: readonly OpenInvoice[], chosenCents: Cents, before: number) => {
    for (let i = 0; i < before; i += 1) {
      const next = [invoices[i]!, ...chosen];
      const totalCents = chosenCents + invoices[i]!.balanceCents;
      const kind = amountKind(depositCents, totalCents);
      if (kind === 'exact' || kind === 'within_fees') {
        found.push({ invoices: next, kind, differenceCents: depositCents - totalCents });
      } else if (totalCents > depositCents) {
        // Every further invoice only makes it more.
        continue;
      }
      if (next.length < INVOICES_PER_MATCH && i < COMBINED_INVOICES) grow(next, totalCents, i);
    }
  };
  grow([], 0, invoices.length);
  return found;
}

function candidateOf(depositCents: Cents, invoices: OpenInvoice[]): Candidate {
  const totalCents = sumCents(invoices.map(({ balanceCents }) => balanceCents));
  return {
    invoices,
    kind: amountKind(depositCents, totalCents),
    differenceCents: depositCents - totalCents,
  };
}

/**
 * Who pays a part pays the earliest first: the deposit ends in the middle of the last of these. One
 * of less than half of what is owed is for something else.
 */
function partPaymentOf(
  depositCents: Cents,
  invoices: readonly OpenInvoice[],
): Candidate | undefined {
  let totalCents = 0;
  for (const [i, { balanceCents }] of invoices.slice(0, INVOICES_PER_MATCH).entries()) {
    totalCents += balanceCents;
    if (totalCents <= depositCents) continue;
    return depositCents * 2 < totalCents
      ? undefined
      : candidateOf(depositCents, invoices.slice(0, i + 1));
  }
  return undefined;
}

function amountKind(depositCents: Cents, totalCents: Cents): MatchKind {
  if (depositCents === totalCents) return 'exact';
  if (Math.abs(depositCents - totalCents) <= feeCents(totalCents)) return 'within_fees';
  return depositCents < totalCents ? 'short' : 'more';
}

export type DepositAllocation = {
  /** The earliest due first. */
  applications: DepositApplication[];
  /** How much of the chosen balances stays open. Of an invoice marked as paid, nothing does. */
  shortCents: Cents;
  /** What of that nothing is left for: it stays open whatever the user accepts. */
  untouchedCents: Cents;
  /** Nothing is missing but what a bank may have kept. */
  isAllButFee: boolean;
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
  const shortCents = sumCents(stillOpen);
  const untouchedCents = sumCents(stillOpen.slice(applications.length));
  const askedCents = sumCents(chosen.map(({ balanceCents }) => balanceCents));
  return {
    applications,
    shortCents,
    untouchedCents,
    isAllButFee: untouchedCents === 0 && shortCents <= feeCents(askedCents),
    overCents: Math.max(0, leftCents),
  };
}
