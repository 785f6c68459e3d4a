/*
 * Runs the browser in New York while the shifts go by Central time, and opens the screens that
 * show or edit one. The state is stored before the first page loads.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

test.use({ timezoneId: 'America/New_York' });

test('away from the hospital, each screen says whose clock a shift goes by', async ({ page }) => {
  const state = physician(TODAY, 2);
  // ISO text sorts in the order of time, so this is the first listed shift from March 11 on.
  const shift = state.shifts.find(({ start }) => start > '2026-03-11')!;
  await page.context().clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(page.context(), state);
  for (const path of ['/', '/shifts', '/calendar', `/shift/${shift.id}`]) {
    await page.goto(path);
    const times = page.getByText(/7:00\sAM\s– 7:00\sPM Central time \(8:00\sAM\shere\)/);
    await expect(times.first()).toBeVisible();
  }
  await page.goto(`/shift/${shift.id}/edit`);
  await expect(page.getByText(/^7:00\s[AP]M at /)).toHaveText([/^7:00\sAM/, /^7:00\sPM/]);
  await page.goto('/review');
  await expect(page.getByText(/^Thu, Mar 12, 5:00\sPM\s– .* Central time \(6/)).toBeVisible();
});
