import { z } from 'zod';
import type { Assignment } from '../records/assignment';
import type { AssignmentSuggestion } from '../records/assignment-suggestion';
import { CalendarProviderIdSchema, EventKeySchema } from '../records/calendar-event';
import {
  CalendarMirrorSchema,
  MirroredEventSchema,
  type CalendarMirror,
  type CalendarSnapshot,
  type SnapshotCalendar,
} from '../records/calendar-mirror';
import type { CandidateShift } from '../records/candidate-shift';
import type { IgnorePattern } from '../records/ignore-pattern';
import type { PastShiftChange, PastShiftNotice } from '../records/past-shift-notice';
import type { Shift } from '../records/shift';
import type { EventAvailabilityRules, ShiftFilterRules } from '../records/shift-filter';
import { ShiftInferenceSchema } from '../records/shift-inference';
import { storedObject } from '../values/stored-object';
import { SourceErrorSchema } from './connection/source-errors';
import type { DetectionHospital } from './detection/detection-context';

/** What detection and inference say about one event. */
export const EventEvaluationSchema = z.object({
  isCandidate: z.boolean(),
  score: z.number().min(0).max(1),
  reasons: z.array(z.string()),
  /** Present only on candidates. */
  inference: ShiftInferenceSchema.optional(),
});

export type EventEvaluation = z.infer<typeof EventEvaluationSchema>;

/** The failure of one calendar within a run. */
export const CalendarFailureSchema = z.object({
  calendarId: z.string(),
  error: SourceErrorSchema,
});

export type CalendarFailure = z.infer<typeof CalendarFailureSchema>;

/** The last-seen copy of an event together with the calendar that held it. */
const PlacedEventSchema = z.object({
  key: EventKeySchema,
  provider: CalendarProviderIdSchema,
  calendarId: z.string(),
  event: MirroredEventSchema,
});

export type PlacedEvent = z.infer<typeof PlacedEventSchema>;

/** An event that a calendar held at its last complete read and that a run did not find. */
export type MissingEvent = PlacedEvent;

/** One mirrored calendar compared with what a run found in it. */
const CalendarDiffSchema = z.object({
  mirror: CalendarMirrorSchema,
  /** How many of its events were compared. */
  mirrored: z.int().min(0),
  missing: z.array(PlacedEventSchema),
});

export type CalendarDiff = z.infer<typeof CalendarDiffSchema>;

/** What to do about missing events: act on them, forget them, or ask the user first. */
const GuardVerdictSchema = z.enum(['apply', 'keep', 'hold']);

export type GuardVerdict = z.infer<typeof GuardVerdictSchema>;

/** What one run reads besides the events it fetched. */
export type SyncState = {
  /** Deleted shifts included: they keep their events from coming back. */
  shifts: readonly Shift[];
  candidates: readonly CandidateShift[];
  assignmentSuggestions?: readonly AssignmentSuggestion[];
  rules: ShiftFilterRules;
  ignorePatterns: readonly IgnorePattern[];
  knownHospitalNames?: readonly string[];
  availabilityRules?: EventAvailabilityRules;
  hospitals?: readonly DetectionHospital[];
  assignments?: readonly Assignment[];
  timeZone?: string;
  /** The ids of shifts that have receipts. */
  linkedShiftIds?: ReadonlySet<string>;
  /** Removed events are looked for only when both the mirror and the snapshot are there. */
  mirror?: readonly CalendarMirror[];
  snapshot?: CalendarSnapshot;
  autoAdd?: boolean;
  /** Every calendar that the user reads; given where several sources may show one shift. */
  connected?: readonly SnapshotCalendar[];
};

/** The time of a run and its maker of new ids. */
export type RunContext = {
  now: string;
  createId: (prefix: string) => string;
};

/** A past shift whose event was changed back, or is there again after it was gone. */
export type SettledPastShift = { shiftId: string; change: PastShiftChange };

/** What one run changes; the store applies it in one update. */
export type SyncPatch = {
  newCandidates: CandidateShift[];
  updatedCandidates: CandidateShift[];
  updatedShifts: Shift[];
  notices: SyncNotice[];
  newAssignmentSuggestions?: AssignmentSuggestion[];
  updatedAssignmentSuggestions?: AssignmentSuggestion[];
  pastNotices?: PastShiftNotice[];
  /** Past shifts whose events no longer say what their open notices say. */
  settledPastShifts?: SettledPastShift[];
  autoAddedShifts?: Shift[];
  mirror?: CalendarMirror[];
};

/**
 * What a sync did to a shift: "moved" took over the calendar's new values, "changed" found that
 * the calendar disagrees with the user's own, "cancelled" found the event called off.
 */
const SyncNoticeKindSchema = z.enum(['moved', 'changed', 'cancelled']);

export type SyncNoticeKind = z.infer<typeof SyncNoticeKindSchema>;

/** What one sync reports about one stored shift. */
const SyncNoticeSchema = storedObject({
  shiftId: z.string(),
  kind: SyncNoticeKindSchema,
  /** Only changes that touch receipts are worth an alert. */
  hasLinkedReceipts: z.boolean(),
});

export type SyncNotice = z.infer<typeof SyncNoticeSchema>;
