/*
 * Pins down what the texts of a shift tell of its place, as tables of texts and answers. The first
 * tests ask `toldPlace` about one hospital, by location and by title; the later ones check where
 * `startingHospital` begins a new assignment. An answer of undefined means that the texts settle
 * nothing, which is another thing than "elsewhere".
 */
import { expect, test } from 'vitest';
import type { DetectionHospital } from './detection-context';
import { matchHospital } from './hospital-match';
import { startingHospital, toldPlace } from './told-place';

/**
 * The names are chosen to collide: one Mercy is contained in the other, and one hospital is called
 * like the town of another. Those without a location can't be told apart by town.
 */
const PINE: DetectionHospital = { id: 'pine', name: 'Pine Ridge Hospital', location: 'Duluth, MN' };
const CEDAR: DetectionHospital = { id: 'cedar', name: 'Cedar Clinic', location: 'Fargo, ND' };
const MERCY: DetectionHospital = { id: 'mercy', name: 'Mercy Hospital' };
const JOPLIN: DetectionHospital = { id: 'joplin', name: 'Mercy Hospital Joplin' };
const DULUTH: DetectionHospital = { id: 'duluth', name: 'Duluth Hospital' };
const SINAI: DetectionHospital = { id: 'sinai', name: 'Mount Sinai Regional Medical Center' };

function told(
  event: { title?: string; location?: string },
  asked: DetectionHospital,
  others: DetectionHospital[] = [],
): string | undefined {
  // `others` may hold the asked hospital too, since `toldPlace` leaves it out by its id. A
  // hospital is cut down to its id so that the tables can name it.
  const place = toldPlace({ title: '', ...event }, others, asked);
  return typeof place === 'object' ? place.id : place;
}

// The same text may get two answers: "Mercy Hospital Fort Smith" is another house than the one in
// Joplin, but may be the full name of a plain "Mercy Hospital". Wards, rooms and bare addresses
// settle nothing.
test.each([
  ['Cedar Clinic', PINE, 'elsewhere'],
  ['Lakeview Clinic, Duluth, MN', PINE, 'elsewhere'],
  ['Fargo ND', PINE, 'elsewhere'],
  ['Heart Center, Duluth, MN', PINE, undefined],
  ['Main OR', PINE, undefined],
  ['ICU, 4 West', PINE, undefined],
  ['12 Elm Street, Duluth, MN', PINE, undefined],
  ['350 Hospital Drive, Duluth, MN', PINE, undefined],
  ['Lakeview Clinic - Room 4', PINE, 'elsewhere'],
  ['Mercy Hospital Fort Smith', JOPLIN, 'elsewhere'],
  ['Mercy Hospital Fort Smith', MERCY, undefined],
  ['Mercy Hospital Labor & Delivery', MERCY, 'mercy'],
  ['Room 4 at Mercy Hospital', MERCY, 'mercy'],
  ['Mercy Hospital Juniper Building', MERCY, 'mercy'],
  ['Mercy Hospital 12 Elm Street Duluth MN', MERCY, 'mercy'],
  ['Urology Clinic', PINE, undefined],
  ['Hospital Call Room', PINE, undefined],
  ['Women’s Center', PINE, undefined],
  ['Children’s Hospital, Duluth, MN', PINE, 'elsewhere'],
  ['Lakeview Clinic, Duluth, MN', DULUTH, 'elsewhere'],
  ['Lakeview Clinic, 4 Pine Ridge Road', PINE, 'elsewhere'],
  ['Mt. Sinai Hospital', SINAI, 'sinai'],
  ['MSRMC Hospital', SINAI, undefined],
])('the location %j, asked about $name', (location, asked, answer) => {
  expect(told({ location }, asked)).toBe(answer);
});

test.each([
  ['ED Cedar Clinic', 'cedar'],
  ['ED Pine Ridge Hospital', 'pine'],
  ['ED Lakeview Medical Center 7a-7p', 'elsewhere'],
  ['Night shift', undefined],
  ['Diabetes clinic', undefined],
  ['Hospital shift', undefined],
  ['On call hospital', undefined],
  ['Extra weekend hospital shift', undefined],
  ['Blue Hospital Medicine', undefined],
  ['Children’s Hospital call', 'elsewhere'],
])('the title %j, asked about Pine Ridge Hospital', (title, answer) => {
  // Without a location the title decides. With one, even "ED Pine Ridge Hospital" must give way to
  // the clinic in Fargo.
  expect(told({ title }, PINE, [PINE, CEDAR])).toBe(answer);
  // The location speaks first.
  expect(told({ title, location: 'Cedar Clinic, Fargo' }, PINE, [PINE, CEDAR])).toBe('cedar');
});

