import { z } from 'zod';
import { HOUR_MS, MINUTE_MS } from '../dates/durations';
import { REVIEW_CONFIDENCE_THRESHOLD } from '../receipts/field-review';
import { CalendarProviderIdSchema } from '../records/calendar-event';
import { ShiftSourceFieldSchema, type ShiftType } from '../records/shift';
import { ShiftFilterRulesSchema } from '../records/shift-filter';
import { DEFAULT_FILTER_RULES } from './default-filter-rules';
import {
  SHIFT_TYPE_POLICY,
  ShiftTypePolicySchema,
  typeFromClock,
  type ShiftTypePolicy,
} from './shift-types';

const share = z.number().min(0).max(1);
const count = z.number().int().positive();
const wholeOrZero = z.number().int().min(0);
const positive = z.number().positive();

function isUnique(values: readonly string[]): boolean {
  return new Set(values).size === values.length;
}

/** From when on a past shift is frozen: calendar changes no longer alter it. */
export const FrozenPastPolicySchema = z.object({ frozenAfterMs: wholeOrZero });
export type FrozenPastPolicy = z.infer<typeof FrozenPastPolicySchema>;

/** The calendar fields whose change to a frozen, confirmed shift raises a notice. */
export const PastChangeNoticePolicySchema = z.object({
  fields: z.array(ShiftSourceFieldSchema).min(1),
});
export type PastChangeNoticePolicy = z.infer<typeof PastChangeNoticePolicySchema>;

/** When removals are held for the user instead of applied; both limits must be passed. */
export const MassRemovalGuardPolicySchema = z.object({
  minRemovals: count,
  /** Of the events mirrored before; it must be exceeded. */
  maxShare: share,
});
export type MassRemovalGuardPolicy = z.infer<typeof MassRemovalGuardPolicySchema>;

/** Limits of schedule feeds, whose files come from outside. */
export const IcsFeedPolicySchema = z.object({
  maxBytes: count,
  maxOccurrencesPerSeries: count,
  fetchTimeoutMs: count,
});
export type IcsFeedPolicy = z.infer<typeof IcsFeedPolicySchema>;

/** Which provider-specific fields an event keeps, and how much of them. */
export const RawEventPolicySchema = z.object({
  /** Tried in this order until `maxJsonLength` is reached. */
  allowedKeys: z.array(z.string().min(1)).refine(isUnique, 'Keys must be unique'),
  maxStringLength: count,
  maxArrayItems: count,
  maxJsonLength: count,
});
export type RawEventPolicy = z.infer<typeof RawEventPolicySchema>;

/** How copies of one event in several sources are found, and which source speaks for it. */
export const SourceDedupePolicySchema = z.object({
  /** Tiers of equal sources, strongest first. */
  precedence: z
    .array(z.array(CalendarProviderIdSchema).min(1))
    .min(1)
    .refine((tiers) => isUnique(tiers.flat()), 'A source sits in one tier'),
  fingerprint: z.object({ roundMinutes: count, minTitleJaccard: share }),
  /** Phone calendars of these account types are skipped when Google itself is connected. */
  googleAccountTypes: z.array(z.string().min(1)),
});
export type SourceDedupePolicy = z.infer<typeof SourceDedupePolicySchema>;

/** How long a failing source waits before the next try. */
export const ConnectionBackoffPolicySchema = z
  .object({ baseMs: count, capMs: count, degradedAfterFailures: count })
  .refine((backoff) => backoff.capMs >= backoff.baseMs, {
    message: 'The cap is at least the base',
    path: ['capMs'],
  });
export type ConnectionBackoffPolicy = z.infer<typeof ConnectionBackoffPolicySchema>;

/** What is fetched from calendars, and how changes and failures there are met. */
export const CalendarSyncPolicySchema = z.object({
  window: z.object({ pastDays: wholeOrZero, futureDays: count }),
  frozenPast: FrozenPastPolicySchema,
  pastChangeNotice: PastChangeNoticePolicySchema,
  massRemoval: MassRemovalGuardPolicySchema,
  paging: z.object({ maxGooglePages: count, maxGraphPages: count }),
  pageSize: z.object({ google: count.max(2500) }),
  /** A stored sync token is dropped once the window has moved this far. */
  relistAfterDays: z.object({ google: count }),
  serverClockToleranceMs: wholeOrZero,
  ics: IcsFeedPolicySchema,
  raw: RawEventPolicySchema,
  dedupe: SourceDedupePolicySchema,
  backoff: ConnectionBackoffPolicySchema,
});
export type CalendarSyncPolicy = z.infer<typeof CalendarSyncPolicySchema>;

