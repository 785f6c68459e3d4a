import { US_STATES } from '../places/us-states';
import { findKnownMerchant, guessCategoryFromText } from '../receipts/reading/known-merchants';
import type { ReceiptCategory } from '../records/receipt-category';
import { rememberedByText } from '../values/remembered';

/**
 * Banks write some dozens of characters. No rule here may cost seconds on a text that is longer.
 */
const LONGEST_READ = 500;

/** How often the rules are applied again to what they left. */
const MAX_PASSES = 10;

export const categoryFromDescription = rememberedByText(
  (description): ReceiptCategory =>
    findKnownMerchant(description)?.category ?? guessCategoryFromText(description) ?? 'other',
);

/** The merchant that a bank means: "SQ *HARBOR CAFE" is Harbor Cafe. */
export const merchantFromDescription = rememberedByText((description): string => {
  const whole = collapse(description.slice(0, LONGEST_READ));
  const text = SENDER.exec(whole)?.[1]?.replace(SENDER_TRAILER, '').trim() || whole;
  // Of some descriptions nothing remains, such as "POS 1234". They are shown as they were written.
  const fallback = text.replace(SEPARATORS_AT_END, '') || text || description;
  return untilStable(text, cleanOnce) || untilStable(fallback, cleanOnce) || fallback;
});

const SEPARATORS = '[\\s\\-\u2013\u2014_*#/\\\\|,;:.&+~=]+';
const SEPARATORS_AT_END = new RegExp(`${SEPARATORS}$`);
const SEPARATORS_AT_ENDS = new RegExp(`^${SEPARATORS}|${SEPARATORS}$`, 'g');

