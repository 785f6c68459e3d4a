import { SHIFT_TYPE_POLICY } from '../../shifts/shift-types';
import { decomposed } from '../../text/fold-text';
import { keywordForm } from '../../text/keywords';
import { CALENDAR_POLICY } from '../policy';

// Tokens become the names of learned weights, which are stored: their forms must not change.

/** Stands for every word that holds a digit. */
export const NUMBER_TOKEN = '<num>';
/** Stands for every time range, such as "7a-7p". */
export const TIME_RANGE_TOKEN = '<timerange>';
export const MAX_TOKENS_PER_FIELD = CALENDAR_POLICY.detection.maxTokensPerField;

const STOP_WORDS = new Set('a an and at by for from in of on or the to with'.split(' '));

// The white space belongs to the day half and not to the time: two runs of optional white space
// side by side would take quadratic time on a long run of blanks, and titles come from outside.
const TIME_OF_DAY = String.raw`\d{1,4}(?::\d\d)?(?:\s*[ap]\.?m?\.?)?`;
// The dashes are written as codes: a character beyond Latin-1 that the build can't rewrite, as in a
// raw text, makes a browser hold all of the app's code in twice the memory.
const TIME_RANGE = new RegExp(
  String.raw`(?<![a-z0-9])${TIME_OF_DAY}\s*(?:-|\u2013|\u2014|to)\s*${TIME_OF_DAY}(?![a-z0-9])`,
  'g',
);

/** The form in which words of events are compared: lower case, without accents. */
export function normalizeText(text: string): string {
  return decomposed(text.toLowerCase()).replace(/[\u0300-\u036f]/g, '');
}

// "7:00 pm", "7a": without its half of the day, a time is mere digits and never taken for a word.
const CLOCK_TIME = /(?<![a-z0-9])\d{1,4}(?::\d\d)?\s*[ap]\.?m?\.?(?![a-z0-9])/g;

/** Leaves out clock times, of which "AM" would read as a word. `text` is in normal form. */
export function withoutClockTimes(text: string): string {
  return text.replace(CLOCK_TIME, ' ');
}

const HOLIDAYS =
  'boxing|canada|christmas|columbus|father.?s|independence|labor|memorial|mother.?s|new year.?s|' +
  'patrick.?s|thanksgiving|veterans';
const NAMED_DAYS = new RegExp(
  String.raw`\b(?:${HOLIDAYS})\s+day\b|\bday\s+\d+\s*(?:of|/)\s*\d+|\(day\s+\d+\)`,
  'g',
);

/** Leaves out "Christmas Day", "day 2 of 4" and "(day 2)": no day shifts. `text` is in normal form. */
export function withoutNamedDays(text: string): string {
  return text.replace(NAMED_DAYS, ' ');
}

const FREE_TIME = new RegExp(
  String.raw`\b(?:no|not|off|post|after|before)[\s-]*(?:on[\s-]*)?(?:call|shifts?|nights?)\b|` +
    String.raw`\bnights?\s+off\b|\b(?:off|holiday|available|unavailable|not\s+working)\b|` +
    // "Sick call" and "Leave coverage" are work for who isn't away.
    String.raw`\b(?:sick|leave|personal|unassigned)\b(?!\s+(?:backup|call|cover(?:age)?)\b)`,
  'g',
);

/** Leaves out "post call", "no shift" and their like: time off. `text` is a `keywordForm`. */
export function withoutFreeTime(text: string): string {
  return text.replace(FREE_TIME, ' ');
}

/**
 * Leaves out a person who is called Ed. Written so, and first in a title, it may be the department:
 * "Ed night" is, and neither "Ed Sheeran" nor "Ed & Linda" is.
 */
