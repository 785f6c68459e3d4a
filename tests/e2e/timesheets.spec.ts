/*
 * Drives the timesheet pages in a browser, from starting a week to signing, reopening and deleting
 * it, and through the cases that hold a week back. Each test goes through `open`, which sets the
 * clock, stores the state of a physician and then loads a path. A test that needs another
 * situation passes a function that changes this state before it is stored. The expected totals
 * rest on shifts of 12 hours: five in the first week make 60 h, four in the second make 48 h.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storedState, storeState } from './stored-state';

/** The first week of this assignment is a draft, the second one isn't started. */
const TODAY = '2026-03-10';
const ASSIGNMENT = 'assignment_24314_0';
const DRAFT = `/timesheet/timesheet_${ASSIGNMENT}_2026-03-02`;

type State = ReturnType<typeof physician>;

/**
 * The clock and the state have to be in place before `goto`, because the app reads both as it
 * loads. 16:00 UTC is 11:00 AM in Central time on this day. `change` may alter the state in place
 * or build a new one, but it has to return it, as the returned value is what gets stored.
 */
async function open(page: Page, path: string, change = (state: State) => state): Promise<void> {
  const context = page.context();
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, change(physician(TODAY, 2)));
  await page.goto(path);
}

/**
 * A string has to be the whole name, so that 'Delete' does not also find 'Delete timesheet', nor
 * 'Reopen' find 'Reopen for edits'. Playwright refuses to click when two buttons match. A pattern
 * sets its own limits with ^ and $.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

const title = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

/**
 * Signs with one stroke of two lines. The mouse works in coordinates of the viewport and does not
 * scroll by itself, so the pad is brought into view before it is measured. `steps` sends five
 * moves for each line; without it, the pad would get a single jump.
 */
async function draw(page: Page): Promise<void> {
  const pad = page.getByRole('img', { name: 'Approver signature pad' });
  await pad.scrollIntoViewIfNeeded();
  const box = (await pad.boundingBox())!;
  await page.mouse.move(box.x + 40, box.y + 90);
  await page.mouse.down();
  await page.mouse.move(box.x + 120, box.y + 40, { steps: 5 });
  await page.mouse.move(box.x + 200, box.y + 100, { steps: 5 });
  await page.mouse.up();
}

test('a week is corrected, confirmed and signed with the mouse', async ({ page }) => {
  await open(page, `/assignment/${ASSIGNMENT}`);
  await press(page, /^Timesheets/);
  // Two quick presses must still end in one open draft. Further down, a single step back has to
  // reach the list of weeks again. The name ends at Mar 13, not at Saturday, since a week is cut
  // to the dates of its assignment.
  await page.getByRole('button', { name: /^Mar 8 – Mar 13, 2026.*Not started/ }).dblclick();
  await expect(title(page, 'Draft · 48 h worked')).toBeVisible();
  const ahead = page.getByText(/^Remove the shifts that are still ahead/);
  await expect(ahead).toBeVisible();
  // Three days on, it is Mar 13, 11:00 AM Central, and the hint has to go without a reload. The
  // signature below bears this same time.
  await page.clock.fastForward(72 * 3_600_000);
  await expect(ahead).toBeHidden();

  await page.getByRole('tab', { name: 'Draw signature' }).click();
  await page.getByLabel('Approver’s printed name').fill('Ada Lindqvist');
  const confirmed = page.getByRole('switch', { name: 'I confirm these times are accurate' });
  await confirmed.click();
  await expect(page.getByText('The approver draws their signature to sign.')).toBeVisible();

  // What was confirmed is not what it is changed to.
  await press(page, /^Sun, Mar 8/);
  // Half an hour of break turns 48 h into 47.5 h. The statement has to name the new total, and the
  // switch has to fall back to off, so that it must be confirmed a second time before signing.
  await page.getByLabel('Breaks (min)').fill('30');
  await expect(page.getByText(/\(47\.5 h worked\) are accurate/)).toBeVisible();
  await expect(confirmed).not.toBeChecked();
  await confirmed.click();
  await draw(page);
  await press(page, 'Sign and approve');

  await expect(title(page, 'Approved · 47.5 h worked')).toBeVisible();
  await expect(page.getByRole('img', { name: 'Signature of Ada Lindqvist' })).toBeVisible();
  await expect(
    page.getByText('Signed by Ada Lindqvist with a drawn signature on Mar 13, 2026, 11:00 AM'),
  ).toBeVisible();
  await page.goBack();
  // A locator looks the button up anew at each use, so this one also serves after the timesheet
  // has been deleted and the week is back to 'Not started'.
  const week = page.getByRole('button', { name: /^Mar 8 / });
  await expect(week).toHaveAccessibleName(/4 shifts · 47\.5 h, Approved$/);

  await week.click();
  await press(page, 'Reopen for edits');
  await expect(page.getByText(/^The approver’s sign-off is cleared/)).toBeVisible();
  await press(page, 'Reopen');
  await expect(title(page, 'Draft · 47.5 h worked')).toBeVisible();
  await press(page, 'Delete timesheet');
  await press(page, 'Delete');
  await expect(week).toHaveAccessibleName(/Not started$/);
});

