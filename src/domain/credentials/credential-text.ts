import { z } from 'zod';
import { findDates, findMonths, type FoundDate } from '../dates/find-dates';
import { addYears } from '../dates/weeks-and-months';
import { US_STATES, UsStateSchema, type UsState } from '../places/us-states';
import {
  CredentialDateKeySchema,
  CredentialStateSchema,
  CredentialTypeSchema,
  isStateScoped,
  type CredentialType,
} from '../records/credential';
import { compareText } from '../text/compare-text';
import { wordText } from '../text/fold-text';
import type { DateKey } from '../values/date-key';
import { presentFields } from '../values/present-fields';

// Reads the text of a photographed card by fixed words, on the device.

/** What a card seems to say. The user confirms each value. */
export const CredentialSuggestionSchema = z.object({
  type: CredentialTypeSchema.optional(),
  number: z.string().optional(),
  state: CredentialStateSchema.optional(),
  issuer: z.string().optional(),
  issuedOn: CredentialDateKeySchema.optional(),
  expiresOn: CredentialDateKeySchema.optional(),
});
export type CredentialSuggestion = z.infer<typeof CredentialSuggestionSchema>;

/** The first that matches wins: every DEA registration mentions a license too. */
const CREDENTIAL_TYPE_PATTERNS: readonly (readonly [CredentialType, RegExp])[] = [
  ['dea', /\bdea\b|drug enforcement/i],
  [
    'malpractice_coi',
    /certificate of (?:liability )?insurance|professional liability|malpractice/i,
  ],
  ['caqh', /\bcaqh\b|proview/i],
  ['atls', /\batls\b|advanced trauma life support/i],
  ['pals', /\bpals\b|pediatric advanced life support/i],
  ['acls', /\bacls\b|advanced cardiovascular life support/i],
  ['bls', /\bbls\b|basic life support/i],
  ['board_cert', /american board of|\babem\b|\baoboem\b|board certified|diplomate/i],
  ['state_license', /medical board|board of medic|licen[sc]e|physician and surgeon/i],
];

const CREDENTIAL_ISSUER_PATTERNS: readonly (readonly [string, RegExp])[] = [
  ['American Heart Association', /american heart association/i],
  ['American College of Surgeons', /american college of surgeons/i],
  ['American Board of Emergency Medicine', /american board of emergency medicine|\babem\b/i],
  ['Drug Enforcement Administration', /drug enforcement administration/i],
  ['CAQH', /\bcaqh\b/i],
];

const DEA_NUMBER_PATTERN = /\b[A-Z]{2}\d{7}\b/;

const NUMBER_MARK_PATTERN = /(?:number|num|no)(?![a-z])\.?|#/gi;

const NUMBER_LABEL_PATTERN = new RegExp(
  String.raw`\b(?:licen[sc]e|registration|certificate|cert|policy|member|provider|id)\s*(?:${NUMBER_MARK_PATTERN.source})`,
  'gi',
);

const CARD_NUMBER = String.raw`(?=[a-z.-]*\d)[a-z\d](?:[a-z\d-]|\.(?=\d)){3,}`;

/**
 * The number behind "License No." and its like. It holds a digit, and no letter follows the mark
 * directly: below "Provider" may stand "Norman", and beside "License Number" the next title. Only
 * in the line of the label may letters stand apart before it, as in "ME 128841".
 */
const LABELLED_NUMBER_PATTERN = new RegExp(
  `${NUMBER_LABEL_PATTERN.source}(?: *(?:[:#.] *)?([a-z]{1,3}\\.? ${CARD_NUMBER})|\\s*(?:[:#.]\\s*)?(${CARD_NUMBER}))`,
  'gi',
);

const NUMBER_ALONE_PATTERN = new RegExp(
  String.raw`(?<!\S)(?:[a-z]{1,3}\.? )?${CARD_NUMBER}(?!\S)`,
  'gi',
);

/** How far before a date its label may begin. */
const DATE_LABEL_WINDOW = 32;

// Each ends where the date begins.
const EXPIRY_LABEL_PATTERN =
  /(?:expir\w*(?: date| on)?|exp\.?(?: date)?|\b(?:to|thru|through|until)|(?<!\blast )renew(?:al)?(?: by| date)?)\W*$/i;
const ISSUE_LABEL_PATTERN =
  /(?:issued?(?: on| date)?|date of issue|effective(?: date)?|policy period(?: from)?|original|granted|certified on)\W*$/i;
const BIRTH_LABEL_PATTERN = /(?:\bd\.?o\.?b|birth(?: ?da(?:te|y))?)\W*$/i;

