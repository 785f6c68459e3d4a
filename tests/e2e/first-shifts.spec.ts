/*
 * Brings a new user's first shifts in from the sample, from a schedule feed and from a phone's
 * calendar. beforeEach sets the clock and opens the app, and tap then presses its way through the
 * steps by the names of the buttons. The feed tests put their answers in place before the app asks
 * for them, and steer failures and delays from there. The counts in "Accept", the days to the next
 * shift and the monthly totals show which shifts were taken in and which hospital they belong to.
 */
import { expect, type BrowserContext, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { FEED_LINK, feedOfMarch, serveFeed } from './served-feed';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const title = (page: Page, name: string | RegExp) => page.getByRole('heading', { name });

// Days are counted in the user's time zone, so it is fixed here and not left to the machine.
test.use({ timezoneId: 'America/Chicago' });

test.beforeEach(async ({ context, page }) => {
  await context.clock.install({ time: new Date('2026-03-10T16:00:00Z') });
  await page.goto('/');
});

/** Presses one button after the other, and gives how many there were. */
async function tap(page: Page, ...names: (string | RegExp)[]): Promise<number> {
  // The presses run strictly one after the other. Each click waits until its button is there, so
  // the names can lead across several screens.
  for (const name of names) await button(page, name).click();
  return names.length;
}

const TO_CONNECT = ['Continue without an account', 'Get started', 'Skip for now'];

/** Serves a feed with two nights in it. The first answers may be failures. */
async function serveNights(context: BrowserContext, failures: boolean[] = []): Promise<void> {
  // Midnight to noon in UTC is 7 PM to 7 AM in Chicago, so the night numbered 20 begins on March
  // 19. That is why the app later says "In 9 days" on March 10. The day goes into the text without
  // padding and has to have two digits.
  const night = (day: number) =>
    `BEGIN:VEVENT\r\nUID:${day}\r\nSUMMARY:ER night shift\r\n` +
    `DTSTART:202603${day}T000000Z\r\nDTEND:202603${day}T120000Z\r\nEND:VEVENT\r\n`;
  const body = `BEGIN:VCALENDAR\r\n${night(20)}${night(21)}END:VCALENDAR`;
  await serveFeed(
    context,
    () => body,
    () => (failures.shift() ? 500 : 200),
  );
}

test('a new user has shifts in the calendar within a few taps', async ({ page }) => {
  const taps = await tap(page, ...TO_CONNECT, 'Try a sample calendar', 'Accept (4)');
  // Three presses lead to the choice of calendar and two more to the shifts, which makes five. The
  // limit leaves room for three more.
  expect(taps).toBeLessThanOrEqual(8);
  await expect(title(page, 'Today')).toBeVisible();
  await expect(page.getByText('Next shift · In 2 days')).toBeVisible();
});

test.describe('far from the hospitals, in a browser, which has no calendar of its own', () => {
  // Overrides the zone of the other tests and starts without cookies or local storage. The phone's
  // calendar must then not be offered.
  test.use({ timezoneId: 'America/Los_Angeles', storageState: { cookies: [], origins: [] } });

  test('the sample is offered, and its hours are those of its hospitals', async ({ page }) => {
    await tap(page, ...TO_CONNECT);
    await expect(button(page, "Use my phone's calendar")).toHaveCount(0);
    await tap(page, 'Skip setup', 'Connect calendar');
    await expect(page.getByText(/last 30 days .* Enter earlier shifts by hand\.$/)).toBeVisible();
    await tap(page, 'Demo calendar');
    // Pacific time is three hours behind Eastern, so a night that begins at 7 PM there begins at 4
    // PM here.
    const night = /Thu, Mar 12, 7:00 PM – 7:00 AM \+1 Eastern time \(4:00 PM here\)/;
    await expect(page.getByRole('checkbox', { name: night })).toBeVisible();
  });
});

test('a schedule feed takes the place of the sample', async ({ context, page }) => {
  await serveNights(context);
  await tap(page, ...TO_CONNECT, 'Try a sample calendar');
  // Leaves one of the four sample shifts out, so three are accepted.
  await page.getByRole('checkbox', { name: /Locum ED/ }).click();
  await tap(page, 'Accept (3)');
  await expect(button(page, 'Accept (0)')).toBeVisible();
  await page.goBack();
  await tap(page, 'Add a calendar link');
  await page.getByRole('textbox', { name: 'Feed link' }).fill(FEED_LINK);
  await tap(page, 'Add feed');
  await expect(button(page, 'Accept (2)')).toBeVisible();
  await page.goBack();
  await page.goBack();
  // From now on the sample's shifts would stand among the user's own.
  await expect(button(page, 'Try a sample calendar')).toHaveCount(0);
  // Two steps forward lead back to the feed's shifts, which are still waiting to be accepted.
  await page.goForward();
  await page.goForward();
  await tap(page, 'Accept (2)');
  // The sample's next shift was two days away. Nine days means that its shifts are gone and the
  // feed's first night counts.
  await expect(page.getByText('Next shift · In 9 days')).toBeVisible();
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect(page.getByText('Schedule feed · feeds.example.com', { exact: true })).toBeVisible();
  await expect(page.getByText(/Demo calendar/)).toHaveCount(0);
});

test('a feed that is out of reach can be added once it is back', async ({ context, page }) => {
  await tap(page, ...TO_CONNECT, 'Add a calendar link');
  await page.getByRole('textbox', { name: 'Feed link' }).fill(FEED_LINK);
  await context.route('https://feeds.example.com/**', (route) => route.abort());
  await tap(page, 'Add feed');
  await expect(page.getByText(/Check your internet connection and try again/)).toBeVisible();
  await tap(page, 'OK');
  // Playwright tries the route added last first, so the feed is served although the aborting route
  // is still in place.
  await serveNights(context);
  await tap(page, 'Add feed');
  await expect(button(page, 'Accept (2)')).toBeVisible();
});

test('a scan that fails is no empty calendar', async ({ context, page }) => {
  // The first answer lets the feed be added, the next three make the scan and two retries fail,
  // and from the fifth on the list is empty and the feed answers normally.
  await serveNights(context, [false, true, true, true]);
  await tap(page, ...TO_CONNECT, 'Add a calendar link');
  await page.getByRole('textbox', { name: 'Feed link' }).fill(FEED_LINK);
  await tap(page, 'Add feed');
  const failed = title(page, "Connected, but the scan didn't finish");
  await expect(failed).toBeVisible();
  for (let again = 0; again < 2; again += 1) {
    await tap(page, 'Scan again');
    // The heading may still be standing from the attempt before. Waiting for this button first
    // makes sure that the new scan has ended.
    await expect(button(page, 'Continue without scanning')).toBeEnabled();
    await expect(failed).toBeVisible();
  }
  // By itself the app would now wait before it asks once more.
  await tap(page, 'Scan again', 'Accept (2)');
  await expect(page.getByText(/Next shift/)).toBeVisible();
});

test('a calendar that answers after the first steps calls nobody back', async ({
  context,
  page,
}) => {
  await serveNights(context);
  let answer = () => {};
  const skipped = new Promise<void>((resolve) => {
    // A promise runs its executor at once, so answer already holds the real resolve before the
    // route below can wait for it.
    answer = resolve;
  });
  await context.route('https://feeds.example.com/**', async (route) => {
    await skipped;
    // This handler was added after the feed's own and so runs first. Once released, it passes the
    // request on to that one.
    await route.fallback();
  });
  await tap(page, ...TO_CONNECT, 'Add a calendar link');
  await page.getByRole('textbox', { name: 'Feed link' }).fill(FEED_LINK);
  await tap(page, 'Add feed');
  await expect(button(page, 'Back')).toBeDisabled();
  await tap(page, 'Skip setup');
  answer();
  await page.getByRole('tab', { name: 'Settings' }).click();
  // Shows that the late answer has arrived and was used. Only then does it mean something that the
  // user is still in Settings.
  await expect(page.getByText('Last synced just now')).toBeVisible();
  await expect(title(page, 'Settings')).toBeVisible();
});

test('each hospital of a new user gets its own shifts, and needs only its rate', async ({
  context,
  page,
}) => {
  const [pine, cedar] = ['Pine Ridge Hospital', 'Cedar Clinic'];
  const feed = feedOfMarch({ 12: pine, 13: cedar, 14: pine, 15: cedar });
  await serveFeed(context, () => feed);
  await tap(page, ...TO_CONNECT, 'Add a calendar link');
  await page.getByRole('textbox', { name: 'Feed link' }).fill(FEED_LINK);
  await tap(page, 'Add feed', 'Accept (4)');

  // Needs the list of shifts on screen and goes back to it at the end, so that it can run again.
  // The hospital's name has to be filled in from the feed, and just the rate is typed.
  const makeAssignment = async (day: number, name: string, rate: string) => {
    await tap(
      page,
      new RegExp(`^ER shift, .*Mar ${day}`),
      'Edit',
      'Assignment, No assignment',
      'New assignment',
    );
    await expect(page.getByRole('textbox', { name: 'Hospital name' })).toHaveValue(name);
    await page.getByLabel('Rate per hour').fill(rate);
    await tap(page, 'Create assignment', 'Save');
    await page.goBack();
  };
  await page.getByRole('tab', { name: 'Shifts' }).click();
  await makeAssignment(12, pine, '200');
  await makeAssignment(13, cedar, '150');
  // One shift of each hospital was edited, yet all four count: two of 12 hours at $200 make
  // $4,800, and two at $150 make $3,600, together $8,400.
  await expect(title(page, /^March, 4 shifts, .*\$8,400/)).toBeVisible();
});

test('a new user finds the shifts in another calendar, and each hospital keeps its own', async ({
  page,
}) => {
  await tap(page, 'Continue without an account', 'Get started');
  await page.getByLabel('Hospitals you work at').fill('Harrow Hill Hospital');
  await tap(page, 'Continue');
  // The first and last shift share a place, the second is somewhere else and the third has none.
  // The days run from March 12 to 15 in this order.
  const places = ['Harrow Hill, Duluth, MN', 'Stonebrook', undefined, 'Harrow Hill, Duluth, MN'];
  const schedule = places.map((location, at) => ({
    id: `${at}`,
    title: 'ED day',
    location,
    startDate: `2026-03-${12 + at}T12:00:00Z`,
    endDate: `2026-03-${13 + at}T00:00:00Z`,
  }));
  const hold = (events: unknown[]) =>
    page.evaluate((ada) => {
      const calendars = [
        { id: 'me', title: 'me@example.com', isPrimary: true },
        { id: 'ada', title: 'Ada Lindqvist' },
      ];
      const stored = { permission: 'granted', calendars, events: { me: [], ada } };
      localStorage.setItem('velno.device-calendar', JSON.stringify(stored));
    }, events);
  // With nothing in either calendar the scan succeeds but finds no shifts, so the app asks about
  // another calendar instead of reporting a failure.
  await hold([]);
  await tap(page, "Use my phone's calendar");
  await expect(page.getByText(/Are your shifts in another one\?$/)).toBeVisible();
  await expect(button(page, 'Scan again')).toHaveCount(0);
  await page.getByRole('switch', { name: 'Ada Lindqvist' }).click();
  // This is no JSON, so reading the calendar fails. An empty calendar and a broken one have to be
  // told apart here too.
  await page.evaluate(() => localStorage.setItem('velno.device-calendar', 'unreadable'));
  await tap(page, 'Scan again');
  await expect(title(page, "Connected, but the scan didn't finish")).toBeVisible();
  await page.goBack();
  await hold(schedule);
  await tap(page, 'Scan again', 'Accept (4)');

  await page.getByRole('tab', { name: 'Shifts' }).click();
  await tap(page, /^ED day, .*Mar 12/, 'Edit', 'Assignment, No assignment', 'New assignment');
  // The calendar says just "Harrow Hill". The full name is the one typed during setup, while the
  // city comes from the rest of the event's location.
  await expect(page.getByRole('textbox', { name: 'Hospital name' })).toHaveValue(
    'Harrow Hill Hospital',
  );
  await expect(page.getByLabel('City (optional)')).toHaveValue('Duluth, MN');
  await page.getByLabel('Rate per hour').fill('250');
  await tap(page, 'Create assignment');
  await expect(
    page.getByText('2 shifts in these dates joined Harrow Hill Hospital', { exact: true }),
  ).toBeVisible();
  // Undo takes the joined shifts out again, and Save keeps the assignment for the edited shift
  // alone: 12 hours at $250 make the $3,000 in the month's total.
  await tap(page, 'Undo', 'Save');
  await page.goBack();
  await expect(title(page, /^March, 4 shifts, .*\$3,000/)).toBeVisible();
});
