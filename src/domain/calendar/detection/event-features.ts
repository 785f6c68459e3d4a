import { z } from 'zod';
import { assignmentsOn } from '../../assignments/assignments-by-day';
import { addDays } from '../../dates/calendar-days';
import { hoursBetween } from '../../dates/local-dates';
import { localWallClock, readableWallClock, type WallClock } from '../../dates/wall-clock';
import { withoutState } from '../../places/locations';
import { EventAvailabilitySchema, type CalendarEvent } from '../../records/calendar-event';
import type { ShiftFilterRules } from '../../records/shift-filter';
import { allDayDayCount, eventAllDayRange } from '../../shifts/shift-days';
import { isAssignmentBlock } from '../../shifts/shift-types';
import { keywordForm } from '../../text/keywords';
import { IdSchema } from '../../values/id';
import { presentFields } from '../../values/present-fields';
import { remembered } from '../../values/remembered';
import { DEFAULT_FILTER_RULES } from '../default-filter-rules';
import { CALENDAR_POLICY, type DetectionPolicy, type PlacementPolicy } from '../policy';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';
import { bareHospital, hospitalOfDay } from './bare-hospital';
import type { DetectionContext, DetectionHospital } from './detection-context';
import { DetectionVetoSchema, vetoOf } from './event-vetoes';
import {
  tellsOwnWork,
  tokenize,
  withoutErrands,
  withoutFreeTime,
  withoutMemorialDay,
  withoutPeople,
} from './event-words';
import { fullestNames } from './hospital-names';
import { firstKeywordIn, keywordsIn } from './keyword-search';
import { placeHospital, type EventPlacement } from './placement';

// Feature ids name learned weights, which are stored: their forms must not change.

/** The features that are either there or not; others carry a value after a colon. */
export const DETECTION_FEATURE = {
  includeKeyword: 'kw:include',
  placeMatch: 'place:match',
  durationFits: 'dur:fits',
  hospitalMatch: 'hospital:match',
  hospitalNone: 'hospital:none',
  assignmentCovers: 'assignment:covers',
  overnight: 'overnight',
  allDay: 'allday',
  multiDay: 'multiday',
  recurring: 'series:recurring',
  scheduleFeed: 'feed',
} as const;

/** What was found in an event, for the reasons that the user reads. */
export const FeatureEvidenceSchema = z.object({
  includeKeyword: z
    .object({
      keyword: z.string(),
      field: z.enum(['title', 'description']),
      /** A whole day that is titled with the name of a hospital needs no other word for work. */
      isHospital: z.literal(true).optional(),
    })
    .optional(),
  place: z
    .discriminatedUnion('kind', [
      z.object({
        kind: z.literal('hospital'),
        name: z.string(),
        field: z.enum(['title', 'location']),
      }),
      z.object({ kind: z.literal('keyword'), keyword: z.string() }),
    ])
    .optional(),
  /** Without an id when only a known name was found. */
  hospital: z.object({ id: IdSchema.optional(), name: z.string() }).optional(),
  assignment: z.object({ id: IdSchema, title: z.string() }).optional(),
  hours: z.number(),
  allDay: z.boolean(),
  startHour: z.int().min(0).max(23).optional(),
  overnight: z.boolean(),
  availability: EventAvailabilitySchema.optional(),
});
export type FeatureEvidence = z.infer<typeof FeatureEvidenceSchema>;

/** One event as the detection model sees it. */
export const EventFeaturesSchema = z.object({
  /** 1 for every feature that is present, ordered by feature id. */
  vector: z.record(z.string(), z.number()),
  evidence: FeatureEvidenceSchema,
  veto: DetectionVetoSchema.optional(),
});
export type EventFeatures = z.infer<typeof EventFeaturesSchema>;

/** How long an event lasts; the days of an all-day event count 24 hours each. */
export function eventHours(event: CalendarEvent): number {
  const range = eventAllDayRange(event);
  const hours = range ? allDayDayCount(range) * 24 : hoursBetween(event.start, event.end);
  return Number.isFinite(hours) ? hours : 0;
}

const DURATION_BUCKETS: readonly [below: number, bucket: string][] = [
  [4, 'lt4'],
  [8, '4-7'],
  [11, '8-10'],
  [14, '11-13'],
  [18, '14-17'],
  [24, '18-23'],
  [25, '24'],
  [49, '25-48'],
];

export function durationBucket(hours: number): string {
  const whole = Math.round(hours);
  return DURATION_BUCKETS.find(([below]) => whole < below)?.[1] ?? 'gt48';
}

const START_BUCKETS: readonly [from: number, to: number, bucket: string][] = [
  [5, 9, '05-09'],
  [10, 13, '10-13'],
  [14, 17, '14-17'],
  [18, 22, '18-22'],
];

