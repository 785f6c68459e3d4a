import {
  differentPlaces,
  hospitalPlace,
  statedPlace,
  type Place,
} from '../../places/city-and-state';
import { addressParts, withoutState } from '../../places/locations';
import type { CalendarEvent } from '../../records/calendar-event';
import { compareText } from '../../text/compare-text';
import { containsKeywordForm, keywordForm } from '../../text/keywords';
import { remembered, rememberedByText } from '../../values/remembered';
import type { PlacementPolicy } from '../policy';
import type { DetectionHospital } from './detection-context';
import { withoutMemorialDay } from './event-words';
import { areOnlyAddress, fullestNames, nameWords } from './hospital-names';
import { isBesideName, isFacility, placeParts, writtenName } from './named-houses';
import { bestSimilarities, indexWords } from './similar-words';

/** The texts of an event or a shift that may tell where it is. */
export type TitleAndLocation = Pick<CalendarEvent, 'title' | 'location'>;

/** A hospital that an event may take place at, and what speaks for it. */
export type HospitalCandidate = {
  hospital: DetectionHospital;
  score: number;
  confidence: number;
  how: 'name' | 'initials' | 'address' | 'town' | 'abbreviation' | 'words';
  isAtAddress: boolean;
  /** The event's location is another place than the hospital's. */
  liesElsewhere: boolean;
  signs: HospitalSigns;
  /** The words that tell it from others, if the event holds them all, and not as its address. */
  tellingWords: readonly string[];
};

/** What is looked for in an event to find one hospital. */
export type HospitalSigns = {
  hospital: DetectionHospital;
  name: string;
  address: string | undefined;
  place: Place;
  /** Those that tell it from others. */
  words: readonly string[];
  /** All words of its name and its address. */
  allWords: readonly string[];
  acronym: string | undefined;
  /** Its name, if that may be the first letters of a longer one. */
  initials: string | undefined;
};

// An event is matched again for its inference and its learned rules, and a schedule repeats its
// texts: they give the same candidates each time.
export const candidateFinder = remembered((policy: PlacementPolicy) =>
  remembered((hospitals: readonly DetectionHospital[]) => {
    const signs = hospitals.flatMap((hospital) => signsOf(hospital, policy) ?? []);
    const index = indexWords(
      signs.flatMap(({ words }) => words),
      policy,
    );

    const candidatesOf = rememberedByText((title) =>
      rememberedByText((location): HospitalCandidate[] => {
        const texts = textsOf({ title, location });
        const similarities = bestSimilarities(index, texts.words, policy);
        const candidates = signs.flatMap((sign) => {
          const byWords = scoreByWords(sign, texts.words, similarities, policy);
          return candidateOf(sign, texts, byWords, policy) ?? [];
        });
        return withFullestNames(candidates, texts.said).sort(byScore);
      }),
    );
    return ({ title, location = '' }: TitleAndLocation) => candidatesOf(title)(location);
  }),
);

type EventTexts = {
  title: string;
  location: string;
  /** The `keywordForm` of the location, and that of all that the event says. */
  address: string;
  text: string;
  /** All words in their order, and each once. */
  said: readonly string[];
  words: ReadonlySet<string>;
};

function textsOf({ location = '', title: fullTitle }: TitleAndLocation): EventTexts {
  // "Norfolk, VA" has no VA Medical Center in it.
  const place = withoutState(location);
  const title = withoutMemorialDay(fullTitle);
  // Of the texts themselves: "Mercy™" in its `keywordForm` would read as the word "mercytm".
  const said = nameWords(`${place} ${title}`);
  return {
    title,
    location,
    address: keywordForm(location),
    text: `${keywordForm(place)} ${keywordForm(title)}`,
    said,
    words: new Set(said),
  };
}

/** What an event says for a hospital: its name first, then its address, and else like words. */
function candidateOf(
  signs: HospitalSigns,
  { address, location, said, text, title, words }: EventTexts,
  byWords: WordScore | undefined,
  policy: PlacementPolicy,
): HospitalCandidate | undefined {
  const { hospital } = signs;
  const isTold = signs.words.every((word) => words.has(word));
  const isOnlyAddress = isTold && areOnlyAddress(signs.words, said, location);
  // "915 E 1st St, Duluth" names no hospital that was entered as "Duluth".
  const isItsTown = isOnlyAddress && hasStreetNumber(location) && !isFacility(hospital.name);
  const isNamed = containsKeywordForm(text, signs.name) && !isItsTown;
  const isAtAddress = signs.address !== undefined && containsKeywordForm(address, signs.address);
  const isWritten = [title, location].some((one) => writtenName(one, signs).length > 0);
  if (!isNamed && !isWritten && !isAtAddress && !byWords) return undefined;

  const found = {
    hospital,
    signs,
    isAtAddress,
    tellingWords: isTold && !isOnlyAddress ? signs.words : [],
    liesElsewhere: isElsewhere(location, signs.place, isNamed),
  };
  if (isNamed) return { ...found, score: 1, confidence: policy.confidence.name, how: 'name' };
  // Another town may have a house with the same initials.
  if (isWritten && !found.liesElsewhere) {
    return { ...found, score: 1, confidence: policy.confidence.name, how: 'initials' };
  }
  if (isAtAddress) {
    const ownAddress = hospital.location ?? '';
    const isTelling = hasStreetNumber(ownAddress) || isNamedBeside(ownAddress, found);
    // There are towns and streets of that name elsewhere.
    if (!isTelling && found.liesElsewhere) return undefined;
    // A town speaks against other hospitals as an address does, until one is chosen by it.
    const how = isTelling ? 'address' : 'town';
    return { ...found, score: 1, confidence: policy.confidence.address, how };
  }
  if (!byWords || !isOnlyAddress) return byWords && { ...found, ...byWords };
  if (found.liesElsewhere) return undefined;
  return { ...found, score: byWords.score, confidence: policy.confidence.town, how: 'town' };
}

