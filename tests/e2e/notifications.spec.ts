import { expect, type BrowserContext, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { comeBackAfter } from './come-back';
import { connectFeed, feedOfMarch, serveFeed } from './served-feed';
import { storedState, storeState } from './stored-state';
import { travellingPage } from './traveller';

const TODAY = '2026-03-10';

test.use({ timezoneId: 'America/Chicago' });

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

type Shown = EventTarget & { title: string; body: string };

/** Stands for the system, which shows no alerts to a browser without a screen. */
async function showAlerts(context: BrowserContext, allowed = 'default'): Promise<void> {
  // Runs in each new document before the page's own scripts, so a full load starts with an empty
  // list and the first permission again. The function is sent to the browser as text and cannot
  // see `allowed`, which is why that is passed as an argument.
  await context.addInitScript((permission) => {
    const shown: Shown[] = [];
    class SystemAlert extends EventTarget {
      static permission = permission;
      /**
       * The assignment is also the value of the expression, so the call both grants the permission
       * and resolves to 'granted'.
       */
      static requestPermission = async () => (SystemAlert.permission = 'granted');
      readonly body: string;
      constructor(
        readonly title: string,
        options: { body: string },
      ) {
        super();
        this.body = options.body;
        // Making an alert counts as showing it. As close does nothing, an alert that the app
        // closes stays in the list.
        shown.push(this);
      }
      close(): void {}
    }
    Object.assign(window, { Notification: SystemAlert, shown });
  }, allowed);
}

/**
 * Plain pairs are returned, since the alerts themselves cannot cross from the page to the test.
 */
const alertsOf = (page: Page) =>
  page.evaluate(() =>
    (window as unknown as { shown: Shown[] }).shown.map(({ title, body }) => [title, body]),
  );

/**
 * Reaches listeners added with addEventListener; a bare EventTarget does not call an onclick
 * property. If no alert has the title, nothing happens and nothing fails, so wait for the alert
 * first.
 */
const tapAlert = (page: Page, title: string) =>
  page.evaluate((wanted) => {
    const { shown } = window as unknown as { shown: Shown[] };
    shown.find((alert) => alert.title === wanted)?.dispatchEvent(new Event('click'));
  }, title);

test('the reminder of a shift comes on time and opens it, and none of one that is called off', async ({
  context,
  page,
}) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const { session, onboarded } = physician(TODAY, 1);
  await storeState(context, { session, onboarded });
  await showAlerts(context);
  await serveApp(context);
  let feed = feedOfMarch({ 11: 'Duluth, MN', 12: 'Duluth, MN' });
  await serveFeed(context, () => feed);
  await connectFeed(page);
  await button(page, 'Accept (2)').click();

  // The accepted shifts must be stored before the goto below, which would cut off a write still
  // under way.
  await expect.poll(async () => (await storedState(page)).shifts).toHaveLength(2);

  await page.goto('/notification-settings');
  await button(page, 'Turn on alerts').click();
  await expect(page.getByText('Alerts are on for this device.')).toBeVisible();
  await page.getByRole('switch', { name: 'Shift starting' }).click();
  await page.getByRole('radio', { name: '1 hour before' }).click();
  await button(page, 'Save').click();

  // It is 11 AM, and tomorrow's shift starts at 7.
  await page.clock.fastForward('18:59:00');
  // 11:00 AM and 18:59 hours make 5:59 AM, one minute too early for a reminder an hour before 7.
  expect(await alertsOf(page)).toEqual([]);
  // Reads as minutes and seconds, so this is one minute and not one hour.
  await page.clock.fastForward('01:00');
  const title = 'ER shift starts in 1 hour';
  await expect.poll(() => alertsOf(page)).toEqual([[title, '7:00 AM – 7:00 PM · Duluth, MN']]);

  await tapAlert(page, title);
  await expect(page.getByRole('heading', { name: 'Shift', exact: true })).toBeVisible();
  await expect(page.getByText(/Wed, Mar 11/)).toBeVisible();
  await page.getByRole('link', { name: /back/ }).click();
  await page.getByRole('tab', { name: /Today/ }).click();
  await button(page, 'Notifications').click();
  await expect(button(page, new RegExp(`^${title}, 7:00 AM`))).toBeVisible();
  // The review had shown them as soon as the feed was added.
  await expect(button(page, /new possible shift/)).toHaveCount(0);

  feed = feedOfMarch({ 11: 'Duluth, MN' });
  await comeBackAfter(page, 6);
  // The app has to know of the missing shift before the clock passes its reminder; otherwise the
  // check below would prove nothing about it.
  await expect.poll(async () => (await storedState(page)).changedShiftIds).toHaveLength(1);
  // Goes beyond 6 AM on the 12th, when the second shift would have had its reminder. The single
  // alert left is that of the 11th.
  await page.clock.fastForward('24:00:00');
  expect(await alertsOf(page)).toHaveLength(1);
});

