/*
 * Holds the values that calendar sync, shift detection and the calendar views run on, in one
 * constant whose type is inferred from the zod schema. The schema is imported as a type alone, so
 * the compiler checks the table's shape, while ranges, uniqueness and rules between fields show
 * only when the schema parses it, as the test does. The review threshold, the filter rules and the
 * shift type policy come from other modules, so a change there changes this table too.
 */
import type { z } from 'zod';
import { HOUR_MS, MINUTE_MS } from '../dates/durations';
import { REVIEW_CONFIDENCE_THRESHOLD } from '../receipts/reading/field-review';
import type { ShiftType } from '../records/shift';
import { SHIFT_TYPE_POLICY, typeFromClock, type ShiftTypePolicy } from '../shifts/shift-types';
import { DEFAULT_FILTER_RULES } from './default-filter-rules';
import type { CalendarPolicySchema } from './policy-schema';

/** Every tunable of calendar sync, shift detection and the calendar views. */
export type CalendarPolicy = z.infer<typeof CalendarPolicySchema>;
/**
 * These types are looked up in the one inferred type, so a field changed in the schema reaches
 * them, and a renamed section fails to compile here.
 */
export type CalendarSyncPolicy = CalendarPolicy['sync'];
export type FrozenPastPolicy = CalendarSyncPolicy['frozenPast'];
export type PastChangeNoticePolicy = CalendarSyncPolicy['pastChangeNotice'];
export type MassRemovalGuardPolicy = CalendarSyncPolicy['massRemoval'];
export type IcsFeedPolicy = CalendarSyncPolicy['ics'];
export type RawEventPolicy = CalendarSyncPolicy['raw'];
export type SourceDedupePolicy = CalendarSyncPolicy['dedupe'];
export type ConnectionBackoffPolicy = CalendarSyncPolicy['backoff'];
export type DetectionPolicy = CalendarPolicy['detection'];
export type InferencePolicy = CalendarPolicy['inference'];
export type PlacementPolicy = InferencePolicy['placement'];
export type AutoAddPolicy = CalendarPolicy['autoAdd'];
export type LearningPolicy = CalendarPolicy['learning'];

/**
 * Several values depend on each other or on the schema. Of 10 mirrored events, 5 removals are a
 * share of exactly 0.5, which doesn't exceed `maxShare`; 6 do. `pageSize.google` is at the
 * schema's maximum and can only be lowered. `capMs` must not fall below `baseMs`, and a source may
 * stand in just one tier of `precedence`. The order of `allowedKeys` counts, as the keys share
 * `maxJsonLength`.
 */
export const CALENDAR_POLICY: CalendarPolicy = {
  sync: {
    window: { pastDays: 30, futureDays: 120 },
    frozenPast: { frozenAfterMs: 24 * HOUR_MS },
    pastChangeNotice: { fields: ['start', 'end'] },
    massRemoval: { minRemovals: 5, maxShare: 0.5 },
    paging: { maxGooglePages: 20, maxGraphPages: 200 },
    pageSize: { google: 2500 },
    relistAfterDays: { google: 1 },
    serverClockToleranceMs: 5000,
    ics: { maxBytes: 5_000_000, maxOccurrencesPerSeries: 20_000, fetchTimeoutMs: 30_000 },
    raw: {
      allowedKeys: [
        // First: the long texts of an invitation must not push it out.
        'responseStatus',
        'accessLevel',
        'attendeeCount',
        'busyStatus',
        'categories',
        'classification',
        'color',
        'colorId',
        'endTimeZone',
        'eventType',
        'importance',
        'organizerSelf',
        'originalStartTime',
        'sensitivity',
        'sequence',
        'timeZone',
        'visibility',
      ],
      maxStringLength: 64,
      maxArrayItems: 8,
      maxJsonLength: 512,
    },
    dedupe: {
      precedence: [['ics'], ['google', 'outlook'], ['device']],
      fingerprint: { roundMinutes: 5, minTitleJaccard: 0.8 },
      googleAccountTypes: ['com.google'],
    },
    backoff: { baseMs: 2 * MINUTE_MS, capMs: HOUR_MS, degradedAfterFailures: 3 },
  },
  detection: {
    candidateThreshold: 0.5,
    prior: {
      scale: 4,
      ruleThreshold: 0.5,
      weights: {
        includeKeyword: 0.5,
        placeMatch: 0.35,
        durationFits: 0.25,
        twelveHours: 0.25,
        scheduleFeed: 0.5,
      },
    },
    training: { l2: 0.001, learningRate: 0.1 },
    maxReasons: 3,
    maxTokensPerField: 16,
    defaultRules: DEFAULT_FILTER_RULES,
  },
  inference: {
    needsReviewBelow: REVIEW_CONFIDENCE_THRESHOLD,
    placement: {
      minHospitalScore: 0.5,
      confidence: {
        name: 0.95,
        address: 0.9,
        town: 0.6,
        words: 0.85,
        ambiguous: 0.4,
        onlyAssignment: 0.6,
        overlappingAssignments: 0.5,
      },
      acronym: { minWords: 3, score: 0.7 },
      similarity: {
        prefix: { minLength: 4, score: 0.9 },
        typo: { minLength: 5, score: 0.8 },
      },
      genericWords: [
        'center',
        'centre',
        'clinic',
        'department',
        'dept',
        'ed',
        'emergency',
        'er',
        'health',
        'healthcare',
        'hospital',
        'hospitals',
        'medical',
        'regional',
        'saint',
        'st',
        'system',
      ],
    },
  },
  shiftType: SHIFT_TYPE_POLICY,
  autoAdd: {
    enabled: false,
    minScore: 0.9,
    demoteBelow: 0.5,
    anchors: { schedulingFeed: false, positiveRules: false },
    offer: { minUneditedAccepts: 5 },
  },
  learning: {
    applyInDetection: false,
    positiveRuleConfidence: 0.85,
    maxAbsWeight: 4,
    maxWeights: 2000,
    maxRules: 1000,
  },
  assignmentSuggestions: { rejectedBlocks: { enabled: false } },
  view: { singleDayMaxHours: 26 },
};

/**
 * This and the next constant point into the table rather than copying it, so changing either
 * object in place would change `CALENDAR_POLICY` as well.
 */
export const DEFAULT_FROZEN_PAST_POLICY = CALENDAR_POLICY.sync.frozenPast;
export const DEFAULT_PAST_CHANGE_NOTICE_POLICY = CALENDAR_POLICY.sync.pastChangeNotice;

/**
 * The whole hours 0 to 23; their order here is what makes the result below ascending.
 */
const HOURS_OF_DAY = Array.from({ length: 24 }, (_, hour) => hour);

/** The hours at which a shift of this type starts, ascending. */
export function startHoursOfType(
  type: ShiftType,
  policy: ShiftTypePolicy = CALENDAR_POLICY.shiftType,
): number[] {
  // Asks `typeFromClock` about each hour instead of keeping a second list, so the answer follows
  // the policy passed in. A type that spans midnight comes back in two runs: 'night' gives 0 to 4,
  // then 17 to 23. A type that no hour yields, such as 'call', gives an empty array.
  return HOURS_OF_DAY.filter((hour) => typeFromClock(hour, policy) === type);
}
