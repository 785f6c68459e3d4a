/*
 * Drives assignments through the browser: how they are made, paid, changed, closed out and
 * deleted. Most tests begin with `open`, which fixes the clock, adapts the sample state and stores
 * it before the page loads. From there they work by the accessible names of the controls. Where a
 * test loads a page anew after an edit, it makes that edit through `andSave` first. The expected
 * counts and amounts rest on the sample state, so a change there moves them too.
 */
import { readFileSync } from 'node:fs';
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

/** In the middle of the second of three assignments; the last one of February has ended. */
const TODAY = '2026-03-10';
/**
 * Both paths end in the id of their assignment. That is how the tests find its record in the
 * state, with `endsWith(id)`.
 */
const FEBRUARY = '/closeout/assignment_24313_0';
const MARCH = '/assignment/assignment_24314_0';

type State = ReturnType<typeof physician>;

/**
 * The order counts: the clock and the state must be in the context before `goto`, or the app would
 * start without them. `change` may edit the state in place, but it must return the state that is
 * to be stored.
 */
async function open(page: Page, path: string, change = (state: State) => state): Promise<void> {
  const context = page.context();
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(context, change(physician(TODAY, 2)));
  await page.goto(path);
}

/**
 * A string has to match the whole name, so that "Delete" doesn't also find "Delete assignment". A
 * pattern may match a part, which is why many of them are anchored with `^`.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

test('a shift entered by hand gets an assignment, and says what it pays', async ({ page }) => {
  await page.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await page.goto('/');
  await press(page, 'Continue without an account');
  await press(page, 'Skip setup');
  await page.getByRole('tab', { name: 'Shifts' }).click();
  await page.getByRole('button', { name: 'Add shift' }).last().click();

  // The end goes with the start as it was picked, not with the date alone.
  await press(page, /^Starts/);
  await page.getByLabel('Date', { exact: true }).fill('2026-03-14');
  await press(page, 'OK');
  await page.getByLabel('Time', { exact: true }).fill('19:00');
  await press(page, 'OK');
  await expect(page.getByRole('button', { name: /^Ends, Sun, Mar 15, 7:00 AM/ })).toBeVisible();

  await press(page, 'Assignment, No assignment');
  await press(page, 'New assignment');
  await page.getByRole('textbox', { name: 'Hospital name' }).fill('Lakeshore General');
  await page.getByLabel('Rate per hour').fill('200');
  // A second tap makes no second assignment.
  await page.getByRole('button', { name: 'Create assignment' }).dblclick();
  // From 7:00 PM to 7:00 AM makes 12 hours, and 12 × $200.00 is the $2,400 that the month and the
  // shift show below.
  await expect(page.getByText('12 h × $200.00/hr')).toBeVisible();
  // Here too the second tap must add nothing: the heading below counts one shift.
  await page.getByRole('button', { name: 'Add shift' }).dblclick();

  await expect(page.getByRole('heading', { name: /^March, 1 shift, .*\$2,400/ })).toBeVisible();
  await press(page, /^Lakeshore General, /);
  await expect(page.getByText('$2,400.00', { exact: true })).toBeVisible();
});

test('a shift gets the assignment that is made for it, and no other new one', async ({ page }) => {
  // The last assignments come from a phone whose clock is ahead.
  await open(page, '/shift/shift_24314_1_0/edit', (state) => {
    // Takes every shift out of its assignment but leaves the assignments in place, so the new one
    // has to be told from those that already exist.
    for (const shift of state.shifts) delete shift.assignmentId;
    return state;
  });
  await press(page, 'Assignment, No assignment');
  await press(page, 'New assignment');
  await press(page, 'Create assignment');
  // It reaches to the last of its shifts there.
  await expect(
    page.getByRole('button', { name: 'Assignment, Mercy Valley Hospital · 03-16–03-26' }),
  ).toBeVisible();
});

test('a new stay begins with the pay of the last one there, until a rate is typed', async ({
  page,
}) => {
  await open(page, '/assignment/new', (state) => {
    // Only stays at the first hospital have pay, so going to the other one must empty the fields.
    // The agencies are cleared further down, so that the payer "Atlas" comes from an earlier stay
    // and not from a hospital.
    const [hospital, other] = state.hospitals;
    for (const assignment of state.assignments) {
      const isHere = assignment.hospitalId === hospital?.id;
      assignment.pay = isHere
        ? { rateCents: 20_000, unit: 'hour', callRateCents: 5_000, payer: 'Atlas' }
        : undefined;
    }
    if (hospital) hospital.agency = undefined;
    if (other) other.agency = undefined;
    return state;
  });
  const unpaid = page.getByText('Without a rate, no pay is counted.');
  const rate = page.getByLabel('Rate per hour', { exact: true });
  await expect(rate).toHaveValue('200.00');
  await expect(unpaid).toBeHidden();
  await expect(page.getByText('$50.00/hr on call', { exact: true })).toBeVisible();
  await press(page, 'Paid by Atlas');
  await expect(page.getByText('For every hour on call, in place of the rate above.')).toBeVisible();
  const payer = page.getByLabel('Paid by', { exact: true });
  // The proposed rate belongs to its payer. Another name empties the field, and the first name
  // brings the 200.00 back.
  await payer.fill('Northstar');
  await expect(rate).toHaveValue('');
  await payer.fill('Atlas');
  await expect(rate).toHaveValue('200.00');

  await page.getByRole('radio', { name: 'Mercy Valley Hospital' }).click();
  await expect(rate).toHaveValue('');
  await expect(unpaid).toBeVisible();
  await expect(payer).toHaveValue('');
  await rate.fill('250');
  await expect(unpaid).toBeHidden();
  await page.getByRole('radio', { name: 'Lakeshore General' }).click();
  await expect(payer).toHaveValue('Atlas');
  // The payer is proposed again, but the typed 250 stays: what the user entered goes before the
  // 200.00 of the last stay.
  await expect(rate).toHaveValue('250');
  await andSave(page, () => press(page, 'Create assignment'));
  await expect(page.getByRole('button', { name: 'Create assignment' })).toBeHidden();
});

test('another hospital pays back what it usually does, unless the user chose the categories', async ({
  page,
}) => {
  await open(page, MARCH, (state) => {
    // The assignment gets the same rules as the hospital it was wrongly given, with lodging alone,
    // so the count starts at 1 of 10. The right hospital brings its own categories, which raises
    // it to 6.
    const rules = { reimbursableCategories: ['lodging'], taxDeductibleCategories: [] };
    const [wrong] = state.hospitals;
    const mistyped = state.assignments.find(({ id }) => MARCH.endsWith(id));
    if (wrong && mistyped) {
      Object.assign(wrong, { rules });
      Object.assign(mistyped, { rules, hospitalId: wrong.id });
    }
    return state;
  });
  const paidBack = (count: number) =>
    expect(
      page.getByRole('button', { name: `Reimbursed categories ${count} of 10` }),
    ).toBeVisible();
  await paidBack(1);
  await page.getByRole('radio', { name: 'Mercy Valley Hospital' }).click();
  await paidBack(6);
});

test('a mistyped hospital leaves no rate behind once it is put right', async ({ page }) => {
  const rates = [15_000, 20_000];
  await open(page, MARCH, (state) => {
    const [wrong] = state.hospitals;
    for (const assignment of state.assignments) {
      // The comparison gives 0 for the first hospital and 1 for any other, which picks $150.00 or
      // $200.00 an hour. A rate in the field thus tells which hospital it came from.
      const rateCents = rates[Number(assignment.hospitalId !== wrong?.id)]!;
      assignment.pay = { rateCents, unit: 'hour' };
    }
    const mistyped = state.assignments.find(({ id }) => MARCH.endsWith(id))!;
    const pay = { rateCents: rates[0], unit: 'hour' };
    Object.assign(mistyped, { hospitalId: wrong?.id, pay, invoices: undefined });
    // Cleared before the clinic is added, which leaves the clinic as the one hospital with a usual
    // rate, $180.00 an hour. In the other order its rate would be lost too.
    for (const hospital of state.hospitals) hospital.pay = undefined;
    const usual = { rateCents: 18_000, unit: 'hour' } as const;
    state.hospitals.push({ ...wrong!, id: 'harbor', name: 'Harbor Clinic', pay: usual });
    return state;
  });
  const rate = page.getByLabel('Rate per hour', { exact: true });
  await expect(rate).toHaveValue('150.00');
  const choose = (name: string) => page.getByRole('radio', { name }).click();
  await choose('Mercy Valley Hospital');
  await expect(rate).toHaveValue('200.00');
  // Of a hospital with a usual rate, the field is empty. That is no rate to keep either.
  await choose('Harbor Clinic');
  await expect(rate).toHaveValue('');
  // The way back goes through the same hospitals, to show that neither the empty field nor an
  // earlier rate sticks to the assignment.
  await choose('Lakeshore General');
  await expect(rate).toHaveValue('150.00');
  await choose('Mercy Valley Hospital');
  await expect(rate).toHaveValue('200.00');
  await andSave(page, () => press(page, 'Save'));
  // What was worked is paid by it, too.
  const { assignments } = await storedState(page);
  // `toEqual` accepts no further field that has a value, so an old rate kept beside the new one
  // would fail here.
  const saved = (assignments as State['assignments']).find(({ id }) => MARCH.endsWith(id));
  expect(saved?.pay).toEqual({ rateCents: 20_000, unit: 'hour' });
});

// The two cases differ in one thing, whether the assignment already has an invoice. Without one,
// its payer follows the hospital to Cedar Locums; with one, it stays Northstar.
for (const [what, invoices, payer] of [
  ['shows and gets the new agency of its hospital', [], 'Cedar Locums'],
  ['goes on billing the agency that has its invoice', ['bill'], 'Northstar'],
] as const) {
  test(`an offered assignment ${what}`, async ({ page }) => {
    await open(page, MARCH, (state) => {
      const offered = state.assignments.find(({ id }) => MARCH.endsWith(id))!;
      const days = { sentOn: TODAY, dueOn: '2026-04-09' };
      Object.assign(offered, {
        pay: { rateCents: 20_000, unit: 'hour', payer: 'Northstar' },
        invoices: invoices.map((id) => ({ id, amountCents: 100_000, ...days })),
      });
      for (const hospital of state.hospitals) hospital.agency = 'Northstar';
      return state;
    });
    await press(page, /^Edit /);
    await page.getByLabel('Agency (optional)').fill('Cedar Locums');
    const paidBy = page.getByRole('button', { name: `Paid by ${payer}` });
    await expect(paidBy).toBeVisible();
    await andSave(page, () => press(page, 'Save'));
    // The payer was right in the open page already. Loading it anew shows that it was stored that
    // way.
    await page.goto(MARCH);
    await expect(paidBy).toBeVisible();
  });
}

test('a new rate per day is for the shifts from today on, until it is to count for all', async ({
  page,
}) => {
  await open(page, MARCH, (state) => {
    // The hospitals' rate differs from that of the assignments in both amount and unit, so if it
    // were used by mistake, the totals below would be off.
    for (const hospital of state.hospitals) hospital.pay = { rateCents: 8500, unit: 'hour' };
    for (const assignment of state.assignments) {
      assignment.pay = { rateCents: 120_000, unit: 'day' };
    }
    return state;
  });
  const rate = page.getByLabel('Rate per day');
  await rate.fill('');
  await expect(page.getByText(/^Enter a rate per day to replace/)).toBeVisible();
  await rate.pressSequentially('1300');
  // Nine shifts, of which six are over since before today.
  const expected = (amount: string) =>
    expect(page.getByText(amount, { exact: true })).toBeVisible();
  // Six shifts keep $1,200 and three get $1,300: 7,200 + 3,900 = 11,100.
  await expected('$11,100.00');
  await andSave(page, () => press(page, 'Save'));
  // A link has opened the editor: it still closes.
  await expect(page.getByRole('button', { name: 'Save' })).toBeHidden();
  await page.goto(MARCH);
  await expect(page.getByLabel('Rate per day')).toHaveValue('1300.00');
  await expect(page.getByText('Shifts before that day keep $1,200.00/day.')).toBeVisible();

  // What was answered for a rate that is taken back changes nothing.
  await page.getByLabel('Rate per day').fill('1400');
  await press(page, 'Use the new rate for all shifts');
  await page.getByLabel('Rate per day').fill('1300');
  // Back at 1300, the split holds again. Had the answer given for 1400 been kept, all nine shifts
  // would count at the new rate and make $11,700.
  await expected('$11,100.00');

  await press(page, /^From when does the new rate hold\?, Tue, Mar 10/);
  await page.getByLabel('Date', { exact: true }).fill('2026-03-08');
  await press(page, 'OK');
  // From March 8 on, one more shift gets the new rate: 5 × 1,200 + 4 × 1,300 = 11,200.
  await expected('$11,200.00');
  await press(page, 'Use the new rate for all shifts');
  // All nine shifts at $1,300. With no old rate left to keep, the question of the day is gone as
  // well after the reload.
  await expected('$11,700.00');
  await andSave(page, () => press(page, 'Save'));
  await page.goto(MARCH);
  await expected('$11,700.00');
  await expect(page.getByText(/From when does the new rate hold/)).toBeHidden();
});

test('a rate that is corrected on the day of its assignment is for all shifts, unless it gets a day', async ({
  page,
}) => {
  await open(page, MARCH, (state) => {
    // Made at 15:00 UTC, an hour before the time at which `open` sets the clock. A rate changed on
    // that same day counts as a correction and so holds for all shifts.
    for (const assignment of state.assignments) assignment.createdAt = `${TODAY}T15:00:00.000Z`;
    return state;
  });
  const isForAll = page.getByText('The new rate holds for all shifts.');
  await expect(page.getByLabel('Rate per hour')).toHaveValue('245.00');
  await expect(isForAll).toBeHidden();
  await page.getByLabel('Rate per hour').fill('250');
  await expect(isForAll).toBeVisible();
  // Choosing a day turns the correction into a change of rate: the shifts before March 8 keep
  // $245.00.
  await press(page, /^From when does the new rate hold/);
  await page.getByLabel('Date', { exact: true }).fill('2026-03-08');
  await press(page, 'OK');
  await expect(page.getByText('Shifts before that day keep $245.00/hr.')).toBeVisible();
});

test('a job that its hospital’s default has paid can lose that pay with it', async ({ page }) => {
  await open(page, MARCH, (state) => {
    // The assignments lose their own pay below, so what is expected for the nine shifts comes from
    // the hospital's $200.00 an hour.
    for (const hospital of state.hospitals) hospital.pay = { rateCents: 20_000, unit: 'hour' };
    for (const assignment of state.assignments) assignment.pay = undefined;
    return state;
  });
  const expected = page.getByText('Expected · 9 shifts');
  await expect(expected).toBeVisible();
  await press(page, 'Edit Lakeshore General');
  await page.getByLabel('Rate per hour').first().fill('');
  await expect(page.getByText('Shifts before that day keep $200.00/hr.')).toBeVisible();
  // Emptying the hospital's rate alone isn't enough: the earlier shifts would keep their $200.00,
  // as the line just checked says.
  await press(page, 'Use the new rate for all shifts');
  await expect(page.getByText('Without a rate, no pay is counted.')).toBeVisible();
  await andSave(page, () => press(page, 'Save'));
  await page.goto(MARCH);
  await expect(page.getByLabel('Rate per hour')).toHaveValue('');
  await expect(expected).toBeHidden();
});

test('an amount that can’t be read is neither hidden nor saved as none', async ({ page }) => {
  await open(page, MARCH, (state) => {
    for (const { pay } of state.assignments) if (pay) pay.callRateCents = 5_000;
    return state;
  });
  const payer = page.getByRole('button', { name: /^Paid by/ });
  await payer.click();
  const callRate = page.getByLabel('On-call rate per hour (optional)');
  await callRate.fill('60 or 65');
  // `force` skips Playwright's own checks and sends the click in any case. The section must stay
  // open, since folding it would hide the entry that keeps Save disabled.
  await payer.click({ force: true });
  await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled();
  await callRate.fill('60');
  // The same button folds the section now that 60 can be read. Had the forced click folded it
  // before, the field could not have been filled.
  await payer.click();
  await expect(callRate).toBeHidden();
  await expect(page.getByRole('button', { name: 'Save' })).toBeEnabled();
});

test('an assignment is closed out step by step, and one tap is one step', async ({ page }) => {
  await open(page, FEBRUARY);
  // The wait begins before the click. Started afterwards, it could miss a download that comes at
  // once.
  const download = page.waitForEvent('download');
  await press(page, 'CSV');
  expect((await download).suggestedFilename()).toBe(
    'Expense report – Lakeshore General February.csv',
  );
  await expect(page.getByText(/^6 reimbursable receipts \(\$1,635\.84\) move/)).toBeVisible();
  await press(page, 'Not now');

  // The print dialog of a browser takes the place of the share sheet.
  await press(page, 'Send PDF');
  await press(page, 'Mark submitted');
  // If the second click counted as a step of its own, the status would already be Paid, 3 of 3.
  await page.getByRole('button', { name: 'Mark approved' }).dblclick();
  const status = page.getByRole('progressbar');
  await expect(status).toHaveAccessibleName('Reimbursement status: Approved, 2 of 3 stages');

  await press(page, 'Mark paid');
  await expect(status).toHaveAccessibleName('Reimbursement status: Paid, 3 of 3 stages');
  // Undo takes back one step, not the whole claim: the status returns to Approved.
  await press(page, /^Undo: \$1,635\.84 recorded/);
  await expect(status).toHaveAccessibleName('Reimbursement status: Approved, 2 of 3 stages');
});

test('what went out before the last day is claimed once more only by choice', async ({ page }) => {
  // On March 10 the March assignment still has days to go, so this report goes out before its end.
  await open(page, '/reports');
  await page.getByRole('radio', { name: 'Lakeshore General March' }).click();
  await press(page, 'CSV');
  await andSave(page, () => press(page, 'Mark submitted'));
  // `replace` with a string changes the first match only, so the path gets another start while the
  // id behind it keeps its "assignment".
  await page.goto(MARCH.replace('assignment', 'closeout'));
  await expect(page.getByText(/^All of it was submitted before\. Sending it would/)).toBeVisible();
  await press(page, 'CSV');
  await expect(page.getByText('Its receipts were submitted before.')).toBeVisible();
  await press(page, 'Not now');

  const status = page.getByRole('progressbar');
  // Not the button "Mark submitted" from above, which follows an export. This one moves the
  // assignment on without claiming its receipts a second time.
  await press(page, 'Mark as submitted');
  await expect(status).toHaveAccessibleName(/Submitted/);
  await press(page, /^Undo: /);
  await andSave(page, () => press(page, 'Mark as submitted'));
  await expect(page.getByText(/of expected pay isn’t invoiced yet\.$/)).toBeVisible();
  await page.goto('/');
  await press(page, /^Lakeshore General March, Submitted · \$[\d,.]+ not invoiced/);
  await expect(status).toHaveAccessibleName(/Submitted/);
});

test('an assignment begins with its name, its days and what it brings', async ({ page }) => {
  await open(page, '/shifts', (state) => {
    // A copy of the last assignment, moved to November, with an id of its own. The empty list
    // keeps it from sharing the invoices of the one it was copied from.
    const [last] = state.assignments.slice(-1);
    const days = { startDate: '2026-11-02', endDate: '2026-11-06' };
    state.assignments.push({ ...last!, ...days, id: 'ahead', title: 'Ahead', invoices: [] });
    return state;
  });
  await page.getByRole('tab', { name: 'Assignments' }).click();
  // Before its first day, it has no "$0.00 spent".
  await expect(page.getByRole('button', { name: /^Ahead, .*Nov 6$/ })).toBeVisible();
  await press(page, /^Lakeshore General March, .* spent$/);
  await expect(page.getByRole('heading', { name: 'Lakeshore General March' })).toBeInViewport();
  // `\s` also matches a no-break space, and `\W+` takes whatever dash and spaces stand between the
  // two days.
  await expect(page.getByText(/^Mar\s2\W+Mar\s13\s· 9\sshifts$/)).toBeInViewport();
  // $26,460.00 is 108 hours at March's $245.00, an average of 12 hours for each of the nine
  // shifts.
  await expect(page.getByText('$26,460.00 expected · $1,077.21 spent')).toBeInViewport();
});

test('an assignment that was deleted comes back with its shifts and invoices', async ({ page }) => {
  await open(page, FEBRUARY.replace('closeout', 'assignment'));
  const invoice = page.getByRole('button', { name: /INV-\d/ }).first();
  await expect(invoice).toBeVisible();
  await press(page, 'Delete assignment');
  await press(page, 'Delete');
  // The reload that follows shows that the undo was stored, and not merely drawn. The second
  // deletion, without an undo, must be final in the same way.
  await andSave(page, () => press(page, 'Undo: Assignment deleted'));
  await page.goto(FEBRUARY.replace('closeout', 'assignment'));
  await expect(invoice).toBeVisible();
  await expect(page.getByRole('button', { name: /^ED / }).first()).toBeVisible();

  await press(page, 'Delete assignment');
  await andSave(page, () => press(page, 'Delete'));
  await page.goto(FEBRUARY.replace('closeout', 'assignment'));
  await expect(page.getByRole('heading', { name: 'Assignment not found' })).toBeVisible();
});

/** February was sent; its taxi turned up afterwards. */
function sentWithoutTaxi(state: State): State {
  const sent = state.assignments.find(({ id }) => FEBRUARY.endsWith(id));
  if (sent) sent.status = 'submitted';
  for (const share of state.allocations) {
    const receipt = state.receipts.find(({ id }) => id === share.receiptId);
    if (!receipt || !share.id.startsWith('allocation_24313_0')) continue;
    // Only what can be claimed is marked as sent. Skipping the Uber receipt leaves $27.27 open,
    // the difference between the full $1,635.84 and the $1,608.57 that went out.
    if (receipt.classification !== 'reimbursable' || receipt.merchant === 'Uber') continue;
    // The share and its receipt are set together, so that the two agree about what was sent.
    share.reimbursement = receipt.reimbursement = 'submitted';
  }
  return state;
}

