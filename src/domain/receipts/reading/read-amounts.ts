import { parseAmountToCents } from '../../money/parse-amount';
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
const CREDIT_AFTER = /^(?:-(?![-$\d])| ?cr\b)/i;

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
const PARTIAL = 'tax(?:es)?|savings|saved|discounts?|tips?|gratuity|items?';
const NOT_AFTER = String.raw`(?<!\bsub[\s.-]{1,3}|\b(?:food|beverage|bar|${PARTIAL})[ -]{1,3})`;
const NOT_BEFORE = String.raw`(?![ :-]{1,3}(?:before|gallons?|gal|miles|${PARTIAL})\b)`;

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

function totalOf(text: string, amounts: Amounts): ReadCents {
  const [change = 0] = labelled(text, CHANGE, amounts);
  // Where change came back, what was paid in cash is more than the price.
  const priced = change > 0 ? text.replace(HANDED_OVER, (label) => ' '.repeat(label.length)) : text;
  for (const [labels, confidence] of TOTALS) {
    const [total = 0, ...others] = labelled(priced, labels, amounts);
    if (total <= 0) continue;
    const isSure =
      others.every((cents) => cents === total || cents === 0) &&
      !isExceeded(total, change, amounts) &&
      !changesLater(total, text, amounts) &&
      !isRefund(text, amounts);
    return { value: total, confidence: isSure ? confidence : UNSURE };
  }
  const charges = [...amounts.values()].filter((cents) => cents > 0);
  if (charges.length === 0) return NOTHING;
  return { value: largest(amounts), confidence: charges.length === 1 ? UNSURE : 0.45 };
}

/**
 * Nothing on a receipt costs more than all of it, so a larger figure tells that the total is one
 * of a part, or was misread. Only the cash that was handed over may be more.
 */
function isExceeded(total: Cents, change: Cents, amounts: Amounts): boolean {
  return [...amounts.values()].some((cents) => cents > total && cents - change !== total);
}

const OTHER_PRICE =
  /\b(?:tips?|gratuity|discount|coupon|surcharge|(?:service|convenience) (?:charge|fee))\b/i;

/** Restaurants leave a line for the tip beneath the total, often to be filled in by hand. */
function changesLater(total: Cents, text: string, amounts: Amounts): boolean {
  const places = [...amounts];
  const [last = 0] = places.findLast(([, cents]) => cents === total) ?? [];
  return (
    OTHER_PRICE.test(text.slice(last)) ||
    // What was taken off. The whole total with a minus is its payment.
    places.some(([place, cents]) => place > last && cents < 0 && cents !== -total)
  );
}

const REFUND = /\b(?:refund|return)(?:ed)?\b/gi;
const REFUND_HEADING = /^[^\w\n]*(?:refund|return|void)(?: receipt)?[^\w\n]*$/im;

/** Many refunds show no minus. */
function isRefund(text: string, amounts: Amounts): boolean {
  return REFUND_HEADING.test(text) || labelled(text, REFUND, amounts).some((cents) => cents > 0);
}

// "Total incl. sales tax 21.65" shows no tax.
const WITH_TAX = 'before|after|pre|non|incl|excl|including|excluding|with|without';
const NO_TAX_AFTER = String.raw`(?<!\b(?:${WITH_TAX})[ .-]{1,2}(?:sales )?)`;
// The rate may stand between the word and the amount: "Sales Tax 8.25% 1.65". In "Tax 8.25% on
// 20.00" the amount is the one that is taxed.
const TAX_RATE = String.raw`(?:[ (@]{1,3}\d{1,2}(?:\.\d{1,4})? ?%)?(?! (?:on|of)\b)`;
// Tills number them: "TAX 1 3.12".
const TAX_NUMBER = '(?: ?[1-9](?=[ :])(?! ?%))?';
const TAX = new RegExp(
  String.raw`${NO_TAX_AFTER}\b(?:tax|taxes|vat|gst|hst)${TAX_NUMBER}\b${TAX_RATE}`,
  'gi',
);

function taxOf(text: string, amounts: Amounts): ReadCents {
  const [tax, ...others] = labelled(text, TAX, amounts);
  if (tax === undefined) return NOTHING;
  // The taxes of several nights add up. And a third of the bill is none: "Room & Tax 189.00".
  const isTooMuch = amounts.size > 1 && 3 * tax > largest(amounts);
  const isSure = !isTooMuch && others.every((cents) => cents === 0);
  return { value: tax, confidence: isSure ? 0.85 : UNSURE };
}

/** The amounts that stand behind such labels, each on the line of its label. */
function labelled(text: string, labels: RegExp, amounts: Amounts): Cents[] {
  const found: Cents[] = [];
  let next = -1;
  for (const { 0: label, index } of text.matchAll(labels)) {
    const end = index + label.length;
    // Looking from every label to the end of its line would take too long in odd texts.
    if (next < end) next = placeOf(/[\d$\n]/g, text, end);
    const cents = amounts.get(next);
    if (cents !== undefined) found.push(cents);
  }
  return found;
}

function placeOf(pattern: RegExp, text: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.exec(text)?.index ?? text.length;
}

function largest(amounts: Amounts): Cents {
  return [...amounts.values()].reduce((most, cents) => Math.max(most, cents), 0);
}