/** Boxes for the parts of a date are read with gaps, "01 / 31 / 2028", and some cards print points. */
const SPREAD_DATE_PATTERN = /\b(\d\d?) ?[/.] ?(\d\d?) ?[/.] ?(\d{4})\b/g;

export function parseCredentialText(read: string, today: DateKey): CredentialSuggestion {
  const text = read.replace(SPREAD_DATE_PATTERN, '$1/$2/$3');
  // A phrase may run on in the next line.
  const flat = text.replace(/\s+/g, ' ');
  const firstOf = <Found>(patterns: readonly (readonly [Found, RegExp])[]) =>
    patterns.find(([, pattern]) => pattern.test(flat))?.[0];

  const type = firstOf(CREDENTIAL_TYPE_PATTERNS);
  const policy = type === 'malpractice_coi' ? malpracticePolicy(text) : undefined;
  const number =
    (type === 'dea' && DEA_NUMBER_PATTERN.exec(text)?.[0]) ||
    policy?.number ||
    labelledNumber(text) ||
    numberInColumn(text);
  return presentFields({
    type,
    number: number?.toUpperCase(),
    state: type && isStateScoped(type) ? firstStateName(text) : undefined,
    issuer: firstOf(CREDENTIAL_ISSUER_PATTERNS),
    ...(policy?.dates ?? datesOf(text, today)),
  });
}

/**
 * The certificate of an agency lists its other policies too, which may end later. Each has a line
 * with its number and its period.
 */
function malpracticePolicy(text: string): { number?: string; dates: CardDates } | undefined {
  for (const line of text.split('\n')) {
    if (!/professional liability|malpractice/i.test(line)) continue;
    const [from, to, ...others] = findDates(line).sort((a, b) => a.index - b.index);
    // A word between them tells of something else, such as the day from which claims are covered.
    if (!from || !to || others.length > 0 || /\p{L}/u.test(line.slice(from.end, to.index))) {
      continue;
    }
    const [number] = cellsOf(line).numbers;
    return { number, dates: { issuedOn: from.value, expiresOn: to.value } };
  }
  return undefined;
}

/** The dates in a line, and the numbers that stand alone beside them. */
function cellsOf(line: string): { dates: FoundDate[]; numbers: string[] } {
  const dates = [...findDates(line), ...findMonths(line)];
  const rest = dates.reduce(
    (left, date) => left.replace(line.slice(date.index, date.end), ''),
    line,
  );
  return { dates, numbers: rest.match(NUMBER_ALONE_PATTERN) ?? [] };
}

function labelledNumber(text: string): string | undefined {
  const numbers = Array.from(
    text.matchAll(LABELLED_NUMBER_PATTERN),
    ([, apart, whole]) => apart ?? whole,
  );
  // Beside "License No." may stand "Exp 05-31-2027".
  return numbers.find((number) => number && findDates(number).length === 0);
}

/**
 * In columns it stands below its label and beside a date, as in "ME 128841 01/31/2028". Another
 * number may stand there too, below a title of its own: "License No. Control No. Expires".
 */
function numberInColumn(text: string): string | undefined {
  const lines = text.split('\n');
  for (const [i, line] of lines.entries()) {
    const row = lines[i + 1];
    const label = line.search(NUMBER_LABEL_PATTERN);
    if (!row || label === -1) continue;
    const { dates, numbers } = cellsOf(row);
    if (dates.length === 0) continue;
    if (numbers.length === 1) return numbers[0];
    if (numbers.length === numberTitles(line)) return numbers[numberTitles(line.slice(0, label))];
  }
  return undefined;
}

function numberTitles(line: string): number {
  return line.match(NUMBER_MARK_PATTERN)?.length ?? 0;
}

/** The state whose full name comes first. Codes don't count: "OR" and "IN" are words too. */
export function firstStateName(text: string): UsState | undefined {
  // The capital is no state, and every DEA certificate names it.
  const words = wordText(text).replace(/ washington d ?c(?= )/g, '');
  let first: { state: UsState; at: number; length: number } | undefined;
  for (const state of UsStateSchema.options) {
    const name = wordText(US_STATES[state]);
    const at = words.indexOf(name);
    if (at === -1) continue;
    if (!first || at < first.at || (at === first.at && name.length > first.length)) {
      first = { state, at, length: name.length };
    }
  }
  return first?.state;
}

type CardDates = Pick<CredentialSuggestion, 'issuedOn' | 'expiresOn'>;

/** A month stands for its last day, which can only be the end of something. */
type CardDate = FoundDate & { isMonth: boolean };