/** What follows the name in a bank transfer. */
const TRANSFER_TRAILER = / (?:des|indn|(?:co|ppd|ccd|web) id|trace|ref) ?[:#].*/i;

/** Whom a wire names as its sender, behind the names of the banks that it went through. */
const SENDER = /(?:\borig(?: co name)?:|\bb\/o:|\/org=)(.+)/i;
/** What follows that name: the company's form and address, or the next label. */
const SENDER_TRAILER =
  /[ ,]+(?:p?llc|inc)\b.*|[ ,/]+(?:(?:orig )?id|snd bk|org|ref|srf|trn|bnf|desc date|co entry descr) ?[:#=].*/i;

/** How banks say what kind of line it is. */
const BANK_PHRASES = [
  /\b(?:purchase|recurring payment) authorized on \d{1,2}\/\d{1,2}\b/gi,
  /\b(?:debit|check) ?card purchase\b/gi,
  /\b(?:pos|card)\s+(?:purchase|debit|pur)\b/gi,
  /\brecurring\s+(?:payment|pmt)\b/gi,
  /\bach\s+(?:credit|debit|pmt|payment)\b/gi,
  /\b(?:direct|dir)\s+(?:deposit|dep)\b/gi,
  /\bcard(?:\s+ending)?(?:\s+in)?\s+(?:x+\s*)?\d{4}\b/gi,
];

/** The short mark of whoever handled the payment for the merchant. */
const PROCESSOR_MARKER =
  /^(?:squ?|tst|sp|pp|paypal|py|dd|ckcd|pos|ic|lvl|bt|fs|wpy|clk|cko|par|ppl|google|goog)\s*\*\s*/i;
const BANK_WORD =
  /^(?:pos|debit|dbt|purchase|pur|card|checkcard|check\s+card|visa|mc|recurring|preauthorized|online|ach|web|pmt|payment|withdrawal)\b[\s:.-]*/i;

const AMAZON = /^(?:amzn|amazon)(?:\s*(?:mktp|mktplace|marketplace|digital|prime|\.?com))?\b/i;

/** Numbers and codes around the name; of a web address the name itself stays. */
const NOISE: readonly (readonly [RegExp, string])[] = [
  [/(?<![a-z0-9-])(?:www\.)?([a-z0-9-]+)\.(?:com|net|org|io)\b\S*/gi, ' $1 '],
  [/(?:(?<![a-z0-9])[a-z0-9]{1,2}\*|\*\s*)[^\s\d]*\d\S*/gi, ' '],
  // An invoice that a payer names.
  [/\binv(?:oice)?\W*\d+\b/gi, ' '],
  [/#\s*[a-z0-9-]+/gi, ' '],
  [/\b\d{1,2}\/\d{1,2}(?:\/\d{2,4})?\b/g, ' '],
  // A telephone number.
  [/(?<![a-z0-9])\+?\d[\d().\s-]{6,}\d/gi, ' '],
  [/\bx{2,}\d+\b/gi, ' '],
  // A reference: at least six letters and digits, two of them digits.
  [/\b(?=\d*[a-z])(?=[a-z]*\d[a-z]*\d)[a-z0-9]{6,}\b/gi, ' '],
  // A 401(k) is no number.
  [/\b\d{3,}\b(?!\(k\))/gi, ' '],
];

const COMPANY_SUFFIX =
  /[\s,]+(?:inc|incorporated|llc|l\.l\.c|ltd|limited|co|corp|corporation|pllc|llp|plc)\.?$/i;

const PLACE_CODES = new Set([...Object.keys(US_STATES), 'PR', 'US', 'USA']);

const SMALL_WORDS = ['of', 'and', 'the', 'at', 'for', 'on'];

const BRANDS = new Map(
  [
    'UpToDate',
    'eBay',
    'JetBlue',
    'DoorDash',
    "McDonald's",
    'CVS',
    'IHOP',
    'KFC',
    'BP',
    'FedEx',
    'USPS',
    'YouTube',
    'LinkedIn',
    'PayPal',
  ].map((brand) => [brand.toLowerCase(), brand]),
).set('mcdonalds', "McDonald's");

function cleanOnce(description: string): string {
  const known = findKnownMerchant(description);
  if (known) return known.name;

  let text = description.replace(TRANSFER_TRAILER, '');
  for (const phrase of BANK_PHRASES) text = text.replace(phrase, ' ');
  text = untilStable(collapse(text), withoutLeadingMarkers);
  if (AMAZON.test(text)) return 'Amazon';

  for (const [noise, replacement] of NOISE) text = text.replace(noise, replacement);
  text = untilStable(collapse(text), withoutLeadingMarkers);
  text = untilStable(headBeforeSeparator(text), withoutTail);
  return withBrands(withCapitals(collapse(text.replace(SEPARATORS_AT_ENDS, ''))));
}

function withoutLeadingMarkers(text: string): string {
  return text.replace(PROCESSOR_MARKER, '').replace(BANK_WORD, '').trimStart();
}

/** In "THE RIVER GRILL - SAN DIEGO" the name comes first. */
function headBeforeSeparator(text: string): string {
  const [head = ''] = text.split(/ [-\u2013\u2014|] /, 1);
  return head !== text && letters(head) >= 3 ? collapse(head) : text;
}

/** Takes a company's form, a state or a country off the end. */
function withoutTail(text: string): string {
  const trimmed = text.replace(SEPARATORS_AT_ENDS, '');
  const name = trimmed.replace(COMPANY_SUFFIX, '');
  if (name !== trimmed && letters(name) > 0) return name;
  const words = trimmed.split(/\s+/);
  const last = words.pop() ?? '';
  return words.length > 0 && PLACE_CODES.has(last) ? words.join(' ') : trimmed;
}

function withCapitals(text: string): string {
  const isShouted = text === text.toUpperCase() && text !== text.toLowerCase();
  if (!isShouted) return text;
  return text
    .toLowerCase()
    .split(' ')
    .map((word, i) =>
      i > 0 && SMALL_WORDS.includes(word)
        ? word
        : word.replace(/(?<=^|[-/&(."])./g, (first) => first.toUpperCase()),
    )
    .join(' ');
}

function withBrands(text: string): string {
  return text.replace(/[a-z\d'\u00c0-\u1fff]+/gi, (word) => BRANDS.get(word.toLowerCase()) ?? word);
}

function letters(text: string): number {
  return text.replace(/\P{L}+/gu, '').length;
}

function collapse(text: string): string {
  // Single blanks are left alone: replacing each of them would cost a third of the whole.
  return text.replace(/\s{2,}|[^\S ]/g, ' ').trim();
}

function untilStable(text: string, step: (text: string) => string): string {
  let current = text;
  for (let pass = 0; pass < MAX_PASSES; pass += 1) {
    const next = step(current);
    if (next === current) break;
    current = next;
  }
  return current;
}
