/*
 * Checks how a profile is shared with recruiters and withdrawn again, on the screen and on the
 * server side. A test first stores a state for the browser, then serves the app's routes, and
 * opens a page only after both. The long first test reads server.state to learn what has really
 * arrived, and breaks and mends single routes to see what the app does about a failed or a slow
 * request. It also moves the clock by hand, so that delayed work of the app runs without real
 * waiting.
 */
import { expect, type Page } from '@playwright/test';
import { DEFAULT_AVAILABILITY_PROFILE } from '@/domain/records/availability-profile';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

const sharing = (page: Page) => page.getByRole('switch', { name: /Visible to recruiters/ });
/**
 * Hidden buttons of the same name are passed over, as a click fails when its locator has several
 * matches. The `exact` option counts for strings alone; a RegExp decides by its own anchors.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).click();

test('the profile is confirmed, shared, kept up to date and withdrawn', async ({ page }) => {
  await page.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(page.context(), physician(TODAY, 3));
  const server = await serveApp(page.context());
  // A function and not a value, so that each poll reads what the server holds at that moment.
  const seen = () => server.state.publicProfile;
  await page.goto('/settings');
  await page.getByRole('button', { name: /^Get offers/ }).click();

  await sharing(page).click();
  await expect(page.getByText(/Confirm or change each one marked Check, then/)).toBeVisible();
  await press(page, 'OK');
  const suggestion = page.getByText('Suggested from your calendar');
  await expect(suggestion).toBeVisible();
  // The same dates again, but chosen.
  await press(page, /^Fill from calendar/);
  await page.clock.runFor(1_000);
  await page.goBack();
  await page.getByRole('button', { name: /^Get offers/ }).click();
  await expect(page.getByText('When you’re open', { exact: true })).toBeVisible();
  // The screen was left and opened again, so this shows that the choice was kept and not just
  // drawn.
  await expect(suggestion).toBeHidden();
  const marks = page.getByRole('button', { name: /^Confirm / });
  // A confirmed mark drops out of the list, so the first one is a new one in each round, and the
  // count is read again before every click.
  while ((await marks.count()) > 0) await marks.first().click();

  // Without a comma, the state is still being typed.
  await page.getByRole('textbox', { name: /^Also open to/ }).fill('alaska');
  await sharing(page).click();
  await press(page, 'Share');
  await expect(page.getByText('On · anonymous · updated just now')).toBeVisible();
  // What was typed as 'alaska', with no comma after it, has to arrive as the code AK. Other states
  // may stand beside it.
  expect(seen()).toMatchObject({ willingStates: expect.arrayContaining(['AK']) });

  await press(page, 'Remove AK');
  await page.getByRole('textbox', { name: /^Rate/ }).fill('300');
  // Leaving at once loses neither of them.
  await page.goBack();
  // The upload goes on after the screen is left, so this waits for it. The 300 typed are dollars,
  // kept as 30_000 cents. Once they are there, the removal of AK, made before, can be checked
  // without waiting.
  await expect.poll(seen).toMatchObject({ minRate: { cents: 30_000 } });
  expect(seen()?.willingStates).not.toContain('AK');

  await page.getByRole('button', { name: /^Get offers.*Visible to recruiters/ }).click();
  // What couldn't be uploaded is tried again on leaving, and not over and over before.
  const uploads = () => server.calls.filter((call) => call.startsWith('PUT /v1/availability'));
  await expect(page.getByText('On · anonymous · updated just now')).toBeVisible();
  server.breakRoute('PUT /v1/availability-profile', 'drops');
  await page.getByRole('checkbox', { name: 'Nights' }).click();
  await page.clock.runFor(1_000);
  await expect(page.getByText(/^Couldn’t update just now/)).toBeVisible();
  // Earlier steps have uploaded too, so the calls are compared with the count at this point and
  // not with a fixed number.
  const before = uploads().length;
  await page.clock.runFor(10_000);
  expect(uploads()).toHaveLength(before);
  server.mendRoutes();
  await page.goBack();
  await expect.poll(seen).toMatchObject({ shiftTimes: ['nights'] });

  // Who takes their time between clearing a rate and typing another is paid by the same unit.
  await page.getByRole('button', { name: /^Get offers.*Visible to recruiters/ }).click();
  await page.getByRole('tab', { name: 'Per shift' }).click();
  await page.goBack();
  await page.getByRole('button', { name: /^Get offers.*Visible to recruiters/ }).click();
  const rate = page.getByRole('textbox', { name: /^Rate/ });
  await rate.fill('');
  await page.clock.runFor(1_000);
  // An empty rate is no rate at all, not one of 0 cents, so the property has to be gone. The unit
  // goes from the server with it, yet the 2000 typed next must come back as 200_000 cents per
  // shift.
  await expect.poll(seen).not.toHaveProperty('minRate');
  await rate.fill('2000');
  await page.goBack();
  await expect.poll(seen).toMatchObject({ minRate: { cents: 200_000, unit: 'shift' } });

  await page.getByRole('button', { name: /^Get offers.*Visible to recruiters/ }).click();
  await expect(page.getByRole('textbox', { name: /^Rate/ })).toHaveValue('2000.00');
  server.breakRoute('DELETE /v1/availability-profile', 'drops');
  await sharing(page).click();
  // The switch is off at once, but the text admits that the server still has the summary until a
  // DELETE gets through.
  await expect(page.getByText('Off · removing your summary from our server…')).toBeVisible();
  server.mendRoutes();
  await page.goBack();
  await page.getByRole('button', { name: /^Get offers/ }).click();
  await expect(page.getByText('Off · this phone shares nothing')).toBeVisible();
  expect(seen()).toBeNull();

  // On a weak line, nobody has to wait for an upload before they can hide again.
  server.breakRoute('PUT /v1/availability-profile', 'waits');
  await sharing(page).click();
  await press(page, 'Share');
  await expect(page.getByText('Updating…')).toBeVisible();
  await sharing(page).click();
  await expect(page.getByText('Off · removing your summary from our server…')).toBeVisible();
  server.mendRoutes();
  await expect(page.getByText('Off · this phone shares nothing')).toBeVisible();
  await expect(page.getByText('Hidden from recruiters').first()).toBeVisible();
  // The upload that was held up must not have put the profile back after the removal.
  expect(seen()).toBeNull();
});

test('says that another phone has ended the sharing, until the user decides anew', async ({
  page,
}) => {
  // With nothing left in `unreviewed`, the switch leads straight to Share, without the confirming
  // that the first test goes through.
  const availabilityProfile = {
    ...DEFAULT_AVAILABILITY_PROFILE,
    endedElsewhere: true,
    editedAt: `${TODAY}T12:00:00.000Z`,
    unreviewed: [],
  };
  await storeState(page.context(), { ...physician(TODAY, 3), availabilityProfile });
  await serveApp(page.context());
  await page.goto('/get-offers');
  await expect(page.getByText('Off · your answers changed on another phone')).toBeVisible();
  await sharing(page).click();
  await press(page, 'Share');
  await expect(page.getByText(/^On · anonymous/)).toBeVisible();
  await sharing(page).click();
  await expect(page.getByText('Off · this phone shares nothing')).toBeVisible();
});

test('the settings ask for new dates once the last open one is over', async ({ page }) => {
  await page.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  // The range includes its last day: on March 10 the row still says that the user is visible, and
  // 24 hours later the range is over. The page isn't loaded again in between, so the row has to
  // notice the new day by itself.
  const availabilityProfile = {
    ...DEFAULT_AVAILABILITY_PROFILE,
    visibility: 'anonymous' as const,
    openRanges: [{ from: '2026-02-02', to: TODAY }],
    editedAt: '2026-02-02T12:00:00.000Z',
    unreviewed: [],
  };
  await storeState(page.context(), { ...physician(TODAY, 3), availabilityProfile });
  await serveApp(page.context());
  await page.goto('/settings');
  const row = page.getByRole('button', { name: /^Get offers/ });
  await expect(row).toContainText('Visible to recruiters, anonymously');
  await page.clock.runFor('24:00:00');
  await expect(row).toContainText('Your open dates are over: add new ones');
});
