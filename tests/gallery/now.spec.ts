/*
 * Leaves one screen open while the clock runs past the start and end of a shift and then past
 * midnight, with no reload or tap in between.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';

test('a shift begins and ends, and the day with it, while the screen is shown', async ({
  page,
}) => {
  await page.clock.install({ time: new Date('2025-03-05T22:30:00-06:00') });
  await page.goto('/now');
  const says = (text: string) => expect(page.getByText(text)).toBeVisible();
  await says('The shift is next');
  // This reaches 22:31:59, and the next two seconds cross the start. An hour later it is 23:32:01,
  // and the last half hour ends at 00:02:01 on March 6.
  await page.clock.runFor('01:59');
  await says('The shift is next');
  await page.clock.runFor('00:02');
  await says('The shift is on now');
  await says('2025-03-05');
  await page.clock.runFor('01:00:00');
  await says('The shift is over');
  await page.clock.runFor('00:30:00');
  await says('2025-03-06');
  await says('12:00:00 AM');
});