test('a reminder whose time a flight has skipped comes on landing', async ({ browser }) => {
  const { context, page, moveTo, flyTo } = await travellingPage(browser);
  // It is 3 PM in Los Angeles, and the shift begins at 7 AM in New York.
  await context.clock.install({ time: new Date('2026-03-10T22:00:00Z') });
  const { session, onboarded } = physician(TODAY, 1);
  // Each short form is a day and an hour in UTC: '11T11' becomes 2026-03-11T11:00:00.000Z, which
  // is 7 AM in New York.
  const [createdAt, start, end] = ['09T11', '11T11', '11T23'].map(
    (at) => `2026-03-${at}:00:00.000Z`,
  );
  const shift = { id: 's', createdAt, updatedAt: createdAt, start, end, source: 'manual' };
  await storeState(context, {
    session,
    onboarded,
    shifts: [{ ...shift, title: 'ED', location: 'Albany, NY' }],
    notificationPreferences: {
      categories: { shift_starting: true },
      shiftStartingLead: 'night_before',
    },
  });
  await showAlerts(context, 'granted');
  await serveApp(context);
  await moveTo('America/Los_Angeles');
  await page.goto('/');
  // Lets the timers of the app run, so that it can plan the alert before the stored plan is read.
  await page.clock.runFor(2_000);
  await expect.poll(async () => (await storedState(page)).alertsOnPhone).toHaveLength(1);

  // Now it is 6:30 PM in Los Angeles, too early for the evening reminder, but already 9:30 PM in
  // New York. Landing therefore jumps over the planned time, and the alert has to come then, late
  // but once.
  await page.clock.fastForward('03:30:00');
  expect(await alertsOf(page)).toEqual([]);
  await flyTo('America/New_York');
  const alert = ['ED starts tomorrow at 7:00 AM', '7:00 AM – 7:00 PM · Albany, NY'];
  await expect.poll(() => alertsOf(page)).toEqual([alert]);
  // Five more hours pass to show that the alert is not repeated.
  await page.clock.fastForward('05:00:00');
  expect(await alertsOf(page)).toEqual([alert]);
  await context.close();
});

test('a notification that opens a tab leads back to the tabs', async ({ context, page }) => {
  await storeState(context, physician(TODAY, 1));
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await page.goto('/');
  // Hidden tabs are counted too, so a second set of tabs opened on top of the first would make
  // two.
  const today = page.getByRole('tab', { name: /Today/, includeHidden: true });
  const tabs = [
    [/assignments ready to close out/, 'Today'],
    [/receipts? still unmatched/, 'Receipts'],
  ] as const;
  for (const [notification, tab] of tabs) {
    await button(page, /^Notifications/).click();
    await button(page, notification).click();
    await expect(page.getByRole('heading', { name: tab, exact: true })).toBeVisible();
    await expect(today).toHaveCount(1);
  }
});

test('a wrong time of the quiet hours stays in sight until it is right', async ({
  context,
  page,
}) => {
  await storeState(context, physician(TODAY, 1));
  await page.goto('/notification-settings');
  const save = button(page, 'Save');
  const quiet = page.getByRole('switch', { name: 'Pause alerts overnight' });
  const from = page.getByRole('textbox', { name: 'From' });
  await expect(save).toBeDisabled();
  await quiet.click();
  await from.fill('7:00');
  // Switched off again while the time is still wrong. Save has to refuse, and the field has to
  // stay so that the user can see why.
  await quiet.click();
  await save.click();
  await expect(page.getByText('Use a 24-hour time, e.g. 22:00.')).toBeVisible();
  await from.fill('07:00');
  // With the pause off, the field was kept in view by its error alone, so it goes once the time is
  // valid.
  await expect(from).toHaveCount(0);
  await save.click();
  await expect(page.getByRole('heading', { name: 'Settings', exact: true })).toBeVisible();
  await expect
    .poll(async () => (await storedState(page)).notificationPreferences)
    .toMatchObject({ quietHours: { enabled: false, start: '07:00', end: '07:00' } });
});

test('who has accepted the first shifts is asked about alerts', async ({ context, page }) => {
  // Starts with the permission not yet decided, so that there is something to ask.
  await showAlerts(context);
  await page.goto('/');
  const steps = ['Continue without an account', 'Get started', 'Skip for now'];
  for (const step of [...steps, 'Try a sample calendar', /^Accept \(/]) {
    await button(page, step).click();
  }
  await expect(page.getByRole('heading', { name: 'Know when a new shift appears' })).toBeVisible();
  await button(page, 'Turn on notifications').click();
  await expect(page.getByRole('heading', { name: 'Today' })).toBeVisible();
  expect(await page.evaluate(() => Notification.permission)).toBe('granted');
});