test('what keeps a week from being sent is said, and what is typed is saved', async ({ page }) => {
  await open(page, DRAFT);
  await press(page, 'Mark submitted');
  await expect(page.getByText('Add the approver’s name to submit.')).toBeVisible();
  await press(page, 'OK');

  await page.getByLabel('Approver name').fill('Ada');
  await page.getByLabel('Approver email (optional)').fill('ada');
  // An email that is not valid blocks saving by a disabled button, whereas submitting and
  // exporting stay possible to press and explain themselves in a dialog.
  await expect(page.getByRole('button', { name: 'Save draft' })).toBeDisabled();
  await press(page, 'Mark submitted');
  await expect(page.getByRole('dialog').getByText(/^Fix the approver’s email/)).toBeVisible();
  await press(page, 'OK');
  await press(page, 'Export PDF');
  await expect(page.getByRole('dialog').getByText('Export failed')).toBeVisible();
  await press(page, 'OK');
  // The space at the end is typed on purpose: the address has to be accepted with it, and is shown
  // without it once the week is submitted.
  await page.getByLabel('Approver email (optional)').fill('ada@alder.example ');

  await press(page, /^Mon, Mar 2/);
  // Five shifts less one leave 48 h. Adding the missing shifts brings the same day back, which
  // makes 60 h again.
  await press(page, 'Remove: Mon, Mar 2');
  await expect(title(page, 'Draft · 48 h worked')).toBeVisible();
  await press(page, 'Save draft');
  await expect(page.getByRole('alert')).toHaveText('Timesheet saved');
  await expect(page.getByRole('button', { name: 'Save draft' })).toBeDisabled();
  await press(page, 'Add missing shifts');
  // The alert about saving may still be on the page, so the newest one is read.
  await expect(page.getByRole('alert').last()).toHaveText('Added 1 shift');
  // The shift that was put back has to stand at its date, before the others, and not at the end of
  // the list.
  await expect(page.getByRole('button', { name: /^\w+, Mar \d/ }).first()).toHaveText(
    /^Mon, Mar 2/,
  );
  await press(page, 'Mark submitted');
  await expect(title(page, 'Submitted · 60 h worked')).toBeVisible();
  await expect(page.getByText('Approver: Ada · ada@alder.example')).toBeVisible();
});

test('a shift that the calendar has called off is neither signed nor billed unseen', async ({
  page,
}) => {
  await open(page, DRAFT, (state) => {
    // The path ends with the id of the timesheet, which is how the draft is found. Its first line
    // leads to the shift that is called off. If there were no such line, no shift would match and
    // the first count below would fail.
    const [line] = state.timesheets.find(({ id }) => DRAFT.endsWith(id))?.lines ?? [];
    const shifts = state.shifts.map((shift) =>
      shift.id === line?.shiftId ? { ...shift, sourceState: 'cancelled' as const } : shift,
    );
    return { ...state, shifts };
  });
  await expect(page.getByText(/· Cancelled in calendar$/)).toHaveCount(1);
  await page.getByLabel('Approver name').fill('Ada');
  await press(page, 'Mark submitted');
  await expect(page.getByRole('button', { name: 'Reopen for edits' })).toBeVisible();
  // The note must outlast the submission, when the lines can no longer be edited without
  // reopening.
  await expect(page.getByText(/· Cancelled in calendar$/)).toHaveCount(1);
  await page.goto(`/invoice/new?assignmentId=${ASSIGNMENT}`);
  await expect(page.getByText('1 shift cancelled in your calendar not included.')).toBeVisible();
  await page.goto(`/assignment/${ASSIGNMENT}`);
  // Five shifts in the first week and four in the second make nine; without the cancelled one,
  // eight are left in each of these three places.
  for (const place of [/^Mar.*·\s8\sshifts$/, /^Expected\s·\s8\sshifts$/, /^8\sshifts\s·/]) {
    await expect(page.getByText(place)).toBeVisible();
  }
  await expect(page.getByText(/^1 shift cancelled in your calendar not included\.$/)).toBeVisible();
});

