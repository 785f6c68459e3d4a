import type { Browser } from '@playwright/test';

/** A browser that can be taken elsewhere: the test itself says where it is. */
export async function travellingPage(browser: Browser) {
  const context = await browser.newContext({ timezoneId: undefined });
  const page = await context.newPage();
  const place = await context.newCDPSession(page);
  const moveTo = (timezoneId: string) =>
    place.send('Emulation.setTimezoneOverride', { timezoneId });
  return {
    context,
    page,
    moveTo,
    /** The app starts anew when its user comes back to it in another zone. */
    async flyTo(timezoneId: string) {
      await moveTo(timezoneId);
      const restarted = page.waitForEvent('load');
      await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
      await restarted;
    },
  };
}
