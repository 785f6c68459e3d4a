import { expect, it } from 'vitest';
import { redirectSystemPath } from './system-links';

it('leaves the user on the screen that waits for a sign-in in the browser', () => {
  const end = 'velno://auth?code=abc&state=xyz';
  expect(redirectSystemPath({ path: end, initial: false })).toBeNull();
  expect(redirectSystemPath({ path: end, initial: true })).toBe(end);
  for (const other of ['velno://settings', 'velno://author', 'velno://shift/auth']) {
    expect(redirectSystemPath({ path: other, initial: false })).toBe(other);
  }
});