export function startBucket(hour: number): string {
  return START_BUCKETS.find(([from, to]) => from <= hour && hour <= to)?.[2] ?? '23-04';
}

/** Vetoed events get their features too: learning needs them of every event. */
export function extractFeatures(
  event: CalendarEvent,
  context: DetectionContext,
  detection: DetectionPolicy = CALENDAR_POLICY.detection,
  placementPolicy: PlacementPolicy = CALENDAR_POLICY.inference.placement,
): EventFeatures {
  const hours = eventHours(event);
  const placement = placeHospital(event, context, placementPolicy);
  const start = event.allDay ? undefined : readableWallClock(event.start, placement.zone);
  const end = event.allDay ? undefined : readableWallClock(event.end, placement.zone);
  const texts = {
    title: keywordForm(event.title),
    location: keywordForm(withoutState(event.location ?? '')),
    description: keywordForm(event.description ?? ''),
  };
  const placeTexts = { ...texts, title: keywordForm(withoutMemorialDay(event.title)) };
  const hospital = hospitalEvidence(placement, placeTexts, context);

  const evidence: FeatureEvidence = presentFields({
    includeKeyword: includeKeywordEvidence(event, texts, context, placementPolicy),
    place:
      placeEvidence(placeTexts, context) ??
      bareHospitalEvidence(event, context.hospitals, placementPolicy),
    hospital,
    assignment: assignmentEvidence(event, start, hospital?.id, context),
    hours,
    allDay: event.allDay,
    startHour: start && Math.floor(start.minutes / 60),
    overnight: start !== undefined && end !== undefined && isOvernight(start, end),
    availability: event.availability,
  });
  return presentFields({
    vector: vectorOf(event, evidence, detection.maxTokensPerField),
    evidence,
    veto: vetoOf(event, hours, context),
  });
}

/** The texts of an event in their `keywordForm`. */
type KeywordTexts = { title: string; location: string; description: string };

function hospitalEvidence(
  { match }: EventPlacement,
  { location, title }: KeywordTexts,
  { knownHospitalNames }: DetectionContext,
): FeatureEvidence['hospital'] {
  if (match) return { id: match.hospital.id, name: match.hospital.name };
  const [name] = fullestNames(keywordsIn(`${location} ${title}`, knownHospitalNames));
  return name === undefined ? undefined : { name };
}

// Who works on days called "post call" says so in a keyword.
const freeTimeKeywords = remembered((keywords: readonly string[]) =>
  keywords.filter((keyword) => withoutFreeTime(keywordForm(keyword)) !== keywordForm(keyword)),
);

const DEFAULT_KEYWORDS = new Set(DEFAULT_FILTER_RULES.includeKeywords.map(keywordForm));

// Notes speak of much: neither "In an emergency call 911" nor "Home between shifts" is one. The user's
// own words are meant.
const noteKeywords = remembered((keywords: readonly string[]) =>
  keywords.filter(
    (keyword) => !DEFAULT_KEYWORDS.has(keywordForm(keyword)) || /shift\b|locum/i.test(keyword),
  ),
);

/** "Pay hospital bill", for a whole day, names a place and no work. */
const reminderKeywords = remembered(({ includeKeywords, locationKeywords }: ShiftFilterRules) => {
  const places = new Set(locationKeywords.map(keywordForm));
  return includeKeywords.filter((keyword) => !places.has(keywordForm(keyword)));
});

/** For "Dan working", which is no shift, unless the user's own words say so. */
const keywordsBesideWorking = remembered((keywords: readonly string[]) =>
  keywords.filter((keyword) => keywordForm(keyword) !== 'working'),
);

function includeKeywordEvidence(
  event: CalendarEvent,
  { description }: KeywordTexts,
  { hospitals, rules }: DetectionContext,
  policy: PlacementPolicy,
): FeatureEvidence['includeKeyword'] {
  const title = keywordForm(withoutPeople(event.title));
  const workTitle = withoutFreeTime(title);
  // "Mercy Hospital" and "Call Mercy" are duty for who works there.
  const isReminder = mayOnlyRemind(event) && !bareHospital(event, hospitals, policy);
  const keywords = isReminder ? reminderKeywords(rules) : rules.includeKeywords;
  const inTitle =
    firstKeywordIn(
      isReminder ? withoutErrands(workTitle) : workTitle,
      tellsOwnWork(event.title) ? keywords : keywordsBesideWorking(keywords),
    ) ?? firstKeywordIn(title, freeTimeKeywords(rules.includeKeywords));
  if (inTitle !== undefined) return { keyword: inTitle, field: 'title' };
  const inNotes = firstKeywordIn(description, noteKeywords(rules.includeKeywords));
  if (inNotes !== undefined) return { keyword: inNotes, field: 'description' };
  const worked = event.allDay ? hospitalOfDay(event, hospitals, policy) : undefined;
  return worked === undefined ? undefined : { keyword: worked, field: 'title', isHospital: true };
}

