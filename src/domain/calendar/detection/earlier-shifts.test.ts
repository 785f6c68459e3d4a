/*
 * Checks through `inferShift` when earlier shifts are enough to place an event at a hospital
 * without asking the user. `isSure` builds a fresh context with the same two hospitals for each
 * call. The tests ask it about the same texts under different shifts and assignments, so that a
 * changed answer comes from those records.
 */
import { expect, test } from 'vitest';
import type { DetectionContext } from './detection-context';
import { inferShift } from './infer-shift';
import { LARKSPUR_SPRING, calendarEvent, detectionContext } from './test-fixtures';

const ADDRESS = '915 E 1st St, Duluth, MN 55805';

const hospitals = [
  { id: 'pine', name: 'Pine Ridge Hospital', location: 'Duluth, MN' },
  { id: 'cedar', name: 'Cedar Clinic', location: 'Fargo, ND' },
];
const atPine = { ...LARKSPUR_SPRING, id: 'pine job', hospitalId: 'pine' };
const atCedar = { ...LARKSPUR_SPRING, id: 'cedar job', hospitalId: 'cedar' };
/**
 * `isTelling` wants a shift on record at each other hospital whose job covers the day; this one
 * fills that need for Cedar.
 */
const cedarShift = { title: 'Cedar ED', assignmentId: atCedar.id };

type Texts = { title: string; location?: string };

/** Whether an event goes to Pine Ridge Hospital without a question. */
function isSure(
  event: Texts,
  shifts: NonNullable<DetectionContext['shifts']>,
  assignments = [atPine, atCedar],
): boolean {
  const context = detectionContext({ hospitals, assignments, shifts });
  const { assignmentId, hospitalId } = inferShift(calendarEvent(event), context);
  if (!hospitalId || hospitalId.needsReview) return false;
  // A sure answer for the wrong place fails here instead of coming back as `false`.
  expect([hospitalId.value, assignmentId?.value]).toEqual(['pine', atPine.id]);
  return assignmentId?.needsReview === false;
}

// A location replaces the title as the key. 'UC eve' is enough alone, but with 'Main OR' the
// location decides, and one that doesn't name the hospital must be a street address.
test.each<[Texts, boolean]>([
  [{ title: 'Clinic Duluth' }, true],
  [{ title: 'UC eve' }, true],
  [{ title: 'ED Day', location: ADDRESS }, true],
  [{ title: 'ED Day', location: '915 E 1st St, Duluth' }, true],
  [{ title: 'ED Day', location: '1200 4th St, Duluth, MN 55805' }, true],
  [{ title: 'ED Day', location: 'Main Campus\n915 E 1st St\nDuluth MN 55805' }, true],
  [{ title: 'ED Day', location: '915 E 1st St, Room 4' }, false],
  [{ title: 'ED Day', location: 'Duluth, MN' }, false],
  [{ title: 'UC eve', location: 'Main OR' }, false],
  [{ title: 'ED Day', location: `Summit Hospital, ${ADDRESS}` }, false],
  [{ title: 'Night shift' }, false],
])('events that read %j are known by the shifts that do: %s', (texts, answer) => {
  const there = { ...texts, assignmentId: atPine.id };
  expect(isSure(texts, [cedarShift])).toBe(false);
  expect(isSure(texts, [cedarShift, there])).toBe(answer);
  // Of a shift without an assignment, its own hospital tells, and one without either may be anywhere.
  expect(isSure(texts, [cedarShift, there, { ...texts, hospitalId: 'pine' }])).toBe(answer);
  // The places on record for this text are now Pine and `undefined`, and `matchByShifts` wants
  // exactly one.
  expect(isSure(texts, [cedarShift, there, texts])).toBe(false);
  expect(isSure(texts, [cedarShift, there, { ...texts, hospitalId: 'cedar' }])).toBe(false);
});

test('an event is asked about that may belong to another job of its day', () => {
  const atAddress = { title: 'ED Day', location: ADDRESS };
  const [evening, night] = [{ title: 'UC eve' }, { title: 'Night shift' }];
  const there = [atAddress, evening, night].map((texts) => ({ ...texts, assignmentId: atPine.id }));
  const known = [...there, cedarShift];

  // With no other job that day `others` is empty, and a title without a house word is enough.
  // Cedar's job takes that away.
  expect(isSure(night, known, [atPine])).toBe(true);
  expect(isSure(night, known)).toBe(false);
  for (const event of [atAddress, evening]) {
    expect(isSure(event, known)).toBe(true);
    // Nobody knows yet how the schedule of the other one reads.
    expect(isSure(event, there)).toBe(false);
    expect(isSure(event, known, [atCedar])).toBe(false);
    // A job that goes on as another assignment is no other one.
    const before = { ...atCedar, id: 'before', endDate: '2024-04-15' };
    // Shifts are grouped by hospital, so the one under `before` shows how Cedar's schedule reads,
    // though `atCedar` has none itself.
    expect(
      isSure(
        event,
        [...there, { ...cedarShift, assignmentId: before.id }],
        [atPine, atCedar, before],
      ),
    ).toBe(true);
  }
  // The address still matches Pine's shifts, as the title is no part of the key, so it is the
  // title that raises the question.
  for (const title of ['Cedar ED', 'ED Lakeview Medical Center', 'Stonebrook ED']) {
    expect(isSure({ ...atAddress, title }, known)).toBe(false);
  }
});

test('what the user has put right isn’t taken for another hospital again', () => {
  const event = { title: 'Clinic Pine Ridge' };
  expect(isSure(event, [cedarShift])).toBe(true);
  const putRight = { ...event, assignmentId: atCedar.id };
  // Only shifts at the other one, too, tell how its schedule reads.
  expect(isSure(event, [putRight])).toBe(true);
  const atOther = { title: 'Pine Ridge ED', assignmentId: atPine.id };
  // Pine now has a shift too, while this title is on record at Cedar alone, which is what
  // `isKnownElsewhere` looks for.
  expect(isSure(event, [putRight, atOther])).toBe(false);
  expect(isSure(event, [putRight, atOther, { ...event, assignmentId: atPine.id }])).toBe(true);
});
