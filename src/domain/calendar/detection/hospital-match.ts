import { z } from 'zod';
import { liesElsewhere, placeOf } from '../../places/city-and-state';
import type { CalendarEvent } from '../../records/calendar-event';
import { compareText } from '../../text/compare-text';
import { containsKeywordForm, keywordForm } from '../../text/keywords';
import { remembered, rememberedByText } from '../../values/remembered';
import { CALENDAR_POLICY, type PlacementPolicy } from '../policy';
import {
  DetectionHospitalSchema,
  type DetectionAssignment,
  type DetectionHospital,
} from './detection-context';
import { matchWords, withoutHoliday } from './event-words';
import { fullestNames } from './hospital-names';
import { bestSimilarities, indexWords, wordSimilarity } from './similar-words';

export const MIN_HOSPITAL_SCORE = CALENDAR_POLICY.inference.placement.minHospitalScore;

/** The hospital that an event's own texts point to. */
export const HospitalMatchSchema = z.object({
  hospital: DetectionHospitalSchema,
  confidence: z.number().min(0).max(1),
  /** Shown to the user while the hospital needs review. */
  reason: z.string(),
});
export type HospitalMatch = z.infer<typeof HospitalMatchSchema>;

type PlacedEvent = Pick<CalendarEvent, 'title' | 'location'>;

type HospitalCandidate = {
  hospital: DetectionHospital;
  score: number;
  confidence: number;
  how: 'name' | 'address' | 'town' | 'abbreviation' | 'words';
  isAtAddress: boolean;
  signs: HospitalSigns;
  /** The words that tell it from others, if the event holds them all. */
  tellingWords: readonly string[];
};

/** What is looked for in an event to find one hospital. */
type HospitalSigns = {
  hospital: DetectionHospital;
  name: string;
  address: string | undefined;
  /** Those that tell it from others. */
  words: readonly string[];
  /** All words of its name and its address. */
  allWords: readonly string[];
  acronym: string | undefined;
};

const REASONS: Record<HospitalCandidate['how'], (name: string) => string> = {
  name: (name) => `Names ${name}, one of your hospitals`,
  address: (name) => `Location is ${name}’s address`,
  town: (name) => `Location fits ${name}`,
  abbreviation: (name) => `Abbreviation of ${name}`,
  words: (name) => `Looks like ${name}`,
};

/** The hospital an event takes place at, judged by its title and location alone. */
export function matchHospital(
  event: PlacedEvent,
  hospitals: readonly DetectionHospital[],
  policy: PlacementPolicy = CALENDAR_POLICY.inference.placement,
  covering: readonly DetectionAssignment[] = [],
): HospitalMatch | undefined {
  const candidates = candidateFinder(policy)(hospitals)(event);
  const [first] = candidates;
  if (!first) return undefined;

  // A full name and a single telling word both score 1, but the name is the surer sign: only
  // candidates that are equally sure leave the choice to the assignments.
  const tied = candidates.filter(
    ({ score, confidence }) => score === first.score && confidence === first.confidence,
  );
  const chosen = tied.length === 1 ? first : onlyAssigned(tied, covering);
  const rival = chosen && candidates.find((other) => speaksAgainst(other, chosen));
  if (chosen && !rival) {
    if (namesMore(event.location, chosen, policy) || isInOtherState(event, chosen.hospital)) {
      const confidence = Math.min(chosen.confidence, policy.confidence.ambiguous);
      return matchOf({ ...chosen, confidence }, ', but may mean another');
    }
    const remark = tied.length === 1 ? '' : ', where your assignment is';
    if (chosen.how !== 'town') return matchOf(chosen, remark);
    return matchOf({ ...chosen, confidence: policy.confidence.town }, remark);
  }
  const proposed = rival ?? first;
  const confidence = Math.min(proposed.confidence, policy.confidence.ambiguous);
  return matchOf({ ...proposed, confidence }, ', but so do others');
}

