import { SHIFT_TYPE_POLICY } from '../../shifts/shift-types';
import { CALENDAR_POLICY, type PlacementPolicy } from '../policy';
import type { DetectionHospital } from './detection-context';
import { normalizeText, withoutClockTimes, withoutNamedDays } from './event-words';
import {
  candidateFinder,
  type HospitalCandidate,
  type HospitalSigns,
  type TitleAndLocation,
} from './hospital-candidates';
import { nameWords } from './hospital-names';
import { isOf, writtenName } from './named-houses';
import { wordSimilarity } from './similar-words';

/** Short forms of what hospitals are called, and the wards and days that stand beside them. */
const WORDS_BESIDE = new Set([
  ...'ctr hosp med reg campus main ccu cvicu hospitalist icu nicu ob picu week weekend'.split(' '),
  ...Object.values(SHIFT_TYPE_POLICY.titleWords).flat(),
]);

/**
 * The hospital that a title or a location consists of, however short it is called: schedules write
 * "Larkspur" or "LRMC 7a-7p" for Larkspur Regional Medical Center, and mean a shift there. With
 * other words beside it, as in "Mercy’s recital", a short name may be anybody's.
 */
export function bareHospital(
  event: TitleAndLocation,
  hospitals: readonly DetectionHospital[],
  policy: PlacementPolicy = CALENDAR_POLICY.inference.placement,
): { name: string; field: 'title' | 'location' } | undefined {
  const candidates = candidatesThere(event, hospitals, policy);
  if (candidates.length === 0) return undefined;

  const texts = [
    ...(event.location ?? '').split(',').map((text) => ({ text, field: 'location' as const })),
    { text: event.title, field: 'title' as const },
  ];
  for (const { text, field } of texts) {
    const words = nameWords(withoutClockTimes(normalizeText(text)));
    const named = candidates.find((candidate) => consistsOf(words, candidate, policy));
    if (named) return { name: named.hospital.name, field };
  }
  return undefined;
}

/** What families write for whole days: of "Lakeside" and "Holy Family", a shift says more. */
const FAMILY_WORDS = new Set(
  'beach family holy home lake mountain park spring summer winter'.split(' '),
);

/**
 * The hospital that a whole day is titled with, beside nothing but work: "Mercy", "Mercy (day 2)",
 * "Working at Mercy".
 */
export function hospitalOfDay(
  event: TitleAndLocation,
  hospitals: readonly DetectionHospital[],
  policy: PlacementPolicy = CALENDAR_POLICY.inference.placement,
): string | undefined {
  const title = withoutNamedDays(withoutClockTimes(normalizeText(event.title)));
  const words = nameWords(title).filter((word) => !/^work(?:ing)?$/.test(word));
  const telling = words.filter((word) => !FAMILY_WORDS.has(word));
  const isTold = ({ signs }: HospitalCandidate) =>
    telling.some(nameTest(words, signs, policy)) ||
    signs.words.every((word) => words.includes(word));
  return candidatesThere(event, hospitals, policy).find(
    (candidate) => isTold(candidate) && consistsOf(words, candidate, policy),
  )?.hospital.name;
}

function candidatesThere(
  event: TitleAndLocation,
  hospitals: readonly DetectionHospital[],
  policy: PlacementPolicy,
): HospitalCandidate[] {
  return candidateFinder(policy)(hospitals)(event).filter(
    ({ how, liesElsewhere }) => how !== 'town' && !liesElsewhere,
  );
}

/** Tells whether a word of a text names the hospital. */
function nameTest(
  words: readonly string[],
  signs: HospitalSigns,
  policy: PlacementPolicy,
): (word: string) => boolean {
  // "Lark" is short for Larkspur, but "Marysville" is not for St. Mary's.
  const isShortFor = (word: string, name: string) =>
    word.length <= name.length + 1 && wordSimilarity(word, name, policy) > 0;
  const shortOrFull = new Set([signs.acronym, ...writtenName(words.join(' '), signs)]);
  return (word) => shortOrFull.has(word) || signs.words.some((name) => isShortFor(word, name));
}

/** Whether words are nothing but the hospital's name, and what stands beside a name. */
function consistsOf(
  words: readonly string[],
  { signs }: HospitalCandidate,
  policy: PlacementPolicy,
): boolean {
  const isName = nameTest(words, signs, policy);
  const isSaid = (word: string) => words.includes(word);
  // "Mercy Tulsa" is Mercy in Tulsa, and "Good Sam" is Good Samaritan.
  const isBeside = (word: string) =>
    /\d/.test(word) ||
    policy.genericWords.includes(word) ||
    WORDS_BESIDE.has(word) ||
    isOf(signs, word);
  // A "Community Center" is a hall, and a "Community Medical Center" a hospital.
  const isHall = isSaid('center') && !['medical', 'med', 'health'].some(isSaid);
  return !isHall && words.some(isName) && words.every((word) => isName(word) || isBeside(word));
}
