import { expect, test } from '@playwright/test';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

test('after a flight, a shift stands on the day that it has there', async ({ browser }) => {
  // The test itself says where the browser is.
  const context = await browser.newContext({ timezoneId: undefined });
  const page = await context.newPage();
  const place = await context.newCDPSession(page);
  const moveTo = (timezoneId: string) =>
    place.send('Emulation.setTimezoneOverride', { timezoneId });

  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const { session, onboarded, shifts } = physician(TODAY, 1);
  const times = { start: '2026-03-13T05:30:00.000Z', end: '2026-03-13T14:00:00.000Z' };
  await storeState(context, { session, onboarded, shifts: [{ ...shifts[0], ...times }] });
  await moveTo('America/Chicago');
  await page.goto('/');
  const next = (when: string) => page.getByRole('button', { name: `Next shift. ${when}` });
  await expect(next('In 3 days. Fri, Mar 13, 12:30 AM')).toBeVisible();
  // The app asks where it is once its first screen is drawn.
  await page.clock.runFor(2_000);

  await moveTo('America/Los_Angeles');
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(next('In 2 days. Thu, Mar 12, 10:30 PM')).toBeVisible();
  await context.close();
});
