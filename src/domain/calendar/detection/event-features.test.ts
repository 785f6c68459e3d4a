/*
 * Pins down what `extractFeatures` reads from one event: the vector that the model weighs, the
 * evidence from which the reasons are told, and a veto if there is one. `features` lays a few
 * changed fields over a fixture event and a context with one hospital and one assignment, so each
 * case shows just what matters to it. A veto doesn't cut the reading short: vetoed events still
 * have their vector and evidence, and several tests check both together.
 */
import { describe, expect, it } from 'vitest';
import type { CalendarEvent } from '../../records/calendar-event';
import { DEFAULT_FILTER_RULES } from '../default-filter-rules';
import type { DetectionContext } from './detection-context';
import { extractFeatures } from './event-features';
import {
  LARKSPUR,
  LARKSPUR_SPRING,
  allDayEvent,
  calendarEvent,
  detectionContext,
} from './test-fixtures';

const context = detectionContext({ hospitals: [LARKSPUR], assignments: [LARKSPUR_SPRING] });

/**
 * `changes` replaces whole entries of the context, so a test that alters one rule has to spread
 * `DEFAULT_FILTER_RULES` to keep the others.
 */
function features(event: Partial<CalendarEvent>, changes: Partial<DetectionContext> = {}) {
  return extractFeatures(calendarEvent(event), { ...context, ...changes });
}

/** An event of so many hours that starts at 16:00 in Chicago. */
function lasting(hours: number): Partial<CalendarEvent> {
  const start = Date.parse('2024-05-01T21:00:00.000Z');
  // Adding milliseconds allows for fractions and negative lengths: -2 hours puts the end at 19:00
  // UTC, before the start.
  return {
    start: new Date(start).toISOString(),
    end: new Date(start + hours * 3_600_000).toISOString(),
  };
}

it('finds everything that a telling event says', () => {
  const { vector, evidence, veto } = features({
    title: 'ED night shift 7p-7a',
    location: 'Larkspur Regional Medical Center, 12 Quarry Lane',
    availability: 'busy',
  });
  // The comparison of the keys also fixes their order, which is alphabetical. '7p-7a' and the
  // house number 12 appear as placeholders, so that other times and numbers share the same
  // feature.
  expect(Object.keys(vector)).toEqual([
    'assignment:covers',
    'avail:busy',
    'calendar:work',
    'dur:11-13',
    'dur:fits',
    'hospital:match',
    'kw:include',
    'loc:<num>',
    'loc:center',
    'loc:lane',
    'loc:larkspur',
    'loc:medical',
    'loc:quarry',
    'loc:regional',
    'overnight',
    'place:match',
    'start:18-22',
    'title:<timerange>',
    'title:ed',
    'title:night',
    'title:shift',
  ]);
  expect(new Set(Object.values(vector))).toEqual(new Set([1]));
  // The strict comparison also fails on an extra key that holds `undefined`.
  expect(evidence).toStrictEqual({
    includeKeyword: { keyword: 'shift', field: 'title' },
    place: { kind: 'hospital', name: LARKSPUR.name, field: 'location' },
    hospital: { id: 'h1', name: LARKSPUR.name },
    assignment: { id: 'asg1', title: 'Larkspur spring' },
    hours: 12,
    allDay: false,
    startHour: 19,
    overnight: true,
    availability: 'busy',
  });
  expect(veto).toBeUndefined();
});

describe('the length of an event', () => {
  // Midnight is 8 hours after the start: an event that ends right then isn't overnight, one that
  // ends a minute later is. The veto goes by the exact length, so 72 hours pass and 72.5 don't,
  // and 3.5 hours are too short although their bucket is 'dur:4-7'.
  it.each([
    [3.5, 'dur:4-7', false, true],
    [8, 'dur:8-10', false, false],
    [8 + 1 / 60, 'dur:8-10', true, false],
    [23.5, 'dur:24', true, false],
    [26, 'dur:25-48', true, false],
    [72, 'dur:gt48', true, false],
    [72.5, 'dur:gt48', true, true],
    [-2, 'dur:lt4', false, true],
  ])('%d hours from 16:00', (hours, bucket, overnight, vetoed) => {
    const found = features(lasting(hours));
    expect(found.vector).toHaveProperty([bucket]);
    // This holds for the vetoed lengths too, so it is the veto alone that keeps them out.
    expect(found.vector).toHaveProperty(['dur:fits']);
    expect(found.evidence.overnight).toBe(overnight);
    expect(found.veto?.kind).toBe(vetoed ? 'durationOutOfBounds' : undefined);
    expect('multiday' in found.vector).toBe(hours > 24);
  });

  // From 9 to 11 March are two days, counted as 48 hours, although Chicago's clocks skip an hour
  // on the 10th.
  it('counts the days of an all-day event, also over a change of the clocks', () => {
    const { vector, evidence, veto } = extractFeatures(
      allDayEvent('2024-03-09', '2024-03-11'),
      context,
    );
    expect(evidence).toMatchObject({ hours: 48, overnight: false });
    expect(evidence).not.toHaveProperty('startHour');
    expect(vector).toMatchObject({ allday: 1, multiday: 1, 'dur:25-48': 1 });
    expect(vector).not.toHaveProperty(['dur:fits']);
    expect(veto).toBeUndefined();
  });

  it('is the time that really passed while the clocks change', () => {
    // In Chicago this runs from 19:00 to 07:00, which looks like 12 hours, but the clocks skip one
    // of them.
    const night = { start: '2024-03-10T01:00:00.000Z', end: '2024-03-10T12:00:00.000Z' };
    expect(features(night).evidence).toMatchObject({ hours: 11, startHour: 19 });
  });
});

