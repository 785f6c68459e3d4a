import { roundToHundredth } from '../values/rounding';

/** A count with its noun: "1 receipt", "12 receipts". */
export function plural(count: number, one: string, other = `${one}s`): string {
  return `${count} ${count === 1 ? one : other}`;
}

/** The verb that goes with a count: "moves" for one thing, "move" for others. */
export function pluralVerb(count: number, one: string, other: string): string {
  return count === 1 ? one : other;
}

/** "a, b and c" */
export function joinAnd(items: readonly string[]): string {
  if (items.length < 2) return items[0] ?? '';
  return `${items.slice(0, -1).join(', ')} and ${items.at(-1)}`;
}

const MOST_NAMED = 4;

/** "a, b, c, d and 2 other days": the first of many, and how many there are beside them. */
export function joinFirst(items: readonly string[], noun: string): string {
  const others = items.length - MOST_NAMED;
  if (others < 2) return joinAnd(items);
  return joinAnd([...items.slice(0, MOST_NAMED), `${others} other ${noun}s`]);
}

/** "submitted via" as it begins a line: "Submitted via" */
export function capitalized(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** Ends a text that another sentence follows, such as the words of a failure. */
export function sentence(text: string): string {
  return /[.!?]$/.test(text) ? text : `${text}.`;
}

/** "12 h", "7.25 h" */
export function formatHours(hours: number): string {
  return `${roundToHundredth(hours)} h`;
}

/** The days in the title of an assignment: "07-07–07-13" */
const SHORT_DAYS = /\b\d\d-\d\d–\d\d-\d\d\b/g;

/** "Mar 3", "March 3, 2025" or "Mar 2025", and the dash to a later one */
const DATES =
  /\b(?:Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec)[a-z]* (?:\d{4}|\d{1,2}(?:, \d{4})?)\b(?: –)?/g;

/** In characters: a longer part may need more than one line where small print is large. */
const SHORT_PART = 18;
/** Without a figure, two words that are longer are no one thing. */
const SHORT_WORDS = 13;

/** "INV-0042" or "MPL-25-00417" */
const NUMBERS = /\b[A-Z]+-\d[\d-]*/g;

/** A line may break behind a dash, also before a blank that keeps words together. */
const keepSpaces = (text: string) =>
  text.replaceAll(' ', '\u00a0').replaceAll('–\u00a0', '–\u2060\u00a0');

/**
 * Lets no line begin with the dot or slash between two parts of a text, nor end within a short part,
 * as "24 shifts" or "Exact amount", or within a date, a number or the days of a title.
 */
export function keepDots(text: string, shortPart = SHORT_PART): string {
  const parts = text.split(' · ');
  const isWhole = (part: string) =>
    parts.length > 1 && part.length <= shortPart && (part.length <= SHORT_WORDS || /\d/.test(part));
  return parts
    .map((part) => (isWhole(part) ? keepSpaces(part) : part))
    .join('\u00a0· ')
    .replaceAll(' / ', '\u00a0/ ')
    .replace(SHORT_DAYS, keepTogether)
    .replace(DATES, keepSpaces)
    .replace(NUMBERS, keepHyphens);
}

/** Lets no line end behind a hyphen, where a number such as "INV-0042" would fall apart. */
export function keepHyphens(text: string): string {
  return text.replaceAll('-', '-\u2060');
}

/** Keeps a short phrase from breaking across lines, which a line may else do behind a dash. */
export function keepTogether(text: string): string {
  return keepHyphens(text).replaceAll(' ', '\u00a0').replaceAll('–', '–\u2060');
}
