import { twoDigits } from '@/domain/dates/calendar-days';
import { monthNumber } from '@/domain/dates/find-dates';
import { sumCents } from '@/domain/money/sums';
import { REVIEW_CONFIDENCE_THRESHOLD } from '@/domain/receipts/reading/field-review';
import { foldText } from '@/domain/text/fold-text';
import type { Cents } from '@/domain/values/cents';
import { clamp } from '@/domain/values/clamp';
import type { DateKey } from '@/domain/values/date-key';
import { presentFields } from '@/domain/values/present-fields';
import { err, ok, type Result } from '@/domain/values/result';
import { isValidDateKey } from '@/domain/values/valid-date-key';
import type {
  FolioParse,
  ReceiptLine,
  ReceiptLineCategory,
  UnmatchedLineReason,
  UnmatchedReceiptLine,
} from './folio';

// The server reads folios with this. They come by e-mail from anyone, so no rule may take longer
// than in proportion to the text, whatever stands in it.

const SUMMARY_KINDS = ['total', 'payments', 'balance'] as const;
type SummaryKind = (typeof SUMMARY_KINDS)[number];

/** What a hotel's itemised bill lists, and whether that agrees with the totals it states. */
export function parseFolioText(text: string): Result<FolioParse, 'empty' | 'no_line_items'> {
  const texts = text
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .filter((line) => line !== '');
  if (texts.length === 0) return err('empty');

  const lines: ReceiptLine[] = [];
  const unmatched: UnmatchedReceiptLine[] = [];
  const summaries: (Summary & { raw: string })[] = [];
  for (const raw of texts) {
    const reading = readLine(raw);
    if (reading === null) continue;
    if (typeof reading === 'string') unmatched.push({ raw, reason: reading });
    else if ('kind' in reading) summaries.push({ ...reading, raw });
    else lines.push({ ...reading, raw });
  }
  if (lines.length + unmatched.length + summaries.length === 0) return err('no_line_items');

  const stated: StatedFigures = {};
  for (const kind of SUMMARY_KINDS) {
    const found = summaries.filter((summary) => summary.kind === kind);
    const cents = found[0]?.cents;
    if (found.every((summary) => summary.cents === cents)) stated[kind] = cents;
    else for (const { raw } of found) unmatched.push({ raw, reason: 'conflicting_summary' });
  }
  return ok({ lines, unmatched, ...compared(lines, stated) });
}

export function receiptLineNeedsReview({ confidence }: ReceiptLine): boolean {
  return confidence < REVIEW_CONFIDENCE_THRESHOLD;
}

/** A figure that the folio itself states. */
type Summary = { kind: SummaryKind; cents: Cents };
type Reading = Omit<ReceiptLine, 'raw'> | Summary | UnmatchedLineReason | null;

/** What a line holds, or why it can't be taken. A line of mere words holds nothing. */
function readLine(raw: string): Reading {
  // Many folios are typeset with a true minus sign; without it a credit becomes a charge.
  // A space may follow it. One after a hyphen makes that a line which leads to the amount.
  const line = raw
    .replace(/(?<!\u2212)\u2212 (?=(?:\p{Sc}|[A-Z]{3})? ?\d)/gu, '-')
    .replace(/[\u2010\u2011\u2212]/g, '-');
  const dated = leadingDate(line);
  if (dated === null) return readUndated(line);
  return typeof dated === 'string' ? dated : readDated(dated);
}

function readDated({ date, rest }: Dated): Reading {
  const [amount, ...others] = amountsIn(rest);
  if (!amount) return 'no_amount';
  if (others.length > 0) return 'multiple_amounts';
  if (amount.end < rest.length) return 'amount_not_last';

  const description = withoutLeader(rest.slice(0, amount.start));
  const words = foldText(description);
  const amountCents = amount.cents;
  if (!/[a-z]/i.test(description)) return 'no_description';
  if (SUMMARY_WORDS.test(words)) return 'unrecognized_summary';
  if (amountCents > 0 && UNCLEAR_SIGN.test(rest.slice(0, amount.start).slice(-8))) {
    return 'ambiguous_sign';
  }
  const isPayment = PAYMENT_WORDS.test(words);
  if (amountCents > 0 && (isPayment || CREDIT_WORDS.test(words))) return 'ambiguous_sign';
  if (isPayment) {
    return { date, description, amountCents, category: 'payment', confidence: 0.9 };
  }
  return { date, description, amountCents, ...categoryOf(words) };
}

