/*
 * Drives the calendar sources of the app in a browser: the sample, a schedule feed and the phone's
 * own calendar, from connecting to removal. A test seeds stored state through `start`, then
 * answers feed requests from a variable that it changes as it goes, or rewrites the phone's
 * calendar in `localStorage`. `comeBackAfter` then moves the faked clock and returns to the app,
 * so that the changed calendar is read, and the screen is checked. The order matters: state and
 * clock must be in place before the first `goto`, and a served feed before it is connected.
 */
import { expect, type BrowserContext, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { comeBackAfter } from './come-back';
import { connectFeed, FEED_LINK, feedOfMarch, serveFeed } from './served-feed';
import { andSave } from './stored-files';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';
/**
 * A string name matches as a substring and ignores case, so `Remove` also finds a button like
 * `Remove This phone`. That is why later lines use `.last()`, `exact` or an anchored pattern.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

// Chicago is five hours behind UTC on these March days, so a feed event from 13:00Z to 01:00Z runs
// from 8:00 to 20:00 on one local date. Another zone could move shifts to other days.
test.use({ timezoneId: 'America/Chicago' });

/** A physician before their first calendar, unless told otherwise. */
async function start(context: BrowserContext, state: object = {}): Promise<void> {
  // Installed on the context before a page opens, so the app never sees the real date. It is 11:00
  // in Chicago.
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  // Just the session and the onboarding mark are taken. Hospitals, assignments and the like stay
  // out unless a test passes them in `state`, which is spread last and so wins.
  const { session, onboarded } = physician(TODAY, 1);
  await storeState(context, { session, onboarded, ...state });
  await serveApp(context);
}

/** Puts these events, and no others, into the phone's own calendar. */
function phoneHas(page: Page, ...events: object[]): Promise<void> {
  // The function runs in the browser and can't see this scope, so the events go in as an argument.
  // `localStorage` belongs to an origin, so a page of the app must be open already.
  return page.evaluate((phone) => {
    const stored = { permission: 'granted', events: { phone } };
    // The whole entry is overwritten, so a call without events empties the calendar.
    localStorage.setItem('velno.device-calendar', JSON.stringify(stored));
  }, events);
}

/**
 * The position of a uid sets its date: `a` and `b` start on March 20 and 21. Add or drop uids at
 * the end, or the ones behind them move to another day. The end day is start plus one, so eleven
 * uids are the most that March can hold.
 */
function feedOf(...uids: string[]): string {
  const events = uids.flatMap((uid, day) => [
    'BEGIN:VEVENT',
    `UID:${uid}`,
    `DTSTART:202603${20 + day}T130000Z`,
    `DTEND:202603${21 + day}T010000Z`,
    `SUMMARY:ER shift ${uid}`,
    'END:VEVENT',
  ]);
  // iCalendar separates its lines with CRLF.
  return ['BEGIN:VCALENDAR', ...events, 'END:VCALENDAR'].join('\r\n');
}

test('the sample makes way for a calendar of one’s own, and asks first where it was used', async ({
  context,
  page,
}) => {
  await start(context);
  await serveFeed(context, () => feedOf('a'));
  await page.goto('/settings');
  await button(page, 'Connect Demo calendar').click();
  await button(page, 'Accept (4)').click();
  await page.getByRole('tab', { name: 'Shifts' }).click();
  await button(page, /^Nights @ Brindle Point/)
    .first()
    .click();
  // Editing one of the accepted sample shifts is what counts as use, and makes connecting the feed
  // ask before the sample goes.
  await button(page, 'Edit').click();
  await page.getByRole('textbox', { name: 'Title' }).fill('My night');
  await andSave(page, () => button(page, 'Save').click());

  await connectFeed(page);
  await expect(page.getByText('The sample shifts go too.')).toBeVisible();
  // Without `exact`, longer names that contain the word would match too.
  await andSave(page, () => page.getByRole('button', { name: 'Remove', exact: true }).click());
  await page.goto('/settings');
  await expect(page.getByText('Schedule feed · feeds.example.com', { exact: true })).toBeVisible();
  await expect(page.getByText(/Demo calendar/)).toHaveCount(0);
  await page.getByRole('tab', { name: 'Shifts' }).click();
  await expect(page.getByText('My night')).toHaveCount(0);
});

test('a calendar is connected and left, and nothing of it goes on', async ({ context, page }) => {
  await start(context);
  await page.goto('/settings');
  await button(page, 'Connect Demo calendar').click();
  await expect(page.getByText('Review shifts')).toBeVisible();
  await expect(page.getByText('Nights @ Brindle Point').first()).toBeVisible();
  await page.goBack();

  const locums = page.getByRole('switch', { name: 'Locums' });
  await expect(locums).toBeChecked();
  // `\s` also matches a no-break space, which a plain space in the pattern would not.
  await expect(page.getByText(/^Demo\scalendar\s· Last synced/)).toBeVisible();
  await page.getByRole('switch', { name: /Pause calendar sync/ }).click();
  await expect(page.getByText(/Sync\spaused/)).toBeVisible();

  await button(page, /^Remove demo@/).click();
  // The row's own button also has this word in its name. The one in the question comes later in
  // the document.
  await button(page, 'Remove').last().click();
  await expect(button(page, 'Connect Demo calendar')).toBeVisible();
  // Coming back is what would sync a calendar again, so a removed one gets its chance to reappear
  // before the checks.
  await comeBackAfter(page, 6);
  await expect(locums).toBeHidden();
  await page.reload();
  await expect(button(page, 'Connect Demo calendar')).toBeVisible();
});

test('a schedule feed is added, followed, given another link and removed', async ({
  context,
  page,
}) => {
  // The route below looks in here on each request, so changing an entry changes what the feed
  // serves from then on.
  const feeds: Record<string, string[]> = { old: ['a', 'b'], new: ['c'] };
  const others: Record<string, object> = { locked: { status: 403 }, page: { body: '<html>' } };
  const asked: string[] = [];
  await start(context);
  await context.route('https://*.feeds.example.com/**', (route) => {
    // The first label of the host picks the answer: `old.feeds.example.com` gives `old`.
    const [name = ''] = new URL(route.request().url()).host.split('.');
    asked.push(name);
    // The feed lies on another origin than the app. Without these headers the browser would keep
    // the answer from it.
    const headers = { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' };
    const uids = feeds[name];
    // A name in neither table gets a 404. That is how a feed vanishes once its entry is deleted,
    // and how the `wrong` link fails.
    const answer = uids ? { body: feedOf(...uids) } : (others[name] ?? { status: 404, body: '' });
    return route.fulfill({ headers, ...answer });
  });
  await page.goto('/settings');
  const link = page.getByRole('textbox', { name: /^Feed link/ });

  await link.fill('http://old.feeds.example.com/x.ics');
  await button(page, 'Add feed').click();
  await expect(page.getByText('Use the secure link')).toBeVisible();
  for (const [name, why] of [
    ['locked', /doesn’t accept this link/],
    ['page', /^This link gave no calendar/],
  ] as const) {
    await link.fill(`https://${name}.feeds.example.com/x.ics`);
    await button(page, 'Add feed').click();
    await expect(page.getByText(why)).toBeVisible();
    await button(page, 'OK').click();
  }
  // The route answers `https` addresses only, so the shift appears only if the app turns `webcal`
  // into `https`.
  await link.fill('webcal://old.feeds.example.com/x.ics');
  await link.press('Enter');
  await expect(page.getByRole('heading', { name: 'ER shift b' })).toBeVisible();
  await page.goBack();
  // A locator is looked up anew at each use, so this one also reads the label after the link was
  // replaced.
  const name = page.getByText(/^Schedule feed · /);
  await expect(name).toHaveText('Schedule feed · old.feeds.example.com');

  // Added at the end, so `a` and `b` keep their dates and only a third shift, on March 22, is new.
  feeds.old = ['a', 'b', 'later'];
  await comeBackAfter(page, 6);
  await expect.poll(() => asked.length).toBeGreaterThan(2);
  await page.goto('/review');
  await expect(page.getByRole('heading', { name: 'ER shift later' })).toBeVisible();
  await page.goto('/settings');

  // The scheduling system takes the feed away without a word.
  const { old = [] } = feeds;
  delete feeds.old;
  await comeBackAfter(page, 3 * 24 * 60);
  await page.goto('/');
  await button(page, /^No news from Schedule feed/).click();
  await expect(page.getByText(/Last sync failed/)).toBeVisible();
  // The old feed answers again before the link is replaced, so the failure that follows can come
  // only from the wrong link.
  feeds.old = old;

  // A link that leads nowhere leaves the feed as it was.
  await button(page, 'Replace feed link').click();
  await link.fill('https://wrong.feeds.example.com/x.ics');
  await button(page, 'Replace link').click();
  await expect(page.getByText('Could not add the feed')).toBeVisible();
  await button(page, 'OK').click();
  await link.fill('https://new.feeds.example.com/x.ics');
  await button(page, 'Replace link').click();
  await expect(page.getByRole('heading', { name: 'ER shift c' })).toBeVisible();
  // What the old feed suggested went with it.
  await expect(button(page, 'Accept (1)')).toBeVisible();
  await page.goBack();
  await expect(name).toHaveText('Schedule feed · new.feeds.example.com');

  await button(page, /^Remove Schedule feed/).click();
  await button(page, 'Remove').last().click();
  await expect(button(page, 'Add feed')).toBeVisible();
  // Emptied in place, because the route handler pushes into this same array.
  asked.length = 0;
  await comeBackAfter(page, 6);
  // A request that must not happen can't be polled for. Without this pause the check could pass
  // before a late request arrives.
  await page.waitForTimeout(500);
  expect(asked).toEqual([]);
});

test('a shift that the feed drops is no next one any more, whatever can’t be read beside it', async ({
  context,
  page,
}) => {
  // This event has neither a UID nor a start, so it can't be read. It is served on every sync and
  // must not stop the good events beside it from being followed.
  const office = 'X-WR-CALNAME:Locums\r\nBEGIN:VEVENT\r\nSUMMARY:Ask the office\r\nEND:VEVENT';
  let uids = ['a', 'b'];
  await start(context);
  await serveFeed(context, () =>
    feedOf(...uids).replace('END:VCALENDAR', `${office}\r\nEND:VCALENDAR`),
  );
  await connectFeed(page);
  await button(page, 'Accept (2)').click();
  await page.getByRole('tab', { name: /Today/ }).click();
  const shift = (uid: string) => button(page, new RegExp(`^ER shift ${uid}`));
  await expect(shift('b')).toBeVisible();

  // The last uid goes, so `a` keeps its date and the sync has one change to report.
  uids = ['a'];
  await comeBackAfter(page, 6);
  await expect(shift('b')).toHaveCount(0);
  await expect(shift('a')).toBeVisible();
  // The shift returns with the same uid and times, and is marked as back instead of being offered
  // as a new one.
  uids = ['a', 'b'];
  await comeBackAfter(page, 6);
  await expect(shift('b')).toContainText('Back in calendar');
  await shift('b').click();
  await expect(page.getByText(/called this shift off, and lists it again/)).toBeVisible();
  await page.goBack();
  await page.getByRole('tab', { name: /Settings/ }).click();
  await expect(page.getByText(/Some entries of Locums couldn't be read\./)).toBeVisible();
});

test('a second calendar is named, waited for and connected again like the first', async ({
  context,
  page,
}) => {
  // Read at each request, so the feed can start to refuse its link in the middle of the test.
  let status = 200;
  await start(context);
  const named = feedOf('a').replace('BEGIN:VEVENT', 'X-WR-CALNAME:Locums\r\nBEGIN:VEVENT');
  await serveFeed(
    context,
    () => named,
    () => status,
  );
  await page.goto('/settings');
  // Its id is also that of the feed's only calendar.
  await page.evaluate(() => {
    // Equal ids in two sources show whether the app tells calendars apart by source as well. The
    // shift below must name Locums, not Home.
    const calendars = [{ id: 'feed', title: 'Home', isPrimary: true }];
    const stored = { permission: 'granted', calendars, events: {} };
    localStorage.setItem('velno.device-calendar', JSON.stringify(stored));
  });
  await andSave(page, () => button(page, 'Connect Phone calendar').click());
  await connectFeed(page);
  await button(page, 'Accept (1)').click();
  await page.getByRole('tab', { name: /Today/ }).click();
  await button(page, /^ER shift a/)
    .first()
    .click();
  await expect(page.getByText('From Locums · Schedule feed')).toBeVisible();
  await page.goBack();

  // The phone's calendar answers all the while.
  status = 401;
  // 25 hours is just over a day, so the last good sync of the feed reads `1d ago`. That age must
  // show even though the phone's calendar has synced since.
  await comeBackAfter(page, 25 * 60);
  await button(page, /^Reconnect Schedule feed/).click();
  const title = page.getByText('Feed from feeds.example.com needs a new link');
  await expect(title).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Calendar synced 1d ago')).toBeVisible();

  status = 200;
  await button(page, /^Reconnect Schedule feed/).click();
  await page.getByRole('textbox', { name: /^Feed link/ }).fill(`${FEED_LINK}?new`);
  await button(page, 'Update link').click();
  await expect(page.getByText(/^Schedule feed · Last synced just now/)).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Calendar synced just now')).toBeVisible();
  await expect(button(page, /^Reconnect/)).toHaveCount(0);
});

test('removing the feed leaves the other calendars connected', async ({ context, page }) => {
  const source = (provider: string, accountLabel: string) => ({
    provider,
    accountLabel,
    calendars: [{ id: provider, name: 'Work', selected: true }],
    lastSyncAt: null,
    lastError: null,
    state: 'paused',
  });
  const connections = [source('device', 'This phone')];
  // One source lies at the top level and the others in its `connections`. The feed is the top one
  // here, so removing it must move the phone's calendar up instead of dropping it along.
  const calendar = { ...source('ics', 'Schedule feed · amion.com'), connections };
  await start(context, { calendar });
  await page.goto('/calendar-feed');
  await button(page, 'Remove').click();
  await andSave(page, () => button(page, 'Remove').last().click());
  await expect(button(page, 'Add feed')).toBeVisible();
  await page.goto('/settings');
  await expect(button(page, 'Remove This phone')).toBeVisible();
  await expect(page.getByText('Add a schedule feed')).toBeVisible();
});

test('an assignment is made of a block as the calendar has it by then', async ({
  context,
  page,
}) => {
  const saved = { createdAt: `${TODAY}T08:00:00.000Z`, updatedAt: `${TODAY}T08:00:00.000Z` };
  await start(context, { hospitals: [{ id: 'alder', name: 'Alder Medical Center', ...saved }] });
  // The end date of an all-day event is exclusive: a block from April 6 to April 13 is shown as
  // Apr 6 – Apr 12.
  const block = (from: string, to: string) => ({
    id: 'block',
    title: 'Locum assignment at Alder Medical Center',
    startDate: `${from}T00:00:00Z`,
    endDate: `${to}T00:00:00Z`,
    allDay: true,
  });
  await page.goto('/settings');
  await phoneHas(page, block('2026-04-06', '2026-04-13'));
  await button(page, 'Connect Phone calendar').click();
  await page.getByRole('tab', { name: /Shifts/ }).click();
  await button(page, /1 assignment to confirm/).click();
  await button(page, 'Create assignment').click();
  const question = page.getByText(/Which hospital is it at/);
  await expect(question).toContainText('from Apr 6 – Apr 12, 2026');
  // Same id, new dates, while the question is open. It has to follow the calendar and not keep the
  // dates it was opened with.
  await phoneHas(page, block('2026-04-08', '2026-04-18'));
  await comeBackAfter(page, 6);
  await expect(question).toContainText('from Apr 8 – Apr 17, 2026');
  // With no events the block is gone, and the question about it must close.
  await phoneHas(page);
  await comeBackAfter(page, 6);
  await expect(question).toHaveCount(0);
});

test('a sure shift is added without review, and asks only to be confirmed', async ({
  context,
  page,
}) => {
  const { hospitals, assignments } = physician(TODAY, 1);
  await start(context, { hospitals, assignments });
  // Connected while it holds no shift, so that the one of March 12 first arrives after the switch
  // is on.
  let feed = feedOfMarch({});
  await serveFeed(context, () => feed);
  await connectFeed(page);
  await page.getByRole('switch', { name: /Add shifts automatically/ }).click();
  feed = feedOfMarch({ 12: 'Lakeshore General, Duluth, MN' });
  await comeBackAfter(page, 6);
  await page.getByRole('tab', { name: /Shifts/ }).click();
  await button(page, /^ER shift, Thu, Mar 12/).click();
  const added = page.getByText('Added automatically', { exact: true });
  await expect(added).toBeVisible();
  await button(page, 'Confirm').click();
  await expect(added).toBeHidden();
});

test('who ignored a title too much gets its later shifts back with one of them', async ({
  context,
  page,
}) => {
  await start(context);
  let feed = feedOfMarch({ 12: 'ER', 13: 'ER' });
  await serveFeed(context, () => feed);
  await connectFeed(page);
  await button(page, 'Ignore (2)').click();
  await button(page, /All events called “ER shift”, also future ones$/).click();
  // The two new days have the ignored title, so the review must stay empty after this sync.
  feed = feedOfMarch({ 12: 'ER', 13: 'ER', 14: 'ER', 15: 'ER' });
  await comeBackAfter(page, 6);
  await page.goto('/review');
  await expect(page.getByText("You're all caught up")).toBeVisible();

  await button(page, 'Show 2 ignored').click();
  await button(page, 'Restore: ER shift').first().click();
  await comeBackAfter(page, 6);
  // One restored shift and the two later ones, March 14 and 15, make 3. The other shift that was
  // ignored by hand stays ignored.
  await expect(page.getByRole('checkbox', { name: /^ER shift, .*Mar 1[2-5]/ })).toHaveCount(3);
});
