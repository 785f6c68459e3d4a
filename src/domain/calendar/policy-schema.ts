import { z } from 'zod';
import { CalendarProviderIdSchema } from '../records/calendar-event';
import { ShiftSourceFieldSchema } from '../records/shift';
import { ShiftFilterRulesSchema } from '../records/shift-filter';
import { ShiftTypePolicySchema } from '../shifts/shift-type-schema';
import { isUnique } from '../values/is-unique';

// What the tunables in policy.ts may be. They are checked by a test, and not by each start of the
// app, which would take longer than all that its first screen works out.

const share = z.number().min(0).max(1);
const count = z.number().int().positive();
const wholeOrZero = z.number().int().min(0);
const positive = z.number().positive();

/** From when on a past shift is frozen: calendar changes no longer alter it. */
export const FrozenPastPolicySchema = z.object({ frozenAfterMs: wholeOrZero });

/** The calendar fields whose change to a frozen, confirmed shift raises a notice. */
export const PastChangeNoticePolicySchema = z.object({
  fields: z.array(ShiftSourceFieldSchema).min(1),
});

/** When removals are held for the user instead of applied; both limits must be passed. */
export const MassRemovalGuardPolicySchema = z.object({
  minRemovals: count,
  /** Of the events mirrored before; it must be exceeded. */
  maxShare: share,
});

/** Limits of schedule feeds, whose files come from outside. */
export const IcsFeedPolicySchema = z.object({
  maxBytes: count,
  maxOccurrencesPerSeries: count,
  fetchTimeoutMs: count,
});

/** Which provider-specific fields an event keeps, and how much of them. */
export const RawEventPolicySchema = z.object({
  /** Tried in this order until `maxJsonLength` is reached. */
  allowedKeys: z.array(z.string().min(1)).refine(isUnique, 'Keys must be unique'),
  maxStringLength: count,
  maxArrayItems: count,
  maxJsonLength: count,
});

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

/** How long a failing source waits before the next try. */
export const ConnectionBackoffPolicySchema = z
  .object({ baseMs: count, capMs: count, degradedAfterFailures: count })
  .refine((backoff) => backoff.capMs >= backoff.baseMs, {
    message: 'The cap is at least the base',
    path: ['capMs'],
  });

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
      twelveHours: z.number(),
      scheduleFeed: z.number(),
    }),
  }),
  training: z.object({ l2: z.number().min(0), learningRate: positive }),
  maxReasons: count,
  maxTokensPerField: count,
  defaultRules: ShiftFilterRulesSchema,
});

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

/** How the fields of a detected shift are proposed, and when the user must review them. */
export const InferencePolicySchema = z.object({
  needsReviewBelow: share,
  placement: PlacementPolicySchema,
});

/** When a shift may be added without review, and when it is taken back. */
export const AutoAddPolicySchema = z.object({
  /** While off, nothing is added automatically, whatever the user's own setting. */
  enabled: z.boolean(),
  minScore: share,
  demoteBelow: share,
  anchors: z.object({ schedulingFeed: z.boolean(), positiveRules: z.boolean() }),
  offer: z.object({ minUneditedAccepts: count }),
});

/** How far the detector may learn from the user's decisions. */
export const LearningPolicySchema = z.object({
  /** While off, learning is recorded but detection doesn't use it. */
  applyInDetection: z.boolean(),
  positiveRuleConfidence: share,
  maxAbsWeight: positive,
  maxWeights: count,
  maxRules: count,
});

/** Whether events that are no shifts may still be proposed as assignments. */
export const AssignmentSuggestionPolicySchema = z.object({
  rejectedBlocks: z.object({ enabled: z.boolean() }),
});

/** How shifts are drawn in the calendar. */
export const CalendarViewPolicySchema = z.object({ singleDayMaxHours: positive });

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
