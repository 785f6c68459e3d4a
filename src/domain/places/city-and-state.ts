import type { Hospital } from '../records/hospital';
import { foldText, wordText } from '../text/fold-text';
import { rememberedByText } from '../values/remembered';
import {
  addressParts,
  parseUsState,
  stateFromLocation,
  stateOfAddress,
  undotted,
} from './locations';
import type { UsState } from './us-states';

/** As much as is known of where a place lies; the city is folded, for comparing. */
export type Place = { city?: string; state?: UsState };

/** Reads a location. Only what stands before a state is a city: "Main Campus, ICU" names none. */
export function placeOf(location = ''): Place {
  const state = stateFromLocation(location);
  const city = state && cityBefore(state, location);
  // "550 First Ave, New York" names a street before the state.
  const isCity = city !== undefined && !/\d/.test(city);
  return { ...(isCity && { city: foldText(city) }), ...(state && { state }) };
}

/** A hospital's city and state, which stand in one text or in two fields. */
export function hospitalPlace({ location, state }: Pick<Hospital, 'location' | 'state'>): Place {
  const place = placeOf(location);
  if (!state) return place;
  // "Kansas City" and "Virginia Mason, Seattle" sound like other states until theirs is added.
  const isComplete = place.city !== undefined || place.state === state;
  return isComplete ? { ...place, state } : placeOf(`${location ?? ''}, ${state}`);
}

/** Missing information never makes two places differ. */
export function differentPlaces(a: Place, b: Place): boolean {
  const differ = (one?: string, other?: string) =>
    one !== undefined && other !== undefined && one !== other;
  return differ(a.state, b.state) || differ(a.city && cityName(a.city), b.city && cityName(b.city));
}

const FULL_WORDS = new Map([
  ['st', 'saint'],
  ['ft', 'fort'],
  ['mt', 'mount'],
]);

/** One form for a word of a name: "St. Paul" is Saint Paul, and "Mt. Sinai" Mount Sinai. */
export function fullWord(word: string): string {
  return FULL_WORDS.get(word) ?? word;
}

/** The same for each word of a text, in which single blanks part them. */
export function fullWords(text: string): string {
  return text.split(' ').map(fullWord).join(' ');
}

/** One name for a city, however it is written. Each event asks for that of each hospital. */
const cityName = rememberedByText((city) =>
  fullWords(wordText(city).trim()).replace(/^new york city$/, 'new york'),
);

// "Duluth MN", but not "Main OR", which is an operating room.
const CITY_AND_STATE = /\p{Ll}\s+(?!CT|ID|MD|OR|PA|VA)[A-Z]{2}$/u;

/**
 * The place that a location states for certain: nothing if it isn't written as an address, since it
 * may name a ward, which can sound like a state.
 */
export function statedPlace(location: string): Place {
  const isAddress = stateOfAddress(location) !== undefined || CITY_AND_STATE.test(location.trim());
  return isAddress ? placeOf(location) : {};
}

/** The same as a hospital's own place is written: "Jacksonville, FL". */
export function statedTown(location: string): Pick<Hospital, 'location' | 'state'> {
  const { city, state } = statedPlace(location);
  if (!state) return {};
  return city ? { location: `${cityBefore(state, location)}, ${state}` } : { state };
}

/** Whether a location says that it lies elsewhere. */
export function liesElsewhere(location: string, place: Place): boolean {
  return differentPlaces(statedPlace(location), place);
}

function cityBefore(state: UsState, location: string): string | undefined {
  const parts = addressParts(undotted(location));
  for (let at = parts.length - 1; at >= 0; at -= 1) {
    const part = parts[at] ?? '';
    if (at > 0 && parseUsState(part) === state) return parts[at - 1];
    // "Austin TX 78701" has no comma before the state.
    const words = part.replace(/\s\d{5}(-\d{4})?$/, '').split(/\s+/);
    const last = words.pop() ?? '';
    if (words.length > 0 && parseUsState(last) === state) return words.join(' ');
  }
  return undefined;
}
