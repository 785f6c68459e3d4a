import { toBackupState } from '../src/domain/backup/backup-state';
import { mergeSnapshots } from '../src/domain/backup/merge-snapshots';
import { syncMergeSnapshots } from '../src/domain/backup/sync-merge';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const own = toBackupState(tenYearStore());
const text = JSON.stringify(own);
const parse = () => JSON.parse(text);
const backup = parse();

printRatios('Merging ten years of records without news, against JSON.parse of the backup', parse, {
  'a restore': () => mergeSnapshots(own, backup),
  'a sync': () => syncMergeSnapshots(own, backup),
});
