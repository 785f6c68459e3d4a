import { parseAmountToCents } from '../money/parse-amount';
import type { ExtractedField } from '../records/draft';
import type { Cents } from '../values/cents';

type ReadCents = ExtractedField<Cents>;

/** The total and the tax in the text of a receipt, whose blanks are single ones. */
export function readAmounts(text: string): { total: ReadCents; tax: ReadCents } {
  const amounts = amountsIn(text);
  const total = totalOf(text, amounts);
  const tax = labelled(text, TAX, amounts, 0.85);
  // "Room & Tax 189.00" is no tax.
  const isTooMuch = total.confidence > UNSURE && (tax.value ?? 0) >= (total.value ?? 0);
  return { total, tax: isTooMuch ? { ...tax, confidence: UNSURE } : tax };
}

const NOTHING: ReadCents = { value: null, confidence: 0 };

/** Too little for the amount to be saved unseen. */
const UNSURE = 0.7;

/**
 * A figure with exactly two decimals. "$3.499" is a price by the gallon, "8.25%" a rate, and
 * "800.555.0123" a telephone number.
 */
const FIGURE = /(?<!\d[.,]?)(?:\d{1,3}(?:,\d{3})+|\d+)\.\d\d(?!\.?\d| ?%)/g;

// A minus counts only where it touches the amount. Several in a row are a line that leads to it.
const MINUS_BEFORE = /(?:^|[^-\d])-(?:\$ ?)?$|\$ ?-$/;
const CREDIT_AFTER = /^(?:-(?![-$\d])| ?cr\b)/i;

/** The amounts in a text by their places: that of the dollar sign, or else of the first digit. */
type Amounts = ReadonlyMap<number, Cents>;

function amountsIn(text: string): Amounts {
  const amounts = new Map<number, Cents>();
  for (const { 0: figure, index } of text.matchAll(FIGURE)) {
    const end = index + figure.length;
    const before = text.slice(Math.max(0, index - 4), index);
    const isCredit = MINUS_BEFORE.test(before) || CREDIT_AFTER.test(text.slice(end, end + 4));
    const cents = parseAmountToCents(figure);
    const dollarSign = /\$\s?-?$/.exec(before)?.[0] ?? '';
    if (cents !== null) amounts.set(index - dollarSign.length, isCredit ? 0 - cents : cents);
  }
  return amounts;
}

// Beside one of these, "total" counts something else than what the user pays.
const PARTIAL = 'tax(?:es)?|savings|saved|discounts?|tips?|gratuity|items?';
const NOT_AFTER = String.raw`(?<!\b(?:sub|food|beverage|bar|refund|${PARTIAL})[ -]{1,3})`;
const NOT_BEFORE = String.raw`(?![ :-]{1,3}(?:before|gallons?|gal|miles|${PARTIAL})\b)`;

function totalLabels(labels: string): RegExp {
  return new RegExp(String.raw`${NOT_AFTER}\b(?:${labels})\b${NOT_BEFORE}`, 'gi');
}

/** The surest labels first. */
const TOTALS: readonly (readonly [labels: RegExp, confidence: number])[] = [
  [
    totalLabels('grand total|total charged|amount charged|total paid|amount paid|you paid'),
    0.95,
  ],
  [totalLabels('amount due|balance due|total due'), 0.9],
  [totalLabels('total'), 0.88],
];

// "Total incl. sales tax 21.65" shows no tax.
const WITH_TAX = 'before|after|pre|non|incl|excl|including|excluding|with|without';
const NO_TAX_AFTER = String.raw`(?<!\b(?:${WITH_TAX})[ .-]{1,2}(?:sales )?)`;
// The rate may stand between the word and the amount: "Sales Tax 8.25% 1.65". In "Tax 8.25% on
// 20.00" the amount is the one that is taxed.
const TAX_RATE = String.raw`(?:[ (@]{1,3}\d{1,2}(?:\.\d{1,4})? ?%)?(?! (?:on|of)\b)`;
const TAX = new RegExp(String.raw`${NO_TAX_AFTER}\b(?:tax|taxes|vat|gst|hst)\b${TAX_RATE}`, 'gi');

const CHANGE = /\bchange\b(?! fee)/gi;
const HANDED_OVER = /\b(?:total|amount|you) paid\b/gi;

function totalOf(text: string, amounts: Amounts): ReadCents {
  // Where change came back, what was paid in cash is more than the price.
  const gotChange = Boolean(labelled(text, CHANGE, amounts, 1).value);
  const priced = gotChange
    ? text.replace(HANDED_OVER, (label) => ' '.repeat(label.length))
    : text;
  for (const [labels, confidence] of TOTALS) {
    const total = labelled(priced, labels, amounts, confidence);
    if (total.value !== null && total.value > 0) return total;
  }
  const charges = [...amounts.values()].filter((cents) => cents > 0);
  if (charges.length === 0) return NOTHING;
  const largest = charges.reduce((most, cents) => Math.max(most, cents));
  return { value: largest, confidence: charges.length === 1 ? UNSURE : 0.45 };
}

/**
 * The amount behind the first of the labels that has one on its line. Where another of them shows
 * another amount, the user must say which is right: many bills show a total before the tip and
 * one after it.
 */
function labelled(text: string, labels: RegExp, amounts: Amounts, confidence: number): ReadCents {
  const found: Cents[] = [];
  let next = -1;
  for (const { 0: label, index } of text.matchAll(labels)) {
    const end = index + label.length;
    // Looking from every label to the end of its line would take too long in odd texts.
    if (next < end) next = placeOf(/[\d$\n]/g, text, end);
    const cents = amounts.get(next);
    if (cents !== undefined) found.push(cents);
  }
  const [first, ...others] = found;
  if (first === undefined) return NOTHING;
  const agree = others.every((cents) => cents === first || cents === 0);
  return { value: first, confidence: agree ? confidence : UNSURE };
}

function placeOf(pattern: RegExp, text: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.exec(text)?.index ?? text.length;
}
