/*
 * Checks that the export text put together in pieces equals a plain JSON.stringify of the whole
 * envelope with an indent of two.
 */
import { expect, test } from 'vitest';
import { buildDataExport } from '@/domain/data-export/data-export';
import { receiptOf } from '@/domain/receipts/test-records';
import { dataExportText } from './data-export-text';

test('the text that is written in steps is that of the whole', async () => {
  // 600 receipts are written as 256, 256 and 88. The notes imitate the marker that the text is
  // split at, but JSON escapes their line break.
  const receipts = Array.from({ length: 600 }, (_, i) =>
    receiptOf({ id: `r${i}`, notes: '\n  "data": null, Zürich' }),
  );
  // A nested null "data" is indented deeper than the marker, so it must not split the text either.
  const passthrough = { keys: { data: null }, stamps: {}, records: {} };
  const states = [
    {},
    { receipts, trips: [], taxHome: { state: 'MN' }, deletedRecords: {}, onboarded: true },
    { receipts: receipts.slice(0, 256), cloudBackup: { passthrough } },
  ];
  for (const state of states) {
    const envelope = buildDataExport(state, '2026-03-02T16:00:00.000Z', '1.0.0');
    const text = new TextDecoder().decode(await dataExportText(envelope));
    expect(text).toBe(JSON.stringify(envelope, null, 2));
  }
});
