// The schemas and types of stored and exchanged records, with the few names that stand beside them.
export * from './calendar/connection/connection-records';
export {
  CalendarMirrorSchema,
  CalendarSnapshotSchema,
  MirrorHoldSchema,
  MirrorReleaseSchema,
  MirroredEventSchema,
  SnapshotCalendarSchema,
  SyncWindowSchema,
  type CalendarMirror,
  type CalendarSnapshot,
  type MirrorHold,
  type MirrorRelease,
  type MirroredEvent,
  type SnapshotCalendar,
  type SyncWindow,
} from './calendar/reconcile/mirror-records';
export * from './calendar/reconcile/past-shift-notice';
export * from './calendar/records';
export {
  CmeActivityInputSchema,
  CmeActivitySchema,
  CmeCategorySchema,
  CmeTopicSchema,
  type CmeActivity,
  type CmeActivityInput,
  type CmeCategory,
  type CmeTopic,
} from './cme/cme-activity';
export { AttachmentSchema, type Attachment } from './credentials/attachment';
export { UsStateSchema, type UsState } from './places/us-states';
export * from './receipts/email-intake';
export * from './records/allocation';
export * from './records/assignment';
export * from './records/assignment-suggestion';
export * from './records/calendar-event';
export * from './records/candidate-shift';
export * from './records/card-transaction';
export * from './records/draft';
export * from './records/hospital';
export * from './records/ignore-pattern';
export * from './records/merchant-rule';
export * from './records/pay-terms';
export * from './records/receipt';
export * from './records/receipt-category';
export * from './records/report';
export * from './records/shift';
export * from './records/shift-filter';
export * from './records/tax-settings';
export * from './records/tracked';
export * from './records/trip';
export { RecurringCadenceSchema, type RecurringCadence } from './recurring/recurring-cost';
export { RecurringSeriesSchema, type RecurringSeries } from './recurring/recurring-series';
export {
  DrawnSignatureSchema,
  SignaturePointSchema,
  SignatureStrokeSchema,
  type DrawnSignature,
  type SignaturePoint,
  type SignatureStroke,
} from './signatures/drawn-signature';
export { PersistedStateIssueSchema, type PersistedStateIssue } from './storage/quarantine';
export * from './tax/tax-adjustments';
export {
  DrawnTimesheetSignOffSchema,
  TimesheetDraftSchema,
  TimesheetLineSchema,
  TimesheetSchema,
  TimesheetSignOffSchema,
  TimesheetStatusSchema,
  TypedTimesheetSignOffSchema,
  type Timesheet,
  type TimesheetDraft,
  type TimesheetLine,
  type TimesheetSignOff,
  type TimesheetStatus,
} from './timesheets/timesheet';
export { CentsSchema, type Cents } from './values/cents';
export { DateKeySchema, type DateKey } from './values/date-key';
export { IdSchema, type Id } from './values/id';
export { TimestampSchema, type Timestamp } from './values/timestamp';
