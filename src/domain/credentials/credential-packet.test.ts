/*
 * Checks the Status column of the packet's CSV by parsing it back and finding the column by its
 * heading.
 */
import { expect, test } from 'vitest';
import { parseCsv } from '../printing/csv';
import { credentialPacketToCsv } from './credential-packet';
import { credentialOf } from './test-records';

test('a license that was only applied for is not passed off as one that never runs out', () => {
  // Only the first is a license with neither number nor expiry. The board certification lacks both
  // too, but isn't a license and so has no expiry.
  const credentials = [
    credentialOf({ state: 'AK' }),
    credentialOf({ number: '58211', issuedOn: '2025-01-31', expiresOn: '2027-01-31' }),
    credentialOf({ number: '58212' }),
    credentialOf({ type: 'board_cert' }),
  ];
  const entries = credentials.map((credential) => ({ credential }));
  const [columns = [], ...rows] = parseCsv(credentialPacketToCsv(entries, '2026-03-05'));
  const statuses = rows.map((row) => row[columns.indexOf('Status')]);
  expect(statuses).toEqual(['Not issued yet', 'Current', 'No expiry', 'No expiry']);
});