/** No card is valid for longer: "06/15/75" is a birthday. */
const LONGEST_YEARS = 30;

function datesOf(text: string, today: DateKey): CardDates {
  const lastDay = addYears(today, LONGEST_YEARS);
  const found: CardDate[] = [
    ...findDates(text).map((date) => ({ ...date, isMonth: false })),
    ...findMonths(text).map((date) => ({ ...date, isMonth: true })),
  ]
    .filter(({ value }) => value <= lastDay)
    .sort((a, b) => a.index - b.index);
  const labelled: CardDates = {};
  const birthdays = new Set<DateKey | undefined>();
  for (const row of rowsOf(found, text)) {
    const { issuedOn, expiresOn, bornOn } = labelledDates(row, text);
    birthdays.add(bornOn);
    labelled.issuedOn ??= issuedOn;
    // Above the day that counts may stand that of the last renewal.
    const { expiresOn: earlier = '' } = labelled;
    if (expiresOn && earlier < today && earlier < expiresOn) labelled.expiresOn = expiresOn;
  }

  const others = found
    .filter(({ isMonth }) => !isMonth)
    .map(({ value }) => value)
    .filter((value) => value !== labelled.issuedOn && value !== labelled.expiresOn)
    .filter((value) => !birthdays.has(value))
    .sort();
  const expiresOn =
    labelled.expiresOn ??
    others.findLast((date) => date > today && !(labelled.issuedOn && date <= labelled.issuedOn));
  const issuedOn =
    labelled.issuedOn ?? others.find((date) => date <= today && !(expiresOn && date >= expiresOn));
  return { issuedOn, expiresOn };
}

/** The dates that stand beside each other, with no word or line end between them. */
function rowsOf(found: readonly CardDate[], text: string): CardDate[][] {
  const rows: CardDate[][] = [];
  let end = 0;
  for (const date of found) {
    const row = rows.at(-1);
    if (row && !/[\p{L}\n]/u.test(withoutNumbers(text.slice(end, date.index)))) row.push(date);
    else rows.push([date]);
    end = date.end;
  }
  return rows;
}

const DATE_LABELS = [
  ['expiresOn', EXPIRY_LABEL_PATTERN],
  ['issuedOn', ISSUE_LABEL_PATTERN],
  ['bornOn', BIRTH_LABEL_PATTERN],
] as const;

/**
 * What the labels before a row of dates say of them. A reader of text joins the columns of a card
 * into lines, "Issue Date Renewal Date" above both dates: so of several dates the latest is the
 * expiry date, and the earliest that of issue or of birth, in whatever order their labels stand.
 */
function labelledDates(
  row: readonly CardDate[],
  text: string,
): CardDates & { readonly bornOn?: DateKey } {
  const [{ index } = { index: 0 }] = row;
  const labels = new Set<string>();
  let before = textBefore(index, text).replace(/\s+/g, ' ');
  // One date has one label, the last before it.
  for (const _ of row) {
    const [label, pattern] = DATE_LABELS.find(([, each]) => each.test(before)) ?? [];
    if (!label) break;
    labels.add(label);
    before = before.replace(pattern, '');
  }
  const byDate = [...row].sort((a, b) => compareText(a.value, b.value));
  const bornOn = labels.has('bornOn') ? byDate.shift()?.value : undefined;
  return {
    bornOn,
    expiresOn: labels.has('expiresOn') ? byDate.at(-1)?.value : undefined,
    issuedOn: labels.has('issuedOn') ? byDate.find(({ isMonth }) => !isMonth)?.value : undefined,
  };
}

/**
 * Where the labels of a row stand. With only a number before it in its line, the row lies in
 * columns, and their labels are in the line above: "License No. Expiration Date".
 */
function textBefore(index: number, text: string): string {
  const before = text.slice(Math.max(0, index - DATE_LABEL_WINDOW), index);
  const line = before.lastIndexOf('\n') + 1;
  if (line === 0 || /\p{L}/u.test(withoutNumbers(before.slice(line)))) return before;
  const end = index - before.length + line;
  return text
    .slice(Math.max(0, end - 2 * DATE_LABEL_WINDOW), end)
    .replace(NUMBER_LABEL_PATTERN, '')
    .slice(-DATE_LABEL_WINDOW);
}

/** Leaves out each word with a digit in it, and the capitals that stand apart before one. */
function withoutNumbers(text: string): string {
  return text.replace(/(?<![\p{L}\d.-])(?:\p{Lu}{1,3}\.? )?[\p{L}.-]*\d[\p{L}\d.-]*/gu, '');
}
