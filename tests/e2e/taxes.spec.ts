/*
 * Goes through the tax, retirement and income screens with a sample year of data on a chosen day.
 * Each test enters through open, which installs the clock, stores the state and loads a path; from
 * there it works on what the page shows. Some tests click by a dispatched event that leaves the
 * cursor in a field, to show that a value still being typed counts. Stored figures are polled,
 * because the app saves a while after the change.
 */
import { expect, type Page } from '@playwright/test';
import type { Receipt } from '@/domain/records/receipt';
import type { TaxSummaryOptions } from '@/domain/records/tax-settings';
import { test } from '../browser-test';
import { physician } from '../physician';
import { notePrintedPages, printedPage } from './printed-page';
import { storedState, storeState } from './stored-state';

/** Last year's taxes are filed by then, so that the screens open on this one. */
const TODAY = '2026-05-12';

type State = ReturnType<typeof physician>;

/**
 * The clock and the state have to precede the load, since the app reads both when it opens. The
 * sample data is built for the same day as the clock, and "change" receives it with the deposits
 * already removed. Passing undefined for "change" keeps that state while another day is given.
 */
async function open(
  page: Page,
  path: string,
  change = (state: State): object => state,
  today = TODAY,
) {
  const context = page.context();
  await context.clock.install({ time: new Date(`${today}T16:00:00Z`) });
  await storeState(context, change({ ...physician(today), deposits: [] }));
  await page.goto(path);
}

/**
 * A string has to be the whole name here, so "Remove" does not also match "Remove Utility bills
 * photo". A regular expression may match a part.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' });
const field = (page: Page, name: string) => page.getByRole('textbox', { name });
const heading = (page: Page, name: string | RegExp) => page.getByRole('heading', { name });
/** As on a phone, where a tap on a button leaves the cursor in the field. */
const tap = (page: Page, name: string) => button(page, name).dispatchEvent('click');

/**
 * Amounts in yen are held in hundredths as well: 1,000,000 stands for ¥10,000.
 */
const abroad = (id: string, date: string): Receipt => ({
  id,
  merchant: 'Kyoto Congress',
  amountCents: 1_000_000,
  currency: 'JPY',
  date,
  category: 'licensing',
  classification: 'tax_deductible',
  source: 'manual',
  reimbursement: 'none',
  createdAt: `${date}T12:00:00.000Z`,
  updatedAt: `${date}T12:00:00.000Z`,
});

/** Two fills of the tank in a year with trips, one of which was paid back. */
const withFuel = (state: State) => {
  // Borrows the shape of the receipt above and overrides what makes it foreign. The empty id is
  // replaced in both fills.
  const fuel = { ...abroad('', '2026-01-02'), currency: 'USD', category: 'fuel' };
  const paidBack = { classification: 'reimbursable', reimbursement: 'reimbursed' };
  const fills = [
    { ...fuel, id: 'fuel Shell', merchant: 'Shell' },
    { ...fuel, ...paidBack, id: 'fuel Esso', merchant: 'Esso' },
  ];
  return { ...state, receipts: [...state.receipts, ...fills] };
};

/**
 * One receipt in each of two years makes the summary ask for two rates.
 */
const withYen = (state: State) => ({
  ...state,
  receipts: [...state.receipts, abroad('y25', '2025-12-02'), abroad('y26', '2026-02-03')],
});

