import { toBackupState } from '../backup/backup-state';
import { EMPTY_PASSTHROUGH } from '../backup/passthrough';
import { splitPassthrough } from '../backup/promote-passthrough';
import { newIssues } from '../backup/quarantine-issues';
import { BACKUP_KEYS } from '../merging/backup-keys';
import { saysSameSetting } from '../merging/changed-settings';
import { without } from '../merging/merge-collection';
import { payerIdentity, withHigherInvoiceNumber } from '../merging/merge-rules';
import {
  joinSnapshots,
  mergeSnapshots,
  type SnapshotMergeSummary,
} from '../merging/merge-snapshots';
import { isSettingChosen, SETTING_STAMPS_KEY } from '../merging/setting-stamps';
import { withRetiredTombstones } from '../merging/sync-deletions';
import type { DeletedRecords } from '../merging/tombstones';
import type { BackupPassthrough } from '../records/cloud-backup-settings';
import { parsePersistedState } from '../storage/persisted-state';
import type { PersistedStateIssue } from '../storage/quarantine';
import { decodedUri } from '../text/decoded-uri';
import {
  liveRecordsOf,
  objectOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import type { Timestamp } from '../values/timestamp';
import { DATA_EXPORT_TOMBSTONES_KEY, readDataExport, type DataExportReading } from './data-export';
import { isBeyondReading } from './import-limits';

const MB = 1024 * 1024;

/** The records, alone or in a zip. Those of ten years take 50 MB. */
export const DATA_IMPORT_MAX_BYTES = 64 * MB;

/** The largest archive that the format allows. */
export const DATA_IMPORT_ZIP_MAX_BYTES = 4 * 1024 * MB - 1;

export const DATA_IMPORT_PHOTO_MAX_BYTES = 25 * MB;

export const IMPORT_FILE_FALLBACK_NAME = 'Selected file';

/** The name of a picked file, as far as the phone gives one. Some give an address in its place. */
export function importFileDisplayName(name = ''): string {
  const path = decodedUri(name).trim();
  const base = path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
  const plain = base.replace(/^[\w-]+:/, '');
  return /^[^:]+\.[A-Za-z0-9]{1,10}$/.test(plain) ? plain : IMPORT_FILE_FALLBACK_NAME;
}

type ParsedText =
  | { readonly ok: true; readonly raw: unknown }
  | { readonly ok: false; readonly error: 'not_json' };

export function parseDataImportText(text: string): ParsedText {
  try {
    return { ok: true, raw: JSON.parse(text) };
  } catch {
    return { ok: false, error: 'not_json' };
  }
}

/** What a file brings, as the backup of another phone. */
export type DataImport = {
  readonly version: 1 | 2 | 3;
  readonly state: Snapshot;
  /** What can't be read of it. */
  readonly issues: readonly PersistedStateIssue[];
  /** What only a newer version of the app can read. */
  readonly passthrough: BackupPassthrough;
  /** The keys of the file that stay as they are on this phone. */
  readonly skippedKeys: readonly string[];
};

export function readDataImport(
  raw: unknown,
  now: Timestamp,
): (DataImport & { readonly ok: true }) | Extract<DataExportReading, { ok: false }> {
  if (isBeyondReading(raw)) return { ok: false, error: 'damaged' };
  const read = readDataExport(raw);
  if (!read.ok) return read;
  const { state: readable, passthrough } = splitPassthrough(
    read.passthrough ?? EMPTY_PASSTHROUGH,
    parsePersistedState,
  );
  const state = toBackupState(withOldDeletions(read.state, now));
  return {
    ok: true,
    version: read.version,
    state: Object.keys(readable).length > 0 ? joinSnapshots(state, readable) : state,
    issues: read.issues.filter(isOfBackup),
    passthrough: withoutPaymentDetails(passthrough),
    skippedKeys: Object.keys(read.state).filter(
      (key) => key !== DATA_EXPORT_TOMBSTONES_KEY && !BACKUP_KEYS.includes(key),
    ),
  };
}

/** What invoices and reminders tell payers, also where to send the money. */
const PAYMENT_SETTINGS = ['billingIdentity', 'reminderTemplate'] as const;

/** How payers are billed, also where their invoices go. */
const PAYERS = 'payerProfiles';

/** What decides where invoices and the money for them go. */
export type PaymentDetail = (typeof PAYMENT_SETTINGS)[number] | typeof PAYERS;

/** What is carried along for newer versions must not bring them later either. */
export function withoutPaymentDetails(passthrough: BackupPassthrough): BackupPassthrough {
  const { [PAYERS]: _payers, ...records } = passthrough.records;
  return {
    ...passthrough,
    records,
    keys: without(passthrough.keys, PAYMENT_SETTINGS),
    stamps: without(passthrough.stamps, PAYMENT_SETTINGS),
  };
}

/**
 * Merges what may be somebody else's into the data of this phone: a file, or what lies behind a typed
 * recovery code. Anybody can make it with any edit times, so what decides where invoices and the money
 * for them go stays once it is set.
 */
export function mergeDataImport(
  current: Snapshot,
  { state }: Pick<DataImport, 'state'>,
): ReturnType<typeof mergeSnapshots> {
  const staying = PAYMENT_SETTINGS.filter((key) => isSettingChosen(key, current));
  const stamps = without(objectOf(state[SETTING_STAMPS_KEY]), staying);
  const payers = livePayers(current);
  const incoming = recordsOf(state, PAYERS).map((payer) => {
    const known = payers.get(payerIdentity(payer));
    return known ? withHigherInvoiceNumber(known, payer) : payer;
  });
  return mergeSnapshots(current, {
    ...without(state, staying),
    [PAYERS]: incoming,
    [SETTING_STAMPS_KEY]: stamps,
  });
}

function livePayers(state: Snapshot): Map<unknown, SnapshotRecord> {
  return new Map(liveRecordsOf(state, PAYERS).map((payer) => [payerIdentity(payer), payer]));
}

export type DataImportPlan = {
  /** What a merge of the file would change. */
  readonly summary: SnapshotMergeSummary;
  /** What the file has otherwise, to no effect. */
  readonly kept: readonly PaymentDetail[];
  /** What comes from the file, as the user has none. */
  readonly arriving: readonly PaymentDetail[];
  /** What would come into the quarantine. */
  readonly quarantined: readonly PersistedStateIssue[];
};

export function planDataImport(
  current: Snapshot & { readonly quarantinedRecords: readonly PersistedStateIssue[] },
  { issues, state }: DataImport,
): DataImportPlan {
  const own = toBackupState(current);
  const { state: merged, summary } = mergeDataImport(own, { state });
  const arriving = PAYMENT_SETTINGS.filter((key) => summary.settings.includes(key));
  const kept = PAYMENT_SETTINGS.filter(
    (key) =>
      !arriving.includes(key) && isSettingChosen(key, state) && !saysSameSetting(key, own, state),
  );
  const payers = livePayers(own);
  const others = [...livePayers(state)].filter(([payer, { billingEmail }]) => {
    const known = payers.get(payer);
    return known && billingEmail && billingEmail !== known.billingEmail;
  });
  const added = [...livePayers(merged)].filter(
    ([payer, { billingEmail }]) => billingEmail && !payers.has(payer),
  );
  return {
    summary,
    kept: others.length > 0 ? [...kept, PAYERS] : kept,
    arriving: added.length > 0 ? [...arriving, PAYERS] : arriving,
    quarantined: newIssues(current.quarantinedRecords, issues, 'import:'),
  };
}

/** The file's tombstones that have served their time go where a load would put them. */
function withOldDeletions(state: Snapshot, now: Timestamp): Snapshot {
  const { deletedRecords = {} } = state;
  return withRetiredTombstones({ ...state, deletedRecords: deletedRecords as DeletedRecords }, now);
}

/** Values that the import takes no interest in needn't be kept either. */
function isOfBackup({ key }: PersistedStateIssue): boolean {
  const [first = '', second = ''] = key.split('.');
  return BACKUP_KEYS.includes(first === DATA_EXPORT_TOMBSTONES_KEY ? second : first);
}
