/*
 * Walks through the screen that turns calendar events into shifts: what is ticked there, what is
 * accepted, ignored or restored, and to which assignment the accepted shifts go. Before each test
 * the clock is fixed, the usual records are stored and the review is opened; a test that needs
 * other records stores them over these and loads a page again. The number in “Accept (n)” or
 * “Ignore (n)” is that of the ticked events, so the tests read the selection from it.
 */
import { expect, type Page } from '@playwright/test';
import type { Shift } from '@/domain/records/shift';
import { test } from '../browser-test';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
/**
 * A string finds every button that has it somewhere in its name, so “Ignore” would find “Ignore
 * (2)” as well.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const tick = (page: Page, name: RegExp) => page.getByRole('checkbox', { name });

/** Events that may be shifts, one on each day from tomorrow on. */
function foundDays(count: number, titleOf: (day: number) => string) {
  // The first of the usual candidates lends what isn't set below, its inference included, so the
  // events differ in id, title and time alone.
  const call = physician(TODAY).candidates[0]!;
  return Array.from({ length: count }, (_, day) => {
    // Month 2 is March, and Date.UTC carries over what is too large: day 21 asks for March 32 and
    // gets April 1, and hour 24 is the midnight that ends the day. Day 0 thus lasts from 12:00 to
    // 24:00 UTC on March 11, which is 7:00 to 19:00 in Chicago.
    const at = (hour: number) => new Date(Date.UTC(2026, 2, 11 + day, hour)).toISOString();
    const event = { externalId: `found${day}`, title: titleOf(day), start: at(12), end: at(24) };
    return { ...call, id: `found${day}`, event: { ...call.event, ...event } };
  });
}

// The names that the tests look for hold local dates, so the zone mustn't depend on the machine.
test.use({ timezoneId: 'America/Chicago' });

test.beforeEach(async ({ context, page }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, physician(TODAY));
  await page.goto('/review');
});

test('the review ends once all that it shows is decided', async ({ page }) => {
  await button(page, 'Past suggestions (1)').click();
  // The call and the nights start out ticked, so these clicks take them off, and the count falls
  // to 0.
  await tick(page, /Backup call, Thu, Mar 12/).click();
  // The head of a run stands for all its nights.
  await tick(page, /Nights @ St. Brendan Mar 28/).click();
  await expect(button(page, 'Accept (0)')).toBeDisabled();
  // Ticks the run again, which brings back its three nights with one click.
  await tick(page, /Nights @ St. Brendan Mar 28/).click();

  await button(page, 'Accept (3)').click();
  await expect(page.getByRole('alert').filter({ hasText: '3 shifts added' })).toBeVisible();
  await expect(tick(page, /Nights/)).toHaveCount(0);
  // It was not ticked when the others were accepted, so it is still on the list.
  await expect(tick(page, /ED cover/)).not.toBeChecked();

  await tick(page, /Backup call/).click();
  await tick(page, /ED cover/).click();
  await button(page, 'Ignore (2)').click();
  // The page is loaded anew right after this, so the change has to be in the store by then.
  await andSave(page, () => button(page, /Just these events/).click());
  await expect(page).not.toHaveURL(/review/);

  await page.goto('/review');
  await expect(page.getByRole('heading', { name: 'One more thing to confirm' })).toBeVisible();
  await button(page, 'Show 2 ignored').click();
  await button(page, 'Restore: Backup call').click();
  // It was no part of the first selection, so the user ticks it.
  await expect(button(page, 'Accept (0)')).toBeDisabled();
});

test('work that is over and was never accepted is ticked for who comes for it', async ({
  context,
  page,
}) => {
  // Two worked shifts are taken out of the records and come back as candidates, as if nobody had
  // accepted them.
  const { candidates, shifts, ...state } = physician(TODAY);
  const [found] = candidates;
  // ISO dates sort as text in the order of time: “2026-03-08T…” comes before “2026-03-09”, and
  // “2026-03-09T…” after it.
  const worked = shifts.filter(({ start, hospitalId }) => hospitalId && start < '2026-03-09');
  // The candidates keep the ids of their shifts, by which the filter below leaves those shifts out
  // of the stored ones.
  const missed = worked.slice(-2).map(({ id, title, location, start, end }) => ({
    ...found!,
    id,
    event: { ...found!.event, externalId: id, title, location, start, end },
    inference: {},
  }));
  const known = shifts.filter(({ id }) => !missed.some((one) => one.id === id));
  // What the user has left there before is no shift.
  const dinner = { ...missed[0]!.event, externalId: 'dinner', title: 'Dinner with the board' };
  // Four hours in the evening, 17:00 to 21:00 in Chicago, and in the past like the two shifts.
  const left = {
    ...missed[0]!,
    id: 'dinner',
    event: { ...dinner, start: '2026-02-25T23:00:00.000Z', end: '2026-02-26T03:00:00.000Z' },
  };
  await storeState(context, { ...state, shifts: known, candidates: [...missed, left] });
  await page.goto('/');
  // Two shifts and the dinner make three suggestions, of which the two shifts are ticked.
  await button(page, /^3 past suggestions/).click();
  await button(page, 'Accept (2)').click();
  await expect(page.getByRole('alert').filter({ hasText: '2 shifts added' })).toBeVisible();
  await expect(tick(page, /^Dinner/)).not.toBeChecked();
});