export function signsOf(
  hospital: DetectionHospital,
  policy: PlacementPolicy,
): HospitalSigns | undefined {
  const ownWords = nameWords(hospital.name);
  if (ownWords.length === 0) return undefined;

  const lettered = ownWords.filter((word) => !/^\d+$/.test(word));
  const distinctive = lettered.filter((word) => !policy.genericWords.includes(word));
  const address = hospital.location?.trim() ?? '';
  const addressWords = nameWords(address);
  return {
    hospital,
    name: keywordForm(withoutState(hospital.name).trim()),
    address: addressWords.length > 0 ? keywordForm(address) : undefined,
    // "Kansas City" alone sounds like Kansas, and would speak against every event there.
    place: hospital.state ? hospitalPlace(hospital) : statedPlace(address),
    words: [...new Set(distinctive.length > 0 ? distinctive : ownWords)],
    allWords: [...ownWords, ...addressWords],
    acronym:
      lettered.length >= policy.acronym.minWords
        ? lettered.map((word) => word.charAt(0)).join('')
        : undefined,
    initials: ownWords.length === 1 ? ownWords.find((word) => /^[a-z]{3,}$/.test(word)) : undefined,
  };
}

type WordScore = Pick<HospitalCandidate, 'score' | 'confidence' | 'how'>;

function scoreByWords(
  { words, acronym }: HospitalSigns,
  eventWords: ReadonlySet<string>,
  similarities: ReadonlyMap<string, number>,
  policy: PlacementPolicy,
): WordScore | undefined {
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

function withFullestNames(
  candidates: readonly HospitalCandidate[],
  said: readonly string[],
): HospitalCandidate[] {
  const named = candidates.filter(({ how }) => how === 'name');
  const names = fullestNames(named.map(({ hospital }) => hospital.name));
  const fullest = mostWordsSaid(candidates, said.join(' '));
  // "Mercy Grove ED" is at Mercy Grove Medical Center, and not at Mercy.
  const isCutShort = ({ words }: HospitalSigns) =>
    words.length < fullest.length && words.every((word) => fullest.includes(word));
  return candidates.filter(({ how, hospital, signs }) => {
    // What is named by its own name is none that merely has the same initials.
    if (how === 'initials') return named.length === 0;
    return !isCutShort(signs) && (how !== 'name' || names.includes(hospital.name));
  });
}

/** The telling words of the hospital of which most stand one after the other in the text. */
function mostWordsSaid(candidates: readonly HospitalCandidate[], text: string): readonly string[] {
  return candidates.reduce<readonly string[]>(
    (most, { tellingWords: words }) =>
      words.length > most.length && text.includes(words.join(' ')) ? words : most,
    [],
  );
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

/** Whether the event names the hospital in words that its address doesn't hold anyway. */
export function isNamedBeside(
  address: string,
  { tellingWords }: Pick<HospitalCandidate, 'tellingWords'>,
): boolean {
  return tellingWords.some((word) => !nameWords(address).includes(word));
}

/** Without one, as "Savannah, GA 31401", a location is no address: others lie there too. */
export const hasStreetNumber = rememberedByText((location) =>
  /(?:^|,) *\d+\w?\s+(?:\d+(?:st|nd|rd|th)\s+)?[a-z]/im.test(location),
);

/** The house numbers of its streets. A ward, as "4 West ICU" is, has a smaller one. */
export const streetNumbers = rememberedByText((location) =>
  [...location.matchAll(/(?:^|,) *(\d{2,})\w? +\w+[. ]+\w/gm)].map(([, number]) => number),
);

/** Whether a location is a whole address: "1 Hospital Drive" without a town is in many. */
export function isStreetAddress(location: string): boolean {
  if (!hasStreetNumber(location)) return false;
  // "915 E 1st St, Duluth" has no state.
  const isTown = (part: string) => !isBesideName(part);
  return placeStatedBy(location).state !== undefined || placeParts(location).some(isTown);
}

/**
 * Whether the location lies in another state than the hospital. Where the event doesn't give its
 * full name, another city speaks against it too: a suburb may go by the name of its city, but
 * "University Medical Center, Lubbock" is not University Hospital in San Antonio.
 */
function isElsewhere(location: string, place: Place, isNamed: boolean): boolean {
  return differentPlaces(placeStatedBy(location), isNamed ? { state: place.state } : place);
}

const placeStatedBy = rememberedByText((location) =>
  isOperatingRoom(location) ? {} : statedPlace(location),
);

/** "Mercy Hospital, OR" and "3 West, OR" are rooms of a hospital: Oregon has a town before it. */
function isOperatingRoom(location: string): boolean {
  const [before = '', last] = addressParts(location).slice(-2);
  return last === 'OR' && /\d|\b(?:center|centre|clinic|ed|hospital|icu)\b/i.test(before);
}
