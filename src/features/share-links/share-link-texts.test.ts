/*
 * Checks createdLabel on links made close together. The two of 20:14 need their seconds; the one
 * of 20:13 is alone in its minute and goes without, though only ten seconds part it from the next.
 */
import { expect, test } from 'vitest';
import type { ShareLinkSummary } from '@/domain/share-links/share-records';
import { createdLabel } from './share-link-texts';

const madeAt = (createdAt: string): ShareLinkSummary => ({
  token: createdAt,
  createdAt,
  expiresAt: '2026-04-04T20:14:00.000Z',
  status: 'active',
  sizeBytes: 1,
  accessCount: 0,
  lastAccessedAt: null,
});

test('no two links look the same', () => {
  const links = [
    madeAt('2026-03-05T20:14:41.000Z'),
    madeAt('2026-03-05T20:14:09.000Z'),
    madeAt('2026-03-05T20:13:59.000Z'),
  ];
  // The formatted time may hold a special space before PM, which would fail the comparison.
  const labels = links.map((link) => createdLabel(link, links).replace(/\s/g, ' '));
  expect(labels).toEqual([
    'Shared Mar 5, 2026, 2:14:41 PM',
    'Shared Mar 5, 2026, 2:14:09 PM',
    'Shared Mar 5, 2026, 2:13 PM',
  ]);
});
