import { SHIFT_TYPE_POLICY } from '../../shifts/shift-types';
import { rememberedByText } from '../../values/remembered';
import { DEFAULT_FILTER_RULES } from '../default-filter-rules';
import { CALENDAR_POLICY } from '../policy';
import { matchWords } from './event-words';
import { wordSimilarity } from './similar-words';

const wordSet = (words: string) => new Set(words.split(' '));

/** What a house where physicians work is called. */
const FACILITIES = wordSet(
  'center centers centre clinic clinics health healthcare hospital hospitals',
);

/** Departments and rooms, which are never part of a hospital's name. */
const DEPARTMENTS = wordSet(
  'anesthesia bay bed beds ccu ct cvicu delivery department dept desk door ed emergency entrance ' +
    'er floor gate hospitalist icu lab labor ld level lobby lounge mri nicu nursery ob obgyn office ' +
    'operating or pacu parking picu pod registration room rooms station suite telemetry theater ' +
    'theatre triage unit units ward',
);

/** What else parts of a hospital are called: the "Heart Center" is none of its own. */
const PART_WORDS = wordSet(
  'acute adult ambulatory behavioral birth breast burn cancer cardiac cardiology care children ' +
    'childrens critical day dialysis east education endoscopy eye family heart imaging infusion ' +
    'inpatient intensive main maternity medicine mental neuro new night north old oncology ' +
    'orthopedic outpatient pain pediatric pediatrics primary psychiatric radiology rehab ' +
    'rehabilitation simulation sleep south specialty spine stroke surgery surgical trauma urgent ' +
    'vascular walk wellness west women womens wound',
);

const BUILDINGS = wordSet('annex bldg building campus pavilion tower wing');

/** What titles call the work itself: a "call, hospital" is no house named Call. */
const WORK_WORDS = new Set([
  ...DEFAULT_FILTER_RULES.includeKeywords.flatMap(matchWords),
  ...Object.values(SHIFT_TYPE_POLICY.titleWords).flat(),
  ...'med work working'.split(' '),
]);

const PART_ENDS = /[,;\r\n]|\s@\s|\s[-\u2013\u2014]\s|\bat\b/i;
const STREET =
  /^\s*\d+\w?\s+[a-z]|\b(?:ave|avenue|blvd|boulevard|circle|court|dr|drive|highway|hwy|lane|ln|parkway|pkwy|plaza|rd|road|st|street|way)\.?\s*$/i;

const LINK = /:\/\/|\bwww\.|@/i;

/** The parts of a location that may name a house: no street does, though it leads to a hospital. */
const houseParts = rememberedByText((location) =>
  location
    .split(PART_ENDS)
    .filter((part) => !STREET.test(part) && !LINK.test(part))
    .filter((part) => matchWords(part).some((word) => FACILITIES.has(word))),
);

/** The words of such a part that tell its house from others. */
const tellingWords = rememberedByText((part) => {
  const words = matchWords(part);
  const nameEnd = words.findIndex((word) => FACILITIES.has(word));
  // "Mercy Hospital Juniper Building" is Mercy Hospital.
  const isBuilding = (at: number) => at > nameEnd && BUILDINGS.has(words[at + 1] ?? '');
  return words.filter((word, at) => isTelling(word) && !isBuilding(at));
});

function isTelling(word: string): boolean {
  return (
    !/\d/.test(word) &&
    !CALENDAR_POLICY.inference.placement.genericWords.includes(word) &&
    ![FACILITIES, DEPARTMENTS, PART_WORDS, BUILDINGS].some((words) => words.has(word))
  );
}

/** The words by which a hospital is compared: those of its name that tell it, and all that it has. */
export type HospitalWords = { words: readonly string[]; allWords: readonly string[] };

/**
 * How the house that a location names goes with a hospital. Where each says a word that the other
 * lacks, they are two. Where only the location says more, it may be another house, or the same by
 * its full name: neither "Juniper Memorial Hospital" nor "Memorial Hospital of Dunmore" need be
 * Memorial Hospital.
 */
