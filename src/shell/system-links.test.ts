/*
 * Calls redirectSystemPath with links as the phone would hand them over, and checks which pass
 * unchanged, which are dropped with null, and which lead to the start. The answers depend on
 * whether the app is just starting and on whether a form holds entries.
 */
import { expect, it } from 'vitest';
import { holdEntries } from '@/ui/forms/unsaved-entries';
import { redirectSystemPath } from './system-links';

const whileOpen = (path: string) => redirectSystemPath({ path, initial: false });

it('leaves the user on the screen that waits for a sign-in in the browser', () => {
  const end = 'velno://auth?code=abc&state=xyz';
  expect(whileOpen(end)).toBeNull();
  expect(redirectSystemPath({ path: end, initial: true })).toBe(end);
  // The last two contain "auth" but not as the whole host, so they are no end of a sign-in.
  for (const other of ['velno://settings', 'velno://author', 'velno://shift/auth']) {
    expect(whileOpen(other)).toBe(other);
  }
});

it('follows no link that is too long to be one of the app', () => {
  // Padded to the exact length, to test both sides of the limit: 10,000 characters still pass,
  // 10,001 don't.
  const link = (length: number) => 'velno://shift/x?'.padEnd(length, 'a=b&');
  expect(whileOpen(link(10_000))).toBe(link(10_000));
  expect(whileOpen(link(10_001))).toBeNull();
  expect(redirectSystemPath({ path: link(10_001), initial: true })).toBe('/');
});

it('leaves the user at a form with entries, which a tab would close', () => {
  const toTabs = [
    'velno://',
    'velno:///',
    'velno://receipts',
    'velno:///receipts/?x=1',
    'velno://(tabs)/reports',
    'velno:///./receipts',
    'velno:///x/%2e%2e/receipts',
    'velno://rece\tipts',
    'velno://expo-development-client?url=velno%3A%2F%2Freceipts',
  ];
  expect(toTabs.map(whileOpen)).toEqual(toTabs);
  // From here until release is called, a form counts as having unsaved entries.
  const release = holdEntries();
  expect(toTabs.map(whileOpen)).toEqual(toTabs.map(() => null));
  // What opens above the form leaves it as it is.
  for (const above of ['velno://drafts', 'velno:///receipt/new?x=1', 'velno://time-off/']) {
    expect(whileOpen(above)).toBe(above);
  }
  release();
  expect(toTabs.map(whileOpen)).toEqual(toTabs);
});
