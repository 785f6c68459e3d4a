import { rememberedByText } from '../../values/remembered';
import { DEFAULT_FILTER_RULES } from '../default-filter-rules';
import { CALENDAR_POLICY } from '../policy';
import { DUTY_WORDS, matchWords } from './event-words';
import { areOnlyAddress, type HospitalSigns } from './hospital-candidates';
import { nameWords } from './hospital-names';
import { wordSimilarity } from './similar-words';

const wordSet = (words: string) => new Set(words.split(' '));

/** What a house where physicians work is called. */
const FACILITIES = wordSet(
  'center centers centre clinic clinics health healthcare hospital hospitals',
);

/** Departments and rooms, which are never part of a hospital's name. */
const DEPARTMENTS = wordSet(
  'anesthesia bay bed beds cafeteria ccu conference ct cvicu delivery department dept desk doctor ' +
    'doctors door dr drs ed emergency entrance er floor gate hospitalist icu lab labor ld level ' +
    'lobby lounge mri nicu nursery ob obgyn office operating or pacu parking physician physicians ' +
    'picu pod registration room rooms staff station suite telemetry theater theatre triage unit ' +
    'units ward',
);

/** What else parts of a hospital are called: the "Heart Center" is none of its own. */
const PART_WORDS = wordSet(
  'acute adult allergy ambulatory behavioral birth birthing breast burn cancer cardiac chest ' +
    'children childrens critical dental derm dialysis digestive east education employee ' +
    'endoscopy ent eye family gi heart imaging infusion inpatient intensive joint kidney main ' +
    'maternity memory mental neuro new north occupational old op ortho outpatient pain peds pre ' +
    'preop primary psych pulmonary rehab rehabilitation renal resident same simulation sleep south ' +
    'specialty spine sports stroke student transplant walk wellness west women womens wound',
);
const SPECIALTY =
  /(?:logy|iatry|(?:ia|e)trics?|pa?edics?|natal|vascular|surgery|surgical|medicine)$/;

/** A "Women's Center" is a part of a hospital, and a "Women's Hospital" a house of its own. */
const PATIENTS = wordSet('children childrens women womens');

const BUILDINGS = wordSet('annex bldg building campus pavilion tower wing');

/** What titles call the work itself: a "call, hospital" is no house named Call. */
const WORK_WORDS = new Set([
  ...DEFAULT_FILTER_RULES.includeKeywords.flatMap(matchWords),
  ...DUTY_WORDS,
  ...'cover covering extra first last med my our teaching team work working'.split(' '),
]);

// "Mercy Hospital 12 Elm Street" has no comma before its street.
const PART_ENDS =
  /[,;|\r\n]|\s@\s|\s[-\u2013\u2014]\s|\bat\b|(?<=\b(?:hospital|clinic|center|centre|health)\s)(?=\d)/i;
const STREET =
  /^\s*\d+\w?\s+[a-z]|\b(?:ave|avenue|blvd|boulevard|circle|court|dr|drive|highway|hwy|lane|ln|parkway|pkwy|plaza|rd|road|st|street|way)\.?\s*$/i;

const LINK = /:\/\/|\bwww\.|@/i;

/** The parts of a location that may name a house: no street does, though it leads to a hospital. */
const houseParts = rememberedByText((location) =>
  location
    .split(PART_ENDS)
    .filter((part) => !STREET.test(part) && !LINK.test(part))
    .filter((part) => nameWords(part).some((word) => FACILITIES.has(word))),
);

/** The words of such a part that tell its house from others. */
const tellingWords = rememberedByText((part) => {
  const words = nameWords(part);
  const nameEnd = words.findIndex((word) => FACILITIES.has(word));
  // "Mercy Hospital Juniper Building" is Mercy Hospital.
  const isBuilding = (at: number) => at > nameEnd && BUILDINGS.has(words[at + 1] ?? '');
  const isForPatients = (at: number) =>
    PATIENTS.has(words[at] ?? '') && words[at + 1] === 'hospital';
  return words.filter((word, at) => (isTelling(word) && !isBuilding(at)) || isForPatients(at));
});

