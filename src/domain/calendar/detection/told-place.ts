import { hospitalPlace, liesElsewhere, placeOf, statedTown } from '../../places/city-and-state';
import { stateFromLocation } from '../../places/locations';
import type { Shift } from '../../records/shift';
import { foldText, titleWords } from '../../text/fold-text';
import type { Id } from '../../values/id';
import { once } from '../../values/once';
import { remembered, rememberedByText } from '../../values/remembered';
import { CALENDAR_POLICY } from '../policy';
import type { DetectionHospital } from './detection-context';
import {
  candidateFinder,
  signsOf,
  streetNumbers,
  type HospitalCandidate,
  type TitleAndLocation,
} from './hospital-candidates';
import { matchHospital } from './hospital-match';
import {
  compareHouses,
  houseName,
  houseOfShortName,
  houseWords,
  isOf,
  isSameName,
  saysNameOf,
  shortNames,
  titleNamesOther,
  titleNamesOtherClinic,
  writtenName,
  type ShortNames,
} from './named-houses';

const { placement, needsReviewBelow } = CALENDAR_POLICY.inference;

/** One of the hospitals, or none of them but another place. */
export type ToldPlace = DetectionHospital | 'elsewhere';

/**
 * Where a title and a location say that a shift is worked, when it may be at one hospital, stored
 * or not: there, at another stored one, or elsewhere. Most say nothing. The location speaks first.
 * `formerTitle` is that which the calendar has replaced: where it named the hospital, a clinic in
 * its place is a house and no kind of work.
 */
export function toldPlace(
  { title, location = '' }: TitleAndLocation,
  hospitals: readonly DetectionHospital[],
  asked: DetectionHospital,
  formerTitle = '',
): ToldPlace | undefined {
  const told = readerOf(hospitals)(asked);
  const place = told.byLocation(location);
  if (place) return place === 'unsure' ? undefined : place;
  const named = told.byTitle(title);
  if (named) return named;
  const isClinic = told.byTitle(formerTitle) === asked && told.namesClinic(title);
  return isClinic ? 'elsewhere' : undefined;
}

/** Whether a shift of which `toldPlace` says nothing points to other stored hospitals alone. */
export function pointsToOthers(
  event: TitleAndLocation,
  hospitals: readonly DetectionHospital[],
  asked: DetectionHospital,
): boolean {
  const { isOtherNamed } = readerOf(hospitals)(asked);
  return isOtherNamed(event) && !mayName(event, asked);
}

/**
 * The hospitals that texts name, if only by their initials or a part of their names. A town names none,
 * and neither does a ward: "Surgical ICU" is no "Lakeside Surgical Hospital".
 */
export function namedHospitals(
  event: TitleAndLocation,
  hospitals: readonly DetectionHospital[],
): HospitalCandidate[] {
  return candidateFinder(placement)(hospitals)(event).filter(
    ({ how, signs }) => SURE_SIGNS.has(how) || saysNameOf(event, signs),
  );
}

const SURE_SIGNS = new Set<HospitalCandidate['how']>(['name', 'initials', 'address']);

/** Whether texts name the hospital, or may: also in short, or by the name behind its initials. */
export function mayName(event: TitleAndLocation, hospital: DetectionHospital): boolean {
  const isNamedInShort = shortHouses(hospital)(event).includes('hospital');
  return isNamedInShort || matchHospital(event, [hospital]) !== undefined;
}

const NAMELESS = { words: [], allWords: [], acronym: undefined, initials: undefined };
export const namesOf = (hospital: DetectionHospital) => signsOf(hospital, placement) ?? NAMELESS;

// A block of shifts has few texts, and each letter of an offer asks about them all.
const readerOf = remembered((hospitals: readonly DetectionHospital[]) =>
  remembered((asked: DetectionHospital) => {
    const others = hospitals.filter(({ id }) => id !== asked.id);
    const all = [...others, asked];
    const alone = [asked];
    const names = namesOf(asked);
    const place = hospitalPlace(asked);

    const sureOf = (event: TitleAndLocation): DetectionHospital | undefined => {
      const match = matchHospital(event, all);
      return match && match.confidence >= needsReviewBelow ? match.hospital : undefined;
    };
    return {
      byLocation: rememberedByText((location): ToldPlace | 'unsure' | undefined => {
        const event = { title: '', location };
        const sure = sureOf(event);
        if (sure) return sure;
        // Where an address is added to its name, it may be that of a suburb.
        const isNamed = matchHospital(event, alone) !== undefined;
        if (liesElsewhere(location, isNamed ? { state: place.state } : place)) return 'elsewhere';
        const compared = compareHouses(location, names);
        if (compared === 'two houses') return 'elsewhere';
        return compared && 'unsure';
      }),
      byTitle: rememberedByText(
        (title): ToldPlace | undefined =>
          sureOf({ title }) ?? (titleNamesOther(title, names) ? 'elsewhere' : undefined),
      ),
      isOtherNamed: (event: TitleAndLocation) =>
        namedHospitals(event, others).some(({ liesElsewhere }) => !liesElsewhere),
      namesClinic: (title: string) => titleNamesOtherClinic(title, names),
    };
  }),
);

/**
 * Whether a shift is elsewhere of which `toldPlace` says nothing. A schedule that names the hospital
 * once, names others in the same place: beside "Harrow Hill", "Stonebrook" is no room there.
 */
export function elsewhereAmong(
  shifts: readonly TitleAndLocation[],
  hospital: DetectionHospital,
): (shift: TitleAndLocation) => boolean {
  const housesOf = shortHouses(hospital);
  const known = once(() => {
    // Ten years of shifts repeat a few texts.
    const texts = new Map(shifts.map((shift) => [`${shift.title}\n${shift.location}`, shift]));
    return [...texts.values()].map(housesOf);
  });
  const isNaming = SHORT_NAMES.map((_, at) =>
    once(() => known().some((houses) => houses[at] === 'hospital')),
  );
  return (shift) => housesOf(shift).some((house, at) => house === 'another' && isNaming[at]?.());
}

