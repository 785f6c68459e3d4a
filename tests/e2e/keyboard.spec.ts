/*
 * Walks through the app in a browser by key press and checks where the focus lands, then checks
 * what screens tell a screen reader and which titles they bear. The tests put generated records in
 * storage before they open a page, so the screens have known shifts and receipts to show. Where
 * the exact next stop matters, Tab is pressed once and the focus is checked; where it doesn't, a
 * shared helper presses Tab until a name matches. The browser's clock starts on the same day that
 * the records are built for, which keeps names such as “Uber, Jan 17” the same on each run.
 */
import { expect, type Page } from '@playwright/test';
import type { Id } from '@/domain/values/id';
import { test } from '../browser-test';
import { physician } from '../physician';
import { SCREEN_ROUTES } from '../screen-routes';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/** Presses Tab until this has the focus. */
async function tabTo(page: Page, name: RegExp): Promise<void> {
  // Gives the label of the focused element, or else its text, or an empty string if nothing has
  // the focus. This is simpler than the accessible name that a role query uses, so patterns for
  // tabTo must fit the label or the whole text. A stop inside an aria-hidden part throws, which
  // ends the search at once instead of passing over it.
  const nameOfFocused = () =>
    page.evaluate(() => {
      const focused = document.activeElement;
      if (focused?.closest('[aria-hidden=true]')) throw new Error('The Tab key stops out of sight');
      return focused?.getAttribute('aria-label') ?? focused?.textContent ?? '';
    });
  // The limit turns a focus trap, or a control that Tab can't reach, into a clear error instead of
  // an endless loop. Tab is pressed before the first look, so an element that already has the
  // focus doesn't count until Tab comes round to it again.
  for (let presses = 0; presses < 90; presses += 1) {
    await page.keyboard.press('Tab');
    if (name.test(await nameOfFocused())) return;
  }
  throw new Error(`No Tab leads to ${name}`);
}

test.beforeEach(async ({ context }) => {
  // Must run before a page opens, so that the app sees this time from its first script on. It also
  // puts timers under the test's control, which the runFor call further down relies on.
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
});

test('a keyboard finds its way to a receipt far down the list, and back', async ({
  context,
  page,
}) => {
  // Takes the allocations out of the state, so that the receipts start without links to shifts.
  const { allocations: _linked, ...unmatched } = physician(TODAY, 36);
  await storeState(context, unmatched);
  await page.goto('/');
  await expect(button(page, /^Next shift/)).toBeVisible();
  await tabTo(page, /^Receipts, /);
  await page.keyboard.press('Enter');
  await expect(button(page, /^Shell, Mar/)).toBeVisible();
  await expect(page).toHaveTitle('Receipts');
  await tabTo(page, /^Search$/);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('searchbox', { name: 'Search your records' })).toBeFocused();
  await page.goBack();
  // Going back must return the focus to the button that opened the search, not to the top of the
  // page. The next tabTo then goes on from there.
  await expect(button(page, /^Search$/)).toBeFocused();
  await tabTo(page, /^Uber, Jan 17/);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Uber' })).toBeFocused();
  await expect(page).toHaveTitle('Receipt');

  // Opening the receipt put the focus on its heading, so one step backwards reaches the control
  // ahead of it, and Enter there leads back to the list.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  await expect(button(page, /^Uber, Jan 17/)).toBeFocused();
  await expect(page).toHaveTitle('Receipts');

  // One Tab from the receipt just visited must reach its neighbour, which shows that the place in
  // the list was kept and not merely the screen.
  await page.keyboard.press('Tab');
  await expect(button(page, /^Delta Air Lines, Jan 16/)).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Delta Air Lines' })).toBeFocused();
  await tabTo(page, /Delete receipt$/);
  await page.keyboard.press('Enter');
  await expect(button(page, 'Cancel')).toBeFocused();
  await page.keyboard.press('Tab');
  // A string name matches any part of a button's name, so “Delete receipt” fits as well. The last
  // match is the button of the question that has just opened.
  await expect(button(page, 'Delete').last()).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(button(page, /^Delta Air Lines, Jan 16/)).toBeHidden();
  await expect(page).toHaveTitle('Receipts');

  // The focused row is gone now. The next stops must be “Undo” and then the row after the deleted
  // one, so the place in the list has to outlive the element that held it.
  await page.keyboard.press('Tab');
  await expect(button(page, 'Undo: 1 receipt deleted')).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(button(page, /^Hertz, Jan 16/)).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Hertz' })).toBeFocused();
  await tabTo(page, /Choose/);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Match to shifts' })).toBeFocused();
  await tabTo(page, /Not for any assignment/);
  await page.keyboard.press('Enter');
  await expect(page).toHaveTitle('Receipt');
  // The choice led back to the receipt, where “Undo” must again be one Tab away. Undoing then puts
  // the focus on the “Choose” button, which is there again.
  await page.keyboard.press('Tab');
  await expect(button(page, /^Undo: Hertz dismissed/)).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(button(page, /^Choose/)).toBeFocused();
});

