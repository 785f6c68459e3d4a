// What services and screens import of the calendar engine.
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
export * from './detection/classify-event';
export * from './detection/corrections';
export * from './detection/detection-context';
export * from './detection/detection-model';
export * from './detection/event-features';
export * from './detection/event-vetoes';
export * from './detection/event-words';
export * from './detection/extraction-rules';
export * from './detection/hospital-match';
export * from './detection/ignore-patterns';
export * from './detection/infer-shift';
export * from './detection/learning';
export * from './detection/placement';
export * from './detection/reasons';
export * from './detection/similar-words';
export * from './detection/wall-clock';
export {
  ASSIGNMENT_BLOCK_REASON,
  REJECTED_BLOCK_REASON,
  acceptedSuggestion,
  blockEvaluationOf,
  forShiftReview,
  ignoredSuggestion,
  opensSuggestion,
  reconcileAssignmentSuggestion,
  suggestedAssignmentDates,
  toAssignmentSuggestion,
  widenedAssignmentDates,
  withdrawnSuggestion,
} from './reconcile/assignment-suggestions';
export * from './policy';
export * from './records';
export * from './review-rules';
export * from './shift-days';
export * from './shift-types';
export * from './view-prefs';
