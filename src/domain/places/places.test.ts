/*
 * Checks how a written place leads to a state, a city and a time zone. The cases start with the
 * text functions of locations.ts, go on to zone names and the city table, and end with the zone
 * and the picker choices worked out for a hospital.
 */
import { expect, test } from 'vitest';
import { CITY_TIME_ZONE_ROWS, cityTimeZone, cityTimeZones } from './city-time-zones';
import { hospitalTimeZone, timeZoneChoices } from './hospital-time-zones';
import {
  addressParts,
  parseUsState,
  placeSegments,
  placeWords,
  stateFromLocation,
} from './locations';
import { isKnownTimeZone, timeZoneLabel, US_TIME_ZONES } from './time-zones';

// The lookups go through maps, so "constructor" finds no inherited property, as it would in a
// plain object.
test.each([
  ['il', 'IL'],
  ['ILLINOIS 62701', 'IL'],
  ['District of Columbia 20001', 'DC'],
  ['Texas 75001-1234', 'TX'],
  ['Tex.', undefined],
  ['constructor', undefined],
  ['', undefined],
])('"%s" is the state %s', (text, state) => {
  expect(parseUsState(text)).toBe(state);
});

// Whole comma parts are tried first, then capital codes, the last word and finally state names.
// "Washington D. C." loses its dots and yields DC by its code, before the name Washington is
// tried.
test.each([
  ['Springfield, IL 62701', 'IL'],
  ['St. Louis, Missouri', 'MO'],
  ['Portland, Maine', 'ME'],
  ['Washington', 'WA'],
  ['Washington D. C.', 'DC'],
  ['N.Y.', 'NY'],
  ['Little Rock AR 72201, Main Campus', 'AR'],
  ['Main OR, East Wing', 'OR'],
  ['chicago il', 'IL'],
  ['Kansas City', 'KS'],
  ['Charleston West Virginia', 'WV'],
  ['Mercy Hospital', undefined],
  ['', undefined],
])('"%s" lies in %s', (location, state) => {
  expect(stateFromLocation(location)).toBe(state);
});

test('the words of a place leave out the state', () => {
  expect(placeWords('Pensacola, FL')).toBe(' pensacola ');
  expect(placeWords('Charleston, West Virginia')).toBe(' charleston ');
  // A state's name that is the whole text stays, because an ending must be shorter than the words
  // it is cut from.
  expect(placeWords('Indiana')).toBe(' indiana ');
  expect(placeSegments('Mercy, Gary, Indiana')).toEqual([' mercy ', ' gary ']);
});

test('an address is taken apart without its country', () => {
  // The line end and the doubled comma leave empty parts, which are dropped. The country must fill
  // a whole part, so "Usaquén" stays although it begins with "Usa".
  const address = '1 Main St\r\nUsaquén, MO 65804,, U.S. ';
  expect(addressParts(address)).toEqual(['1 Main St', 'Usaquén', 'MO 65804']);
  expect(addressParts('Springfield, United States of America')).toEqual(['Springfield']);
  expect(addressParts()).toEqual([]);
});

test('a time zone is a name the platform knows', () => {
  // The leading space, the empty text and the offset are turned down before the platform is asked;
  // only "Central" gets that far and fails there.
  const texts = ['America/Chicago', ' America/Chicago', '', '+05:00', 'Central'];
  expect(texts.filter(isKnownTimeZone)).toEqual(['America/Chicago']);
  expect(timeZoneLabel('America/Port_of_Spain')).toBe('America/Port of Spain');
});

test('every zone of the city table is known', () => {
  expect(cityTimeZones()).toEqual(CITY_TIME_ZONE_ROWS);
});

test.each([
  'Mercy\n1 Main St\nGary, IN 46402\nUnited States',
  '1 Main St Gary, IN 46402 USA',
  'Gary IN 46402 United States',
])('"%s" is in Gary, however the address is written', (address) => {
  expect(cityTimeZone(address, 'IN')?.city).toBe('Gary');
});

test('a city is found by its whole name', () => {
  expect(cityTimeZone('Panama City Beach, FL', 'FL')?.city).toBe('Panama City Beach');
  expect(cityTimeZone('Coeur d’Alene, ID', 'ID')?.city).toBe("Coeur d'Alene");
  expect(cityTimeZone('Gary, IN, Building 2', 'IN')?.city).toBe('Gary');
  expect(cityTimeZone('Ft. Walton Beach, FL', 'FL')?.city).toBe('Fort Walton Beach');
  expect(cityTimeZone('Deaconess, Mt Vernon, IN', 'IN')?.city).toBe('Mount Vernon');
  expect(cityTimeZone('Garyville, IN', 'IN')).toBeUndefined();
});

// A stored zone wins over the location, but only if the platform knows it: "America/Newtown" gives
// way to Gary's zone. Knoxville has to differ from the Central time that the state table gives for
// TN.
test.each([
  [{ timeZone: 'America/Denver', location: 'Gary, IN' }, 'America/Denver'],
  [{ timeZone: 'America/Newtown', location: 'Gary, IN' }, 'America/Chicago'],
  [{ location: 'Gary, IN' }, 'America/Chicago'],
  [{ location: 'Indianapolis, IN' }, 'America/New_York'],
  [{ location: 'LaFollette, TN' }, 'America/New_York'],
  [{ state: 'TN' as const, location: 'Knoxville' }, 'America/New_York'],
  [{ location: 'Mercy Hospital' }, undefined],
  [{}, undefined],
])('a hospital with %o keeps %s', (hospital, zone) => {
  expect(hospitalTimeZone(hospital)).toBe(zone);
});

test.each([
  [{ state: 'FL' as const, location: 'Pensacola, FL' }, 'Auto: Central (Pensacola, FL)'],
  [{ state: 'TX' as const, location: 'Dallas' }, 'Auto: Central (TX)'],
  [{ deviceZone: 'America/Los_Angeles' }, 'Auto: this phone (Pacific)'],
  [{}, 'Auto: this phone'],
])('the automatic choice for %o reads "%s"', (place, label) => {
  expect(timeZoneChoices(place)[0]).toEqual({ value: '', label });
});

test('the picker adds the zones in use, each once', () => {
  // Skips the automatic choice and the US zones, so that only the added zones are left to compare.
  const zonesAfterUs = (deviceZone: string, current?: string) =>
    timeZoneChoices({ deviceZone }, current)
      .slice(1 + US_TIME_ZONES.length)
      .map(({ value }) => value);
  expect(zonesAfterUs('America/Chicago', 'Europe/London')).toEqual(['Europe/London']);
  expect(zonesAfterUs('Europe/London', 'Europe/London')).toEqual(['Europe/London']);
  expect(zonesAfterUs('Nowhere', '')).toEqual([]);
});