test('“Undo” is the next stop after a shift is linked, and the one after it leads back', async ({
  context,
  page,
}) => {
  await storeState(context, physician(TODAY));
  await page.goto('/');
  const parking = button(page, /^Link Airport Parking/);
  const uber = button(page, /^Link Uber/);
  await expect(parking).toBeVisible();
  await tabTo(page, /^Link Airport Parking/);
  // Presses the key without letting go. A later down of the same key then arrives as a repeat, as
  // it does from a key that is held.
  await page.keyboard.down('Enter');
  await expect(parking).toHaveCount(0);
  // Moves the clock on by 14 seconds and fires the timers that fall due, so “Undo” must still be
  // on offer after that time.
  await context.clock.runFor(14_000);
  await page.keyboard.press('Tab');
  await expect(button(page, /^Undo: Airport Parking linked/)).toBeFocused();
  // Held down all the while.
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  // The repeated Enter landed on “Undo”, yet the shift must stay linked: a key held since the
  // first press may not take back what that press did.
  await expect(parking).toHaveCount(0);
  await page.keyboard.press('Tab');
  await expect(uber).toBeFocused();

  await page.keyboard.press('Enter');
  await expect(uber).toHaveCount(0);
  await page.keyboard.press('Tab');
  await expect(button(page, /^Undo: Uber linked/)).toBeFocused();
  // This is a fresh press, unlike the held one above, so it does undo. The link button returns,
  // and Tab must lead to it.
  await page.keyboard.press('Enter');
  await expect(uber).toBeVisible();
  await page.keyboard.press('Tab');
  await expect(uber).toBeFocused();
  await expect(page).toHaveTitle('Today');
});

test('after Enter in a text field, Tab goes on from there', async ({ context, page }) => {
  await storeState(context, physician(TODAY, 1));
  await page.goto('/receipts');
  const search = page.getByRole('searchbox', { name: 'Search receipts' });
  await search.fill('uber');
  await search.press('Enter');
  // Enter takes the focus out of the field. The browser still has to remember the place, or the
  // next Tab would begin at the top of the page instead of at the clear button.
  await expect(search).not.toBeFocused();
  await page.keyboard.press('Tab');
  await expect(button(page, 'Clear Search receipts')).toBeFocused();
});

test('Enter chooses as the space bar does', async ({ context, page }) => {
  await storeState(context, physician(TODAY, 1));
  await page.goto('/receipts');
  await button(page, 'Select').press('Enter');
  const receipt = page.getByRole('checkbox', { name: /^Uber, Mar 3/ });
  // A browser's own checkbox answers to the space bar but not to Enter, so the app has to add
  // this. Space then clears the same box, which shows that each key toggles it once.
  await receipt.press('Enter');
  await expect(receipt).toBeChecked();
  await receipt.press(' ');
  await expect(receipt).not.toBeChecked();
});

test('a finger sees no frame, on the way to a screen or back', async ({ context, page }) => {
  await storeState(context, physician(TODAY));
  await page.goto('/');
  const shift = button(page, /^Next shift/);
  await shift.click();
  const title = page.getByRole('heading', { name: 'Shift', exact: true });
  await expect(title).toBeFocused();
  // The title takes the focus for the sake of screen readers, but after a tap no outline may show.
  // The same holds for the button that gets the focus on the way back.
  await expect(title).toHaveCSS('outline-style', 'none');
  await page.goBack();
  await expect(shift).toBeFocused();
  await expect(shift).toHaveCSS('outline-style', 'none');
});

