/*
 * Checks how a city and state are read from free text and from a hospital's two fields, and how
 * two such places compare. The tables exercise placeOf and hospitalPlace; the later tests feed
 * what placeOf returns into differentPlaces, so they depend on the reading as well as on the
 * comparison.
 */
import { expect, test } from 'vitest';
import { differentPlaces, hospitalPlace, placeOf } from './city-and-state';

test.each([
  ['Austin, TX', 'austin', 'TX'],
  ['Austin TX 78701', 'austin', 'TX'],
  ['Seattle, Washington', 'seattle', 'WA'],
  ['Washington, D.C.', 'washington', 'DC'],
  ['400 Harbour Road, Springfield, MO 65804, USA', 'springfield', 'MO'],
  ['400 Harbour Road\nSpringfield, MO 65804\nUnited States', 'springfield', 'MO'],
  ['Mercy, Springfield, MO, Room 4', 'springfield', 'MO'],
  ['550 First Ave, New York', undefined, 'NY'],
  ['1200 Pine St, MO 65804', undefined, 'MO'],
  ['TX', undefined, 'TX'],
  ['Main Campus, ED', undefined, undefined],
  ['Downtown campus', undefined, undefined],
  [undefined, undefined, undefined],
])('%s lies in %s, %s', (location, city, state) => {
  // toEqual treats a key that holds undefined like an absent one, which matters here because
  // placeOf leaves out what it doesn't know.
  expect(placeOf(location)).toEqual({ city, state });
});

test.each([
  [{ location: 'Austin', state: 'TX' }, 'austin', 'TX'],
  [{ location: 'Austin, TX', state: 'TX' }, 'austin', 'TX'],
  [{ location: 'Texas', state: 'TX' }, undefined, 'TX'],
  [{ location: 'Washington', state: 'DC' }, 'washington', 'DC'],
  [{ location: 'Kansas City', state: 'MO' }, 'kansas city', 'MO'],
  [{ location: 'Virginia Mason, Seattle', state: 'WA' }, 'seattle', 'WA'],
  [{ state: 'TX' }, undefined, 'TX'],
  [{}, undefined, undefined],
] as const)('the place of a hospital with %o', (hospital, city, state) => {
  expect(hospitalPlace(hospital)).toEqual({ city, state });
});

test('what is not known makes no difference', () => {
  const austin = placeOf('Austin, TX');
  // Only the last two differ from Austin: Dallas by its city, OK by its state alone. "TX" names no
  // city and "Main Campus, ICU" no place at all, so neither can contradict it.
  const others = ['TX', 'Main Campus, ICU', 'austin tx', 'Dallas, TX', 'OK'].map(placeOf);
  expect(others.map((place) => differentPlaces(austin, place))).toEqual([
    false,
    false,
    false,
    true,
    true,
  ]);
});

test.each([
  ['St. Paul, MN', 'Saint Paul, MN'],
  ['Port St Lucie, FL', 'Port Saint Lucie, FL'],
  ['Ft. Worth, TX', 'Fort Worth, TX'],
  ['Mt. Vernon, WA', 'Mount Vernon, WA'],
  ['New York City, NY', 'New York, NY'],
  ['Winston-Salem, NC', 'Winston Salem, NC'],
  ['Coeur d’Alene, ID', "Coeur d'Alene, ID"],
])('%s is %s', (one, other) => {
  expect(differentPlaces(placeOf(one), placeOf(other))).toBe(false);
});