test('a taxi that turns up after the report was sent is claimed by itself', async ({ page }) => {
  await open(page, FEBRUARY, sentWithoutTaxi);
  await expect(page.getByText('$1,608.57', { exact: true })).toBeVisible();
  await press(page, 'Mark paid');
  await expect(page.getByRole('button', { name: /^Undo: \$1,608\.57 recorded/ })).toBeVisible();

  await expect(page.getByRole('heading', { name: 'Not sent yet · $27.27' })).toBeVisible();
  const download = page.waitForEvent('download');
  await press(page, 'CSV');
  const file = readFileSync(await (await download).path(), 'utf8');
  // The second report must hold the taxi alone. Hertz and Chipotle were in the first claim and
  // would otherwise be asked for twice.
  expect(file).toContain('Uber');
  expect(file).not.toMatch(/Hertz|Chipotle/);
  await expect(page.getByText(/^1 reimbursable receipt \(\$27\.27\) moves/)).toBeVisible();
  await andSave(page, () => press(page, 'Mark submitted'));

  const status = page.getByRole('progressbar');
  await expect(status).toHaveAccessibleName(/Submitted/);
  await expect(page.getByText('Paid back: $1,608.57')).toBeVisible();
  await page.goto('/');
  await press(page, /^Lakeshore General February, Submitted/);
  // Each claim is paid by itself. After the second one, the total is 1,608.57 + 27.27 = 1,635.84.
  await press(page, 'Mark paid');
  await expect(status).toHaveAccessibleName(/Paid/);
  await expect(page.getByText('$1,635.84', { exact: true })).toBeVisible();
});

