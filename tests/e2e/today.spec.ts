/*
 * Checks which cards the start page shows for a given state, and where their buttons lead. Before
 * each test the clock is set to 11:00 AM Central on a Tuesday; the test then stores its own state
 * and opens the page, in this order. States are cut from what `physician` gives: a test keeps the
 * parts it needs and overrides or leaves out the rest. Some tests then move the clock or go
 * through a form, and expect the cards to follow.
 */
import { expect, type Page } from '@playwright/test';
import { blockOf } from '@/domain/calendar/test-world/records';
import { candidateOf } from '@/domain/shifts/test-records';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

/**
 * A string matches a part of the heading here, in upper or lower case, unlike the exact names that
 * some tests ask for.
 */
const card = (page: Page, title: string | RegExp) => page.getByRole('heading', { name: title });

test.beforeEach(async ({ context, page }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await page.setViewportSize({ width: 390, height: 2_400 });
});

test('a receipt finds its shift with one tap, and all of today follows', async ({
  context,
  page,
}) => {
  await storeState(context, physician(TODAY));
  await page.goto('/');
  await expect(page.getByRole('button', { name: /^Next shift\. Now\. Tue, Mar 10/ })).toBeVisible();
  await expect(card(page, 'Unmatched receipts · 4')).toBeVisible();
  await expect(page.getByLabel('Expenses owed, $5,951.82')).toBeVisible();

  // The amount on this button is what the total has to gain: $5,951.82 and $100.80 make $6,052.62.
  // Undo has to bring back both the button and the old total.
  const link = page.getByRole('button', { name: 'Link Airport Parking, $100.80, to ED day shift' });
  await link.click();
  await expect(card(page, 'Unmatched receipts · 3')).toBeVisible();
  await expect(link).toHaveCount(0);
  await expect(page.getByLabel('Expenses owed, $6,052.62')).toBeVisible();

  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(link).toBeVisible();
  await expect(page.getByLabel('Expenses owed, $5,951.82')).toBeVisible();
});

test('shows no card that has nothing to say', async ({ context, page }) => {
  const data = physician(TODAY);
  const past = data.candidates.map((one, i) => {
    // Spreads the candidates over Feb 1 to 9 and begins again at the first for the tenth, so the
    // day stays a single digit after the 0. Replacing the hour gives each an end ten hours after
    // its start, well before today.
    const start = `2026-02-0${(i % 9) + 1}T13:00:00.000Z`;
    return { ...one, event: { ...one.event, start, end: start.replace('T13', 'T23') } };
  });
  const { session, onboarded, calendar } = data;
  await storeState(context, { session, onboarded, calendar, candidates: past });
  await page.goto('/');
  // A list asks for exactly these headings in this order, so a card that turns up without content
  // fails the test.
  await expect(page.getByRole('heading')).toHaveText([
    'Today',
    'Track what you’re owed',
    'Upcoming shifts',
    'No upcoming shifts',
  ]);
});

