import { compareText } from '../text/compare-text';
import {
  isDeleted,
  isSnapshotRecord,
  listOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';

/** What holds texts that were read from photos and e-mails, and its records without them. */
const WITHOUT_TEXT: Readonly<Record<string, (record: SnapshotRecord) => SnapshotRecord>> = {
  receipts({ rawText: _rawText, ...receipt }) {
    if (!isSnapshotRecord(receipt.original)) return receipt;
    const { rawText: _originalText, ...original } = receipt.original;
    return { ...receipt, original };
  },
  // A draft without a text can't be read.
  drafts: (draft) => ({ ...draft, rawText: '' }),
};

const textOf = ({ rawText }: SnapshotRecord) => (typeof rawText === 'string' ? rawText : '');

/** Deleted records first, then the oldest. */
function compareNeed(a: SnapshotRecord, b: SnapshotRecord): number {
  const timeOf = ({ createdAt, receivedAt }: SnapshotRecord) => String(createdAt ?? receivedAt);
  return Number(isDeleted(b)) - Number(isDeleted(a)) || compareText(timeOf(a), timeOf(b));
}

/**
 * A backup state without the texts that are needed least: as many as it takes to leave out so many
 * characters. `isAll` when no text is left.
 */
export function withoutOldTexts(
  state: Snapshot,
  characters: number,
): { state: Snapshot; isAll: boolean } {
  const collections = Object.entries(WITHOUT_TEXT);
  const texts = collections
    .flatMap(([name]) => recordsOf(state, name))
    .filter((record) => textOf(record) !== '')
    .sort(compareNeed);
  const shortened = new Set<unknown>();
  let left = characters;
  for (const record of texts) {
    if (left <= 0) break;
    left -= textOf(record).length;
    shortened.add(record);
  }
  const changed = collections.map(([name, withoutText]) => {
    const records = listOf(state[name]).map((record) =>
      isSnapshotRecord(record) && shortened.has(record) ? withoutText(record) : record,
    );
    return [name, records];
  });
  return {
    state: { ...state, ...Object.fromEntries(changed) },
    isAll: shortened.size === texts.length,
  };
}
