// What services and screens import of the domain; the calendar engine has an index of its own.
// A module that also serves its neighbours inside the domain is listed name by name.
export * from './schemas';

export * from './app-lock/app-lock-timeout';
export * from './assignments/assignment-reimbursement';
export * from './availability/availability-profile';
export * from './availability/restored-profile';
export * from './backup/backup-keys';
export * from './backup/backup-photos';
export * from './backup/backup-state';
export * from './backup/cloud-backup-settings';
export * from './backup/edit-times';
export * from './backup/merge-collection';
export * from './backup/merge-snapshots';
export {
  EMPTY_PASSTHROUGH,
  isEmptyPassthrough,
  isPassthroughRecordIssue,
  passthroughOf,
  withPassthrough,
  type StateParser,
} from './backup/passthrough';
export { BACKUP_PROFILE_KEY, stampProfile } from './backup/profile-stamp';
export * from './backup/promote-passthrough';
export {
  extractionRuleIdentity,
  merchantRuleIdentity,
  recordIdentity,
  type RecordIdentity,
} from './backup/record-identity';
export * from './backup/setting-stamps';
export * from './backup/stable-json';
export * from './backup/tombstones';
export * from './billing/billing-identity';
export * from './billing/deposits';
export * from './billing/email-template';
export * from './billing/invoice-contacts';
export * from './billing/invoice-numbers';
export * from './billing/payer-profiles';
export * from './calendar/reconcile/sync-hold-texts';
export * from './cme/cme-activity';
export * from './credentials/credential';
export { addDays, daysBetween, isValidDateKey, isWithin } from './dates/calendar-days';
export * from './dates/durations';
export * from './dates/format-dates';
export * from './dates/local-dates';
export * from './dates/periods';
export * from './dates/shift-labels';
export * from './dates/time-of-day';
export * from './drives/coordinates';
export * from './drives/drive-decisions';
export * from './drives/drive-records';
export * from './drives/drive-trips';
export * from './drives/stored-drives';
export * from './launch/launch-phase';
export * from './money/apportion-cents';
export * from './money/currencies';
export * from './money/currency-conversion';
export * from './money/currency-picks';
export * from './money/exchange-rates';
export * from './money/format-cents';
export * from './money/parse-amount';
export * from './money/rate-book';
export * from './money/rate-editing';
export * from './money/sums';
export * from './navigation/paths';
export * from './notifications/inbox';
export * from './notifications/notification-categories';
export * from './notifications/notification-preferences';
export * from './offers/offer';
export * from './offers/offer-acceptance';
export * from './places/city-time-zones';
export * from './places/hospital-state';
export * from './places/hospital-time-zones';
export * from './places/locations';
export * from './places/state-time-zones';
export * from './places/time-zones';
export * from './places/us-states';
export * from './receipts/allocations';
export * from './receipts/category-shortlist';
export * from './receipts/classification';
export * from './receipts/history';
export * from './receipts/known-merchants';
export * from './receipts/merchant-rules';
export * from './receipts/photo-keys';
export * from './receipts/photo-pick';
export * from './receipts/photo-references';
export * from './receipts/submission';
export * from './receipts/unreferenced-photos';
export * from './records/stored-event';
export * from './recurring/recurring-cost';
export * from './recurring/recurring-series';
export * from './reporting/api-route-template';
export * from './reporting/chain-error-handler';
export * from './reporting/collector';
export * from './reporting/native-exits';
export * from './reporting/policy';
export * from './reporting/report-context';
export * from './reporting/report-queue';
export * from './reporting/report-sender';
export * from './reporting/scrub-error';
export * from './sample-data/sample-removal';
export * from './sample-data/sample-seed';
export * from './search/recent-searches';
export * from './server/device-registration';
export * from './session/session';
export * from './session/sign-in';
export * from './signatures/drawn-signature';
export * from './statements/merge-transactions';
export * from './storage/hydration';
export * from './storage/merge-persisted-snapshot';
export * from './storage/migrations';
export * from './storage/persisted-schemas';
export * from './storage/persisted-state';
export * from './storage/quarantine';
export * from './storage/set-aside';
export {
  isSnapshotRecord,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from './storage/snapshot';
export * from './storage/storage-names';
export * from './storage/tombstone-collections';
export * from './tax/retirement';
export * from './tax-home/tax-home-answers';
export * from './tax-home/tax-home-record';
export * from './text/fold-text';
export { containsKeyword } from './text/keywords';
export * from './text/phrases';
export * from './theme/color-scheme';
export * from './theme/contrast';
export * from './theme/palettes';
export * from './theme/place-tokens';
export * from './time-off/time-off';
export * from './timesheets/timesheet';
export * from './values/base64';
export * from './values/cents';
export * from './values/clamp';
export * from './values/date-key';
export * from './values/hash-text';
export * from './values/id';
export * from './values/merge-by-id';
export * from './values/result';
export * from './values/timestamp';
