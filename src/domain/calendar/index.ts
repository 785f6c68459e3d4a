// What services and screens import of the calendar engine. They reach the classifier only through
// the ports, which give it what the user taught; so it isn't listed here.
export {
  AppLockTimeoutSchema,
  type AppLockTimeout,
} from '../app-lock/app-lock-timeout';
export {
  addDays as addCalendarDays,
  daysBetween as calendarDaysBetween,
  isValidDateKey as isCalendarDate,
} from '../dates/calendar-days';
export * from './auto-add';
export * from './connection/connection-backoff';
export * from './connection/connection-records';
export * from './connection/connection-state';
export * from './connection/push-channels';
export * from './connection/source-connections';
export * from './connection/source-errors';
export * from './connection/sync-outcome';
export * from './default-filter-rules';
export {
  ClassificationSchema,
  MAX_REASONS,
  type Classification,
} from './detection/classify-event';
export * from './detection/corrections';
export * from './detection/detection-context';
export * from './detection/detection-model';
export * from './detection/event-features';
export {
  DetectionVetoSchema,
  skipsAsFree,
  type DetectionVeto,
} from './detection/event-vetoes';
export * from './detection/event-words';
export {
  decidingRule,
  fieldEffectOf,
  matchValueOf,
  matchesRule,
  ruleIndexOf,
  type FieldEffect,
} from './detection/extraction-rules';
export * from './detection/hospital-match';
export * from './detection/ignore-patterns';
export * from './detection/infer-shift';
export * from './detection/learning';
export * from './detection/placement';
export * from './detection/reasons';
export { withinOneEdit, wordSimilarity } from './detection/similar-words';
export * from './detection/wall-clock';
export { linkSources } from './linking/source-linking';
export * from './policy';
export { deletedShiftsToAccept, shiftsToAccept } from './reconcile/accepted-shifts';
export {
  ASSIGNMENT_BLOCK_REASON,
  REJECTED_BLOCK_REASON,
  blockEvaluationOf,
  forShiftReview,
} from './reconcile/assignment-blocks';
export {
  acceptedSuggestion,
  ignoredSuggestion,
  opensSuggestion,
  reconcileAssignmentSuggestion,
  suggestedAssignmentDates,
  toAssignmentSuggestion,
  widenedAssignmentDates,
  withdrawnSuggestion,
} from './reconcile/assignment-suggestions';
export {
  recordAutoAddUndo,
  reinstateAutoAdd,
  reinstateAutoAddStep,
  undoAutoAddStep,
} from './reconcile/auto-add-undo';
export {
  mergeChanges,
  nextMirror,
  restoreRetiredMirror,
  retireMirror,
} from './reconcile/calendar-mirror';
export {
  candidateToShift,
  ignoredByUser,
  inferredShiftFields,
  restoredToReview,
  toCandidate,
} from './reconcile/candidates';
export { reconcileConnected, reconcileSources } from './reconcile/connected-sources';
export {
  learnedDetector,
  learnedInferrer,
  learnedPorts,
  positiveRuleAnchor,
} from './reconcile/detection-ports';
export { FROZEN_AFTER_MS, isPastCandidate, splitPastCandidates } from './reconcile/frozen-past';
export * from './reconcile/hidden-calendars';
export {
  MASS_REMOVAL_GUARD,
  guardVerdict,
  heldCalendars,
  releaseMirrorHold,
} from './reconcile/mass-removal';
export {
  absenceMeansRemoval,
  completeCalendars,
  diffSnapshot,
  insideWindow,
} from './reconcile/mirror-diff';
export * from './reconcile/mirror-records';
export {
  activePastNotices,
  dismissPastNotices,
  offersCalendarTimes,
  takePastCalendarTimes,
} from './reconcile/past-notices';
export * from './reconcile/past-shift-notice';
export type { IdentityPort, MirrorPort, ReconcilePorts } from './reconcile/ports';
export { reconcileCalendar } from './reconcile/reconcile-calendar';
export { resolveSourceConflicts } from './reconcile/source-conflicts';
export { applySyncPatch, type SyncedCollections } from './reconcile/sync-patch';
export {
  CalendarFailureSchema,
  EventEvaluationSchema,
  type CalendarFailure,
  type EventEvaluation,
  type RunContext,
  type SyncPatch,
  type SyncState,
} from './reconcile/sync-records';
export * from './records';
export * from './review-rules';
export * from './shift-days';
export * from './shift-types';
export * from './view-prefs';