test('a rate that is being typed counts in the PDF, and is asked about again once it changes', async ({
  page,
}) => {
  await notePrintedPages(page);
  await open(page, '/tax-summary', withYen);
  await field(page, 'USD per 1 JPY · 2025').fill('0.0066');
  await field(page, 'USD per 1 JPY · 2026').fill('0.0067');
  // The cursor is still in the field for 2026, so nothing has ended that entry. The PDF has to use
  // 0.0067 all the same.
  await tap(page, 'PDF');
  const html = await printedPage(page);
  expect(html).toContain('JPY 2026 at 0.0067');
  // ¥10,000 at that rate.
  expect(html).toContain('$67.00');

  const rate = field(page, 'USD per 1 JPY · 2026');
  const confirm = button(page, 'Confirm USD per 1 JPY · 2026');
  // 151 is the rate the wrong way round, yen per dollar. It can still be confirmed by the user.
  await rate.fill('151');
  await rate.blur();
  await confirm.click();
  await expect(page.getByText('Confirmed')).toBeVisible();
  // The confirmation was given for 151, not for the field. Another figure that is far off, 0.66
  // instead of about 0.0066, has to be asked about again.
  await rate.fill('0.66');
  await rate.blur();
  await expect(confirm).toBeVisible();
  await expect(page.getByText(/^More than 3× away/)).toBeVisible();
});

test('premiums belong to the year that they were typed in, and end their suggestion', async ({
  page,
}) => {
  await open(page, '/tax-summary');
  await button(page, /^Show \d more$/).click();
  const suggestion = button(page, 'Dismiss: Self-employed health insurance');
  await expect(suggestion).toBeVisible();
  await field(page, 'Premiums paid in 2026').fill('9600');
  // The year changes while the cursor is still in the premiums field. The 9600 has to be kept for
  // 2026 and must not slip into 2025.
  await page.getByRole('tab', { name: '2025' }).dispatchEvent('click');
  await expect(field(page, 'Premiums paid in 2025')).toHaveValue('');
  await page.getByRole('tab', { name: '2026' }).click();
  await expect(field(page, 'Premiums paid in 2026')).toHaveValue('9600.00');
  await expect(page.getByText(/^Schedule 1 line 17 .* of \$9,600\.00 in premiums/)).toBeVisible();
  await expect(suggestion).toHaveCount(0);

  // Neither a negative amount nor 13 months is accepted. The later focus on another field ends the
  // entry of the contributions, so that they too have had their chance to be stored.
  await field(page, 'Premiums paid in 2026').fill('-50');
  await field(page, 'Months HSA-eligible').fill('13');
  await field(page, 'Employer contributions').fill('100');
  await field(page, 'Months HSA-eligible').focus();
  await expect(page.getByText('Enter an amount of 0 or more.')).toBeVisible();
  await expect(page.getByText('Enter 0 to 12 months.')).toBeVisible();
  // There may be no options or no entry for 2026 yet, in which case this gives undefined and the
  // poll goes on.
  const adjustments = async () =>
    ((await storedState(page)).taxOptions as TaxSummaryOptions | undefined)?.adjustments?.[2026];
  // The refused -50 has to leave the earlier $9,600.00, or 960,000 cents, in place. The employer's
  // 100 must not be stored beside months that are out of range.
  await expect.poll(adjustments).toMatchObject({ seHealthPremiumsCents: 960_000 });
  expect(await adjustments()).not.toHaveProperty('hsaEmployerContributionsCents');
});

test('the year that is shown can be told from the new one that begins meanwhile', async ({
  page,
}) => {
  // Without any records, the line that names the year is what tells the two years apart.
  const nothing = { assignments: [], shifts: [], receipts: [], allocations: [], trips: [] };
  await open(page, '/tax-summary', (state) => ({ ...state, ...nothing }));
  await expect(page.getByText('Nothing for 2026 yet')).toBeVisible();
  // Moves the running page 235 days on, from 16:00 UTC on May 12 to the same hour on January 2.
  // The tab for 2027 has to appear without a reload, while 2026 stays selected.
  await page.clock.fastForward(Date.parse('2027-01-02') - Date.parse(TODAY));
  await expect(page.getByRole('tab', { name: '2026' })).toHaveAttribute('aria-selected', 'true');
  await page.getByRole('tab', { name: '2027' }).click();
  await expect(page.getByText('Nothing for 2027 yet')).toBeVisible();
});