test('“Undo” brings back all that was ignored with a title, in the review and the calendar', async ({
  context,
  page,
}) => {
  // One title on March 11, 12 and 13.
  const candidates = foundDays(3, () => 'Mercy days');
  await storeState(context, { ...physician(TODAY), shifts: [], candidates, agendaView: 'month' });
  await page.goto('/calendar');
  const said = page.getByRole('alert');
  const inCalendar = button(page, /^Mercy days/);
  // One event is opened, and the choice by title takes the other two along.
  await inCalendar.first().click();
  await button(page, 'Ignore…').click();
  await button(page, /^Everything with this title/).click();
  await expect(said).toHaveText('3 events ignored');
  await expect(inCalendar).toHaveCount(0);
  // The review is loaded from the store next, so the undoing has to be saved first.
  await andSave(page, () => button(page, 'Undo').click());
  await expect(inCalendar).toHaveCount(3);

  await page.goto('/review');
  // All three start out ticked. Two are taken off, so the button counts 1, yet the choice by title
  // ignores those two as well.
  await tick(page, /^Mercy days, .*Mar 12/).click();
  await tick(page, /^Mercy days, .*Mar 13/).click();
  await button(page, 'Ignore (1)').click();
  await button(page, /^Everything with this title/).click();
  // All are decided, so the review is over.
  await expect(page).not.toHaveURL(/review/);
  await expect(said).toHaveText('3 events ignored');
  await andSave(page, () => button(page, 'Undo').click());
  await page.goto('/review');
  await expect(tick(page, /^Mercy days, /)).toHaveCount(3);
});

test('a year of found shifts is accepted as a whole, drawn or not', async ({ context, page }) => {
  const state = physician(TODAY);
  const found = foundDays(150, (day) => `Call ${day}`);
  // What may be a stored shift isn't ticked.
  const shifts = state.shifts.filter(({ start }) => start < TODAY);
  // The last of the usual candidates is the past suggestion. It isn't ticked, so the button below
  // says 150 and not 151.
  const candidates = [...found, state.candidates.at(-1)];
  await storeState(context, { ...state, candidates, shifts });
  await page.goto('/review');
  await expect(tick(page, /^Call/)).toHaveCount(150);
  await expect(button(page, 'Past suggestions (1)')).toBeVisible();

  // After the reload nothing waits for the rows, so the click may come before all of them are
  // drawn.
  await page.reload();
  await button(page, 'Accept (150)').click();
  // What the start itself saves may take until after that.
  const shiftsSaved = async () => ((await storedState(page)).shifts as Shift[]).length;
  await expect.poll(shiftsSaved, { timeout: 15_000 }).toBe(shifts.length + 150);
});

test('more events than are shown at once follow those that were decided', async ({
  context,
  page,
}) => {
  const candidates = foundDays(503, (day) => `Call ${day}`);
  await storeState(context, { ...physician(TODAY), shifts: [], candidates });
  await page.goto('/review');
  // The review shows 500 of the 503. With one taken off, 499 are accepted, and the 3 that had to
  // wait join the one that is left, which makes 4.
  await tick(page, /^Call 0,/).click();
  await button(page, 'Accept (499)').click();
  await expect(tick(page, /^Call/)).toHaveCount(4);
  // Those that moved up are ticked, while the one taken off stays so. It is accepted last, by
  // itself.
  await button(page, 'Accept (3)').click();
  await tick(page, /^Call 0,/).click();
  await button(page, 'Accept (1)').click();
  await expect(page).not.toHaveURL(/review/);
});

test('an assignment that was picked is for the shifts that were accepted with it', async ({
  page,
}) => {
  // The button has its present choice in its name, so finding it by that name also checks the
  // choice.
  const field = (choice: string) => button(page, `Add accepted shifts to, ${choice}`);
  // Four events are ticked at first; without the three nights one remains to be accepted.
  await tick(page, /Nights @ St. Brendan Mar 28/).click();
  await field('No assignment').click();
  await button(page, /^Lakeshore General March/).click();
  await button(page, 'Accept (1)').click();
  // These nights are at another hospital.
  await tick(page, /Nights @ St. Brendan Mar 28/).click();
  await expect(field('No assignment')).toBeVisible();
});

