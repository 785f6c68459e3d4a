import { parseAmountToCents } from '../../money/parse-amount';
import { sumCents } from '../../money/sums';
import type { ExtractedField } from '../../records/draft';
import type { Cents } from '../../values/cents';

type ReadCents = ExtractedField<Cents>;

/** The total and the tax in the text of a receipt, whose blanks are single ones. */
export function readAmounts(text: string): { total: ReadCents; tax: ReadCents } {
  const amounts = amountsIn(text);
  return { total: totalOf(text, amounts), tax: taxOf(text, amounts) };
}

const NOTHING: ReadCents = { value: null, confidence: 0 };

/** Too little for the amount to be saved unseen. */
const UNSURE = 0.7;

/**
 * A figure with exactly two decimals. "$3.499" is a price by the gallon, "8.25%" a rate, and
 * "800.555.0123" a telephone number. In "l2.50" the first digit was misread.
 */
const FIGURE = /(?<!\d[.,]?|\b[IlO])(?:\d{1,3}(?:,\d{3})+|\d+)\.\d\d(?!\.?\d| ?%)/g;

// A minus counts only where it touches the amount. Several in a row are a line that leads to it.
const MINUS_BEFORE = /(?:^|[^-\d])-(?:\$ ?)?$|\$ ?-$/;
const CREDIT_AFTER = /^(?:-(?![-$\d])| -(?:\n|$)| ?cr\b)/i;

/**
 * The amounts in a text by their places: that of the dollar sign, or else of the first digit. Where
 * parentheses stand for a minus it is theirs, and no label finds an amount there.
 */
type Amounts = ReadonlyMap<number, Cents>;

