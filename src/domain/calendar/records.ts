import { z } from 'zod';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** The days of an all-day event. */
export const AllDayRangeSchema = storedObject({
  startDate: DateKeySchema,
  /** The first day after the event, so a one-day event ends on the next day. */
  endDateExclusive: DateKeySchema,
});
export type AllDayRange = z.infer<typeof AllDayRangeSchema>;

/** The user's setting of what an event's free or busy state means for detection. */
export const EventAvailabilityRulesSchema = storedObject({ skipFreeEvents: z.boolean() });
export type EventAvailabilityRules = z.infer<typeof EventAvailabilityRulesSchema>;

export const DEFAULT_EVENT_AVAILABILITY_RULES: EventAvailabilityRules = { skipFreeEvents: false };

/**
 * What a sync did to a shift: "moved" took over the calendar's new values, "changed" found that
 * the calendar disagrees with the user's own, "cancelled" found the event called off.
 */
export const SyncNoticeKindSchema = z.enum(['moved', 'changed', 'cancelled']);
export type SyncNoticeKind = z.infer<typeof SyncNoticeKindSchema>;

/** What one sync reports about one stored shift. */
export const SyncNoticeSchema = storedObject({
  shiftId: z.string(),
  kind: SyncNoticeKindSchema,
  /** Only changes that touch receipts are worth an alert. */
  hasLinkedReceipts: z.boolean(),
});
export type SyncNotice = z.infer<typeof SyncNoticeSchema>;

/** Where the connection to a calendar source stands. */
export const CalendarConnectionStateSchema = z.enum([
  'disconnected',
  'connected',
  'syncing',
  'needs_reauth',
  'consent_blocked',
  'error',
  'degraded',
  'paused',
]);
export type CalendarConnectionState = z.infer<typeof CalendarConnectionStateSchema>;

/** What went wrong with one calendar in the last sync: not listed at all, or not to its end. */
export const CalendarIssueSchema = z.enum(['unavailable', 'truncated']);
export type CalendarIssue = z.infer<typeof CalendarIssueSchema>;

/** The name of one event in one calendar of one source, made by `eventKey` and never split. */
export const EventKeySchema = z.string().min(1);
export type EventKey = z.infer<typeof EventKeySchema>;

/** The fields of a shift that the user can change; lists of them keep this order. */
export const ShiftEditableFieldSchema = z.enum([
  'title',
  'start',
  'end',
  'location',
  'assignmentId',
  'hospitalId',
  'type',
]);
export type ShiftEditableField = z.infer<typeof ShiftEditableFieldSchema>;

export const SHIFT_TYPES = ['day', 'swing', 'night', '24h', 'call'] as const;

/** The kind of work a shift is. */
export const ShiftTypeSchema = z.enum(SHIFT_TYPES);
export type ShiftType = z.infer<typeof ShiftTypeSchema>;

const inferredFieldSchema = <Value extends z.ZodType>(value: Value) =>
  storedObject({
    value,
    confidence: z.number().min(0).max(1),
    needsReview: z.boolean(),
    reason: z.string(),
  });

/** A value that detection inferred, with the reason the user reads. */
export type InferredField<Value> = {
  value: Value;
  confidence: number;
  needsReview: boolean;
  reason: string;
};

/** What detection inferred about an event; a field is absent when nothing was inferred for it. */
export const ShiftInferenceSchema = storedObject({
  type: inferredFieldSchema(ShiftTypeSchema).optional(),
  hospitalId: inferredFieldSchema(IdSchema).optional(),
  assignmentId: inferredFieldSchema(IdSchema).optional(),
  /** The event covers so many days that it looks like an assignment and not like a shift. */
  assignmentBlock: z.boolean().optional(),
});
export type ShiftInference = z.infer<typeof ShiftInferenceSchema>;

/** The inferred values that the user confirmed; each counts while the inference still says so. */
export const ConfirmedInferenceSchema = storedObject({
  type: ShiftTypeSchema.optional(),
  hospitalId: IdSchema.optional(),
  assignmentId: IdSchema.optional(),
});
export type ConfirmedInference = z.infer<typeof ConfirmedInferenceSchema>;

/** How a shift stands to the calendar event behind it. */
export const ShiftSourceStateSchema = z.enum(['active', 'changed', 'cancelled']);
export type ShiftSourceState = z.infer<typeof ShiftSourceStateSchema>;

