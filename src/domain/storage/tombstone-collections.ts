/**
 * The collections whose removed records leave a tombstone, so that a merge with an older copy
 * doesn't bring them back. Deleted shifts stay in their list instead.
 */
export const TOMBSTONE_COLLECTIONS = [
  'hospitals',
  'assignments',
  'candidates',
  'ignorePatterns',
  'receipts',
  'allocations',
  'drafts',
  'merchantRules',
  'merchantRuleCandidates',
  'trips',
  'transactions',
  'cmeActivities',
  'timesheets',
  'credentials',
  'deposits',
  'invoiceContacts',
  'offers',
  'payerProfiles',
  'timeOff',
] as const;
export type TombstoneCollection = (typeof TOMBSTONE_COLLECTIONS)[number];
