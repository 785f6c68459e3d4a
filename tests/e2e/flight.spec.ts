import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';
import { travellingPage } from './traveller';

const TODAY = '2026-03-10';

test('after a flight, a shift stands on the day that it has there', async ({ browser }) => {
  const { context, page, moveTo, flyTo } = await travellingPage(browser);
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const { session, onboarded, shifts } = physician(TODAY, 1);
  const times = { start: '2026-03-13T05:30:00.000Z', end: '2026-03-13T14:00:00.000Z' };
  // Where it is isn't known, so it goes by the clock of the phone.
  const shift = { ...shifts[0], ...times, location: undefined };
  await storeState(context, { session, onboarded, shifts: [shift] });
  await moveTo('America/Chicago');
  await page.goto('/');
  const next = (when: string) => page.getByRole('button', { name: `Next shift. ${when}` });
  await expect(next('In 3 days. Fri, Mar 13, 12:30 AM')).toBeVisible();
  // The app asks where it is once its first screen is drawn.
  await page.clock.runFor(2_000);

  await flyTo('America/Los_Angeles');
  await expect(next('In 2 days. Thu, Mar 12, 10:30 PM')).toBeVisible();
  await context.close();
});
