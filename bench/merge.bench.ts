/*
 * Times the merge of ten years of records with a copy of themselves: as a restore, as a sync, and
 * as a sync with the store's own work around it, which is also run with some changed receipts. One
 * state is built and turned into a backup, and parsing that backup's text is the baseline. The
 * results of the merges are dropped, so each round starts from the same records.
 */
import { toBackupState } from '../src/domain/backup/backup-state';
import { DEFAULT_FILTER_RULES } from '../src/domain/calendar/default-filter-rules';
import { mergeSnapshots } from '../src/domain/merging/merge-snapshots';
import { syncMergeSnapshots } from '../src/domain/merging/sync-merge';
import { DEFAULT_CLOUD_BACKUP_SETTINGS } from '../src/domain/records/cloud-backup-settings';
import { recordsOf, type Snapshot } from '../src/domain/values/snapshot';
import { mergedState } from '../src/store/merges/merged-state';
import type { StoreState } from '../src/store/state';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const state = {
  ...tenYearStore(),
  assignmentSuggestions: [],
  calendar: { provider: null, calendars: [], lastSyncAt: null, lastError: null },
  cloudBackup: DEFAULT_CLOUD_BACKUP_SETTINGS,
  deletedRecords: {},
  filterRules: DEFAULT_FILTER_RULES,
  ignorePatterns: [],
  quarantinedRecords: [],
} as unknown as StoreState;
const own = toBackupState({ ...state });
const text = JSON.stringify(own);
const parse = () => JSON.parse(text);
/**
 * Parsed from the text rather than taken from `own`, so that the two sides are equal in content
 * but share no object.
 */
const backup = parse();
const now = new Date().toISOString();
const merged = (incoming: Snapshot) =>
  mergedState(state, (current) => syncMergeSnapshots(current, incoming), { issues: [] }, now);

/** As a sync merges it: what says the same was found before, in steps. */
const news: Snapshot = {
  ...own,
  receipts: recordsOf(own, 'receipts').map((receipt, i) =>
    i % 200 === 0 ? { ...receipt, merchant: 'Harbour Inn', userEditedAt: now } : receipt,
  ),
};

/**
 * A replacer that returns undefined leaves the property out, at whatever depth it lies. With 120
 * characters in the full text and 100 in this one, `growth` would be 1.20.
 */
const withoutTimes = JSON.stringify(own, (name, value) =>
  name === 'partsEditedAt' ? undefined : value,
);
const growth = (text.length / withoutTimes.length).toFixed(2);
console.log(`The times of parts make the stored text ${growth} × as long`);

printRatios('Merging ten years of records without news, against JSON.parse of the backup', parse, {
  'a restore': () => mergeSnapshots(own, backup),
  'a sync': () => syncMergeSnapshots(own, backup),
  'a sync, with all that the store does': () => merged(backup),
  'the same with news, once like records are found': () => merged(news),
});