test('no amount leaves a small screen, however long a name and large the text', async ({
  page,
}) => {
  const amountsOutside = () =>
    page.getByText(/^\$[\d,]+\.\d\d$/).evaluateAll((texts) =>
      texts
        .map((text) => {
          // A range measures the text itself. The box of its element can end inside the window
          // while the digits run out of it.
          const line = document.createRange();
          line.selectNodeContents(text);
          return { amount: text.textContent, ...line.getBoundingClientRect().toJSON() };
        })
        .filter(({ left, right }) => left < 0 || right > window.innerWidth),
    );
  await page.setViewportSize({ width: 360, height: 800 });
  await open(page, FEBRUARY, (state) => {
    for (const receipt of state.receipts) {
      if (receipt.category === 'lodging') receipt.merchant = 'RESIDENCEINNROCHESTER';
    }
    return state;
  });
  await expect(page.getByText('RESIDENCEINNROCHESTER')).toBeVisible();
  expect(await amountsOutside()).toEqual([]);

  // Runs at every page load from here on, so both pages below are drawn with a root size of 32px,
  // twice the usual browser default.
  await page.addInitScript(() =>
    document.addEventListener('readystatechange', () => {
      document.documentElement.style.fontSize = '32px';
    }),
  );
  await page.setViewportSize({ width: 320, height: 800 });
  for (const path of [FEBRUARY, MARCH]) {
    await page.goto(path);
    await expect(page.getByText(/^\$[\d,]+\.\d\d$/).first()).toBeVisible();
    // Asks repeatedly, because the larger text is set during loading and the layout may need a
    // moment to settle.
    await expect.poll(amountsOutside).toEqual([]);
  }
});

