/*
 * Checks how the type and connection that the platform reports become one kind of network, and
 * that a failing platform yields an answer instead of an error.
 */
import { expect, test, vi } from 'vitest';
import { network } from '@/platform/network';
import type { NetworkType } from '@/platform/network.types';
import { networkState } from './network-kind';

// `connected: false` outweighs the type, so wifi is offline then; with null the type decides, as
// for cellular.
test.each<[NetworkType, boolean | null, string]>([
  ['wifi', true, 'unmetered'],
  ['wifi', false, 'offline'],
  ['cellular', null, 'metered'],
  ['none', true, 'offline'],
  ['other', true, 'unknown'],
  ['unknown', null, 'unknown'],
])('a network of type %s, connected: %s, is %s', async (type, connected, kind) => {
  vi.spyOn(network, 'current').mockResolvedValue({ type, connected, reachable: null });
  expect(await networkState.kind()).toBe(kind);
});

test('is unknown, and never changes, where the system can’t tell', async () => {
  vi.spyOn(network, 'current').mockRejectedValue(new Error('No service'));
  vi.spyOn(network, 'subscribe').mockImplementation(() => {
    throw new Error('No service');
  });
  expect(await networkState.kind()).toBe('unknown');
  // `expect` calls the function that `subscribe` gave back, so ending a subscription that never
  // began must work too.
  expect(networkState.subscribe(() => {})).not.toThrow();
});