test('shifts of several assignments go where their cards say, or all to none', async ({ page }) => {
  const field = (choice: string) => button(page, `Add accepted shifts to, ${choice}`);
  await expect(field('No assignment')).toBeVisible();
  // Once one card is confirmed, the ticked shifts no longer share one destination, and the button
  // says “As shown for each”.
  await button(page, /Confirm assignment: Lakeshore General March/)
    .first()
    .click();
  await field('As shown for each').click();
  // This choice is for all ticked shifts, so it also overrides the card that was just confirmed.
  await button(page, 'No assignment').last().click();
  await expect(field('No assignment')).toBeVisible();
});

test('a shift that two assignments may have goes to neither before that is confirmed', async ({
  context,
  page,
}) => {
  const state = physician(TODAY);
  const march = state.assignments.find(({ title }) => title === 'Lakeshore General March')!;
  // A copy with the same hospital and end that starts on March 12. Of the two days found, March 11
  // lies before it, while March 12 falls within both assignments.
  const next = { ...march, id: 'next', title: 'Next block', startDate: '2026-03-12' };
  // With an empty inference, the candidates don't say beforehand which assignment is meant.
  const candidates = foundDays(2, () => 'Lakeshore General ED').map((one) => ({
    ...one,
    inference: {},
  }));
  const assignments = [...state.assignments, next];
  await storeState(context, { ...state, assignments, shifts: [], candidates });
  await page.goto('/review');
  const field = (choice: string) => button(page, `Add accepted shifts to, ${choice}`);
  await expect(field('As shown, unless it needs review')).toBeVisible();
  // The answer on one card settles the other as well, so the button can name a single assignment.
  await button(page, 'Confirm assignment: Lakeshore General March').click();
  await expect(field('Lakeshore General March')).toBeVisible();
});

test('shifts go to a closed assignment only in the open', async ({ context, page }) => {
  const state = physician(TODAY);
  const assignments = state.assignments.map((one) => ({ ...one, status: 'closed' }));
  const march = assignments.find(({ title }) => title === 'Lakeshore General March');
  // Such a value asks for no confirmation. The shift would go to the closed assignment without a
  // question, which is why the button has to name it.
  const sure = (value?: string) => ({ value, confidence: 0.9, needsReview: false, reason: '' });
  const inference = { hospitalId: sure(march?.hospitalId), assignmentId: sure(march?.id) };
  const candidates = state.candidates.slice(0, 1).map((call) => ({ ...call, inference }));
  await storeState(context, { ...state, assignments, candidates });
  await page.goto('/review');
  await expect(button(page, 'Add accepted shifts to, Lakeshore General March')).toBeVisible();
});

test('an assignment is made of a block of days, or stretched over it', async ({ page }) => {
  // exact leaves out the button with a count, which ignores the ticked events and not the block.
  await page.getByRole('button', { name: 'Ignore', exact: true }).click();
  await expect(page.getByText('Assignment dates')).toHaveCount(0);
  await button(page, 'Undo').click();
  await button(page, 'Attach to existing').click();
  // An assignment that covers the block is left as it is. The other one ends on Apr 13, before the
  // block does, so attaching moves its end to Apr 25.
  await page.getByRole('radio', { name: 'Mercy Valley Hospital April' }).click();
  await expect(page.getByText('Mercy Valley Hospital April already covers')).toBeVisible();
  await page.getByRole('radio', { name: 'Lakeshore General April' }).click();
  await expect(
    page.getByText('will run Apr 2 – Apr 25, 2026 (now Apr 2 – Apr 13, 2026).'),
  ).toBeVisible();
  // A click goes to the middle of an element unless told otherwise; this one goes near its top
  // left corner.
  await button(page, 'Close Attach to assignment').click({ position: { x: 9, y: 9 } });

  await button(page, 'Create assignment').click();
  await expect(page.getByRole('radio', { name: 'Mercy Valley Hospital' })).toBeChecked();
  await expect(page.getByText(/^Paid \$2,900\.00\/shift\. You can/)).toBeVisible();
  // The button that opened the form has the same name, so the last one in the page is taken.
  await button(page, 'Create assignment').last().click();
  await expect(page.getByText('Assignment dates')).toHaveCount(0);

  // The new assignment has to be on offer without a reload.
  await button(page, 'Add accepted shifts to, No assignment').click();
  await button(page, 'Rapid City week').click();
  await expect(button(page, 'Add accepted shifts to, Rapid City week')).toBeVisible();
});
