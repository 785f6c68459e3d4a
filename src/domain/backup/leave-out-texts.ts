import { compareText } from '../text/compare-text';
import {
  isSnapshotRecord,
  listOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';

const textOf = ({ rawText }: SnapshotRecord) => (typeof rawText === 'string' ? rawText : '');

function withoutText({ rawText: _rawText, ...receipt }: SnapshotRecord): SnapshotRecord {
  if (!isSnapshotRecord(receipt.original)) return receipt;
  const { rawText: _originalText, ...original } = receipt.original;
  return { ...receipt, original };
}

/**
 * A backup state in which the oldest receipts lack the text that was read from their photos: as
 * many of them as it takes to leave out so many characters. `isAll` when no text is left.
 */
export function withoutOldTexts(
  state: Snapshot,
  characters: number,
): { state: Snapshot; isAll: boolean } {
  const oldestFirst = recordsOf(state, 'receipts')
    .filter((receipt) => textOf(receipt) !== '')
    .sort((a, b) => compareText(String(a.createdAt), String(b.createdAt)));
  const shortened = new Set<unknown>();
  let left = characters;
  for (const receipt of oldestFirst) {
    if (left <= 0) break;
    left -= textOf(receipt).length;
    shortened.add(receipt);
  }
  const receipts = listOf(state.receipts).map((receipt) =>
    isSnapshotRecord(receipt) && shortened.has(receipt) ? withoutText(receipt) : receipt,
  );
  return { state: { ...state, receipts }, isAll: shortened.size === oldestFirst.length };
}
