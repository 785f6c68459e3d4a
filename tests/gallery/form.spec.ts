/*
 * Fills in the form page as a user would and compares three things: the text left in a field, the
 * current values and what was last saved. The page prints the last two as JSON under test ids, and
 * the helpers below read them there. Flagged values hold back the save, so tests that need one
 * either call confirmAll first or settle the flags themselves.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';

const COMPLAINT = 'Enter an amount like 250.00 to save.';

/**
 * Missing text becomes an empty string, which is not valid JSON, so the test fails here instead of
 * comparing nothing.
 */
const values = async (page: Page) =>
  JSON.parse((await page.getByTestId('values').textContent()) ?? '');
/**
 * Cutting off the braces turns {"unit":"shift"} into "unit":"shift", which can be found inside the
 * larger saved object. Several keys in one part must stand side by side there, in the same order.
 */
const expectSaved = (page: Page, part: object) =>
  expect(page.getByTestId('saved')).toContainText(JSON.stringify(part).slice(1, -1));
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * The label must end the name or be followed by a comma, so a value or note after it does no harm
 * while a longer label is not taken for it. The name becomes part of a pattern, so it should hold
 * no special characters.
 */
const field = (page: Page, name: string) =>
  page.getByRole('textbox', { name: new RegExp(`^${name}(,|$)`) });

async function confirmAll(page: Page) {
  for (const label of ['Paid by', 'Rate', 'Paid']) await button(page, `Confirm ${label}`).click();
}

test.beforeEach(async ({ page }) => {
  await page.goto('/form');
});

test('saves the amount that was typed, and leaves it as it was typed', async ({ page }) => {
  await confirmAll(page);
  // A comma counts as a decimal mark: 12,5 is 12.50, or 1,250 cents. A trailing point adds
  // nothing, so 12. is 1,200 cents.
  for (const [text, cents] of [
    ['1250', 125_000],
    ['12,5', 1_250],
    ['12.', 1_200],
  ] as const) {
    await field(page, 'Rate').fill('');
    // Typed key by key, so the field passes through unfinished texts such as "12," and must not
    // rewrite them.
    await field(page, 'Rate').pressSequentially(text);
    await button(page, 'Save').click();
    await expectSaved(page, { rateCents: cents });
    await expect(field(page, 'Rate')).toHaveValue(text);
  }
  // From an Arabic keyboard.
  await field(page, 'Rate').fill('');
  await field(page, 'Rate').pressSequentially('\u0662\u0665\u066b\u0665');
  await expect(field(page, 'Rate')).toHaveValue('25.5');
  await button(page, 'Save').click();
  await expectSaved(page, { rateCents: 2_550 });
});

test('never saves an empty amount in place of one it can not read', async ({ page }) => {
  await confirmAll(page);
  await field(page, 'Rate').fill('250.000');
  // While the field is still being typed in, the button is off but nothing complains. The
  // complaint comes once the field is left.
  await expect(button(page, 'Save')).toBeDisabled();
  await expect(page.getByRole('alert')).toHaveCount(0);

  await page.keyboard.press('Tab');
  await expect(page.getByRole('alert')).toHaveText(COMPLAINT);
  await expect(field(page, 'Rate')).toHaveValue('250.000');
  await button(page, 'Save anyway').click();
  await expect(page.getByTestId('saved')).toBeEmpty();

  // Taking off one zero gives 250.00, which can be read, so the complaint goes and 25,000 cents
  // are saved.
  await field(page, 'Rate').press('Backspace');
  await expect(page.getByRole('alert')).toHaveCount(0);
  await button(page, 'Save').click();
  await expectSaved(page, { rateCents: 25_000 });
});

test('shows an amount that is set elsewhere', async ({ page }) => {
  await field(page, 'Rate').fill('300');
  // The field already says 300 in its own way, so the same amount from elsewhere leaves the text
  // alone. "a lot" stands for no amount and is replaced by 300.00.
  await button(page, 'Suggest $300').click();
  await expect(field(page, 'Rate')).toHaveValue('300');
  await field(page, 'Rate').fill('a lot');
  await button(page, 'Suggest $300').click();
  await expect(field(page, 'Rate')).toHaveValue('300.00');
  await expect(page.getByText(COMPLAINT)).toHaveCount(0);

  await field(page, 'Rate').fill('a lot');
  await button(page, 'Save anyway').click();
  await expect(page.getByRole('alert')).toHaveText(COMPLAINT);
  await button(page, 'Suggest $300').click();
  await expect(page.getByText(COMPLAINT)).toHaveCount(0);
});