test('the amount due says which receipts it leaves out', async ({ page }) => {
  await open(page, FEBRUARY, (state) => {
    for (const receipt of state.receipts) {
      if (receipt.merchant === 'Hertz') receipt.currency = 'CAD';
    }
    return state;
  });
  // With Hertz in another currency, the amount due falls from $1,635.84 to $1,218.99, that is by
  // $416.85.
  await expect(page.getByText('$1,218.99')).toBeVisible();
  await expect(page.getByText(/^Receipts in CAD 2026 are left out of these totals/)).toBeVisible();
});

test('an assignment that nothing is owed for can be closed too', async ({ page }) => {
  await open(page, FEBRUARY, (state) => {
    // Leaves a single receipt that no assignment has a share of. Its date, February 12, still
    // makes the February page ask about it.
    const rental = state.receipts.find(({ merchant }) => merchant === 'Hertz')!;
    const loose = { ...rental, date: '2026-02-12', reimbursement: 'none' as const };
    return { ...state, receipts: [loose], allocations: [] };
  });
  // While one of its days has no place, nobody knows.
  await expect(page.getByRole('button', { name: /^Hertz, / })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Close assignment' })).toHaveCount(0);
  await press(page, /^Hertz, /);
  // This answer settles the last open receipt. With nothing owed, closing goes straight to Paid,
  // without the stages between.
  await press(page, 'Not for any assignment');
  await press(page, 'Close assignment');
  await expect(page.getByRole('progressbar')).toHaveAccessibleName(/Paid/);
  await press(page, /^Undo: Lakeshore/);
  await expect(page.getByRole('button', { name: 'Close assignment' })).toBeVisible();
});

test('a shift after the last day of a job that ends early goes at a tap, and comes back', async ({
  page,
}) => {
  await open(page, MARCH);
  await press(page, /^End date, /);
  await page.getByLabel('Date', { exact: true }).fill('2026-03-11');
  await press(page, 'OK');
  await press(page, 'Save');
  // The job now ends on March 11 instead of March 13, which leaves one planned shift outside it.
  // The page offers to delete that shift and doesn't do so unasked.
  await press(page, /^Delete: 1 shift still planned after Mar 11$/);
  // The heading counts the whole month, not this job's nine shifts: 17 before, 16 without the
  // deleted one and 17 again after the undo.
  await expect(page.getByRole('heading', { name: /^March, 16 shifts/ })).toBeVisible();
  await press(page, /^Undo: 1 shift deleted/);
  await expect(page.getByRole('heading', { name: /^March, 17 shifts/ })).toBeVisible();
});