function onlyAssigned(
  tied: readonly HospitalCandidate[],
  covering: readonly DetectionAssignment[],
): HospitalCandidate | undefined {
  const assigned = tied.filter(({ hospital }) =>
    covering.some(({ hospitalId }) => hospitalId === hospital.id),
  );
  return assigned.length === 1 ? assigned[0] : undefined;
}

/**
 * Whether the event says something of the other hospital that it doesn't say of the chosen one. The
 * address of a hospital is often just its town, where others lie too, and hospitals of one name lie
 * in several towns. Neither the town nor an assignment may then settle the matter unseen.
 */
function speaksAgainst(other: HospitalCandidate, chosen: HospitalCandidate): boolean {
  if (chosen.how === 'name') {
    return other.how === 'name' && other.isAtAddress && !chosen.isAtAddress;
  }
  if (chosen.how !== 'address' && chosen.how !== 'town') return false;

  const address = chosen.hospital.location ?? '';
  if (hasStreetNumber(address) && !other.isAtAddress) return false;
  return isNamedBeside(address, other) && !isNamedBeside(address, chosen);
}

/** Whether the event names the hospital in words that its address doesn't hold anyway. */
function isNamedBeside(
  address: string,
  { tellingWords }: Pick<HospitalCandidate, 'tellingWords'>,
): boolean {
  const addressWords = matchWords(address);
  return tellingWords.some((word) => !addressWords.includes(word));
}

/**
 * Whether a location names a hospital in more words than this one has: "Juniper Memorial Hospital"
 * is not Memorial Hospital.
 */
function namesMore(
  location: string | undefined,
  { signs: { allWords, words } }: HospitalCandidate,
  policy: PlacementPolicy,
): boolean {
  if (!location) return false;
  const isAmong = (word: string, others: readonly string[]) =>
    others.some((other) => wordSimilarity(word, other, policy) > 0);
  const isGeneric = (word: string) => policy.genericWords.includes(word);
  return location.split(',').some((part) => {
    const said = matchWords(part);
    const name = said.slice(0, said.map(isGeneric).lastIndexOf(true) + 1);
    return (
      name.some((word) => !isGeneric(word) && !isAmong(word, allWords)) &&
      said.some((word) => isAmong(word, words))
    );
  });
}

/** Mercy Medical Center in Fargo, ND is not Mercy Hospital in Duluth, MN. */
function isInOtherState({ location = '' }: PlacedEvent, hospital: DetectionHospital): boolean {
  const state = hospital.state ?? placeOf(hospital.location).state;
  // "Pine Ridge, OR" is an operating room more often than a town in Oregon.
  return state !== undefined && liesElsewhere(location.replace(/,\s*OR\s*$/, ''), { state });
}

/** Without one, as "Savannah, GA 31401", a location is no address: others lie there too. */
function hasStreetNumber(location: string): boolean {
  return /(?:^|,)\s*\d+\w?\s+[a-z]/i.test(location);
}

/**
 * Whether the event says these words only as the town that it takes place in: "Macon, GA" doesn't
 * name Macon Regional Hospital, since there are others.
 */
function isOnlyTown(words: readonly string[], said: readonly string[], location = ''): boolean {
  if (words.some((word) => said.indexOf(word) !== said.lastIndexOf(word))) return false;
  const town = townWords(location);
  return words.every((word) => town.includes(word));
}

// A calendar names the same few places again and again.
const townWords = rememberedByText((location) => matchWords(placeOf(location).city ?? ''));

function matchOf({ hospital, confidence, how }: HospitalCandidate, remark = ''): HospitalMatch {
  return { hospital, confidence, reason: REASONS[how](hospital.name) + remark };
}