/** How an event's signs add up to the verdict that it may be a shift. */
export const DetectionPolicySchema = z.object({
  candidateThreshold: share,
  /** What the detector believes before it has learned anything from the user. */
  prior: z.object({
    scale: positive,
    ruleThreshold: z.number(),
    weights: z.object({
      includeKeyword: z.number(),
      placeMatch: z.number(),
      durationFits: z.number(),
    }),
  }),
  training: z.object({ l2: z.number().min(0), learningRate: positive }),
  maxReasons: count,
  maxTokensPerField: count,
  defaultRules: ShiftFilterRulesSchema,
});
export type DetectionPolicy = z.infer<typeof DetectionPolicySchema>;

/** How an event's texts are matched to the user's hospitals, and how sure each way is. */
export const PlacementPolicySchema = z.object({
  minHospitalScore: share,
  confidence: z.object({
    name: share,
    address: share,
    /** For a location without a street number, where other hospitals may lie too. */
    town: share,
    /** Per unit of word score. */
    words: share,
    /** Cap while several hospitals match equally well. */
    ambiguous: share,
    onlyAssignment: share,
    /** Cap while several assignments at the hospital cover the date. */
    overlappingAssignments: share,
  }),
  acronym: z.object({ minWords: count, score: share }),
  similarity: z.object({
    prefix: z.object({ minLength: count, score: share }),
    typo: z.object({ minLength: count, score: share }),
  }),
  /** Words that don't tell one hospital from another. */
  genericWords: z
    .array(z.string().regex(/^[a-z0-9]+$/, 'A lowercase word'))
    .refine(isUnique, 'Words must be unique'),
});
export type PlacementPolicy = z.infer<typeof PlacementPolicySchema>;

/** How the fields of a detected shift are proposed, and when the user must review them. */
export const InferencePolicySchema = z.object({
  needsReviewBelow: share,
  placement: PlacementPolicySchema,
});
export type InferencePolicy = z.infer<typeof InferencePolicySchema>;

/** When a shift may be added without review, and when it is taken back. */
export const AutoAddPolicySchema = z.object({
  /** While off, nothing is added automatically, whatever the user's own setting. */
  enabled: z.boolean(),
  minScore: share,
  demoteBelow: share,
  anchors: z.object({ schedulingFeed: z.boolean(), positiveRules: z.boolean() }),
  offer: z.object({ minUneditedAccepts: count }),
});
export type AutoAddPolicy = z.infer<typeof AutoAddPolicySchema>;

/** How far the detector may learn from the user's decisions. */
export const LearningPolicySchema = z.object({
  /** While off, learning is recorded but detection doesn't use it. */
  applyInDetection: z.boolean(),
  positiveRuleConfidence: share,
  maxAbsWeight: positive,
  maxWeights: count,
  maxRules: count,
});
export type LearningPolicy = z.infer<typeof LearningPolicySchema>;

/** Whether events that are no shifts may still be proposed as assignments. */
export const AssignmentSuggestionPolicySchema = z.object({
  rejectedBlocks: z.object({ enabled: z.boolean() }),
});
export type AssignmentSuggestionPolicy = z.infer<typeof AssignmentSuggestionPolicySchema>;

/** How shifts are drawn in the calendar. */
export const CalendarViewPolicySchema = z.object({ singleDayMaxHours: positive });
export type CalendarViewPolicy = z.infer<typeof CalendarViewPolicySchema>;

/** Every tunable of calendar sync, shift detection and the calendar views. */
export const CalendarPolicySchema = z.object({
  sync: CalendarSyncPolicySchema,
  detection: DetectionPolicySchema,
  inference: InferencePolicySchema,
  shiftType: ShiftTypePolicySchema,
  autoAdd: AutoAddPolicySchema,
  learning: LearningPolicySchema,
  assignmentSuggestions: AssignmentSuggestionPolicySchema,
  view: CalendarViewPolicySchema,
});
export type CalendarPolicy = z.infer<typeof CalendarPolicySchema>;

/** Checked once, here: a wrong value stops the app at start instead of misreading calendars. */
export const CALENDAR_POLICY: CalendarPolicy = CalendarPolicySchema.parse({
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
      weights: { includeKeyword: 0.5, placeMatch: 0.35, durationFits: 0.25 },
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
});

export const DEFAULT_FROZEN_PAST_POLICY = CALENDAR_POLICY.sync.frozenPast;
export const DEFAULT_PAST_CHANGE_NOTICE_POLICY = CALENDAR_POLICY.sync.pastChangeNotice;

const HOURS_OF_DAY = Array.from({ length: 24 }, (_, hour) => hour);

/** The hours at which a shift of this type starts, ascending. */
export function startHoursOfType(
  type: ShiftType,
  policy: ShiftTypePolicy = CALENDAR_POLICY.shiftType,
): number[] {
  return HOURS_OF_DAY.filter((hour) => typeFromClock(hour, policy) === type);
}