describe('vetoes', () => {
  const ignorePatterns: DetectionContext['ignorePatterns'] = [
    { id: 'ign1', kind: 'event', value: 'event1', createdAt: '2024-01-01T00:00:00.000Z' },
  ];
  const strict: Partial<DetectionContext> = {
    ignorePatterns,
    availabilityRules: { skipFreeEvents: true },
    rules: { ...DEFAULT_FILTER_RULES, calendarIds: ['work'] },
  };

  // Each event also meets the reasons further down.
  it.each([
    ['cancelled', { status: 'cancelled', calendarId: 'home' }],
    ['calendarNotSelected', { calendarId: 'home' }],
    ['ignored', {}],
    ['markedFree', { externalId: 'event2' }],
    ['excludedKeyword', { externalId: 'event2', availability: 'busy' }],
    [
      'durationOutOfBounds',
      { externalId: 'event2', availability: 'busy', title: 'Call', description: 'lunch' },
    ],
  ] satisfies [string, Partial<CalendarEvent>][])('%s comes first', (kind, event) => {
    // This event is free, too short and named after an excluded word, and it meets the ignore
    // pattern. Each row clears the vetoes that come before its own and leaves the later ones
    // standing, which proves their order. The last row moves 'lunch' to the notes, where it
    // excludes nothing.
    const base = { title: 'Lunch with team', availability: 'free' as const, ...lasting(1) };
    expect(features({ ...base, ...event }, strict).veto?.kind).toBe(kind);
  });
});

it('reads keywords in the order of their list, and the notes after the title', () => {
  // The included word in the notes doesn't save the event from the excluded one in its title; both
  // are reported.
  const { evidence, veto } = features({ title: 'Dinner', description: 'night shift' });
  expect(evidence.includeKeyword).toEqual({ keyword: 'shift', field: 'description' });
  expect(veto).toEqual({ kind: 'excludedKeyword', keyword: 'dinner' });
});

it('knows hospitals by name that have no record', () => {
  // Both names fit the title, and the longer one wins although it is listed second.
  const { evidence, vector } = features(
    { title: 'Fernhollow West nights' },
    { knownHospitalNames: ['Fernhollow', 'Fernhollow West'] },
  );
  expect(evidence.hospital).toEqual({ name: 'Fernhollow West' });
  expect(evidence.place).toMatchObject({ name: 'Fernhollow West', field: 'title' });
  // The assignment is found although the title names a hospital that isn't its own.
  expect(evidence.assignment?.id).toBe('asg1');
  expect(vector).toHaveProperty(['hospital:match']);
});

// The short name counts when it is the whole location or stands beside words of care or working
// hours. It doesn't count as part of a park, a lane or somebody's name, nor in 'Larkspur Center',
// although the full name has that word too.
it.each([
  ['Pod A', 'Larkspur', 'location'],
  ['Pod A', 'Larkspur Med Ctr, Eastbrook', 'location'],
  ['LRMC 7a-7p', undefined, 'title'],
  ['Larkspur 7:00 am - 7:00 pm', undefined, 'title'],
  ['Larkspur ICU overnight', undefined, 'title'],
  ['Larkspur’s recital', undefined, undefined],
  ['Barbecue', 'Larkspur Park', undefined],
  ['Barbecue', 'Larkspur Center', undefined],
  ['Barbecue', '9 Larkspur Lane, Eastbrook', undefined],
])('knows a hospital by its short name alone: %s at %s', (title, location, field) => {
  const { place } = features({ title, location }).evidence;
  expect(place).toEqual(field && { kind: 'hospital', name: LARKSPUR.name, field });
});

// Several of these contain 'shift', which counts as a keyword in other titles, so the words around
// it must be read as well.
it.each(['Post call', 'Post-call', 'No shift', 'Not on call', 'Nights off'])(
  'takes no time off for work: %s',
  (title) => {
    expect(features({ title }).evidence.includeKeyword).toBeUndefined();
  },
);

it('takes the user’s own keywords as they are', () => {
  const rules = {
    ...DEFAULT_FILTER_RULES,
    includeKeywords: ['post-call'],
    excludeKeywords: ['backup', 'vacation'],
  };
  // 'Post-call' counts here because the user listed it, though it is time off under the default
  // rules. 'Backup' vetoes even beside 'coverage'.
  const { evidence, veto } = features({ title: 'Post-call backup coverage' }, { rules });
  expect(evidence.includeKeyword?.keyword).toBe('post-call');
  expect(veto).toEqual({ kind: 'excludedKeyword', keyword: 'backup' });
});

// The word must be about the event itself, as a prefix or in brackets. In 'cancelled dinner' it
// belongs to the dinner, and the veto comes from the excluded keyword instead.
it.each([
  ['Canceled: ED shift', 'cancelled'],
  ['ED shift (CANCELLED)', 'cancelled'],
  ['ED shift, Lee cancelled', undefined],
  ['ED shift, cancelled dinner', 'excludedKeyword'],
  ['Vacation coverage, ICU', undefined],
  ['Vacation', 'excludedKeyword'],
])('reads in a title whether there is work: %s', (title, kind) => {
  expect(features({ title }).veto?.kind).toBe(kind);
});
