/*
 * Two holders hide the picture at once, and the calls recorded on `setPictureHidden` show that
 * only the first hold and the last release reach the system.
 */
import { expect, it, vi } from 'vitest';
import { recentApps } from '@/platform/recent-apps';
import { hidePicture } from './hidden-picture';

it('shows no picture of the app until the last of those who hide it lets go', () => {
  const told = vi.spyOn(recentApps, 'setPictureHidden');
  const [showCode, lock] = [hidePicture(), hidePicture()];
  showCode();
  expect(told.mock.calls).toEqual([[true]]);
  lock();
  expect(told.mock.calls).toEqual([[true], [false]]);
});
