import { statedPlace } from '../../places/city-and-state';
import { addressParts } from '../../places/locations';
import { US_STATES } from '../../places/us-states';
import { rememberedByText } from '../../values/remembered';
import { DEFAULT_FILTER_RULES } from '../default-filter-rules';
import { CALENDAR_POLICY } from '../policy';
import { DUTY_WORDS, matchWords, normalizeText, withoutNamedDays } from './event-words';
import type { HospitalSigns, TitleAndLocation } from './hospital-candidates';
import { areOnlyAddress, nameWords } from './hospital-names';
import { wordSimilarity } from './similar-words';

// A house is any hospital or clinic that a text names. Whether it is one of the user's hospitals is
// what these rules find out.

const wordSet = (words: string) => new Set(words.split(' '));

/** What houses are called beside their own names. */
const FACILITIES = wordSet(
  'center centers centre clinic clinics health healthcare hospital hospitals',
);

/** Departments and rooms, which are never part of a hospital's name. */
const DEPARTMENTS = wordSet(
  'admissions admitting anesthesia asc bay bed beds cafeteria cath ccu cdu code command ' +
    'conference consult consults ct delivery department dept desk doctor doctors door dr drs echo ' +
    'ecmo ed emergency endo entrance ep er fast float floor gate google holding home hospitalist ' +
    'intake ir lab labor ld level lobby lounge meet meeting microsoft mri nurse nursery nurses ob ' +
    'obgyn obs observation off office offsite onsite operating or overflow pacu parking pcu ' +
    'pharmacy phone physician physicians pod pool procedure procedures provider providers rads ' +
    'rapid reception registration remote response resus room rooms sdu sedation site skype ' +
    'staff station stepdown suite tba tbd teams tele telehealth telemedicine telemetry theater ' +
    'theatre track triage unit units video virtual visit ward wards webex workroom zone zoom',
);

/** What else parts of a hospital are called: the "Heart Center" is none of its own. */
const PART_WORDS = wordSet(
  'acs acute adult allergy ambulatory basement behavioral birth birthing blue breast burn ' +
    'cancer cardiac cards chest children childrens covid crit critical ctr dental derm dialysis ' +
    'digestive downtown early east education employee endoscopy ent express eye family general ' +
    'gi green ground heart heme hosp hybrid imaging infusion inpatient intensive joint kidney ' +
    'late long lower main maternity med medsurg memory mental neph neuro new north occupational ' +
    'old onc op orange ortho outpatient pain peds pre preop primary psych pulm pulmonary red ' +
    'rehab rehabilitation renal resident respiratory same short simulation sleep south ' +
    'specialty spine sports stroke student surg transplant upper walk wellness west women ' +
    'womens wound yellow',
);
const SPECIALTY =
  /(?:icu|logists?|logy|iatry|(?:ia|e)trics?|pa?edics?|natal|vascular|surgery|surgical|medicine)$/;

/** A "Women's Center" is a part of a hospital, and a "Women's Hospital" a house of its own. */
const OWN_KINDS = wordSet('children childrens general women womens');

const BUILDINGS = wordSet('annex bldg building campus pavilion tower wing');

/** What titles call the work itself: a "call, hospital" is no house named Call. */
const WORK_WORDS = new Set([
  ...DEFAULT_FILTER_RULES.includeKeywords.flatMap(matchWords),
  ...DUTY_WORDS,
  ...'added admin admit admitter app block bonus charge christmas confirmed cover'.split(' '),
  ...'covering crna cross diem doc double easter eve extra first flex float half'.split(' '),
  ...'hold house intensivist jeopardy july laborist last md med midshift moonlighter'.split(' '),
  ...'my nye officer orientation our per picked pickup pit prn proceduralist relief'.split(' '),
  ...'rounder rounders rounding second senior service solo stay supervision surge'.split(' '),
  ...'surgicalist swap teaching team tenens tentative thanksgiving trade training'.split(' '),
  ...'twilight up updated work working xmas'.split(' '),
]);

// "Mercy Hospital 12 Elm Street" has no comma before its street.
const PART_ENDS =
  /[,;|\r\n]|\s@\s|\s[-\u2013\u2014]\s|\bat\b|(?<=\b(?:hospital|clinic|center|centre|health)\s)(?=\d)/i;
const STREET =
  /^\s*\d+\w?\s+[a-z]|\b(?:ave|avenue|blvd|boulevard|circle|court|dr|drive|highway|hwy|lane|ln|parkway|pkwy|plaza|rd|road|st|street|way)\.?\s*$/i;