test('a shift without hours asks for them, and counts none until then', async ({ page }) => {
  await open(page, `/timesheets/${ASSIGNMENT}`, (state) => {
    const shift = state.shifts.find(({ start }) => start.startsWith('2026-03-08'))!;
    // Dates without hours, as an all-day entry gives them. The end is exclusive, so this is the
    // one day of Mar 8. The shift keeps its `start` and `end`, yet they must not count: three
    // shifts of 12 hours make the 36 h below.
    shift.sourceDates = { startDate: '2026-03-08', endDateExclusive: '2026-03-09' };
    return state;
  });
  await press(page, /^Mar 8 .*36 h scheduled/);
  await page.getByLabel('Approver name').fill('Ada');
  await press(page, 'Mark submitted');
  await expect(page.getByText('Enter the times worked on every shift to submit.')).toBeVisible();
  await press(page, 'OK');

  await press(page, /^Sun, Mar 8.*Enter the times worked/);
  // Setting a time takes two dialogs: the first OK accepts the date, the second the time. With a
  // start and no end, the page has to ask for the end.
  await press(page, /^Start, not set/);
  await press(page, 'OK');
  await page.getByLabel('Time', { exact: true }).fill('07:00');
  await press(page, 'OK');
  await expect(page.getByText('Shift 1: enter its end to save.').first()).toBeVisible();
  // Both proposals for the end are taken as they are. They have to lie 12 hours after the start at
  // 07:00, as the total rises from 36 to 48 h.
  await press(page, /^End, not set/);
  await press(page, 'OK');
  await press(page, 'OK');
  await expect(title(page, 'Draft · 48 h worked')).toBeVisible();
});

test('an assignment of years lists the weeks around today first', async ({ page }) => {
  await open(page, `/timesheets/${ASSIGNMENT}`, (state) => {
    const assignment = state.assignments.find(({ id }) => id === ASSIGNMENT)!;
    // Three years of weeks, of which nine are listed at first. One press on 'Earlier weeks' adds
    // 26, which makes 35.
    Object.assign(assignment, { startDate: '2024-03-02', endDate: '2027-03-13' });
    return state;
  });
  const weeks = page.getByRole('button', { name: /shifts? · / });
  await expect(weeks).toHaveCount(9);
  // The one that was made when the assignment began on Monday, March 2.
  await expect(weeks.nth(3)).toHaveAccessibleName(/^Mar 1 – Mar 7, 2026, 5 shifts .*Draft$/);
  await press(page, 'Earlier weeks');
  await expect(weeks).toHaveCount(35);
});

test('signed weeks and late shifts stay in reach when an assignment’s dates move', async ({
  page,
}) => {
  await open(page, `/assignment/${ASSIGNMENT}`, (state) => {
    const signed = state.timesheets.find(({ id }) => DRAFT.endsWith(id))!;
    const signOff = { name: 'Ada', signedAt: `${TODAY}T12:00:00Z`, statement: 'Right.' };
    Object.assign(signed, { status: 'approved', signOff: { ...signOff, method: 'typed' } });
    // The new dates leave out the signed week, which began on Mar 2, as well as the shift added on
    // Mar 17. Both must still be listed.
    const dates = { startDate: '2026-03-08', endDate: '2026-03-10' };
    Object.assign(
      state.assignments.find(({ id }) => id === ASSIGNMENT)!,
      dates,
    );
    const first = state.shifts.find(({ assignmentId }) => assignmentId === ASSIGNMENT)!;
    const late = { start: '2026-03-17T12:00:00.000Z', end: '2026-03-18T00:00:00.000Z' };
    // Takes the key `assignmentId` out altogether, so the second shift has the same times as the
    // first but belongs to no assignment. That is why the week of Mar 15 counts one shift, and why
    // adding missing shifts has to mention the other.
    const { assignmentId: _none, ...loose } = { ...first, id: 'loose', ...late };
    state.shifts.push({ ...first, ...late, id: 'late' }, loose);
    return state;
  });
  await press(page, 'Delete assignment');
  await expect(page.getByText(/1 signed timesheet (is|are) deleted with it\.$/)).toBeVisible();
  await press(page, 'Cancel');
  await press(page, /^Timesheets/);
  await expect(
    page.getByRole('button', { name: /^Mar \d – Mar 7, 2026.*Approved$/ }),
  ).toBeVisible();
  await press(page, /^Mar 15 – Mar 21, 2026, 1 shift/);
  await press(page, 'Add missing shifts');
  await expect(page.getByRole('alert')).toHaveText(/^A shift in this week has no assignment\./);
});

test.describe('after the flight home', () => {
  // The browser is an hour ahead of the hospital. Times that followed the browser would show the
  // shift from 8:00 AM to 8:00 PM.
  test.use({ timezoneId: 'America/New_York' });

  test('the times are those of the hospital, also when one is set', async ({ page }) => {
    await open(page, DRAFT);
    await expect(page.getByText(/^Times are by the hospital’s clock: Central time/)).toBeVisible();
    await press(page, /^Mon, Mar 2.*7:00 AM – 7:00 PM/);
    await press(page, /^End, Mon, Mar 2, 7:00 PM/);
    await press(page, 'OK');
    // An end at 8:15 PM instead of 7:00 PM adds 1.25 h to the 60.
    await page.getByLabel('Time', { exact: true }).fill('20:15');
    await press(page, 'OK');
    await expect(title(page, 'Draft · 61.25 h worked')).toBeVisible();
    await press(page, 'Save draft');
    await expect(page.getByRole('alert')).toHaveText('Timesheet saved');
    await expect
      .poll(async () => JSON.stringify((await storedState(page)).timesheets))
      .toContain('2026-03-03T02:15:00.000Z');
  });
});
