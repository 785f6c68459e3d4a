import { differentPlaces, hospitalPlace, statedPlace } from '../../places/city-and-state';
import { withoutState } from '../../places/locations';
import { titleWords } from '../../text/fold-text';
import type { DetectionHospital } from './detection-context';
import { nameWords } from './hospital-names';
import {
  isBesideName,
  isOf,
  nameParts,
  placeParts,
  writtenName,
  type HospitalWords,
} from './named-houses';
import { namesOf } from './told-place';

/**
 * Whether a schedule only says in other words where a shift at this hospital is: with the address
 * added, or the name written in full. Another ward or room is another place to go to.
 */
export function isSamePlace(before: string, after: string, hospital: DetectionHospital): boolean {
  const names = namesOf(hospital);
  const stated = statedPlace(before);
  const town = stated.city || stated.state ? stated : hospitalPlace(hospital);
  if (differentPlaces(town, statedPlace(after))) return false;
  const [was, is] = [readPlace(before, names), readPlace(after, names)];
  if (was.rooms !== is.rooms) return false;
  if (was.street && is.street && was.street !== is.street) return false;
  if (was.isNamed || is.isNamed) return is.isNamed;
  // An address alone may be that of another house.
  return is.rooms !== '' || (before.trim() !== '' && was.street === is.street);
}

/** How a house is called beside its own words. A clinic may be one of its own beside a hospital. */
const NAME_WORDS = new Set(
  'center centre ctr health hosp hospital med medical regional system'.split(' '),
);

/** A ward or a room that is only a number, as "4W" is, or the link to a meeting: no part of a name. */
const ROOM_CODE = /^\W*(?=\w*\d)\w{1,4}\W*$/;
const LINK = /\S*(?::\/\/|\bwww\.)\S*/gi;

/** Whether a location names the hospital, and what it says beside that and its town. */
function readPlace(
  location: string,
  hospital: HospitalWords,
): { isNamed: boolean; rooms: string; street: string | undefined } {
  const written = writtenName(location, hospital);
  const ownName = { ...hospital, allWords: hospital.words };
  const isIn = (word: string, names: HospitalWords) =>
    written.includes(word) || (!isBesideName(word) && isOf(names, word));
  const isKnown = (word: string) => NAME_WORDS.has(word) || isIn(word, hospital);
  const parts = placeParts(location).map((part) => ({ part, words: nameWords(part) }));
  const known = parts.filter(({ words }) => words.every(isKnown));
  const rooms = parts.filter((each) => !known.includes(each)).map(({ part }) => part);
  const codes = nameParts(location).filter((part) => ROOM_CODE.test(part));
  return {
    isNamed: known.some(({ words }) => words.some((word) => isIn(word, ownName))),
    rooms: [...[...rooms, ...codes].map(titleWords), ...(location.match(LINK) ?? [])].join(),
    street: /\b\d+[a-z]?\s+[a-z]+/i.exec(withoutState(location))?.[0].toLowerCase(),
  };
}