test('in tax season last year is shown, unless a path names another one', async ({ page }) => {
  const shown = (year: number) =>
    expect(page.getByRole('tab', { name: String(year) })).toHaveAttribute('aria-selected', 'true');
  await open(page, '/tax-summary', undefined, '2027-02-10');
  await shown(2026);
  // Each screen is loaded afresh, so each has to arrive at last year by itself and not through the
  // one before.
  for (const path of ['/state-summary', '/retirement', '/accountant-package']) {
    await page.goto(path);
    await shown(2026);
  }
  // The custom range starts out from the year that was shown, 2026, and not from the current one.
  await page.getByRole('tab', { name: 'Custom dates' }).click();
  await expect(button(page, /^From.*Jan 1, 2026/)).toBeVisible();

  // As the reminder of the first quarter's tax does.
  await page.goto('/tax-summary?year=2027');
  await shown(2027);
  // The year named in the path has to carry over to the next screen, or the age field would speak
  // of 2026.
  await button(page, 'Retirement contributions').click();
  await expect(field(page, 'Age on Dec 31, 2027')).toBeVisible();
  // Nothing is known of it.
  await page.goto('/retirement?year=2031');
  // A year far ahead still gets its own tab, and the others stay within reach.
  await shown(2031);
  await page.getByRole('tab', { name: '2026' }).click();
  await shown(2026);
  // A year that is not a number is ignored, and the default for February, last year, applies.
  await page.goto('/retirement?year=next');
  await shown(2026);
});

test('a sum of mileage at last year’s rate says so, also where a row has little room', async ({
  page,
}) => {
  // At this width the row has little room. The note is looked for both as a text of its own and at
  // the end of the button's accessible name, so shortening the row must not cost a screen reader
  // the hint.
  await page.setViewportSize({ width: 360, height: 780 });
  await open(page, '/', undefined, '2027-02-10');
  const note = '2027 mileage rates are not configured yet; using 2026 rates.';
  await expect(page.getByText(note, { exact: true })).toBeVisible();
  await expect(button(page, /^Mileage this month, .* using 2026 rates\.$/)).toBeVisible();
});

test('fuel for a rental car is deducted, and stays where it was marked', async ({ page }) => {
  await open(page, '/tax-summary', withFuel);
  // The list is looked up anew at each use, so first() follows the order on the screen. The fill
  // that was paid back is first before the click and has to be first after it; a list that moved
  // marked entries would fail here.
  const fills = page.getByRole('switch', { name: /^Rental car fuel/ });
  await expect(fills.first()).toHaveAccessibleName(/Esso/);
  await fills.first().click();
  await expect(fills.first()).toBeChecked();
  await expect(fills.first()).toHaveAccessibleName(/Esso/);
});

test('a suggested deduction is entered as one, and a mere subscription asks', async ({ page }) => {
  // The id joins date and description, so the repeated charges of one merchant stay distinct.
  const line = (date: string, description: string, amountCents: number) => ({
    id: `${date} ${description}`,
    date,
    description,
    amountCents,
    importedAt: `${TODAY}T12:00:00.000Z`,
  });
  // One insurance payment of $4,800.00 gives the first suggestion. The other charge comes on the
  // 12th of December, January and February at the same $15.49, which makes it a monthly
  // subscription across the turn of the year.
  await open(page, '/tax-summary', (state) => ({
    ...state,
    credentials: [],
    transactions: [
      line('2026-02-20', 'MEDPRO MALPRACTICE INSURANCE', 480_000),
      ...['12', '01', '02'].map((month) =>
        line(`${month === '12' ? 2025 : 2026}-${month}-12`, 'NETFLIX.COM', 1_549),
      ),
    ],
  }));
  await button(page, 'Add receipt: Malpractice or tail coverage').click();
  const confirmReading = async () => {
    for (const name of ['Merchant', 'Category']) await button(page, `Confirm ${name}`).click();
  };
  const deductible = page.getByRole('radio', { name: /^Tax/ });
  // The suggestion has to choose the tax classification in advance, as nothing was clicked for it
  // here.
  await expect(deductible).toBeChecked();
  await confirmReading();
  await button(page, 'Save receipt').click();
  await expect(page.getByText('Entered manually')).toBeVisible();
  await page.goBack();
  await expect(page.getByText('27b', { exact: true })).toBeVisible();

  await button(page, /^Add receipt: Netflix/).click();
  await expect(deductible).toBeChecked();
  await confirmReading();
  // Merchant and category are confirmed just as for the insurance, yet saving stays barred: a
  // subscription needs a further answer from the user.
  await expect(button(page, 'Save receipt')).toBeDisabled();
});