/** People note for a whole day what they mean to do on it. A longer block is work, or nothing. */
function mayOnlyRemind(event: CalendarEvent): boolean {
  const range = eventAllDayRange(event);
  return event.allDay && !(range && isAssignmentBlock(allDayDayCount(range)));
}

const placeNames = remembered((hospitals: readonly DetectionHospital[]) =>
  remembered((knownNames: readonly string[]) => [
    ...new Set([...hospitals.map(({ name }) => name), ...knownNames]),
  ]),
);

function placeEvidence(
  { title, location }: KeywordTexts,
  { rules, hospitals, knownHospitalNames }: DetectionContext,
): FeatureEvidence['place'] {
  const names = placeNames(hospitals)(knownHospitalNames);
  const [inLocation] = fullestNames(keywordsIn(location, names));
  if (inLocation !== undefined) return { kind: 'hospital', name: inLocation, field: 'location' };

  const [inTitle] = fullestNames(keywordsIn(title, names));
  // A name can also run from the end of the location into the title.
  const name = inTitle ?? fullestNames(keywordsIn(`${location} ${title}`, names))[0];
  if (name !== undefined) return { kind: 'hospital', name, field: 'title' };

  const keyword = firstKeywordIn(location, rules.locationKeywords);
  return keyword === undefined ? undefined : { kind: 'keyword', keyword };
}

function bareHospitalEvidence(
  event: CalendarEvent,
  hospitals: readonly DetectionHospital[],
  policy: PlacementPolicy,
): FeatureEvidence['place'] {
  const hospital = bareHospital(event, hospitals, policy);
  return hospital && { kind: 'hospital', ...hospital };
}

function assignmentEvidence(
  event: CalendarEvent,
  start: WallClock | undefined,
  hospitalId: string | undefined,
  { assignments }: DetectionContext,
): FeatureEvidence['assignment'] {
  const date =
    eventAllDayRange(event)?.startDate ?? start?.date ?? localWallClock(event.start)?.date;
  const active = date === undefined ? [] : assignmentsOn(date, assignments);
  const assignment = active.find((one) => one.hospitalId === hospitalId) ?? active[0];
  return assignment && { id: assignment.id, title: assignment.title };
}

/** An event that ends exactly at the next midnight still belongs to its evening. */
function isOvernight(start: WallClock, end: WallClock): boolean {
  if (end.date <= start.date) return false;
  return end.minutes > 0 || end.date !== addDays(start.date, 1);
}

/** Whether a calendar that holds nothing but shifts lists it, and not as time off. */
function isScheduled({ provider, title }: CalendarEvent): boolean {
  const text = keywordForm(title);
  return CALENDAR_KINDS[provider].isWorkSchedule && withoutFreeTime(text) === text;
}

function vectorOf(
  event: CalendarEvent,
  evidence: FeatureEvidence,
  maxTokens: number,
): Record<string, number> {
  const { startHour, availability } = evidence;
  const ids = [
    evidence.includeKeyword && DETECTION_FEATURE.includeKeyword,
    evidence.place && DETECTION_FEATURE.placeMatch,
    // A timed event of another length is vetoed.
    !event.allDay && DETECTION_FEATURE.durationFits,
    evidence.hospital ? DETECTION_FEATURE.hospitalMatch : DETECTION_FEATURE.hospitalNone,
    evidence.assignment && DETECTION_FEATURE.assignmentCovers,
    evidence.overnight && DETECTION_FEATURE.overnight,
    event.allDay && DETECTION_FEATURE.allDay,
    evidence.hours > 24 && DETECTION_FEATURE.multiDay,
    event.recurringEventId !== undefined && DETECTION_FEATURE.recurring,
    isScheduled(event) && DETECTION_FEATURE.scheduleFeed,
    `dur:${durationBucket(evidence.hours)}`,
    `calendar:${event.calendarId}`,
    startHour !== undefined && `start:${startBucket(startHour)}`,
    availability && `avail:${availability}`,
    ...tokenize(event.title, maxTokens).map((token) => `title:${token}`),
    ...tokenize(event.location ?? '', maxTokens).map((token) => `loc:${token}`),
  ];
  const present = ids.filter((id) => typeof id === 'string').sort();
  return Object.fromEntries(present.map((id) => [id, 1]));
}