test('leads to one worked shift after the other that has no assignment', async ({
  context,
  page,
}) => {
  const { session, onboarded, calendar, hospitals, assignments, shifts } = physician(TODAY, 1);
  // The empty place skips the second hospital.
  const [alder, , clinic] = hospitals;
  // A worked-day shift that belongs to no assignment. Its date serves as its id, so two shifts on
  // one date would clash.
  const loose = (date: string, hospital = alder) => ({
    ...shifts[0]!,
    id: date,
    title: 'ED day',
    start: `${date}T13:00:00.000Z`,
    end: `${date}T23:00:00.000Z`,
    assignmentId: undefined,
    hospitalId: hospital!.id,
  });
  const february = {
    ...assignments[0]!,
    hospitalId: alder!.id,
    title: 'February',
    startDate: '2026-02-02',
    endDate: '2026-02-13',
    status: 'closed',
  };
  // Three of these five count as 'to assign': Feb 4, 5 and 28. The one at the third hospital and
  // the one that is still to come, on Mar 11, do not.
  await storeState(context, {
    session,
    onboarded,
    calendar,
    hospitals,
    assignments: [february],
    shifts: [
      loose('2026-02-04'),
      loose('2026-02-05'),
      loose('2026-02-28'),
      loose('2026-03-09', clinic),
      loose('2026-03-11'),
    ],
  });
  await page.goto('/');
  // The count is part of the name, so finding the next row also proves that the step before it has
  // taken one shift off.
  const row = (count: string) =>
    page.getByRole('button', { name: `${count} to assign, Without an assignment, no pay is` });
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

  await row('3 shifts').click();
  // Feb 4 lies within the dates of the closed assignment at the same hospital, so the form
  // proposes it and saving is enough.
  await expect(button(/^Assignment, February/)).toBeVisible();
  await button('Save').click();

  await row('2 shifts').click();
  await button('Delete shift').click();
  await button('Delete').click();

  await row('1 shift').click();
  // Feb 28 lies outside of February's assignment, which ends on the 13th. The shift leads to a new
  // assignment instead, with its own date as the start.
  await expect(page.getByRole('button', { name: /^Start date, .*Feb 28/ })).toBeVisible();
  await button('Create assignment').click();
  await expect(card(page, 'Upcoming shifts')).toBeVisible();
  await expect(page.getByText(/to assign/)).toHaveCount(0);
});

test('an assignment without shifts is told, and gets the shift that is added there', async ({
  context,
  page,
}) => {
  const { session, onboarded, calendar, hospitals, assignments } = physician(TODAY);
  // The week began yesterday. The shift that is added has to start today, Mar 10, and not on the
  // first day of the assignment.
  const week = { title: 'GI call week', startDate: '2026-03-09', endDate: '2026-03-15' };
  const call = { ...assignments[0], ...week, id: 'call', status: 'active' };
  await storeState(context, { session, onboarded, calendar, hospitals, assignments: [call] });
  await page.goto('/');
  await expect(
    page.getByText('“GI call week” has no shifts yet. Add them, and their pay and receipts count.'),
  ).toBeVisible();
  await page.getByRole('button', { name: 'Add shift', exact: true }).click();
  await expect(page.getByRole('button', { name: /^Assignment, GI call week/ })).toBeVisible();
  await expect(page.getByRole('button', { name: /^Starts, Tue, Mar 10/ })).toBeVisible();
});

/** A week of March that stands in the calendar as one entry, in an assignment of the whole month. */
function bookedWeek() {
  const { session, onboarded, calendar, hospitals, assignments, shifts } = physician(TODAY);
  const days = { startDate: '2026-03-01', endDate: '2026-03-31' };
  const march = { ...assignments[0]!, ...days, id: 'march', title: 'March', status: 'active' };
  // Comes after the booked week but in the same assignment. March as a whole therefore has a
  // shift, and only the days of the calendar entry are without one.
  const late = { ...shifts[0]!, id: 'late', assignmentId: 'march', hospitalId: undefined };
  const times = { start: '2026-03-29T12:00:00.000Z', end: '2026-03-30T00:00:00.000Z' };
  const event = blockOf('2026-03-16', '2026-03-23', { title: 'Locums 7on' });
  const found = { id: 'week', event, reasons: [], discoveredAt: event.updated };
  return {
    session,
    onboarded,
    calendar,
    hospitals,
    assignments: [march],
    shifts: [{ ...late, ...times }],
    assignmentSuggestions: [{ ...found, status: 'accepted', assignmentId: 'march' }],
  };
}