const LINK = /:\/\/|\bwww\.|@/i;

/** The parts of a location that may name a house: no street does, though it leads to a hospital. */
export const nameParts = rememberedByText((location) =>
  location.split(PART_ENDS).filter((part) => !STREET.test(part) && !LINK.test(part)),
);

/** Those that say so: "Lakeview Clinic". */
const houseParts = rememberedByText((location) => nameParts(location).filter(isFacility));

/** Whether a name says that it is one of a hospital or clinic. */
export function isFacility(name: string): boolean {
  return nameWords(name).some((word) => FACILITIES.has(word));
}

/** The words of such a part that tell its house from others. */
const tellingWords = rememberedByText((part) => {
  const words = nameWords(part);
  const nameEnd = words.findIndex((word) => FACILITIES.has(word));
  // "Mercy Hospital Juniper Building" is Mercy Hospital.
  const isBuilding = (at: number) => at > nameEnd && BUILDINGS.has(words[at + 1] ?? '');
  const isOwnKind = (at: number) => OWN_KINDS.has(words[at] ?? '') && words[at + 1] === 'hospital';
  return words.filter((word, at) => (isTelling(word) && !isBuilding(at)) || isOwnKind(at));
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
export type HospitalWords = Pick<HospitalSigns, 'words' | 'allWords' | 'acronym' | 'initials'>;

/**
 * How the house that a location names goes with a hospital. Where each says a word that the other
 * lacks, they are two. Where only the location says more, it may be another house, or the same by
 * its full name: neither "Juniper Memorial Hospital" nor "Memorial Hospital of Dunmore" need be
 * Memorial Hospital.
 */
export function compareHouses(
  location: string,
  hospital: HospitalWords,
): 'two houses' | 'perhaps two' | undefined {
  const houses = houseParts(location).map(tellingWords);
  const written = writtenName(location, hospital);
  const isUnknown = (word: string) => !isOf(hospital, word) && !written.includes(word);
  if (!houses.some((words) => words.some(isUnknown))) return undefined;
  const isNamedBy = (words: readonly string[]) =>
    written.some((word) => words.includes(word)) || saysAll(words, hospital);
  // "Heart Clinic Juniper, Memorial Hospital": where it is named plainly, the rest lies within.
  const namesPlainly = (words: readonly string[]) =>
    words.length > 0 && !words.some(isUnknown) && isNamedBy(words);
  if (houses.some(namesPlainly)) return undefined;
  const said = nameWords(location);
  // "Lakeview Clinic, Duluth, MN" says nothing of Duluth Hospital.
  const isNamed = isNamedBy(said) && !areOnlyAddress(hospital.words, said, location);
  return isNamed ? 'perhaps two' : 'two houses';
}

/** Whether a word is one of the hospital's, or short for it: "Good Sam", "LRMC". */
export function isOf({ acronym = '', allWords }: HospitalWords, word: string): boolean {
  const isShort = word.length > 2 && allWords.some((other) => other.startsWith(word));
  return isShort || acronym.startsWith(word) || isAmong(word, allWords);
}

/**
 * The words of the full name of a hospital that is known by its initials, as "NRMC" is, or none. It
 * stands first but for wards and words of work: "Larkspur Regional Medical Center" is no "RMC".
 */
export function writtenName(
  text: string,
  { initials }: Pick<HospitalSigns, 'initials'>,
): readonly string[] {
  if (initials === undefined) return [];
  const names = nameParts(text).map((part) => {
    const words = nameWords(part);
    const start = words.findIndex((word) => !WORK_WORDS.has(word) && !isBesideName(word));
    return words.slice(start, start + initials.length);
  });
  const isHouse = (word: string) => FACILITIES.has(word) || word === 'ctr' || word === 'hosp';
  const isFull = (name: readonly string[]) =>
    name.map((word) => word.charAt(0)).join('') === initials && name.some(isHouse);
  return names.find(isFull) ?? [];
}

/** Whether two such names are of one house: "Northern" and "Norwood Regional Medical Center" are two. */
export function isSameName(name: readonly string[], other: readonly string[]): boolean {
  return name.every((word, at) => {
    const beside = other[at] ?? '';
    // "Reg" and "Mem" are short for what the other one writes out.
    const isShort = beside !== '' && (word.startsWith(beside) || beside.startsWith(word));
    return isShort || wordSimilarity(word, beside) > 0 || !(isTelling(word) || isTelling(beside));
  });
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
  if (!names.some((word) => !isOf(hospital, word))) return false;
  return !saysAll(nameWords(title), hospital) && writtenName(title, hospital).length === 0;
}

/**
 * What stands where a schedule may name a house in short, as "Stonebrook ER" or "Stonebrook night"
 * do. Only other shifts tell whether it does: alone, it may be a room or a colleague.
 */
export type ShortNames = Record<'location' | 'titleStart' | 'titleEnd', string>;

export function shortNames(
  { title, location = '' }: TitleAndLocation,
  { words }: Pick<HospitalWords, 'words'>,
): ShortNames {
  // A night at "Mid Coast" is no mid shift, and "w/ Lee" is no house.
  const [own = ''] = title.split(/\bw\/|\bwith\b/i);
  const said = nameWords(own);
  const speaksOfWork = (word: string) => WORK_WORDS.has(word) && !words.includes(word);
  const start = said.findIndex(speaksOfWork);
  return {
    location: placeParts(location).join(', '),
    titleStart: said.slice(0, start === -1 ? said.length : start).join(' '),
    titleEnd: said.slice(said.findLastIndex(speaksOfWork) + 1).join(' '),
  };
}

/** Whether such a text names the hospital, or some other house: a ward or a room names neither. */
export function houseOfShortName(
  text: string,
  hospital: HospitalWords,
): 'hospital' | 'another' | undefined {
  if (hospital.words.length === 0) return undefined;
  if (writtenName(text, hospital).length > 0) return 'hospital';
  if (saysAll(nameWords(text), hospital)) return 'hospital';
  const words = tellingWords(text);
  if (words.length === 0) return undefined;
  // Others lie in its town, too.
  const names = { ...hospital, allWords: hospital.words };
  if (words.every((word) => isOf(names, word))) return 'hospital';
  if (words.some((word) => isOf(names, word))) return undefined;
  return words.every((word) => isOf(hospital, word)) ? undefined : 'another';
}

/** What may name a house in a location: its town doesn't, where the hospital may lie as well. */
export const placeParts = rememberedByText((location) => {
  const { city = '', state } = statedPlace(location);
  const town = state ? nameWords(`${city} ${state} ${US_STATES[state]}`) : [];
  const isTown = (word: string) => town.includes(word) || /\d/.test(word);
  const parts = nameParts(addressParts(location).join(', '));
  return parts.filter((part) => !nameWords(part).every(isTown));
});

/** Whether texts say a word of a hospital's name that isn't also one for a town, a ward or work. */
export function saysNameOf(
  { title, location = '' }: TitleAndLocation,
  hospital: HospitalWords,
): boolean {
  const names = { ...hospital, allWords: hospital.words };
  return tellingWords([title, ...placeParts(location)].join(', ')).some((word) =>
    isOf(names, word),
  );
}

/**
 * The name of the house that a location or else a title tells, as it would be entered: without the
 * departments and rooms at its ends. One in short must be the only name of its location.
 */
export function houseName(title: string, location: string): string | undefined {
  const isName = (part: string) => tellingWords(part).length > 0;
  const wordsOf = (part = '') => part.trim().split(/\s+/);
  const house = houseParts(location).find(isName);
  const named = house ? wordsOf(house) : nameInTitle(wordsOf(title));
  const [short, ...others] = placeParts(location).filter(isName);
  const words = named.length > 0 || others.length > 0 ? named : wordsOf(short);
  const start = words.findIndex((word) => !isBesideName(word));
  const end = words.findLastIndex((word) => !isBesideName(word) && !/^[A-Z]{2}$/.test(word));
  const name = words.slice(start, end + 1).join(' ');
  return name.replace(/[^\p{L}\p{N})]+$/u, '') || undefined;
}

/** The same for comparing shifts, also of a title that names a house in short: "Stonebrook ER". */
export function houseNameOf({ title, location = '' }: TitleAndLocation): string | undefined {
  const { titleStart, titleEnd } = shortNames({ title }, { words: [] });
  return houseName(title, location) ?? houseName('', titleStart) ?? houseName('', titleEnd);
}

/** The words by which a title names a house, if only in short: "luke" of "St. Luke 7a-7p". */
export function houseWords(title: string): readonly string[] {
  const { titleStart, titleEnd } = shortNames(
    { title: withoutNamedDays(normalizeText(title)) },
    { words: [] },
  );
  return [titleStart, titleEnd].map(tellingWords).find(({ length }) => length > 0) ?? [];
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

export function isBesideName(word: string): boolean {
  return nameWords(word).every((each) => /\d|icu$/.test(each) || DEPARTMENTS.has(each));
}