function readUndated(line: string): Reading {
  const [amount, ...others] = amountsIn(line);
  if (!amount) return null;
  if (others.length === 0 && amount.end === line.length) {
    const label = withoutLeader(line.slice(0, amount.start)).toLowerCase();
    const summary = SUMMARY_LABELS.find(([, labels]) => labels.test(label));
    if (summary) return { kind: summary[0], cents: amount.cents };
  }
  return SUMMARY_WORDS.test(foldText(line)) ? 'unrecognized_summary' : 'no_date';
}

/** A description without the dots or dashes that lead from it to its amount. */
function withoutLeader(text: string): string {
  // A pattern for the end of a text would look at a long run of dots once for each of them.
  let end = text.length;
  while (end > 0 && ':*=. -\u2013\u2014'.includes(text.charAt(end - 1))) end -= 1;
  return text.slice(0, end);
}

type Dated = { date: DateKey; rest: string };

// prettier-ignore
const MONTHS = [
  'january', 'february', 'march', 'april', 'may', 'june', 'july', 'august', 'september',
  'october', 'november', 'december',
];
/** Folios cut the names of months to any length from three letters. */
const MONTH = MONTHS.flatMap((name) =>
  Array.from(name.slice(2), (_letter, index) => name.slice(0, index + 3)),
).join('|');

const DATES = [
  // 2025-03-05
  String.raw`(?<year>\d{4})-(?<month>\d\d)-(?<day>\d\d)`,
  // 3/5/25
  String.raw`(?<month>\d{1,2})[/-](?<day>\d{1,2})[/-](?<year>\d{4}|\d\d)`,
  // 5 Mar 2025
  String.raw`(?<day>\d{1,2})[- ](?<month>${MONTH})\.?[- ](?<year>\d{4}|\d\d)`,
  // Mar. 5, 2025
  String.raw`(?<month>${MONTH})\.? (?<day>\d{1,2}),? (?<year>\d{4})`,
].map(atStart);

const DATE_WITHOUT_YEAR = atStart(
  String.raw`\d{1,2}[/-]\d{1,2}|\d{1,2}[- ](?:${MONTH})\.?|(?:${MONTH})\.? \d{1,2}`,
);

function atStart(form: string): RegExp {
  return new RegExp(`^(?:${form})(?= |$)`, 'i');
}

function leadingDate(line: string): Dated | 'invalid_date' | 'date_without_year' | null {
  for (const form of DATES) {
    const match = form.exec(line);
    if (!match) continue;
    const { year = '', month = '', day = '' } = match.groups ?? {};
    const date = `${year.padStart(4, '20')}-${monthNumber(month)}-${twoDigits(Number(day))}`;
    if (!isValidDateKey(date)) return 'invalid_date';
    return { date, rest: line.slice(match[0].length).trim() };
  }
  return DATE_WITHOUT_YEAR.test(line) ? 'date_without_year' : null;
}

// A longer number is no amount: its cents would no longer be exact.
const WHOLE = String.raw`\d{1,10}|\d{1,3}(?:,\d{3}){1,2}|\d(?:,\d{3}){3}`;
const FIGURE = String.raw`-?(?:\$ ?)?-?(?:${WHOLE})\.\d\d`;
/**
 * Parentheses make an amount negative, and show where it begins, whatever they touch. Other figures
 * may be the end of a number or a name: "1.234.50", "A1.50".
 */
const AMOUNT = new RegExp(
  String.raw`(?:\$?\( ?(?<enclosed>${FIGURE}) ?\)|(?<![\p{L}\p{N}_.,$-])(?<open>${FIGURE})\)?)` +
    String.raw`(?<credit> ?cr)?(?![\p{L}\p{N}_.,%])`,
  'giu',
);