test('a name that may be that of another house waits for the user', () => {
  const event = { title: 'Mercy ED', location: 'Mercy Hospital Fort Smith' };
  // The match is found but weak, and `toldPlace` neither passes it on nor rules the hospital out.
  expect(matchHospital(event, [MERCY])).toMatchObject({ hospital: MERCY, confidence: 0.4 });
  expect(told(event, MERCY)).toBeUndefined();
});

/**
 * Stored alone in the next table, so it is the hospital to fall back on. Each row must tell enough
 * to get away from it, or its shift would start there.
 */
const TAMPA: DetectionHospital = { id: 'tampa', name: 'Brindle Point', location: 'Tampa, FL' };

test.each([
  [
    { location: 'Tallowmere Medical Center, Jacksonville, FL' },
    'Tallowmere Medical Center',
    'Jacksonville, FL',
  ],
  [{ location: 'ED at Lakeview Clinic - Room 4' }, 'Lakeview Clinic', undefined],
  [
    { location: 'Mercy Hospital Labor & Delivery\n12 Elm Street\nFargo ND 58102' },
    'Mercy Hospital',
    'Fargo, ND',
  ],
  [{ location: 'Lakeview Clinic 12 Elm Street Fargo ND' }, 'Lakeview Clinic', undefined],
  [{ location: 'VA Medical Center Boise ID' }, 'VA Medical Center Boise', undefined],
  [{ title: 'Night Cedar Ridge Medical Center 7p-7a' }, 'Cedar Ridge Medical Center', undefined],
  [{ location: '350 Hospital Drive, Fargo, ND' }, undefined, 'Fargo, ND'],
  [{ location: 'Stonebrook ER, Tampa, FL' }, 'Stonebrook', 'Tampa, FL'],
  [{ location: 'Stonebrook Med Ctr - Room 4' }, 'Stonebrook Med Ctr', undefined],
  [{ location: 'Stonebrook Indian Health Service' }, 'Stonebrook Indian Health Service', undefined],
  [{ location: 'Juniper, Stonebrook' }, undefined, undefined],
])('a new assignment for the shift at %j starts a new hospital', (event, name, location) => {
  const start = startingHospital({ title: 'ED shift', ...event }, [TAMPA], []);
  // An undefined name or location is left out of the expectation, and `toMatchObject` lets further
  // fields pass. Such a row doesn't prove that the field is missing.
  expect(start).toMatchObject({
    described: { ...(name && { name }), ...(location && { location }) },
  });
});

test('a new assignment starts at the hospital that its shift tells of, else at the first', () => {
  // The order of the hospitals counts: the first is taken when the texts tell nothing, as with
  // "Main OR".
  const startAt = (title: string, location?: string, hospitals = [TAMPA, MERCY, PINE]) =>
    startingHospital({ title, location }, hospitals, []);
  expect(startAt('ED shift', 'Pine Ridge Hospital, Duluth')).toEqual({ stored: PINE });
  expect(startAt('ED shift', 'Mercy Hospital Fort Smith')).toEqual({ stored: MERCY });
  expect(startAt('ED shift', 'Main OR')).toEqual({ stored: TAMPA });
  // This shift has no `hospitalId`, so it isn't one of those at the hospital. It still shows that
  // titles here name the house, which makes "Stonebrook ED day" below another one.
  const named = [{ title: 'Brindle Point ED day' }];
  expect(startingHospital({ title: 'ED day' }, [TAMPA], named)).toEqual({ stored: TAMPA });
  // A calendar that names each house in short has other plain shifts from elsewhere.
  const source = 'device';
  // The `hospitalId` puts this shift at the hospital, and its source is not "manual", so its
  // wording is compared. "ED day" shares nothing with it and names no house, which leaves the
  // description empty.
  const inShort = [{ title: 'MG 7p-7a', source, hospitalId: TAMPA.id } as const];
  expect(startingHospital({ title: 'ED day', source }, [TAMPA], inShort)).toEqual({
    described: {},
  });
  expect(startingHospital({ title: 'Stonebrook ED day' }, [TAMPA], named)).toHaveProperty(
    'described',
  );
  // With no hospital stored, the texts alone count. A room, a link and a street with "Clinic" in
  // it must not be taken for the name of a house.
  for (const location of ['Room 4', 'https://meet.example.com/clinic/4', '4 Clinic Road']) {
    expect(startAt('Peds clinic', location, [])).toEqual({ described: {} });
  }
});
