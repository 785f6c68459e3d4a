import { toBackupState } from '../src/domain/backup/backup-state';
import { mergeSnapshots } from '../src/domain/backup/merge-snapshots';
import { syncMergeSnapshots } from '../src/domain/backup/sync-merge';
import { DEFAULT_FILTER_RULES } from '../src/domain/calendar/default-filter-rules';
import { DEFAULT_CLOUD_BACKUP_SETTINGS } from '../src/domain/records/cloud-backup-settings';
import { mergedState } from '../src/store/merges/merged-state';
import type { StoreState } from '../src/store/state';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const state = {
  ...tenYearStore(),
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
const backup = parse();
const now = new Date().toISOString();

printRatios('Merging ten years of records without news, against JSON.parse of the backup', parse, {
  'a restore': () => mergeSnapshots(own, backup),
  'a sync': () => syncMergeSnapshots(own, backup),
  'a sync, with all that the store does': () =>
    mergedState(state, (current) => syncMergeSnapshots(current, backup), { issues: [] }, now),
});
