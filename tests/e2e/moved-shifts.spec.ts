/*
 * Checks that accepted shifts follow their calendar when it changes: to another hospital, to a
 * fuller spelling of the same one, or out of the feed. Each test stores hospitals with paid
 * assignments, serves the app and a feed, connects the feed and accepts its shifts. The feed is
 * served through a function that reads a variable, so a test assigns a new feed and comes back to
 * the page to have the change noticed.
 */
import { expect, type Page } from '@playwright/test';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { comeBackAfter } from './come-back';
import { connectFeed, feedOfMarch, serveFeed } from './served-feed';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';
const STAMPS = { createdAt: `${TODAY}T12:00:00.000Z`, updatedAt: `${TODAY}T12:00:00.000Z` };
const PINE = 'Pine Ridge Hospital, Duluth, MN';
const CEDAR = 'Cedar Clinic, Fargo, ND';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

test.use({ timezoneId: 'America/Chicago' });

/**
 * Gives a hospital and an active assignment there for the whole of March. The text before the
 * first comma is the name and the rest is the town, so 'Cedar Clinic, Fargo, ND' yields 'Fargo,
 * ND', and 'NRMC' yields an empty location.
 */
function placeWithPay(id: string, place: string, rateCents: number): [Hospital, Assignment] {
  const [name = '', ...town] = place.split(', ');
  const hospital = { id, ...STAMPS, name, location: town.join(', ') };
  const dates = { startDate: '2026-03-01', endDate: '2026-03-31' };
  const pay = { rateCents, unit: 'hour' } as const;
  const assignment = { ...STAMPS, ...dates, hospitalId: id, title: `${name} March`, pay };
  return [hospital, { ...assignment, id: `${id}-march`, status: 'active' }];
}

test('a shift that moved is at its new hospital, with the pay there, and one called off asks', async ({
  context,
  page,
}) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const places = [placeWithPay('pine', PINE, 20_000), placeWithPay('cedar', CEDAR, 15_000)];
  // Only these two are taken from the physician, so that no other shifts or assignments mix with
  // those of the feed.
  const { session, onboarded } = physician(TODAY, 1);
  await storeState(context, {
    session,
    onboarded,
    hospitals: places.map(([hospital]) => hospital),
    assignments: places.map(([, assignment]) => assignment),
  });
  await serveApp(context);
  let feed = feedOfMarch({ 12: PINE, 13: PINE, 14: PINE });
  await serveFeed(context, () => feed);
  await connectFeed(page);
  await button(page, 'Accept (3)').click();
  await page.getByRole('tab', { name: /Today/ }).click();
  await expect(button(page, /^Next shift\. In 2 days\..*Pine Ridge Hospital/)).toBeVisible();

  // The 12th moves to Cedar, the 13th is gone and the 14th stays as it was, which makes two
  // changes.
  feed = feedOfMarch({ 12: CEDAR, 14: PINE });
  await comeBackAfter(page, 6);
  await expect(button(page, /^Next shift\. In 2 days\..*Cedar Clinic/)).toBeVisible();
  await button(page, /^2 shifts changed in your calendar/).click();
  // Twelve hours at Cedar's $150.00. At the old hospital's $200.00 it would be $2,400.00.
  await expect(page.getByText('$1,800.00')).toBeVisible();
  await expect(page.getByText('Cedar Clinic March')).toBeVisible();
  await button(page, 'Confirm').click();

  await page.goBack();
  // Confirm settled the move, so the count is down to the missing shift. That one stays until the
  // user chooses to keep or remove it.
  await button(page, /^1 shift changed in your calendar/).click();
  await expect(page.getByText(/cancelled in your calendar\. Keep or remove\?/)).toBeVisible();
  await button(page, 'Remove').click();
  await expect(page.getByText('Needs you')).toHaveCount(0);
});

test('a hospital that was entered by its initials has the shifts that its schedule writes out', async ({
  context,
  page,
}) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  // Another assignment on the same days leaves nothing to guess by.
  const places = [placeWithPay('nrmc', 'NRMC', 20_000), placeWithPay('cedar', CEDAR, 15_000)];
  const { session, onboarded } = physician(TODAY, 1);
  await storeState(context, {
    session,
    onboarded,
    hospitals: places.map(([hospital]) => hospital),
    assignments: places.map(([, assignment]) => assignment),
  });
  await serveApp(context);
  // Its initials spell NRMC, the only name under which the hospital is stored.
  const full = 'Northern Regional Medical Center';
  let feed = feedOfMarch({ 12: full, 13: full });
  await serveFeed(context, () => feed);
  await connectFeed(page);
  await button(page, 'Accept (2)').click();
  await page.getByRole('tab', { name: /Today/ }).click();
  // Opens the shift and goes back to where it began, so it can run again later. Twelve hours at
  // $200.00 make the $2,400.00, which shows that the shift found the assignment of NRMC and not
  // that of Cedar.
  const hasPay = async () => {
    await button(page, /^Next shift\. In 2 days\..*NRMC/).click();
    await expect(page.getByText('NRMC March')).toBeVisible();
    await expect(page.getByText('$2,400.00')).toBeVisible();
    await page.goBack();
  };
  await hasPay();

  // The same hospital with an address added. The town has to reach the shift without a question to
  // the user.
  feed = feedOfMarch({ 12: `${full}, 12 Elm Street, Duluth, MN 55801`, 13: full });
  await comeBackAfter(page, 6);
  await button(page, /^Next shift\./).click();
  await expect(page.getByText('Duluth').last()).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Needs you')).toHaveCount(0);

  feed = feedOfMarch({ 12: CEDAR, 13: full });
  await comeBackAfter(page, 6);
  await expect(button(page, /^1 shift changed in your calendar/)).toBeVisible();
  // The move to Cedar was never confirmed, and the feed now takes it back. The shift has to return
  // to NRMC together with its pay.
  feed = feedOfMarch({ 12: full, 13: full });
  await comeBackAfter(page, 6);
  await hasPay();
});