function isTelling(word: string): boolean {
  return (
    !/\d/.test(word) &&
    !CALENDAR_POLICY.inference.placement.genericWords.includes(word) &&
    !SPECIALTY.test(word) &&
    ![FACILITIES, DEPARTMENTS, PART_WORDS, BUILDINGS, WORK_WORDS].some((words) => words.has(word))
  );
}

/** What a hospital is compared by. */
export type HospitalWords = Pick<HospitalSigns, 'words' | 'allWords' | 'acronym'>;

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
  const isUnknown = (word: string) => !isOf(hospital, word);
  if (!houses.some((words) => words.some(isUnknown))) return undefined;
  // "Heart Clinic Juniper, Memorial Hospital": where it is named plainly, the rest lies within.
  const namesPlainly = (words: readonly string[]) =>
    words.length > 0 && !words.some(isUnknown) && saysAll(words, hospital);
  if (houses.some(namesPlainly)) return undefined;
  const said = nameWords(location);
  // "Lakeview Clinic, Duluth, MN" says nothing of Duluth Hospital.
  const isNamed = saysAll(said, hospital) && !areOnlyAddress(hospital.words, said, location);
  return isNamed ? 'perhaps two' : 'two houses';
}

/** Whether a word is one of the hospital's, or short for it: "Good Sam", "LRMC". */
function isOf({ acronym = '', allWords }: HospitalWords, word: string): boolean {
  const isShort = word.length > 2 && allWords.some((other) => other.startsWith(word));
  return isShort || acronym.startsWith(word) || isAmong(word, allWords);
}

function saysAll(said: readonly string[], { words }: HospitalWords): boolean {
  return words.every((word) => isAmong(word, said));
}

function isAmong(word: string, others: readonly string[]): boolean {
  return others.some((other) => wordSimilarity(word, other) > 0);
}

// The look behind keeps a long word from being read anew from each of its letters. "Blue Hospital
// Medicine" is a team of hospitalists.
const BEFORE_HOSPITAL =
  /(?<![^\s,;:/()])[^\s,;:/()]+\s+(?:hospital(?!\s+medicine)|medical\s+cent(?:er|re))\b/gi;
const BEFORE_CLINIC = /(?<![^\s,;:/()])[^\s,;:/()]+\s+clinic\b/gi;

/** Whether a title names another hospital than this one, by the word before "Hospital". */
export function titleNamesOther(title: string, hospital: HospitalWords): boolean {
  return namesOtherBy(BEFORE_HOSPITAL, title, hospital);
}

/** The same of a clinic. It may as well be a kind of work, as "Diabetes clinic" is. */
export function titleNamesOtherClinic(title: string, hospital: HospitalWords): boolean {
  return namesOtherBy(BEFORE_CLINIC, title, hospital);
}

function namesOtherBy(before: RegExp, title: string, hospital: HospitalWords): boolean {
  const names = (title.match(before) ?? []).flatMap(tellingWords);
  return names.some((word) => !isOf(hospital, word)) && !saysAll(nameWords(title), hospital);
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
    (_, at) => is(at, /^hospital\b/i) || (is(at, /^cent(?:er|re)\b/i) && is(at - 1, /^medical$/i)),
  );
  const before = words.slice(0, Math.max(0, end));
  const isOfName = (word: string) =>
    /^\p{Lu}/u.test(word) && !nameWords(word).some((each) => WORK_WORDS.has(each));
  const start = before.findLastIndex((word) => !isOfName(word)) + 1;
  const name = words.slice(start, end + 1);
  return tellingWords(name.join(' ')).length > 0 ? name : [];
}

function isBesideName(word: string): boolean {
  return nameWords(word).every((each) => /\d/.test(each) || DEPARTMENTS.has(each));
}