/** What stands before an amount that may be a credit: "-€", "(USD ", "$ - ", "CR ". */
const UNCLEAR_SIGN =
  /(?:(?<![\p{L}\p{N}])[-\u2012-\u2015]|\( ?)(?:\p{Sc}|[A-Z]{3}) ?$|\p{Sc} ?- $|\b[Cc][Rr]\W{0,3}$/u;

type Amount = { cents: Cents; start: number; end: number };

function amountsIn(text: string): Amount[] {
  // A dash is a minus here alone: in "03/05–07" it makes no year of the 7th.
  const signed = text.replace(/[\u2012-\u2015]/g, '-');
  return Array.from(signed.matchAll(AMOUNT), ({ 0: match, index, groups = {} }) => {
    const { enclosed, open = '', credit } = groups;
    const figure = enclosed ?? open;
    const cents = Number(figure.replace(/\D/g, ''));
    const isCredit = enclosed !== undefined || credit !== undefined || figure.includes('-');
    return { cents: isCredit ? 0 - cents : cents, start: index, end: index + match.length };
  });
}

/** Finds one of the words in folded text. */
function wholeWords(words: string): RegExp {
  return new RegExp(String.raw`(?<![\p{L}\p{N}_])(?:${words})(?![\p{L}\p{N}_])`, 'u');
}

const SUMMARY_WORDS = wholeWords('subtotal|totals?|balance');

const SUMMARY_LABELS: readonly (readonly [SummaryKind, RegExp])[] = [
  ['payments', /^total (?:payments|paid|credits and payments|payments and credits)$/],
  ['total', /^(?:grand |folio )?total(?: charges| amount)?$/],
  ['balance', /^(?:balance(?: due| owing)?|amount due)$/],
];

const PAYMENT_WORDS = wholeWords(
  'payments?|paid|visa|master ?card|mc|amex|american express|discover|cash|deposit',
);

const CREDIT_WORDS = wholeWords('credits?|refund(?:ed)?');

/** Of several categories, the first in this order holds. */
const CATEGORY_WORDS: readonly (readonly [ReceiptLineCategory, RegExp])[] = [
  ['tax', wholeWords('tax|taxes|occupancy|vat|gst|hst|tourism|assessment|levy')],
  [
    'meal',
    wholeWords(
      'room service|restaurant|dining|breakfast|lunch|dinner|bar|lounge|cafe|coffee|food|' +
        'beverage|mini ?bar|market|grill|bistro',
    ),
  ],
  ['parking', wholeWords('parking|valet|garage|self[ -]park')],
  ['room', wholeWords('(?<!in-)(?:room(?! service)|accommodations?|lodging|nightly|suite)')],
];

function categoryOf(words: string): Pick<ReceiptLine, 'category' | 'confidence'> {
  const [first, ...others] = CATEGORY_WORDS.filter(([, pattern]) => pattern.test(words));
  if (!first) return { category: 'other', confidence: 0.6 };
  return { category: first[0], confidence: others.length === 0 ? 0.9 : 0.7 };
}

type StatedFigures = { [Kind in SummaryKind]?: Cents };

/** The sums of the lines beside the stated figures, all of which must agree to the cent. */
function compared(
  lines: readonly ReceiptLine[],
  { total, payments, balance }: StatedFigures,
): Pick<FolioParse, 'totals' | 'balanced'> {
  const chargesCents = sumOf(lines.filter(({ category }) => category !== 'payment'));
  const paymentsCents = sumOf(lines.filter(({ category }) => category === 'payment'));
  const dueCents = chargesCents + paymentsCents;
  const overTotal = total === undefined ? undefined : chargesCents - total;
  const overBalance = balance === undefined ? undefined : dueCents - balance;
  const totals = {
    chargesCents,
    paymentsCents,
    reportedTotalCents: total,
    reportedPaymentsCents: payments,
    reportedBalanceCents: balance,
    differenceCents: overTotal ?? overBalance,
  };
  const agrees = (payments ?? paymentsCents) === paymentsCents && !overTotal && !overBalance;
  return {
    totals: presentFields(totals),
    balanced: totals.differenceCents !== undefined && agrees,
  };
}

/** Enough crafted lines would add up to more than a record can hold. */
const MOST_CENTS = 1e15;

function sumOf(lines: readonly ReceiptLine[]): Cents {
  return clamp(sumCents(lines.map(({ amountCents }) => amountCents)), -MOST_CENTS, MOST_CENTS);
}