/** The fields of a shift that a calendar sync may change. */
export const ShiftSourceFieldSchema = z.enum(['title', 'start', 'end', 'location']);
export type ShiftSourceField = z.infer<typeof ShiftSourceFieldSchema>;

/** A field that the user edited and that the calendar now sets differently. */
export const SourceConflictSchema = storedObject({
  field: ShiftSourceFieldSchema,
  /** The calendar's value; null when it has none. */
  calendar: z.string().nullable(),
});
export type SourceConflict = z.infer<typeof SourceConflictSchema>;

/** How a shift came into the list: added without review, accepted in review, or made by hand. */
export const ShiftOriginSchema = z.enum(['calendar_auto', 'calendar_review', 'manual']);
export type ShiftOrigin = z.infer<typeof ShiftOriginSchema>;

/** The fields with which a shift keeps in step with its calendar event. */
export const shiftSyncFields = {
  /** A calendar update never overwrites these. */
  userEditedFields: z.array(ShiftEditableFieldSchema).optional(),
  /** Absent counts as "active". */
  sourceState: ShiftSourceStateSchema.optional(),
  /** Every calendar event known to be this shift, in any calendar or source. */
  sourceLinks: z.array(EventKeySchema).optional(),
  origin: ShiftOriginSchema.optional(),
  /** Absent on an automatically added shift that still waits for the user's word. */
  confirmedAt: TimestampSchema.optional(),
  type: ShiftTypeSchema.optional(),
  sourceConflicts: z.array(SourceConflictSchema).optional(),
  /** The dates of an all-day event; they hold until the user edits `start` or `end`. */
  sourceDates: AllDayRangeSchema.optional(),
};

/** What a learned rule goes by: one event, its recurring series, or every event titled alike. */
export const ExtractionRuleMatchKindSchema = z.enum(['event', 'series', 'titleKey']);
export type ExtractionRuleMatchKind = z.infer<typeof ExtractionRuleMatchKindSchema>;

/** Which events a learned rule matches. */
export const ExtractionRuleMatchSchema = storedObject({
  kind: ExtractionRuleMatchKindSchema,
  value: z.string().min(1),
});
export type ExtractionRuleMatch = z.infer<typeof ExtractionRuleMatchSchema>;

/** What a learned rule decides about the events it matches. */
export const ExtractionRuleEffectSchema = storedObject({
  isShift: z.boolean().optional(),
  type: ShiftTypeSchema.optional(),
  hospitalId: IdSchema.optional(),
  assignmentId: IdSchema.optional(),
});
export type ExtractionRuleEffect = z.infer<typeof ExtractionRuleEffectSchema>;

/** A rule learned from the user's decisions; there is one for each kind and value it matches. */
export const ExtractionRuleSchema = storedObject({
  id: IdSchema,
  match: ExtractionRuleMatchSchema,
  effect: ExtractionRuleEffectSchema,
  /** How many decisions taught it; absent counts as 1. */
  hits: z.int().min(0).optional(),
  title: z.string().optional(),
  createdAt: TimestampSchema,
  updatedAt: TimestampSchema,
});
export type ExtractionRule = z.infer<typeof ExtractionRuleSchema>;

export const DETECTION_LEARNING_VERSION = 1;

/** What detection learned from the user, as changes to the weights it started with. */
export const DetectionLearningSchema = storedObject({
  version: z.literal(DETECTION_LEARNING_VERSION),
  bias: z.number(),
  weights: z.record(z.string(), z.number()),
  steps: z.int().min(0),
});
export type DetectionLearning = z.infer<typeof DetectionLearningSchema>;

export const EMPTY_DETECTION_LEARNING: DetectionLearning = {
  version: DETECTION_LEARNING_VERSION,
  bias: 0,
  weights: {},
  steps: 0,
};

/** Names an event in one calendar of one source. */
export function eventKey(event: {
  provider: string;
  calendarId: string;
  externalId: string;
}): EventKey {
  return `${event.provider}:${event.calendarId}:${event.externalId}`;
}

/** Names an event within a source, whichever of its calendars holds it. */
export function identityOf(provider: string, externalId: string): string {
  return `${provider}:${externalId}`;
}