function amountsIn(text: string): Amounts {
  const amounts = new Map<number, Cents>();
  for (const { 0: figure, index } of text.matchAll(FIGURE)) {
    const end = index + figure.length;
    const before = text.slice(Math.max(0, index - 4), index);
    const isCredit = MINUS_BEFORE.test(before) || CREDIT_AFTER.test(text.slice(end, end + 4));
    const cents = parseAmountToCents(figure);
    const sign = /\(?(?:\$ ?-?)?$/.exec(before)?.[0] ?? '';
    if (cents !== null) amounts.set(index - sign.length, isCredit ? 0 - cents : cents);
  }
  return amounts;
}

// Beside one of these, "total" counts something else than what the user pays.
const PARTS =
  '(?:sales |pre)?tax(?:es|able)?|vat|gst|hst|savings|(?:you )?saved|coupons?|rewards|points|' +
  'discounts?|deposits?|tips?|gratuit(?:y|ies)|food|beverages?|bar|items?|qty|quantity';
const NOT_AFTER =
  String.raw`(?<!\bsub[\s.-]{1,3}|` +
  String.raw`\b(?:nightly|estimated|pre-?auth|hold|ytd|included in|${PARTS})[ -]{1,3})`;
const LESS = 'before|without|w/o|pre|non|exc?|excl|exclud(?:e[ds]?|ing)|exclusive';
const MEASURES =
  'gal(?:lon)?s?|lit(?:er|re)s?|vol(?:ume)?|kwh|energy|miles|mileage|time|hours|hrs|days|nights|' +
  'weight|lbs|pieces|pcs|units';
const NOT_BEFORE =
  String.raw`(?![ :-]{1,3}(?:per|tendered|${MEASURES}|${PARTS})\b)` +
  String.raw`(?![ :(-]{1,3}(?:(?:sales|amount|amt|price)[ :(-]{1,3})?(?:${LESS})\b)`;

function totalLabels(labels: string): RegExp {
  return new RegExp(String.raw`${NOT_AFTER}\b(?:${labels})\b${NOT_BEFORE}`, 'gi');
}

/** The surest labels first. */
const TOTALS: readonly (readonly [labels: RegExp, confidence: number])[] = [
  [totalLabels('grand total|total charged|amount charged|total paid|amount paid|you paid'), 0.95],
  [totalLabels('amount due|balance due|total due'), 0.9],
  [totalLabels('total'), 0.88],
];

const CHANGE = /\bchange\b(?! fee)/gi;
const HANDED_OVER = /\b(?:total|amount|you) paid\b/gi;
// The end of the card's number may stand before the amount: "VISA ****4242 12.96".
const PAYMENT =
  /\b(?:cash|credit|debit|card|visa|mastercard|amex|discover|tendered|received|paid)\b(?:(?: ending in)?[ *x#]{0,20}\d{4}\b(?!\.))?/gi;

function totalOf(text: string, amounts: Amounts): ReadCents {
  const change = Math.abs(labelled(text, CHANGE, amounts)[0] ?? 0);
  // Where change came back, what was paid in cash is more than the price.
  const priced = change > 0 ? text.replace(HANDED_OVER, (label) => ' '.repeat(label.length)) : text;
  const groups = TOTALS.map(([labels, confidence]) => {
    const [place = -1, ...others] = placesBehind(labels, priced, amounts);
    const centsAt = (at: number) => amounts.get(at) ?? 0;
    return { place, total: centsAt(place), others: others.map(centsAt), confidence };
  });
  const refunds = isRefund(text, amounts);
  const payments = labelled(text, PAYMENT, amounts).map(Math.abs);
  const first = groups.find(({ total }) => total > 0);
  const isSure =
    first !== undefined &&
    first.others.every((cents) => cents === first.total || cents === 0) &&
    isHighest(first.total, change, amounts) &&
    agreesWithLinesAbove(first.place, text, amounts) &&
    isWhatWasPaid(first.total + change, payments) &&
    !changesLater(first.total, text, amounts) &&
    !refunds;
  if (isSure) return { value: first.total, confidence: first.confidence };

  // Of several totals, the one that was paid is the price.
  const totals = new Set(groups.flatMap(({ total, others }) => [total, ...others]));
  const total =
    payments.map((cents) => cents - change).find((cents) => cents > 0 && totals.has(cents)) ??
    first?.total;
  if (total !== undefined) return { value: total, confidence: UNSURE };
  const refunded = refunds ? allRefunded(amounts) : 0;
  if (refunded > 0) return { value: -refunded, confidence: UNSURE };
  return largestPrice(amounts, refunds ? [] : [...payments, ...paidInFull(amounts)], change);
}

/** The largest amount, if all have a minus. Beside a charge, nobody knows which one counts. */
function allRefunded(amounts: Amounts): Cents {
  const figures = [...amounts.values()];
  return figures.some((cents) => cents > 0) ? 0 : largest(figures.map(Math.abs));
}

/** The sum of all charges, if an amount with a minus pays for it: "VI -244.20". */
function paidInFull(amounts: Amounts): Cents[] {
  const figures = [...amounts.values()];
  const sum = sumCents(figures.filter((cents) => cents > 0));
  return figures.includes(-sum) ? [sum] : [];
}

/** Without a total. Payments have no sign here: a hotel's bill may end with "Visa -378.00". */
function largestPrice(amounts: Amounts, payments: readonly Cents[], change: Cents): ReadCents {
  const charges = [...amounts.values()].filter((cents) => cents > 0);
  if (charges.length === 0) return NOTHING;
  const most = largest([...charges, ...payments]);
  const price = most - change;
  return {
    value: price > 0 && charges.includes(price) ? price : most,
    confidence: charges.length === 1 ? UNSURE : 0.45,
  };
}

/**
 * Nothing on a receipt costs more than all of it, so a larger figure tells that the total is one
 * of a part, or was misread. Only the cash that was handed over may be more, and where change came
 * back it is.
 */
function isHighest(total: Cents, change: Cents, amounts: Amounts): boolean {
  const figures = [...amounts.values()].map(Math.abs);
  return (
    figures.every((cents) => cents <= total || cents - change === total) &&
    (change === 0 || figures.includes(total + change))
  );
}

const SUBTOTAL = /\bsub[\s.-]{0,3}total\b/gi;

/**
 * Below a subtotal, the total is the sum of the figures right above it, however many. One that isn't
 * was misread: "Subtotal 64.00, tax 5.12, total 89.12".
 */
function agreesWithLinesAbove(place: number, text: string, amounts: Amounts): boolean {
  const above = [...amounts].filter(([at]) => at < place);
  const hasSubtotal = placesBehind(SUBTOTAL, text, amounts).some((at) => at < place);
  if (!hasSubtotal || above.length < 2) return true;
  let sum = 0;
  return above.reverse().some(([, cents]) => (sum += cents) === amounts.get(place));
}

/** "TOTAL 72.96, VISA 12.96" was misread, or a voucher paid for the rest. */
function isWhatWasPaid(price: Cents, payments: readonly Cents[]): boolean {
  const sum = payments.reduce((paid, cents) => paid + cents, 0);
  return sum === 0 || sum === price || payments.includes(price);
}

const OTHER_PRICE =
  /\b(?:t[i1l]ps?|gratuit(?:y|ies)|discount|coupon|surcharge|(?:service|convenience) (?:charge|fee))\b/i;

const ADDED =
  /\b(?:tax(?:es)?|vat|gst|hst|fees?|shipping|delivery|tolls?|bag(?:gage)?|seats?|service|svc|grat)\b/gi;

/** Restaurants leave a line for the tip beneath the total, often to be filled in by hand. */
function changesLater(total: Cents, text: string, amounts: Amounts): boolean {
  const places = [...amounts];
  const [last = 0] = places.findLast(([, cents]) => cents === total) ?? [];
  const figures = new Set(amounts.values());
  return (
    OTHER_PRICE.test(text.slice(last)) ||
    // A tax beneath the total is part of it if the price without it is printed too. Otherwise the
    // sum of both may have faded.
    labelled(text, ADDED, amounts, last).some(
      (cents) => cents > 0 && cents < total && !figures.has(total - cents),
    ) ||
    // What was taken off. The whole total with a minus is its payment.
    places.some(([place, cents]) => place > last && cents < 0 && cents !== -total)
  );
}

const REFUND = /\b(?:refund|return)(?:ed)?\b/gi;
const REFUND_HEADING = new RegExp(
  String.raw`^[^\w\n]*(?:(?:trans(?:action)?|type|sale|customer|merchandise)[^\w\n]{1,3})*` +
    '(?:refund|return|void|reversal|cancell?ed|declined|credit (?:memo|note))(?:ed)?' +
    String.raw`(?: (?:receipt|transaction|sale))?[^\w\n]*$`,
  'im',
);

/** Many refunds show no minus. */
function isRefund(text: string, amounts: Amounts): boolean {
  return REFUND_HEADING.test(text) || labelled(text, REFUND, amounts).some((cents) => cents !== 0);
}

// "Total incl. sales tax 21.65" shows no tax.
const WITH_TAX = `${LESS}|after|incl|including|inclusive|with`;
const NO_TAX_AFTER = String.raw`(?<!\b(?:${WITH_TAX})[ .-]{1,2}(?:of )?(?:sales )?)`;
// The rate may stand between the word and the amount: "Sales Tax 8.25% 1.65". In "Tax 8.25% on
// 20.00" the amount is the one that is taxed.
const TAX_RATE = String.raw`(?:[ (@]{1,3}\d{1,2}(?:\.\d{1,4})? ?%)?(?! (?:on|of)\b)`;
// Tills number them: "TAX 1 3.12".
const TAX_NUMBER = '(?: ?[1-9](?=[ :])(?! ?%))?';

function taxLabels(labels: string): RegExp {
  return new RegExp(String.raw`${NO_TAX_AFTER}\b(?:${labels})${TAX_NUMBER}\b${TAX_RATE}`, 'gi');
}

const TAX = taxLabels('tax|taxes|vat|gst|hst');
const TOTAL_TAX = taxLabels('total (?:tax|taxes|sales tax)');

function taxOf(text: string, amounts: Amounts): ReadCents {
  const taxes = labelled(text, TAX, amounts);
  const [first = taxes[0], ...others] = taxes.filter((cents) => cents > 0);
  // A hotel charges them for each night, and only a total of its own tells what they come to.
  const totals =
    others.length > 0 ? labelled(text, TOTAL_TAX, amounts).filter((cents) => cents > 0) : [first];
  const [tax] = totals;
  if (tax === undefined || totals.length > 1) return NOTHING;
  // A third of the bill is none: "Room & Tax 189.00".
  const isTooMuch = amounts.size > 1 && 3 * tax > largest(amounts.values());
  return isTooMuch ? NOTHING : { value: tax, confidence: 0.85 };
}

/** The amounts that stand behind such labels from a place on, each on the line of its label. */
function labelled(text: string, labels: RegExp, amounts: Amounts, from = 0): Cents[] {
  return placesBehind(labels, text, amounts, from).map((place) => amounts.get(place)!);
}

function placesBehind(labels: RegExp, text: string, amounts: Amounts, from = 0): number[] {
  const found: number[] = [];
  let next = -1;
  for (const { 0: label, index } of text.matchAll(labels)) {
    if (index < from) continue;
    const end = index + label.length;
    // Looking from every label to the end of its line would take too long in odd texts.
    if (next < end) next = placeOf(/[\d$\n]/g, text, end);
    if (amounts.has(next)) found.push(next);
  }
  return found;
}

function placeOf(pattern: RegExp, text: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.exec(text)?.index ?? text.length;
}

function largest(amounts: Iterable<Cents>): Cents {
  return [...amounts].reduce((most, cents) => Math.max(most, cents), 0);
}