// An event is matched again for its second time zone, its inference and its learned rules; its
// texts give the same candidates each time.
const candidateFinder = remembered((policy: PlacementPolicy) =>
  remembered((hospitals: readonly DetectionHospital[]) => {
    const signs = hospitals.flatMap((hospital) => signsOf(hospital, policy) ?? []);
    const index = indexWords(
      signs.flatMap(({ words }) => words),
      policy,
    );

    return remembered((event: PlacedEvent): HospitalCandidate[] => {
      const location = keywordForm(event.location ?? '');
      const title = withoutHoliday(event.title);
      const text = `${location} ${keywordForm(title)}`;
      // Of the texts themselves: "Mercy™" in its `keywordForm` would read as the word "mercytm".
      const said = matchWords(`${event.location ?? ''} ${title}`);
      const words = new Set(said);
      const similarities = bestSimilarities(index, words, policy);

      const candidates = signs.flatMap((sign): HospitalCandidate | [] => {
        const { hospital, name, address } = sign;
        const isAtAddress = address !== undefined && containsKeywordForm(location, address);
        const tellingWords = sign.words.every((word) => words.has(word)) ? sign.words : [];
        const found = { hospital, signs: sign, isAtAddress, tellingWords };
        if (containsKeywordForm(text, name)) {
          return { ...found, score: 1, confidence: policy.confidence.name, how: 'name' };
        }
        if (isAtAddress) {
          const place = hospital.location ?? '';
          const how = hasStreetNumber(place) || isNamedBeside(place, found) ? 'address' : 'town';
          // A town speaks against other hospitals as an address does, until one is chosen by it.
          return { ...found, score: 1, confidence: policy.confidence.address, how };
        }
        const byWords = scoreByWords(sign, words, similarities, policy);
        if (!byWords) return [];
        const isTown = tellingWords.length > 0 && isOnlyTown(tellingWords, said, event.location);
        return isTown
          ? { ...found, score: byWords.score, confidence: policy.confidence.town, how: 'town' }
          : { ...found, ...byWords };
      });
      return withFullestNames(candidates).sort(byScore);
    });
  }),
);

function signsOf(hospital: DetectionHospital, policy: PlacementPolicy): HospitalSigns | undefined {
  const nameWords = matchWords(hospital.name);
  if (nameWords.length === 0) return undefined;

  const lettered = nameWords.filter((word) => !/^\d+$/.test(word));
  const distinctive = lettered.filter((word) => !policy.genericWords.includes(word));
  const address = hospital.location?.trim() ?? '';
  const addressWords = matchWords(address);
  return {
    hospital,
    name: keywordForm(hospital.name.trim()),
    address: addressWords.length > 0 ? keywordForm(address) : undefined,
    words: [...new Set(distinctive.length > 0 ? distinctive : nameWords)],
    allWords: [...nameWords, ...addressWords],
    acronym:
      lettered.length >= policy.acronym.minWords
        ? lettered.map((word) => word.charAt(0)).join('')
        : undefined,
  };
}

function scoreByWords(
  { words, acronym }: HospitalSigns,
  eventWords: ReadonlySet<string>,
  similarities: ReadonlyMap<string, number>,
  policy: PlacementPolicy,
): Pick<HospitalCandidate, 'score' | 'confidence' | 'how'> | undefined {
  const total = words.reduce((sum, word) => sum + (similarities.get(word) ?? 0), 0);
  const wordScore = total / words.length;
  const acronymScore = acronym !== undefined && eventWords.has(acronym) ? policy.acronym.score : 0;
  const score = Math.max(wordScore, acronymScore);
  if (score < policy.minHospitalScore) return undefined;
  return {
    score,
    confidence: policy.confidence.words * score,
    how: acronymScore > wordScore ? 'abbreviation' : 'words',
  };
}

function withFullestNames(candidates: readonly HospitalCandidate[]): HospitalCandidate[] {
  const named = candidates.filter(({ how }) => how === 'name');
  const names = fullestNames(named.map(({ hospital }) => hospital.name));
  return candidates.filter(({ how, hospital }) => how !== 'name' || names.includes(hospital.name));
}

function byScore(a: HospitalCandidate, b: HospitalCandidate): number {
  return (
    b.score - a.score ||
    b.confidence - a.confidence ||
    compareText(a.hospital.id, b.hospital.id) ||
    compareText(a.hospital.name, b.hospital.name) ||
    compareText(a.hospital.location ?? '', b.hospital.location ?? '') ||
    compareText(a.hospital.timeZone ?? '', b.hospital.timeZone ?? '')
  );
}
