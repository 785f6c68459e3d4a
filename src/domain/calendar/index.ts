// What services and screens import of the calendar engine.
export {
  AppLockTimeoutSchema,
  type AppLockTimeout,
} from '../app-lock/app-lock-timeout';
export * from './connection/connection-backoff';
export * from './connection/connection-records';
export * from './connection/connection-state';
export * from './connection/push-channels';
export * from './connection/source-connections';
export * from './connection/source-errors';
export * from './connection/sync-outcome';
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
export * from './records';
export * from './shift-days';
export * from './shift-types';
export * from './view-prefs';