/**
 * Whether a shift writes out the initials of a hospital as another name than those that are there:
 * "Norwood Regional Medical Center" is no "NRMC" beside "Northern Regional Medical Center".
 */
export function isNamesake(
  there: readonly TitleAndLocation[],
  hospital: DetectionHospital,
): (shift: TitleAndLocation) => boolean {
  const signs = namesOf(hospital);
  if (signs.initials === undefined) return () => false;
  const fullName = ({ title, location = '' }: TitleAndLocation) =>
    [location, title].map((text) => writtenName(text, signs)).find(({ length }) => length > 0);
  const known = once(() => there.map(fullName).filter((name) => name !== undefined));
  return (shift) => {
    const name = fullName(shift);
    return (
      name !== undefined && known().length > 0 && !known().some((one) => isSameName(name, one))
    );
  };
}

/** A shift, and whether a calendar told of it. */
type FoundWork = TitleAndLocation & Partial<Pick<Shift, 'source'>>;

/**
 * Whether a shift reads otherwise than those that are there: with another street, another house in its
 * title, or as a calendar doesn't write it there. Beside "MG 7p-7a", "St. Luke 7a-7p" is elsewhere, and
 * "ED Day" may be, unless a person typed one of them. Without any shift, only the streets tell.
 */
export function readsOtherwise(
  there: readonly FoundWork[],
  hospital: DetectionHospital,
): (shift: FoundWork) => boolean {
  const names = namesOf(hospital);
  const houses = once(() => new Set(there.flatMap(({ title }) => houseWords(title))));
  const isThere = (word: string) => houses().has(word) || isOf(names, word);
  const streets = once(
    () => new Set([hospital, ...there].flatMap(({ location = '' }) => streetNumbers(location))),
  );
  const written = once(() => new Set(there.flatMap(writtenTexts)));
  return (shift) => {
    const numbers = streetNumbers(shift.location ?? '');
    const isKnownStreet = numbers.some((number) => streets().has(number));
    if (numbers.length > 0 && streets().size > 0 && !isKnownStreet) return true;
    const words = there.length > 0 ? houseWords(shift.title) : [];
    if (words.length > 0 && !words.some(isThere)) return true;
    const texts = writtenTexts(shift);
    return texts.length > 0 && written().size > 0 && !texts.some((text) => written().has(text));
  };
}

/** What a calendar writes of a shift: its title, its house in short, and its place, if only none. */
function writtenTexts({ location = '', source, title }: FoundWork): readonly string[] {
  if (source === 'manual') return [];
  const houses = houseWords(title).map((word) => `of ${word}`);
  const isPlaced = location.trim() !== '' || houses.length === 0;
  return [titleWords(title), ...houses, ...(isPlaced ? [`at ${titleWords(location)}`] : [])];
}

const SHORT_NAMES: readonly (keyof ShortNames)[] = ['location', 'titleStart', 'titleEnd'];

function shortHouses(hospital: DetectionHospital) {
  const names = namesOf(hospital);
  return (shift: TitleAndLocation) => {
    const texts = shortNames(shift, names);
    return SHORT_NAMES.map((place) => houseOfShortName(texts[place], names));
  };
}

/**
 * The hospital with its place. Of one that was entered with its name alone, the shifts that name it
 * may tell where it lies.
 */
export function placeAmong<Known extends DetectionHospital>(
  shifts: readonly TitleAndLocation[],
  hospital: Known,
): Known {
  const place = hospitalPlace(hospital);
  const name = foldText(hospital.name.trim());
  if (place.city || place.state || !name) return hospital;
  const places = shifts
    .filter(({ location = '' }) => foldText(location).includes(name))
    .map(({ location }) => placeOf(location));
  const told = places.find(({ city, state }) => city ?? state);
  return told ? { ...hospital, location: told.city, state: told.state } : hospital;
}

/**
 * The hospital at which a new assignment for a shift starts: the one that the shift tells of, or a
 * new one, as far as its texts describe it. What says nothing may as well be the first.
 */
export function startingHospital(
  { title, location = '', source }: FoundWork,
  hospitals: readonly DetectionHospital[],
  shifts: readonly (FoundWork & { hospitalId?: Id })[],
): { stored?: DetectionHospital; described?: DescribedHospital } {
  const event = { title, location, ...(source && { source }) };
  const asked = matchHospital(event, hospitals)?.hospital ?? hospitals[0];
  // The user looks at what opens, so that a location like "Stonebrook" needs no other beside it.
  const isElsewhere = (hospital: DetectionHospital) => {
    const there = shifts.filter(({ hospitalId }) => hospitalId === hospital.id);
    const named = [...shifts, { title: '', location: hospital.name }];
    return elsewhereAmong(named, hospital)(event) || readsOtherwise(there, hospital)(event);
  };
  const place =
    asked && (toldPlace(event, hospitals, asked) ?? (isElsewhere(asked) ? 'elsewhere' : asked));
  if (place && place !== 'elsewhere') return { stored: place };

  const name = houseName(title, location);
  const town = statedTown(location);
  // "Mercy Hospital Joplin MO" has no comma that tells the town from the name.
  const isWithin = name !== undefined && town.location?.includes(name);
  const state = isWithin ? { state: stateFromLocation(town.location) } : town;
  return { described: { ...(name !== undefined && { name }), ...state } };
}

export type DescribedHospital = Partial<Pick<DetectionHospital, 'name' | 'location' | 'state'>>;
