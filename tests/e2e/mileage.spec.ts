/*
 * Walks through the mileage log and the review of detected drives in a browser, checking both the
 * screen and the stored trips. The tests enter through a helper that fixes the clock, stores a
 * physician's state with a test's own records laid over it, and then loads a path. After that they
 * act through role and text locators, and some read the trips back from storage. The drives at the
 * bottom serve the last two tests, which turn them into trips and take them back.
 */
import { expect, type Page } from '@playwright/test';
import type { Trip } from '@/domain/records/trip';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';

/**
 * The clock and the records are in place before goto, so that the first load already runs on both.
 * A key in records replaces the physician's whole list of that name, so `trips: []` empties the
 * log rather than adding nothing to it.
 */
async function open(page: Page, path: string, records: object = {}) {
  const context = page.context();
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, { ...physician(TODAY, 2), ...records });
  await page.goto(path);
}

/**
 * A string has to match the whole name, as 'Delete' would otherwise also find 'Delete trip'.
 * Playwright ignores exact for a pattern.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' });
const field = (page: Page, name: string) => page.getByRole('textbox', { name });
/**
 * An assertion on a locator that finds two elements fails, so this also demands that the text
 * stands on the page just once.
 */
const shown = (page: Page, text: string | RegExp) =>
  expect(page.getByText(text, { exact: typeof text === 'string' })).toBeVisible();
const trips = async (page: Page) => (await storedState(page)).trips as Trip[];

test('a drive is logged with a few words, and taken off the log again', async ({ page }) => {
  await open(page, '/', { trips: [] });
  await button(page, /^Mileage this month, Log drives/).click();
  await button(page, 'Log a trip').click();
  await shown(page, 'Enter miles');
  await shown(page, 'Add from, to, miles and business purpose to save.');
  await field(page, 'From').click();
  // Only the first field is clicked; Enter has to carry the focus to the next one. The comma in
  // 12,3 is typed as a decimal mark and has to be stored as 12.3.
  for (const [name, words] of [
    ['From', 'Hotel'],
    ['To', 'Lakeshore General'],
    ['Miles (one way)', '12,3'],
    ['Business purpose', 'Travel to assignment'],
  ] as const) {
    // The keyboard types into whatever has the focus, so without this wait the words could land in
    // the field before.
    await expect(field(page, name)).toBeFocused();
    await page.keyboard.type(words);
    await page.keyboard.press('Enter');
  }
  await page.getByRole('switch', { name: 'Round trip' }).click();
  // The round trip doubles 12.3 to 24.6 miles, and 24.6 × 72.5¢ is 1783.5¢, which rounds up to
  // $17.84.
  await shown(page, '24.6 mi × 72.5¢');
  await shown(page, '$17.84');
  await shown(page, 'Suggested from your shifts around this date.');
  await button(page, 'Add trip').click();

  const row = button(page, /^Hotel → Lakeshore General, Mar 10 · 24\.6 mi · .*, \$17\.84$/);
  await row.click();
  await field(page, 'Notes').fill('Snow');
  // Takes off the shift that the form had suggested, which the check for shiftId below relies on.
  await page.getByRole('radio', { name: 'None' }).click();
  await button(page, 'Save').click();
  await expect(row).toBeVisible();
  const saved = { from: 'Hotel', miles: 12.3, roundTrip: true, notes: 'Snow' };
  // Polled, since the row can be drawn before the write is done. An array in toMatchObject must
  // also agree in length, so a second trip would fail here.
  await expect.poll(() => trips(page)).toMatchObject([saved]);
  // toMatchObject passes over extra keys, so the absence of the shift needs a check of its own.
  expect((await trips(page))[0]).not.toHaveProperty('shiftId');

  await row.click();
  await button(page, 'Delete trip').click();
  await button(page, 'Delete').click();
  await shown(page, 'No trips yet');
  await button(page, 'Undo: Trip deleted').click();
  await expect(row).toBeVisible();
  await page.goto('/trip/trip_gone');
  await shown(page, 'Trip not found');
});

test('going back from a half-filled trip asks before it is lost', async ({ page }) => {
  await open(page, '/mileage');
  const goBack = () => page.getByRole('link', { name: 'Mileage, back' }).click();
  await button(page, 'Add trip').click();
  // Nothing was filled in yet, so the form closes without a question.
  await goBack();
  await expect(field(page, 'From')).toBeHidden();

  await button(page, 'Add trip').click();
  await field(page, 'From').fill('Hotel');
  await goBack();
  await shown(page, 'Discard changes?');
  await button(page, 'Keep editing').click();
  await expect(field(page, 'From')).toHaveValue('Hotel');
  await goBack();
  await button(page, 'Discard').click();
  await expect(field(page, 'From')).toBeHidden();
  await shown(page, 'Mileage');
});

