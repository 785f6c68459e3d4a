import { fullWord, placeOf } from '../../places/city-and-state';
import { addressParts } from '../../places/locations';
import { containsKeyword } from '../../text/keywords';
import { rememberedByText } from '../../values/remembered';
import { matchWords, normalizeText } from './event-words';

/** The words of a text that may name a hospital: "Mt. Sinai" is Mount Sinai. */
export function nameWords(text: string): string[] {
  return matchWords(text).map(fullWord);
}

/**
 * Of the hospital names found in one text, those that it means: "X Hospital West ED" also contains
 * the name "X Hospital", but says nothing about that hospital.
 */
export function fullestNames(found: readonly string[]): string[] {
  if (found.length < 2) return [...found];
  return found.filter((name) => !found.some((other) => isWithin(name, other)));
}

/** Names that contain each other are the same, however they are written, and both are meant. */
function isWithin(name: string, other: string): boolean {
  return containsKeyword(other, name.trim()) && !containsKeyword(name, other.trim());
}

/**
 * A title without the hospital that it names in full or by the first words: a night at "Mid Coast"
 * is no mid shift.
 */
export function withoutHospitalName(title: string, name: string): string {
  const words = normalizeText(name).match(/[a-z0-9]+/g) ?? [];
  const text = normalizeText(title);
  for (let count = words.length; count > 1; count -= 1) {
    const beginning = words.slice(0, count).join('[^a-z0-9]+');
    const rest = text.replace(new RegExp(String.raw`\b${beginning}\b`), ' ');
    if (rest !== text) return rest;
  }
  return title;
}

/**
 * Whether the event says these words only as the street or town that it takes place in: "Macon, GA"
 * doesn't name Macon Regional Hospital, since there are others, nor does "75 Memorial Drive" name
 * Memorial Hospital.
 */
export function areOnlyAddress(
  words: readonly string[],
  said: readonly string[],
  location: string,
): boolean {
  if (words.some((word) => said.indexOf(word) !== said.lastIndexOf(word))) return false;
  const address = streetAndTownWords(location);
  return words.length > 0 && words.every((word) => address.includes(word));
}

// A calendar names the same few places again and again.
const streetAndTownWords = rememberedByText((location) => {
  const streets = addressParts(location).filter((part) => /^\d+\w?\s/.test(part));
  return nameWords([placeOf(location).city ?? '', ...streets].join(' '));
});