test('a booked week without shifts is told below the shifts that come after it', async ({
  context,
  page,
}) => {
  await storeState(context, bookedWeek());
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Days without shifts' })).toBeVisible();
  await expect(page.getByText(/^“Locums 7on” has no shifts yet\./)).toBeVisible();
  await page.getByRole('button', { name: 'Add shift', exact: true }).click();
  await expect(page.getByRole('button', { name: /^Assignment, March/ })).toBeVisible();
  // The entry is still ahead, so its first day is proposed and not today.
  await expect(page.getByRole('button', { name: /^Starts, Mon, Mar 16/ })).toBeVisible();
  // The same name stands on the button that opens the form and on the one that saves it.
  await page.getByRole('button', { name: 'Add shift', exact: true }).click();
  // Waits for the start page first. The next check would also pass on a page that does not have
  // the text at all.
  await expect(page.getByText('Upcoming shifts')).toBeVisible();
  await expect(page.getByText('Days without shifts')).toBeHidden();
});

test('a booked week is also told where only possible shifts come after it', async ({
  context,
  page,
}) => {
  const candidates = [candidateOf('found', '2026-03-28 12:00', '2026-03-28 20:00')];
  // `shifts` comes after the spread in order to replace the late shift, which leaves a candidate
  // on Mar 28 as the one thing after the booked week.
  await storeState(context, { ...bookedWeek(), shifts: [], candidates });
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'No confirmed shifts yet' })).toBeVisible();
  await expect(page.getByText(/^“Locums 7on” has no shifts yet\./)).toBeVisible();
});

test('a calendar that lost its access says so where the day begins', async ({ context, page }) => {
  const { calendar, ...data } = physician(TODAY);
  await storeState(context, { ...data, calendar: { ...calendar, state: 'needs_reauth' } });
  await page.goto('/');
  await expect(page.getByRole('button', { name: /^Reconnect Google Calendar/ })).toBeVisible();
});

test('moves on with the shifts, also when one ends before another that began earlier', async ({
  context,
  page,
}) => {
  const data = physician(TODAY);
  // The shift of today that is already running at 16:00 UTC. The call is laid over it, from 15:00
  // to 18:00.
  const [day] = data.shifts.filter(({ start }) => start.startsWith(TODAY));
  if (!day) throw new Error('The physician works today.');
  const end = `${TODAY}T18:00:00.000Z`;
  const call = {
    ...day,
    id: 'call',
    title: 'Telehealth call',
    start: `${TODAY}T15:00:00.000Z`,
    end,
  };
  await storeState(context, { ...data, shifts: [...data.shifts, call] });
  await page.goto('/');
  const upcoming = page.getByRole('button', { name: 'Telehealth call' });
  await expect(upcoming).toBeVisible();
  // Moves to 18:01 UTC, one minute after the call ended, while the longer shift goes on. `runFor`
  // fires the timers on the way, so the page has to update itself without a reload.
  await context.clock.runFor('02:01:00');
  await expect(upcoming).toHaveCount(0);
  await expect(page.getByRole('button', { name: /^Next shift\. Now/ })).toBeVisible();
  // At 00:01 UTC it is 7:01 PM Central, still Mar 10. Today's shift is over, and the next one is
  // called tomorrow's.
  await context.clock.runFor('06:00:00');
  await expect(page.getByRole('button', { name: /^Next shift\. Tomorrow/ })).toBeVisible();
});

test('who never closes an assignment still finds the next shifts, and the pay to ask for', async ({
  context,
  page,
}) => {
  const data = physician(TODAY);
  // The expenses of one were sent before anybody was asked for its pay.
  const unpaid = { status: 'submitted', invoices: [] };
  const assignments = data.assignments.map((one) => ({
    ...one,
    ...(one.id === 'assignment_24313_0' ? unpaid : { status: 'active' }),
  }));
  await storeState(context, { ...data, assignments });
  await page.goto('/');
  const toClose = page.getByRole('button', { name: /ready to close out|invoice not sent/ });
  // The short list shows four to close beside the submitted one. Opened, it has eleven of them,
  // and the submitted one makes twelve.
  await expect(toClose).toHaveCount(4);
  await expect(page.getByRole('button', { name: /Submitted · .* not invoiced/ })).toBeVisible();
  await page.getByRole('button', { name: 'Show all 12' }).click();
  await expect(toClose).toHaveCount(11);
});