test('the tax home is set in the profile, and tells which days were away from it', async ({
  page,
}) => {
  await open(page, '/settings');
  await button(page, /^Tax home Address/).click();
  await field(page, 'State').fill('minnesota');
  // Back, with the cursor still in the field.
  await page.goBack();
  // The state typed as "minnesota" is kept on leaving the screen and is shown as its code, MN.
  await button(page, /^Tax home MN/).click();
  await expect(field(page, 'State')).toHaveValue('MN');
  await page.goBack();
  await page.getByRole('tab', { name: 'Reports' }).click();
  await button(page, 'Work days by state').click();
  await expect(page.getByText('Minnesota (tax home)')).toBeVisible();
  await expect(page.getByText(/ away from tax home\s· /)).toBeVisible();
});

test('answers and evidence of a tax home are kept, until they are taken back', async ({ page }) => {
  await open(page, '/tax-home');
  const status = (name: string) => expect(page.getByText(name, { exact: true })).toBeVisible();
  await status('Not assessed');
  const yes = page.getByRole('checkbox', { name: /^Yes: / });
  // All three questions need a yes for "Strong". Clicking a yes that is already set takes the
  // answer back, and with one missing there is no assessment.
  for (const question of [0, 1, 2]) await yes.nth(question).click();
  await status('Strong');
  await yes.first().click();
  await status('Not assessed');

  // The wait has to begin before the click, as the file chooser opens because of it and the event
  // would otherwise be missed.
  const choosing = page.waitForEvent('filechooser');
  await button(page, 'Library: Utility bills').click();
  const pixel =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  await (
    await choosing
  ).setFiles({ name: 'bill.png', mimeType: 'image/png', buffer: Buffer.from(pixel, 'base64') });
  await status('1 photo');
  // The switch and the photo are kept apart: using the one must not remove the other.
  await page.getByRole('switch', { name: 'Utility bills kept on file' }).click();
  await status('1 photo');
  await button(page, 'Remove Utility bills photo').click();
  // The exact name picks the button that confirms, not the one that was just clicked.
  await button(page, 'Remove').click();
  await expect(page.getByText('1 photo')).toHaveCount(0);
  await expect(page.getByText('On file', { exact: true })).toHaveCount(5);
});

test('earnings are shown by hospital and by agency, with a projection for a whole year', async ({
  page,
}) => {
  await open(page, '/income');
  await button(page, 'Earnings by hospital').click();
  await expect(heading(page, '2026 projection')).toBeVisible();
  await expect(page.getByText('Lakeshore General', { exact: true })).toBeVisible();
  await page.getByRole('tab', { name: 'Agency' }).click();
  await expect(heading(page, /^By agency · 2/)).toBeVisible();
  await page.getByRole('tab', { name: 'Custom dates' }).click();
  // A projection is for a whole year, so a free range of dates has none.
  await expect(heading(page, '2026 projection')).toHaveCount(0);
});