test('a trip begins with what a suggestion knows of it, and names the year of its rate', async ({
  page,
}) => {
  // The clock still stands in March 2026; the trip's own date is what lies in 2027. The rate
  // follows that date, with 76¢ here against 72.5¢ for the trip of March 10, while the label names
  // 2026 as the year that the rate belongs to.
  await open(page, '/trip/new?date=2027-01-04&to=Duluth');
  await expect(field(page, 'To')).toHaveValue('Duluth');
  await field(page, 'Miles (one way)').fill('10');
  await shown(page, '10 mi × 76¢');
  await shown(page, /^IRS standard business rate for 2026\. 2027 mileage rates/);
  await shown(page, 'No shifts within a day of this trip.');
});

const HOME = { lat: 46.78, lng: -92.1 };
const HOSPITAL = { lat: 46.87, lng: -91.978 };
/**
 * Has no entry among the drivePlaces below, so the review names it by its coordinates, as in
 * 46.750.
 */
const GYM = { lat: 46.75, lng: -92.152 };
const drive = (id: string, start: string, to = HOSPITAL) => ({
  id,
  start: new Date(start).toISOString(),
  end: new Date(Date.parse(start) + 20 * 60_000).toISOString(),
  from: HOME,
  to,
  miles: 11.03,
});

/**
 * Three drives share one route, enough to mark two of them and leave one waiting. The fourth goes
 * elsewhere and becomes the personal one.
 */
const DRIVES = {
  drives: [
    drive('a', '2026-03-03T12:20:00Z'),
    drive('b', '2026-03-04T12:20:00Z'),
    drive('c', '2026-03-05T12:20:00Z'),
    drive('gym', '2026-03-01T22:00:00Z', GYM),
  ],
  drivePlaces: [
    { hospitalId: 'hospital_0', coordinates: HOSPITAL, label: 'Lakeshore General' },
    { hospitalId: 'none', coordinates: HOME, label: 'Home' },
  ],
};

test('drives are marked business or personal, and their routes make rules', async ({ page }) => {
  await open(page, '/mileage', { ...DRIVES, trips: [] });
  await button(page, /^Drives to review, 4 drives waiting/).click();
  await shown(page, 'To review · 4');
  await shown(page, 'Your call');
  const toHospital = button(page, 'Business: Home → Lakeshore General');
  await toHospital.first().click();
  await shown(page, 'Added to your mileage log');
  // The locator is resolved again and now finds the next drive of the route. This second answer
  // for the same route is what brings up the offer of a rule.
  await toHospital.first().click();
  await shown(page, 'Classify future drives on this route as business?');
  await shown(page, /^You marked this route business 2 times\./);
  await button(page, 'Suggest it').click();
  await button(page, 'Turn off the rule for Home → Lakeshore General').click();
  await expect(page.getByText('Route rules')).toHaveCount(0);

  await button(page, /^Personal: Home → 46\.750/).click();
  // Two business drives and one personal leave 1 of the 4. The rule that was suggested and turned
  // off has not answered for the last drive.
  await shown(page, 'To review · 1');
  // The personal drive adds no trip, so three answers make two.
  await expect.poll(async () => (await trips(page)).length).toBe(2);
});

test('a trip that was edited survives a stray Undo of its drive', async ({ page }) => {
  await open(page, '/mileage', { ...DRIVES, trips: [] });
  await button(page, /^Drives to review/).click();
  await button(page, 'Business: Home → Lakeshore General').first().click();
  await page.goBack();
  // The newest drive comes first in the review, so the trip that was made is that of Mar 5. Its
  // 11.03 miles are shown as 11.
  await button(page, /^Home → Lakeshore General, Mar 5 · 11 mi/).click();
  await page.getByRole('switch', { name: 'Round trip' }).click();
  await button(page, 'Save').click();
  await button(page, /^Drives to review, 3 drives waiting/).click();
  await button(page, 'Undo business for Home → Lakeshore General').click();
  await shown(page, 'To review · 4');
  // Takes back the Undo itself, so the drive leaves the review again and the count falls from 4 to
  // 3.
  await button(page, 'Undo: Back in drives to review').click();
  await shown(page, 'To review · 3');
  await page.goBack();
  // 11.03 miles both ways are 22.06, shown as 22. A trip made afresh from the drive would read 11
  // and lose the edit.
  await expect(button(page, /^Home → Lakeshore General, Mar 5 · 22 mi/)).toBeVisible();
});
