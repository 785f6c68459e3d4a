/*
 * Checks that work known from two sources does not end up as two shifts. Each test sets the clock
 * and stores its state before the app opens, then acts through the screens. What was kept is read
 * from the stored state afterwards, because a message on the screen would not prove it.
 */
import { expect, type Page } from '@playwright/test';
import type { Shift } from '@/domain/records/shift';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { connectFeed, feedOfMarch, serveFeed } from './served-feed';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
const PINE = 'Pine Ridge Hospital, Duluth, MN';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

test.use({ timezoneId: 'America/Chicago' });

test('a typed shift that is found in a feed goes on as its event', async ({ context, page }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const { session, onboarded } = physician(TODAY, 1);
  // No shifts are stored here, so those counted at the end come from the typed one and the feed.
  await storeState(context, { session, onboarded });
  await serveApp(context);
  await serveFeed(context, () => feedOfMarch({ 12: PINE, 13: PINE, 14: PINE }));
  await page.goto('/shift/new?startDate=2026-03-13');
  await page.getByRole('textbox', { name: 'Title' }).fill('ER');
  await andSave(page, () => button(page, 'Add shift').click());

  await connectFeed(page);
  await expect(button(page, 'Accept (2)')).toBeVisible();
  const planned = page.getByText('You entered this one. Accept it to follow the calendar.');
  await expect(planned).toHaveCount(1);
  // The feed has March 12, 13 and 14. The 13th meets the typed shift and starts unticked, which is
  // why the button goes from 2 to 3.
  await page.getByRole('checkbox', { checked: false, name: /Mar 13/ }).click();
  await button(page, 'Accept (3)').click();
  const shifts = async () => ((await storedState(page)).shifts as Shift[]) ?? [];
  // The click does not wait for the shifts to be stored, so the state is polled.
  await expect
    .poll(async () => (await shifts()).filter(({ source }) => source === 'ics').length)
    .toBe(3);
  // Three from the feed and three in all: a fourth would be the typed shift, left beside its
  // event.
  expect(await shifts()).toHaveLength(3);
});

test('a shift that stands twice is asked about as that, and leaves its receipts', async ({
  context,
  page,
}) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const state = physician(TODAY);
  // "T24" sorts after any hour of the day, so a shift of today is not taken.
  const kept = state.shifts.find(({ start }) => start > `${TODAY}T24`)!;
  const event = { source: 'ics', calendarId: 'feed', externalId: 'f1' } as const;
  const called = { sourceState: 'cancelled', sameJobAs: kept.id } as const;
  const twin: Shift = { ...kept, id: 'twin', title: 'Twice', ...event, ...called };
  // Takes the place of the first allocation, so that the twin has a receipt to leave behind.
  const share = { ...state.allocations[0]!, id: 'share', shiftId: twin.id };
  await storeState(context, {
    ...state,
    shifts: [...state.shifts, twin],
    allocations: [...state.allocations.slice(1), share],
    changedShiftIds: [twin.id],
  });
  await page.goto('/shift/twin/edit');
  await expect(page.getByText('You have this shift twice.')).toBeVisible();
  await button(page, 'Delete shift').click();
  await expect(page.getByText('Its receipts stay with the other one.')).toBeVisible();

  await page.goto('/shift/twin');
  await expect(page.getByText('Listed twice')).toBeVisible();
  await expect(page.getByText(/Remove this one\? Its receipts stay/)).toBeVisible();
  await expect(button(page, 'Keep both')).toBeVisible();
  await andSave(page, () => button(page, 'Remove').click());
  const { allocations } = await storedState(page);
  expect(allocations).toContainEqual(expect.objectContaining({ id: 'share', shiftId: kept.id }));
});