export function withoutPeople(title: string): string {
  const start = title.search(/\S/);
  const isPerson = /^\s*Ed(?:['’]s\b|\s+(?:(?:&|and)\s+)?\p{Lu})/u.test(title);
  return title.replace(/\bEd\b/g, (found, at: number) => (at > start || isPerson ? ' ' : found));
}

const OWN_WORK = /^[^\p{L}\p{N}]*(?:[Ww]orking|WORKING)\b(?!\s+(?:\p{Ll}|F(?:rom|ROM)\b))/u;

/** "Working Tulsa" does, and neither "Dan working", "Working on roof" nor "Working From Home". */
export function tellsOwnWork(title: string): boolean {
  return OWN_WORK.test(title);
}

const DAY_WORDS = [
  ...'mon monday tue tues tuesday wed wednesday thu thur thurs thursday'.split(' '),
  ...'fri friday sat saturday sun sunday'.split(' '),
  ...'week weekday weekend weekends weeks'.split(' '),
];

/** Whether a title tells of nothing but time off, as "Post call OFF" and "Weekend off" do. */
export function tellsOnlyTimeOff(title: string): boolean {
  const text = keywordForm(title);
  // "7 on / 7 off" is a week of work.
  if (/\d\s*on\b/.test(text)) return false;
  const rest = withoutFreeTime(text);
  const isDay = (word: string) => /^days?$|\d/.test(word) || DAY_WORDS.includes(word);
  return rest !== text && matchWords(withoutClockTimes(rest)).every(isDay);
}

/** What shifts are called, and the days that stand beside that: "Call Sat", "Call week". */
export const DUTY_WORDS = [
  ...Object.values(SHIFT_TYPE_POLICY.titleWords).flat(),
  ...'at duty holiday pm shift shifts weeknight'.split(' '),
  ...DAY_WORDS,
];
const CALLING = new RegExp(
  String.raw`(^|[,;&+])\s*call\s+(?!(?:${DUTY_WORDS.join('|')})\b)(?=[a-z])`,
  'g',
);

/** Between two things that a title tells: "Night shift, rent due", "Shift - rent due". */
const NEXT_THING =
  /([^\p{L}\p{M}\p{N}\s'\u2019-]+|\s[-\u2013\u2014]|[-\u2013\u2014]\s|\s(?:and|then)\s)/u;
// What errands about work are for. Of "Submit notes before night shift", only the notes are: the
// shift is worked. It may be, too, where papers are due, as in "Night shift charts due".
const PLANS = 'shifts|requests?|preferences|availability|bids|schedules?';
const PAPERS = 'timesheets?|hours|invoices?|expenses|notes|charts|forms|paperwork';
const WHOSE = String.raw`\b(?:\s(?:for|from|of|to)\s.*)?`;
/** "Last day to submit shifts", and whatever else is said behind the verb. */
const DOING =
  /(?:^|\bto)\s*(?:submit|send|e-?mail|request|invoice|bill|pay|book|ask|turn in|sign up)\s(.*)/;
const WHAT_IS_DONE = new RegExp(String.raw`^.*\b(?:${PLANS}|${PAPERS})${WHOSE}`);
const WHAT_IS_DUE = new RegExp(
  String.raw`^.*\b(?:${PLANS})\s+(?:are\s+|is\s+)?(?:due(?!\s+to\b)|deadline)${WHOSE}`,
);

/**
 * Leaves out errands, also those about shifts, as "Submit June shifts" and "Shift requests due", and
 * the "call" of "Mow, call plumber". In doubt, a shift is meant. `text` is a `keywordForm`.
 */
export function withoutErrands(text: string): string {
  return text
    .split(NEXT_THING)
    .map((thing) =>
      thing
        .replace(WHAT_IS_DUE, ' ')
        .replace(DOING, (_, said: string) => said.replace(WHAT_IS_DONE, ' ')),
    )
    .join('')
    .replace(CALLING, '$1 ');
}

const MEMORIAL_DAY = /\bmemorial\s+(?:day|weekend)\b/gi;

/**
 * Leaves out the holiday, which would name every Memorial Hospital. Written "Memorial day shift",
 * it is the day shift there.
 */
export function withoutMemorialDay(title: string): string {
  return title.replace(MEMORIAL_DAY, (found, at: number) =>
    title.startsWith('Memorial day shift', at) ? found : ' ',
  );
}

/** The words of a text that can tell one place or title from another, in their order. */
export function matchWords(text: string): string[] {
  return normalizeText(text)
    .split(/[^a-z0-9]+/)
    .filter(isTelling);
}

/** A short, sorted summary of a title or a location; the markers always come first. */
export function tokenize(text: string, limit: number = MAX_TOKENS_PER_FIELD): string[] {
  const pieces = normalizeText(text)
    .replace(TIME_RANGE, ` ${TIME_RANGE_TOKEN} `)
    .split(/[^a-z0-9<>]+/);
  const tokens = new Set<string>();
  for (const piece of pieces) {
    if (piece === TIME_RANGE_TOKEN) tokens.add(piece);
    else if (/[<>]/.test(piece)) continue;
    else if (/[0-9]/.test(piece)) tokens.add(NUMBER_TOKEN);
    else if (isTelling(piece)) tokens.add(piece);
  }
  return [...tokens].sort().slice(0, limit);
}

function isTelling(word: string): boolean {
  return word.length > 1 && !STOP_WORDS.has(word);
}