test('keeps each amount with its row when a row goes', async ({ page }) => {
  await confirmAll(page);
  // Neither text is in the form an amount is normally written in, so a row that took over its
  // neighbour's text, or rebuilt it from the cents, would show.
  await field(page, 'Lunch cap').fill('22.');
  await field(page, 'Dinner cap').fill('3x');
  await button(page, 'Remove Breakfast').click();
  await expect(field(page, 'Lunch cap')).toHaveValue('22.');
  await expect(field(page, 'Dinner cap')).toHaveValue('3x');
  await expect(button(page, 'Save')).toBeDisabled();

  // The unreadable 3x goes with its row and no longer blocks the save.
  await button(page, 'Remove Dinner').click();
  await button(page, 'Save').click();
  await expectSaved(page, { caps: [{ meal: 'Lunch', cents: 2_200 }] });
});

test('asks for a look at each value that the app filled in', async ({ page }) => {
  await expect(page.getByText('Confirm 3 to save.')).toBeVisible();
  // Typing a value settles its flag just as the confirm button does, though without the word
  // "Confirmed", which is why the count below is 1.
  await field(page, 'Paid by').fill('Harbor Health');
  await expect(button(page, 'Confirm Paid by')).toHaveCount(0);
  await button(page, 'Confirm Rate').click();
  await expect(page.getByText('Confirmed')).toHaveCount(1);
  await page.getByRole('tab', { name: 'Per shift' }).click();
  await expect(page.getByText('Confirmed')).toHaveCount(2);

  // This flag is still open when Save is pressed, and the save goes through: an empty date does
  // not hold it back.
  await expect(button(page, 'Confirm Payment due')).toBeVisible();
  // The usual grey of an empty field can't be read on the ground of a flag.
  await expect(page.getByText('Select', { exact: true })).toHaveCSS('color', 'rgb(71, 84, 103)');
  await button(page, 'Save').click();
  await expectSaved(page, { payer: 'Harbor Health' });
  await expectSaved(page, { unit: 'shift' });
});

test('sets and clears dates', async ({ page }) => {
  await page.getByRole('button', { name: /^Start, Wed, Mar 5, 7:00 AM/ }).click();
  await page.getByLabel('Date', { exact: true }).fill('2025-03-08');
  await button(page, 'OK').click();
  await page.getByLabel('Time', { exact: true }).fill('19:30');
  await button(page, 'OK').click();
  await expect(page.getByRole('button', { name: 'Start, Sat, Mar 8, 7:30 PM' })).toBeVisible();
  // 7:30 PM on March 8 is 01:30 UTC on the 9th, six hours on. The due date below is a plain day
  // and must not shift like this.
  expect((await values(page)).start).toBe('2025-03-09T01:30:00.000Z');

  await expect(button(page, 'Clear Payment due')).toHaveCount(0);
  await page.getByRole('button', { name: 'Payment due, not set' }).click();
  await page.getByLabel('Date', { exact: true }).fill('2025-04-01');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Tue, Apr 1, 2025')).toBeVisible();
  expect((await values(page)).due).toBe('2025-04-01');
  await button(page, 'Clear Payment due').click();
  expect((await values(page)).due).toBeNull();
});

test('switches once for each tap, on the row or on the switch', async ({ page }) => {
  const row = page.getByRole('switch', { name: 'Invoiced, The payer has the bill' });
  // Near the left edge, away from the switch itself. The second click lands 15 pixels from the
  // right edge, on the switch, where a tap handled by both row and switch would toggle twice and
  // seem to do nothing.
  await row.click({ position: { x: 10, y: 10 } });
  await expect(row).toBeChecked();
  const { width = 0, height = 0 } = (await row.boundingBox()) ?? {};
  await row.click({ position: { x: width - 15, y: height / 2 } });
  await expect(row).not.toBeChecked();
  expect((await values(page)).invoiced).toBe(false);

  await row.focus();
  await page.keyboard.press('Enter');
  await expect(row).toBeChecked();
  await page.keyboard.press('Tab');
  // One Tab leaves the row, so the switch inside it is no second stop.
  await expect(field(page, 'Breakfast cap')).toBeFocused();
});