test('figures and tabs say by ear what they are', async ({ context, page }) => {
  await storeState(context, physician(TODAY));
  await page.goto('/offers');
  const cell = page.getByRole('group', { name: /^Net per hour, Red Cedar Hospital: \$\d+\.\d\d/ });
  await expect(cell).toBeVisible();

  await page.goto('/');
  // The page can hold more than one tab list; the last one is the app's main navigation.
  const tabs = page.getByRole('tablist').last().getByRole('tab');
  await expect(tabs).toHaveCount(5);
  const names = ['Today', 'Shifts, 5 to review', 'Receipts, 4 unmatched', 'Reports', 'Settings'];
  for (const [at, name] of names.entries()) await expect(tabs.nth(at)).toHaveAccessibleName(name);
});

test('each screen has one title, and names the page without a word of the user’s', async ({
  context,
  page,
}) => {
  // Triples the time limit, as the loop below loads a page for each route.
  test.slow();
  const state = physician(TODAY);
  const { assignments, shifts, receipts, trips, timesheets, offers, credentials } = state;
  const first = (records: readonly { id: Id }[]) => records[0]!.id;
  const billed = assignments.find(({ invoices = [] }) => invoices.length > 0)!;
  const invoiceId = first(billed.invoices!);
  // Keyed by the first part of a route, which says what kind of record the route's parameter
  // stands for. A closeout and a list of timesheets both take an assignment's id, and a match
  // takes a receipt's.
  const ids: Readonly<Record<string, string>> = {
    assignment: first(assignments),
    closeout: first(assignments),
    cme: first(state.cmeActivities),
    credential: first(credentials),
    deposit: first(state.deposits),
    invoice: invoiceId,
    match: first(receipts),
    offer: first(offers),
    receipt: first(receipts),
    shift: first(shifts),
    timesheet: first(timesheets),
    timesheets: first(assignments),
    trip: first(trips),
  };
  const payer = state.payerProfiles[0]!.payer;
  // The same query goes to all the routes, so those that read a payer, an assignment or an invoice
  // from it find one that belongs together.
  const query = new URLSearchParams({ payer, assignmentId: billed.id, invoiceId });
  const words = [
    payer,
    ...state.hospitals.map(({ name }) => name),
    ...receipts.map(({ merchant }) => merchant),
    ...shifts.map(({ title }) => title),
  ];

  await storeState(context, state);
  const others: [name: string, heading: string][] = [];
  for (const route of SCREEN_ROUTES) {
    // Turns a route's file path into an address: “(tabs)/index” becomes an empty path, and
    // “receipt/[id]” becomes “receipt/” and the first receipt's id. A kind that is absent from the
    // table gets “none”. One parameter is filled in, so a route with two would keep the second
    // bracket.
    const path = route
      .replace('(tabs)/', '')
      .replace(/(^|\/)index$/, '')
      .replace(/\[\w+\]/, encodeURIComponent(ids[route.split('/')[0]!] ?? 'none'));
    await page.goto(`/${path}?${query}`);
    const title = page.getByRole('heading', { level: 1 });
    await expect(title, route).toHaveCount(1);
    // These checks wait for the screen to settle. The title and heading below are read once
    // without a retry, so reading them earlier could catch a screen that is still loading.
    await expect(page.getByLabel('Loading', { exact: true }), route).toHaveCount(0);
    await expect(page, route).not.toHaveTitle(/^(Velno)?$/);
    const [name, heading] = [await page.title(), await title.innerText()];
    // Comparing the list of words found, not a yes or no, makes a failure show which word got into
    // the title; the route is given as the message.
    expect(
      words.filter((word) => name.includes(word)),
      route,
    ).toEqual([]);
    // Pairs are collected in the order of the routes, so the expected list below depends on that
    // order too.
    if (name !== heading) others.push([name, heading]);
  }
  // Only these are called as their records are.
  expect(others).toEqual([
    ['Payer billing', payer],
    ['Receipt', receipts[0]!.merchant],
    ['Timesheet', expect.stringMatching(/\d – /)],
  ]);
});
