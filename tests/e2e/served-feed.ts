import type { BrowserContext, Page } from '@playwright/test';

export const FEED_LINK = 'https://feeds.example.com/x.ics';

/** Serves the feed of a scheduling app, whose text may change from one reading to the next. */
export async function serveFeed(
  context: BrowserContext,
  text: () => string,
  status: () => number = () => 200,
): Promise<void> {
  const headers = { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' };
  await context.route('https://feeds.example.com/**', (route) =>
    route.fulfill({ headers, body: text(), status: status() }),
  );
}

/** Connects the feed in the settings, which leads to the review of its shifts. */
export async function connectFeed(page: Page): Promise<void> {
  await page.goto('/settings');
  const link = page.getByRole('textbox', { name: /^Feed link/ });
  // Beside another calendar, the form is folded.
  await page.getByRole('button', { name: 'Add a schedule feed' }).or(link).click();
  await link.fill(FEED_LINK);
  await link.press('Enter');
}

/** A feed with a day shift on each of these days of March, at the places given. */
export function feedOfMarch(places: Record<number, string>): string {
  const events = Object.entries(places).flatMap(([day, place]) => [
    'BEGIN:VEVENT',
    `UID:shift-${day}`,
    `DTSTART:202603${day}T120000Z`,
    'DURATION:PT12H',
    'SUMMARY:ER shift',
    `LOCATION:${place.replaceAll(',', '\\,')}`,
    'END:VEVENT',
  ]);
  return ['BEGIN:VCALENDAR', ...events, 'END:VCALENDAR'].join('\r\n');
}
