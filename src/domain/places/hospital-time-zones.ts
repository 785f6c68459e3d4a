/*
 * Works out the time zone of a hospital or an address, and the choices of a zone picker. A town
 * listed as an exception goes before its state's main zone. Where a state has two zones and the
 * town isn't listed, addressTimeZone gives up, while hospitalTimeZone settles for the main one.
 */
import type { Hospital } from '../records/hospital';
import { rememberedByText } from '../values/remembered';
import { cityTimeZone } from './city-time-zones';
import { hospitalState } from './hospital-state';
import { stateOfAddress } from './locations';
import { STATE_TIME_ZONES } from './state-time-zones';
import { isKnownTimeZone, timeZoneLabel, US_TIME_ZONES, type TimeZone } from './time-zones';
import type { UsState } from './us-states';

export function stateTimeZone(state?: UsState): TimeZone | undefined {
  return state && STATE_TIME_ZONES[state].zone;
}

/** The zone of an address; nothing where its state has two and the town isn't known. */
export const addressTimeZone = rememberedByText((address): TimeZone | undefined => {
  const state = stateOfAddress(address);
  if (!state) return undefined;
  const { zone, minority } = STATE_TIME_ZONES[state];
  return cityTimeZone(address, state)?.zone ?? (minority ? undefined : zone);
});

/** The zone in which a hospital's shift times are given. */
export function hospitalTimeZone(
  hospital: Pick<Hospital, 'timeZone' | 'state' | 'location'>,
): TimeZone | undefined {
  const { timeZone } = hospital;
  // A stored zone that this platform doesn't know is passed over, and the place decides instead.
  if (timeZone !== undefined && isKnownTimeZone(timeZone)) return timeZone;
  const state = hospitalState(hospital);
  return cityTimeZone(hospital.location, state)?.zone ?? stateTimeZone(state);
}

type HospitalPlace = { state?: UsState; location?: string; deviceZone?: TimeZone };

export type TimeZoneChoice = { value: TimeZone | ''; label: string };

/** What a picker of a hospital's zone offers; the empty value leaves the choice to the app. */
export function timeZoneChoices(place: HospitalPlace, current?: string): TimeZoneChoice[] {
  const others = [place.deviceZone ?? '', current ?? ''].filter(isKnownTimeZone);
  // The set drops a phone or current zone that the US list already has; others follow at the end,
  // so a current choice from elsewhere stays selectable.
  const zones = new Set([...US_TIME_ZONES.map(({ zone }) => zone), ...others]);
  return [
    { value: '', label: automaticLabel(place) },
    ...[...zones].map((zone) => ({ value: zone, label: timeZoneLabel(zone) })),
  ];
}

function automaticLabel({ state, location, deviceZone }: HospitalPlace): string {
  if (!state) {
    return deviceZone ? `Auto: this phone (${timeZoneLabel(deviceZone)})` : 'Auto: this phone';
  }
  // Keeps the order of hospitalTimeZone, city before state, so that the label names the zone which
  // the empty value leads to: for El Paso, TX, that of America/Denver.
  const city = cityTimeZone(location, state);
  return city
    ? `Auto: ${timeZoneLabel(city.zone)} (${city.city}, ${state})`
    : `Auto: ${timeZoneLabel(STATE_TIME_ZONES[state].zone)} (${state})`;
}