test('a net profit of one’s own may be a loss, and is of one year', async ({ page }) => {
  // This deposit of $94,080.00 has no decision on it yet, so the net profit from the tax summary
  // leaves it out and has to say so.
  const pay = {
    id: 'pay',
    date: '2026-04-30',
    description: 'ATLAS LOCUMS DES:ACH PMT',
    amountCents: 9_408_000,
    importedAt: `${TODAY}T08:00:00Z`,
  };
  await open(page, '/retirement', (state) => ({ ...state, deposits: [pay] }));
  await expect(page.getByText(/from your tax summary/)).toBeVisible();
  const missing = page.getByText('1 deposit ($94,080.00) is not decided yet and not included.');
  await expect(missing).toBeVisible();
  const own = field(page, 'Your 2026 Schedule C net (optional)');
  // A loss is accepted, and the user's own figure takes the place of the calculated one. The
  // remark about the undecided deposit then no longer applies and has to go.
  await own.fill('-1200');
  await field(page, 'Marginal tax rate (federal + state, %)').fill('35%');
  await expect(page.getByText(/Schedule C net -\$1,200\.00 as you entered it/)).toBeVisible();
  await expect(missing).toBeHidden();
  // The figure typed for 2026 must not reach 2025, which falls back to the tax summary. The tax
  // rate is shared by the years, and is shown without the typed percent sign.
  await page.getByRole('tab', { name: '2025' }).click();
  await expect(page.getByText(/from your tax summary/)).toBeVisible();
  await expect(page.getByText('With a SEP-IRA')).toBeVisible();
  await expect(field(page, 'Marginal tax rate (federal + state, %)')).toHaveValue('35');
});

test('what is typed for one year is stored for it alone, beside what held for all', async ({
  page,
}) => {
  // Figures stored without a year hold for any year that has none of its own: 100,000 cents show
  // as 1000.00 in 2026.
  const before = { ageAtYearEnd: 45, otherDeferralsCents: 100_000 };
  await open(page, '/retirement?year=2027', (state) => ({ ...state, retirementInputs: before }));
  await field(page, "Deferrals to a W-2 job's 401(k) in 2027").fill('10000');
  await page.getByRole('tab', { name: '2026' }).dispatchEvent('click');
  await expect(field(page, "Deferrals to a W-2 job's 401(k) in 2026")).toHaveValue('1000.00');
  // Age is shared between the years, so clearing it in 2026 has to leave it empty in 2027 too.
  await field(page, 'Age on Dec 31, 2026').fill('');
  await page.getByRole('tab', { name: '2027' }).dispatchEvent('click');
  await expect(field(page, 'Age on Dec 31, 2027')).toHaveValue('');
  await expect(field(page, "Deferrals to a W-2 job's 401(k) in 2027")).toHaveValue('10000.00');
  // The older values stay stored unchanged. A null birth year marks the age as cleared despite the
  // 45 beside it, and the 10,000 dollars go under 2027 alone as 1,000,000 cents.
  await expect
    .poll(async () => (await storedState(page)).retirementInputs)
    .toMatchObject({
      ...before,
      birthYear: null,
      figuresByYear: { 2027: { otherDeferralsCents: 1_000_000 } },
    });
});

test('a figure that can’t be read is not lost without a word', async ({ page }) => {
  await open(page, '/tax-summary');
  await button(page, /^Retirement contributions/).click();
  const own = field(page, 'Your 2026 Schedule C net (optional)');
  const goBack = () => page.getByRole('link', { name: 'Tax summary, back' }).click();
  // Point and comma are swapped compared with what the field reads. Leaving by the back link has
  // to be held up with the reason, or the entry would vanish unseen.
  await own.fill('250.000,00');
  await goBack();
  const why = "One entry isn't saved yet. Enter an amount, e.g. 250000 or -1200.";
  await expect(page.getByRole('alert').getByText(why)).toBeVisible();
  await button(page, 'Keep editing').click();
  // The same amount with a comma for the thousands is understood. It lets the user leave, and
  // shows as 250000.00 on return.
  await own.fill('250,000.00');
  await goBack();
  await expect(own).toBeHidden();
  await button(page, /^Retirement contributions/).click();
  await expect(own).toHaveValue('250000.00');
});
