/*
 * Checks that hours on call are paid at the call rate and worked hours at the full one. The first
 * test takes one shift from its title through a signed timesheet to the amount of an invoice. The
 * second brings in titles by a calendar feed and checks which are read as call, which as work and
 * which need an answer. Both set the rates on one assignment of the physician's state before
 * storing it: $200.00 an hour for work and $50.00 for call.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { serveApp } from './app-server';
import { connectFeed, feedOfMarch, serveFeed } from './served-feed';
import { andSave } from './stored-files';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';
/**
 * Must be an id that physician() gives; if none matches, the lookups below come back undefined and
 * the tests fail there.
 */
const ASSIGNMENT = 'assignment_24314_0';

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

test('home call is paid as call, from the shift over its timesheet to the invoice', async ({
  page,
}) => {
  const state = physician(TODAY, 2);
  const { pay } = state.assignments.find(({ id }) => id === ASSIGNMENT)!;
  Object.assign(pay!, { rateCents: 20_000, unit: 'hour', callRateCents: 5_000 });
  // Nothing else was worked for it.
  state.shifts = state.shifts.filter(({ assignmentId }) => assignmentId !== ASSIGNMENT);
  // A leftover timesheet or shift could add to the invoice, whose amount is checked to the cent at
  // the end.
  state.timesheets = state.timesheets.filter(({ assignmentId }) => assignmentId !== ASSIGNMENT);
  await page.context().clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(page.context(), state);

  // The day before today, so the shift is over and its hours can be signed.
  await page.goto(`/shift/new?startDate=2026-03-09&assignmentId=${ASSIGNMENT}`);
  const onCall = page.getByRole('switch', { name: 'On call' });
  await expect(onCall).not.toBeChecked();
  await page.getByRole('textbox', { name: 'Title' }).fill('GI call');
  // The switch followed the title, without a click. The clicks below then show that the user can
  // overrule it, and that the rate changes with it.
  await expect(onCall).toBeChecked();
  await expect(page.getByText('12 h on call × $50.00/hr')).toBeVisible();
  await expect(page.getByText('Paid $50.00/hr, unless you are called in.')).toBeVisible();
  await onCall.click();
  await expect(page.getByText('12 h × $200.00/hr')).toBeVisible();
  await onCall.click();
  await andSave(page, () => press(page, 'Add shift'));

  await page.goto(`/timesheets/${ASSIGNMENT}`);
  await press(page, /^Mar 8 .*1 shift · 12 h on call scheduled/);
  await press(page, /^Mon, Mar 9.*7:00 AM.*7:00 PM · 12 h on call/);
  await page.getByRole('textbox', { name: 'Hours worked' }).fill('3');
  // Of the 12 hours on call, 3 were worked, so 9 remain as call. \s allows for spaces that do not
  // break.
  await expect(page.getByText(/7:00\sPM\s·\s9\sh\son\scall/)).toBeVisible();
  await page.getByLabel('Approver types their name').fill('Ada Quist');
  await page.getByRole('switch', { name: 'I confirm these times are accurate' }).click();
  await andSave(page, () => press(page, 'Sign and approve'));
  await expect(page.getByRole('heading', { name: 'Approved · 3 h worked' })).toBeVisible();

  await page.goto(`/invoice/new?assignmentId=${ASSIGNMENT}`);
  // 3 worked hours at $200.00 are $600.00, and 9 on call at $50.00 are $450.00.
  await expect(page.getByRole('textbox', { name: /^Amount/ })).toHaveValue('1050.00');
});

test('a shift whose title denies call is paid as work, and where it says both, the user is asked', async ({
  page,
}) => {
  const context = page.context();
  const { session, onboarded, assignments, hospitals } = physician(TODAY, 2);
  const assignment = assignments.find(({ id }) => id === ASSIGNMENT)!;
  // Stretched to the end of March so that the shifts of the 12th to the 15th fall within it.
  Object.assign(assignment, { endDate: '2026-03-31' });
  Object.assign(assignment.pay!, { rateCents: 20_000, unit: 'hour', callRateCents: 5_000 });
  // The feed names the hospital just as it is stored, so that its shifts find this assignment and
  // its pay.
  const location = hospitals.find(({ id }) => id === assignment.hospitalId)!.name;
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, { session, onboarded, assignments: [assignment], hospitals });
  await serveApp(context);
  const titles = ['ICU - No Call', 'GI call', 'Rounds + call', 'Clinic/call'];
  // replace with a string changes the first match only. Each step therefore uses up one 'ER
  // shift', and the titles go to the four events in order. A title that itself contained those
  // words would be overwritten by the next.
  await serveFeed(context, () =>
    titles.reduce(
      (feed, title) => feed.replace('ER shift', title),
      feedOfMarch({ 12: location, 13: location, 14: location, 15: location }),
    ),
  );
  await connectFeed(page);
  const question = page.getByText('Title says “call” beside work: is all of it on call?');
  // Rounds + call and Clinic/call name work beside call. The title that denies call and the plain
  // call title raise no question.
  await expect(question).toHaveCount(2);
  // Answers for Rounds + call. Clinic/call is accepted with its question open and is then paid as
  // work.
  await page.getByRole('button', { name: 'Confirm type: Call' }).first().click();
  await expect(question).toHaveCount(1);
  await andSave(page, () => press(page, 'Accept (4)'));
  for (const [title, pay] of [
    ['ICU - No Call', '12 h × $200.00/hr'],
    ['GI call', '12 h on call × $50.00/hr'],
    ['Rounds + call', '12 h on call × $50.00/hr'],
    ['Clinic/call', '12 h × $200.00/hr'],
  ] as const) {
    await page.goto('/shifts');
    // A plus sign would mean repetition in a pattern, so a dot stands for it. The other signs in
    // these titles need no such care.
    await press(page, new RegExp(`^${title.replace('+', '.')}`));
    await expect(page.getByText(pay)).toBeVisible();
  }
});
