/*
 * Checks the questions that the app asks when a calendar no longer agrees with the stored shifts:
 * a past shift got other times, a past shift moved ahead, or many events vanished at once. The
 * first and last test write the disagreement straight into storage before the page opens, while
 * the second lets it arise from a served feed whose text changes. Dates hang on the fixed clock
 * and time zone set here.
 */
import { expect, type Page } from '@playwright/test';
import type { EventKey } from '@/domain/records/calendar-event';
import type { CalendarMirror } from '@/domain/records/calendar-mirror';
import type { PastShiftNotice } from '@/domain/records/past-shift-notice';
import type { Shift } from '@/domain/records/shift';
import { test } from '../browser-test';
import { physician } from '../physician';
import { connectFeed, serveFeed } from './served-feed';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
/**
 * One hour before the clock that beforeEach installs, so that notices and calendar reads lie in
 * the past.
 */
const NOW = `${TODAY}T15:00:00.000Z`;
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

// The times expected on screen are Chicago's, whatever zone the machine is in.
test.use({ timezoneId: 'America/Chicago' });

test.beforeEach(({ context }) => context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) }));

test('a past shift takes the times of its calendar, and gives them back', async ({
  context,
  page,
}) => {
  const state = physician(TODAY);
  // ISO times sort as text, so this finds the first listed shift that starts on March 2 or later.
  const shift = state.shifts.find(({ start }) => start > '2026-03-02');
  if (!shift) throw new Error('The physician has no shift in March');
  const { id: shiftId, title, start, end } = shift;
  // Both notices concern the same shift and differ in id and end. What is passed as more comes
  // last and can replace any field.
  const notice = (id: string, ends: string, more: Partial<PastShiftNotice>): PastShiftNotice => ({
    id,
    shiftId,
    change: 'changed',
    fields: ['end'],
    calendar: { title, start, end: ends },
    record: { title, start, end },
    raisedAt: NOW,
    ...more,
  });
  // Chicago is six hours behind UTC on this day, so the open notice ends at 9 PM, as the button
  // below says, and the dismissed one at 11 PM.
  const pastShiftNotices = [
    notice('dismissed', '2026-03-03T05:00:00.000Z', { dismissedAt: NOW }),
    notice('open', '2026-03-03T03:00:00.000Z', {}),
  ];
  await storeState(context, { ...state, pastShiftNotices });
  await page.goto('/calendar');
  await button(page, /now 7:00 AM – 9:00 PM/).click();

  await button(page, 'Use calendar times').click();
  await expect(page.getByText('Mon, Mar 2, 7:00 AM – 9:00 PM')).toBeVisible();
  await expect(button(page, 'Keep my record')).toHaveCount(0);
  // Undo has to bring back the question along with the 7 PM end, or there would be no "Keep my
  // record" to click next.
  await button(page, 'Undo').click();
  await expect(page.getByText('Mon, Mar 2, 7:00 AM – 7:00 PM')).toBeVisible();
  await button(page, 'Keep my record').click();
  // What was dismissed before stays so.
  await expect(page.getByText(/Your calendar changed a past shift/)).toBeHidden();
});

test('work that a calendar moved ahead from a past day is not missed', async ({
  context,
  page,
}) => {
  const { session, onboarded } = physician(TODAY);
  // Without the physician's shifts, the single one counted below can only come from the feed.
  await storeState(context, { session, onboarded });
  const event = (day: string) =>
    'BEGIN:VCALENDAR\r\nBEGIN:VEVENT\r\nUID:one\r\nSUMMARY:ER shift\r\n' +
    `DTSTART:${day}T120000Z\r\nDURATION:PT12H\r\nEND:VEVENT\r\nEND:VCALENDAR`;
  // The server reads this variable through the closure, so a new value is what the next request
  // gets. The UID stays "one", which makes it the same event on another day.
  let feed = event('20260311');
  await serveFeed(context, () => feed);
  await connectFeed(page);
  await button(page, 'Accept (1)').click();
  await expect.poll(async () => (await storedState(page)).shifts).toHaveLength(1);

  feed = event('20260317');
  // March 11 is past by now and March 17 is three days ahead, which gives the "In 3 days" below.
  await context.clock.setSystemTime(new Date('2026-03-14T16:00:00Z'));
  await page.goto('/');
  await button(page, /^A past shift moved to Tue, Mar 17/).click();
  await button(page, 'Use calendar times').click();
  await page.goBack();
  await expect(page.getByText('Next shift · In 3 days')).toBeVisible();
  await expect(button(page, /^A past shift moved/)).toHaveCount(0);
});

test('only calendars that are still read ask what became of their events', async ({
  context,
  page,
}) => {
  const state = physician(TODAY);
  const ahead = state.shifts.filter(({ start }) => start > NOW).slice(0, 6);
  // The key joins provider, calendar and event id, and must match the source fields given to the
  // shift below.
  const events = ahead.map(({ id }): EventKey => `google:work:${id}`);
  const followed = ahead.map((shift, i): Shift => {
    const source = { source: 'google', externalId: shift.id, calendarId: 'work' } as const;
    return { ...shift, ...source, sourceLinks: events.slice(i, i + 1) };
  });
  const shifts = [...state.shifts.filter((shift) => !ahead.includes(shift)), ...followed];
  // Both calendars hold back the same six events, yet one question is expected, about the calendar
  // still being read. The text check below would fail on two.
  const held = (calendarId: string): CalendarMirror => ({
    provider: 'google',
    calendarId,
    seenAt: NOW,
    events: [],
    hold: { at: NOW, missing: 9, mirrored: 12, events },
  });
  const calendarMirror = [held('work'), held('family')];
  // Nothing else may wait for review, or the last step would not find the user caught up.
  await storeState(context, {
    ...state,
    shifts,
    candidates: [],
    assignmentSuggestions: [],
    calendarMirror,
  });
  await page.goto('/calendar');
  const question = page.getByText(/returned far fewer events than usual/);
  await expect(question).toHaveText('Your Locums calendar returned far fewer events than usual');
  // The pattern wants four dates by name, three with a comma and one without. With the 2 other
  // days that makes the six shifts.
  await expect(
    page.getByText(/^Your shifts on (Mar\s\d+, ){3}Mar\s\d+ and 2 other days are missing\./),
  ).toBeVisible();
  await page.goto('/review');
  await expect(question).toBeVisible();
  await button(page, 'Keep everything').click();
  await expect(question).toHaveCount(0);
  await expect(page.getByText("You're all caught up")).toBeVisible();
});