export function compareNames(
  location: string,
  hospital: HospitalWords,
): 'two houses' | 'perhaps two' | undefined {
  const houses = houseParts(location).map(tellingWords);
  const isUnknown = (word: string) => !isAmong(word, hospital.allWords);
  if (!houses.some((words) => words.some(isUnknown))) return undefined;
  // "Heart Clinic Juniper, Memorial Hospital": where it is named plainly, the rest lies within.
  const namesPlainly = (words: readonly string[]) =>
    words.length > 0 && !words.some(isUnknown) && saysAll(words, hospital);
  if (houses.some(namesPlainly)) return undefined;
  return saysAll(matchWords(location), hospital) ? 'perhaps two' : 'two houses';
}

function saysAll(said: readonly string[], { words }: HospitalWords): boolean {
  return words.every((word) => isAmong(word, said));
}

function isAmong(word: string, others: readonly string[]): boolean {
  return others.some((other) => wordSimilarity(word, other) > 0);
}

// The look behind keeps a long word from being read anew from each of its letters.
const BEFORE_HOSPITAL =
  /(?<![^\s,;:/()])([^\s,;:/()]+)\s+(?:hospital|medical\s+cent(?:er|re))\b/gi;
const BEFORE_CLINIC = /(?<![^\s,;:/()])([^\s,;:/()]+)\s+clinic\b/gi;

/** Whether a title names another hospital than this one, by the word before "Hospital". */
export function titleNamesOther(title: string, hospital: HospitalWords): boolean {
  return namesOtherBy(BEFORE_HOSPITAL, title, hospital);
}

/** The same of a clinic. It may as well be a kind of work, as "Diabetes clinic" is. */
export function titleNamesOtherClinic(title: string, hospital: HospitalWords): boolean {
  return namesOtherBy(BEFORE_CLINIC, title, hospital);
}

function namesOtherBy(before: RegExp, title: string, hospital: HospitalWords): boolean {
  const names = [...title.matchAll(before)].flatMap(([, word = '']) => matchWords(word));
  const isOther = (word: string) =>
    isTelling(word) && !WORK_WORDS.has(word) && !isAmong(word, hospital.allWords);
  return names.some(isOther) && !saysAll(matchWords(title), hospital);
}

/**
 * The name of the house that a location or else a title tells, as it would be entered: without the
 * departments and rooms at its ends.
 */
export function houseName(title: string, location: string): string | undefined {
  const part = houseParts(location).find((each) => tellingWords(each).length > 0);
  const words = part ? part.trim().split(/\s+/) : nameInTitle(title.split(/\s+/));
  const start = words.findIndex((word) => !isBesideName(word));
  const end = words.findLastIndex((word) => !isBesideName(word) && !/^[A-Z]{2}$/.test(word));
  const name = words.slice(start, end + 1).join(' ');
  return name.replace(/[^\p{L}\p{N})]+$/u, '') || undefined;
}

/** "Lakeview Medical Center" in "Night Lakeview Medical Center 7a-7p": its capitalised words. */
function nameInTitle(words: readonly string[]): readonly string[] {
  const is = (at: number, name: RegExp) => name.test(words[at] ?? '');
  const end = words.findIndex(
    (_, at) =>
      is(at, /^hospital\b/i) || (is(at, /^cent(?:er|re)\b/i) && is(at - 1, /^medical$/i)),
  );
  const before = words.slice(0, Math.max(0, end));
  const isOfName = (word: string) =>
    /^\p{Lu}/u.test(word) && !matchWords(word).some((each) => WORK_WORDS.has(each));
  const name = before.slice(before.findLastIndex((word) => !isOfName(word)) + 1);
  return name.flatMap(matchWords).some(isTelling) ? [...name, words[end] ?? ''] : [];
}

function isBesideName(word: string): boolean {
  return matchWords(word).every((each) => /\d/.test(each) || DEPARTMENTS.has(each));
}
