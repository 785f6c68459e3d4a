/*
 * Times how calendar events are recognised as shifts, on made-up but repeatable data. Events,
 * hospitals, assignments and earlier shifts are all derived from a running number, so that every
 * run sees the same mix. The events are kept as JSON text and parsed inside the timed work, which
 * therefore includes the parse that it is compared with.
 */
import { DEFAULT_FILTER_RULES } from '../src/domain/calendar/default-filter-rules';
import { classifyEvent } from '../src/domain/calendar/detection/classify-event';
import type { DetectionContext } from '../src/domain/calendar/detection/detection-context';
import { inferShift } from '../src/domain/calendar/detection/infer-shift';
import type { CalendarEvent } from '../src/domain/records/calendar-event';
import type { ExtractionRule } from '../src/domain/records/extraction-rule';
import { atMost, printRatios } from './ratios';

const DAY_MS = 86_400_000;
const START_MS = Date.parse('2025-03-01T00:00:00.000Z');

const CITIES = 'Larkspur Eastbrook Fernhollow Odile Quill Marrow Tansy Briar Cobalt Dunmore'.split(
  ' ',
);
const HOSPITALS = ['Regional Medical Center', 'General Hospital', 'Saint Mary Community Health'];
const ZONES = ['America/Chicago', 'America/New_York', 'America/Denver'];
const TITLES = [
  'Night shift 7p-7a',
  'ED shift',
  'Dentist appointment',
  'ICU call',
  'Soccer practice',
  'Weekly review of charts with the department',
  'Locum',
];

function pick<Item>(items: readonly Item[], n: number): Item {
  // Starts over at the end of the list: of ten cities, 13 gives the one at index 3. The list must
  // not be empty, nor n negative.
  return items[n % items.length]!;
}

function listOf<Item>(length: number, make: (n: number) => Item): Item[] {
  return Array.from({ length }, (_, n) => make(n));
}

function timeAt(day: number, hour = 0): string {
  // Hours past 23 run into the next day: day 23 with hour 35 is 2025-03-25T11:00Z.
  return new Date(START_MS + day * DAY_MS + hour * 3_600_000).toISOString();
}

/**
 * The second part of the name changes after every ten cities, which makes 30 different names: 13
 * is "Odile General Hospital".
 */
const hospitals = listOf(30, (n) => ({
  id: `hospital${n}`,
  name: `${pick(CITIES, n)} ${pick(HOSPITALS, Math.floor(n / 10))}`,
  location: `${n + 10} Quarry Lane, ${pick(CITIES, n)}, TX`,
  timeZone: pick(ZONES, n),
}));

/**
 * Assignments start two days apart and last twenty, so they overlap. Hospitals repeat after 30,
 * which gives each two of them.
 */
const context: DetectionContext = {
  rules: DEFAULT_FILTER_RULES,
  ignorePatterns: [],
  knownHospitalNames: hospitals.map(({ name }) => name),
  availabilityRules: { skipFreeEvents: false },
  hospitals,
  assignments: listOf(60, (n) => ({
    id: `assignment${n}`,
    hospitalId: `hospital${n % 30}`,
    title: `Block ${n}`,
    startDate: timeAt(n * 2).slice(0, 10),
    endDate: timeAt(n * 2 + 20).slice(0, 10),
    status: 'active',
  })),
  shifts: listOf(2_500, (n) => ({
    title: `${pick(TITLES, n)} ${n % 3 ? '' : pick(CITIES, n)}`,
    ...(n % 2 && { location: `${n % 90} Main Street, ${pick(CITIES, n * 3)}` }),
    assignmentId: `assignment${n % 60}`,
  })),
  timeZone: 'America/Chicago',
};

function learnedRules(length: number): ExtractionRule[] {
  // Odd numbers match a series, even ones a title. Events have series 0 to 299 only, so in the
  // list of 3,000 the rules for higher series find none.
  return listOf(length, (n) => ({
    id: `rule${n}`,
    match: n % 2 ? { kind: 'series', value: `series${n}` } : { kind: 'titleKey', value: `er ${n}` },
    effect: { isShift: true },
    createdAt: timeAt(0),
    updatedAt: timeAt(0),
  }));
}

const events = listOf(5_000, (n): CalendarEvent => {
  // Ten cities and three names share no divisor, so each pair that comes up here is one of the 30
  // known hospitals.
  const place = `${pick(CITIES, n)} ${pick(HOSPITALS, n)}, ${n % 90} Main Street, ${pick(CITIES, n * 3)}`;
  return {
    provider: 'google',
    externalId: `event${n}`,
    calendarId: 'work',
    title: n % 3 ? pick(TITLES, n) : `${pick(TITLES, n)} ${pick(CITIES, n)}`,
    start: timeAt(n % 150, n % 24),
    end: timeAt(n % 150, (n % 24) + (n % 4 ? 12 : 2)),
    allDay: false,
    ...(n % 2 && { location: place }),
    ...(n % 5 && { description: 'Bring your badge and the parking permit. '.repeat(5) }),
    ...(n % 7 && { recurringEventId: `series${n % 300}` }),
    status: 'confirmed',
    updated: timeAt(0),
  };
});

/** Reads the events anew each time, as a sync does: nothing is known of them from before. */
function detectIn(json: string, rules: readonly ExtractionRule[]): void {
  for (const event of JSON.parse(json) as CalendarEvent[]) {
    // The learned rules are the seventh argument; the four before them are left to their defaults.
    // inferShift runs whatever the verdict was, so each event costs both.
    classifyEvent(event, context, undefined, undefined, undefined, undefined, rules);
    inferShift(event, context);
  }
}

const all = JSON.stringify(events);
/**
 * Its ratio is still against the parse of all 5,000 events.
 */
const tenth = JSON.stringify(events.slice(0, 500));
const rules = learnedRules(300);
const manyRules = learnedRules(3_000);

printRatios(
  'Shifts among 5,000 calendar events, against JSON.parse of them',
  () => JSON.parse(all),
  {
    'all events': atMost(350, '1 ms an event, the most that a phone may take', () =>
      detectIn(all, rules),
    ),
    'a tenth of them': () => detectIn(tenth, rules),
    'a tenth of them, with ten times the learned rules': () => detectIn(tenth, manyRules),
  },
);
