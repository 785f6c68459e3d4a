/*
 * Drives invoices in the browser from the proposed amount to sending, payment, reminders and
 * closing out an assignment. Each test starts with `open`, which sets the clock, hooks into
 * printing and e-mail, stores a state that the test may have changed, and only then loads the
 * page. After that a test acts through buttons and fields, and checks the screen, what the hooks
 * caught, or what the app stored. Most amounts are multiples of one shift: 12 hours at $245 are
 * $2,940, so seven shifts are $20,580 and the nine of February $26,460.
 */
import { expect, type Page } from '@playwright/test';
import { OFFER_DRAFT_SHIFT_NOTE } from '@/domain/shifts/one-job';
import { test } from '../browser-test';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

/** In January's second assignment nothing was paid, February's are billed, March's isn't yet. */
const TODAY = '2026-03-10';
const FEBRUARY = 'assignment_24313_0';
const MARCH = 'assignment_24314_0';

/**
 * Taken from what `physician` returns, so a test that changes the state is checked against the
 * same shape that is stored.
 */
type State = ReturnType<typeof physician>;

/**
 * The order matters: clock, hooks and stored state must all be in place before `goto`, because the
 * app may read the date and its data as soon as it loads. `change` gets the finished state and
 * returns the one to store; without it the state stays as it is.
 */
async function open(page: Page, path: string, change = (state: State) => state): Promise<void> {
  const context = page.context();
  // At 16:00 UTC it is Mar 10 in every zone from UTC−12 to UTC+7, so the day that the app shows
  // doesn't hang on where the test runs. The clock runs on from there.
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  // Runs before the page's own scripts, and again on each full load. A `goto` or `reload`
  // therefore starts with an empty `seen`, while moving about within the app keeps what was
  // caught.
  await page.addInitScript(() => {
    // What leaves the app: the page that is printed, and the address of an e-mail.
    const seen = { page: '', mail: '' };
    Object.assign(window, { seen });
    const frames = Object.getOwnPropertyDescriptor(HTMLIFrameElement.prototype, 'srcdoc')!;
    // Spreading the old descriptor keeps the getter and the flags; only the setter is replaced.
    Object.defineProperty(HTMLIFrameElement.prototype, 'srcdoc', {
      ...frames,
      set(html: string) {
        seen.page = html;
        // The browser's own setter still has to run on this very frame. Without it the HTML would
        // be noted but never loaded, and there would be no page to print.
        frames.set!.call(this, html);
      },
    });
    // Catches only clicks that a script makes by calling `click()`. Playwright's mouse clicks
    // don't pass through this method, so ordinary links still work, while an e-mail address is
    // noted instead of being opened.
    HTMLAnchorElement.prototype.click = function () {
      seen.mail = this.href;
    };
  });
  await storeState(context, change(physician(TODAY, 2)));
  await page.goto(path);
}

/**
 * Reads once and doesn't wait, so a test first waits for the toast or polls. `what` is handed over
 * as an argument because the inner function runs in the browser, where variables of the test don't
 * exist.
 */
const seen = (page: Page, what: 'page' | 'mail') =>
  page.evaluate(
    (name) => (window as unknown as { seen: Record<string, string> }).seen[name]!,
    what,
  );

/**
 * A string must be the button's whole name, so 'Add invoice' doesn't hit 'Add: Invoices · 1'. A
 * pattern decides for itself how much it matches. More than one match is an error, which is why
 * some tests take `last()` themselves.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

const toast = (page: Page) => page.getByRole('alert').last();

/**
 * Unlike in `press`, a string here matches any part of a heading, in upper or lower case. Where
 * that would be too loose, the tests pass a pattern such as /^Sent$/.
 */
const title = (page: Page, name: string | RegExp) => page.getByRole('heading', { name });

test('an invoice asks for the work that it lists, until the user says otherwise', async ({
  page,
}) => {
  await open(page, `/assignment/${MARCH}`);
  await press(page, 'Add invoice');
  const amount = page.getByRole('textbox', { name: /^Amount(,|$)/ });
  // Seven shifts up to today, at $2,940 each.
  await expect(amount).toHaveValue('20580.00');
  await press(page, /^Sent, Tue, Mar 10/);
  await page.getByLabel('Date', { exact: true }).fill('2026-03-07');
  await press(page, 'OK');
  // Sent on Mar 7, the invoice covers only the five shifts up to then: 5 × $2,940 = $14,700. The
  // due date moves along and is 30 days later, Apr 6.
  await expect(amount).toHaveValue('14700.00');
  await expect(page.getByRole('button', { name: /^Due, Mon, Apr 6/ })).toBeVisible();
  // The second click of the pair must not save a second invoice, which the count in the heading
  // shows.
  await page.getByRole('button', { name: 'Add invoice' }).last().dblclick();
  await expect(title(page, 'Invoices · 1')).toBeVisible();

  const offer = page.getByRole('button', { name: 'Send: Invoice added' });
  await expect(offer).toBeVisible();
  await press(page, /^Invoice · Mar 7, Due Apr 6, Due, \$14,700\.00/);
  // The offer to send is gone once the invoice has been opened.
  await expect(offer).toHaveCount(0);
  await press(page, 'Send invoice');
  await expect(title(page, 'INV-0012')).toBeVisible();
  await press(page, 'Share PDF');
  // Waiting for the toast also makes sure that the page to print has been caught before it is
  // read.
  await expect(toast(page)).toHaveText('Invoice sent · logged on the invoice');
  const printed = await seen(page, 'page');
  expect(printed).toContain('No. INV-0012');
  expect(printed).toContain('$14,700.00');
  // The amount equals the five listed shifts, so there is no difference to print.
  expect(printed).not.toContain('Adjustment');

  // Nobody but the user knows whether it went out.
  await expect(title(page, /^Sent$/)).toBeVisible();
  await press(page, /^Undo/);
  await expect(title(page, /^Sent$/)).toHaveCount(0);

  // What is sent is what the form says, not what was saved before.
  await page.goBack();
  await expect(page.getByLabel('Invoice number (optional)')).toHaveValue('INV-0012');
  await amount.fill('');
  // An empty amount can't be sent.
  await expect(page.getByRole('button', { name: 'Send invoice' })).toBeDisabled();
  await amount.fill('15000');
  // The $15,000 was never saved, yet it is what the next screen and the e-mail must carry.
  await press(page, 'Send invoice');
  await expect(page.getByText('$15,000.00', { exact: true }).last()).toBeVisible();
  await press(page, 'Open in Mail');
  await expect(toast(page)).toHaveText('Invoice sent · logged on the invoice');
  // The address is percent-encoded, so it is decoded before the subject can be compared.
  expect(decodeURIComponent(await seen(page, 'mail'))).toMatch(
    /^mailto:ap@northstar\.example\?subject=Invoice INV-0012 from .* for \$15,000\.00 for /s,
  );
});

test('a corrected invoice says which copy it replaces, but not in the words that the user keeps', async ({
  page,
}) => {
  await open(page, `/assignment/${FEBRUARY}`);
  await press(page, /^Invoice INV-2602/);
  await press(page, /^Send (invoice|reminder)/);
  await press(page, 'Share PDF');
  await expect(toast(page)).toHaveText(/\s· logged on the invoice$/);
  // Nothing had been logged as sent before this copy, so it replaces none. Logging it is what
  // makes the next one, with another amount, a correction.
  expect(await seen(page, 'page')).not.toContain('Corrected invoice');

  await page.goBack();
  await page.getByRole('textbox', { name: /^Amount(,|$)/ }).fill('15000');
  await press(page, 'Send invoice');
  const subject = page.getByLabel('Subject');
  // The field keeps the template with its placeholders, and only the preview below it says
  // “Corrected”. If the word got into the field, the user could save it as part of the template.
  await expect(subject).toHaveValue('Invoice {number} from {doctor}');
  await expect(page.getByText(/^Corrected: Invoice INV-\u20602602 from /)).toBeVisible();
  await press(page, 'Open in Mail');
  // Used twice: its source is built into the pattern for the e-mail, where the sentence must open
  // the body, and it is matched as it stands against the printed page.
  const sentence = /Corrected invoice: replaces INV-2602 of Feb 14, 2026 for \$[\d,.]+\./;
  await expect
    .poll(async () => decodeURIComponent(await seen(page, 'mail')))
    .toMatch(new RegExp(`&body=${sentence.source}\n\nHello `));
  // The e-mail took no PDF along, so the payer still has the first copy alone.
  await press(page, 'Share PDF');
  await expect.poll(() => seen(page, 'page')).toMatch(sentence);
});

test('where the browser can’t print, the buttons come back and nothing counts as sent', async ({
  page,
}) => {
  await open(page, `/assignment/${FEBRUARY}`);
  // Changes the page that is already loaded, so it must come before 'Share PDF' asks the frame for
  // its window. A full load would undo it.
  await page.evaluate(() => {
    const { get } = Object.getOwnPropertyDescriptor(HTMLIFrameElement.prototype, 'contentWindow')!;
    Object.defineProperty(HTMLIFrameElement.prototype, 'contentWindow', {
      get() {
        // The real getter must be called on this frame to get its real window; only `print` on
        // that window is replaced.
        const frame: Window = get!.call(this);
        // As in the browsers within other apps.
        frame.print = () => {};
        return frame;
      },
    });
  });
  await press(page, /^Invoice INV-2602/);
  await press(page, /^Send (invoice|reminder)/);
  await press(page, 'Share PDF');
  await expect(
    page.getByText('This browser can’t print. Open Velno in another one.'),
  ).toBeVisible();
  await press(page, 'OK');
  await expect(page.getByRole('button', { name: 'Share PDF' })).toBeEnabled();
  // A missing list counts as empty: either way no contact was logged, although the user had
  // pressed 'Share PDF'.
  expect((await storedState(page)).invoiceContacts ?? []).toEqual([]);
});

test('a rate that was just typed counts for the invoice that is added next', async ({ page }) => {
  await open(page, `/assignment/${MARCH}`);
  await page.getByRole('textbox', { name: /^Rate per hour/ }).fill('200');
  await press(page, 'Use the new rate for all shifts');
  // The form that opens has an 'Add invoice' button too. The second click must not save it unseen,
  // which 'No invoices yet' proves after going back.
  await page.getByRole('button', { name: 'Add invoice' }).dblclick();
  // The new rate counts at once: 7 shifts × 12 hours × $200 = $16,800, not the $20,580 of the old
  // rate.
  await expect(page.getByRole('textbox', { name: /^Amount(,|$)/ })).toHaveValue('16800.00');
  await page.goBack();
  await expect(title(page, 'No invoices yet')).toBeVisible();
});

/**
 * The name has to end after “Amount” or go on with a comma, so the field 'Amount received' is
 * never taken for this one.
 */
const amountOf = (page: Page) => page.getByRole('textbox', { name: /^Amount(,|$)/ });

/** What stands behind the line that says which shifts an invoice bills. */
const tick = (page: Page, name: string | RegExp) => page.getByRole('checkbox', { name }).click();

test('a shift that is billed ahead is on no later invoice', async ({ page }) => {
  await open(page, `/assignment/${MARCH}`);
  await press(page, 'Add invoice');
  await press(page, '7 shifts · $20,580.00');
  // Mar 11 is after today, so it isn't ticked by itself. Adding it makes eight shifts: 8 × $2,940
  // = $23,520. One of the assignment's nine then stays open.
  await tick(page, /^Mar 11 · ED day shift \$2,940\.00 · ahead/);
  await expect(amountOf(page)).toHaveValue('23520.00');
  await press(page, 'Add invoice');
  await expect(page.getByText('$2,940.00 of expected pay isn’t invoiced yet.')).toBeVisible();

  await press(page, 'Add: Invoices · 1');
  await press(page, /^Sent, Tue, Mar 10/);
  await page.getByLabel('Date', { exact: true }).fill('2026-03-31');
  await press(page, 'OK');
  // By Mar 31 all nine shifts are over, but eight are on the first invoice, so only the last one
  // is proposed.
  await expect(amountOf(page)).toHaveValue('2940.00');
});

test('the amount is that of the ticked shifts, on whichever day the invoice is sent', async ({
  page,
}) => {
  await open(page, `/invoice/new?assignmentId=${MARCH}`);
  await press(page, '7 shifts · $20,580.00');
  await tick(page, /^Mar 10 /);
  // Six shifts are left: 6 × $2,940 = $17,640.
  await expect(amountOf(page)).toHaveValue('17640.00');
  // Puts the same seven shifts back, but they are now the user's own choice. That is why the later
  // date below leaves them alone, where untouched ticks would have followed it to nine shifts.
  await tick(page, /^Mar 10 /);
  await press(page, /^Sent, Tue, Mar 10/);
  await page.getByLabel('Date', { exact: true }).fill('2026-03-31');
  await press(page, 'OK');
  await expect(page.getByRole('checkbox', { name: 'All up to Mar 31' })).not.toBeChecked();
  await expect(amountOf(page)).toHaveValue('20580.00');
});

test('an old invoice was paid when it was due, until the user says otherwise', async ({ page }) => {
  await open(page, `/assignment/${MARCH}`);
  await press(page, 'Add invoice');
  await page.getByRole('switch', { name: 'Payment received' }).click();
  // Each choice goes through the date dialog and its OK, since the day under 'Paid on' is worked
  // out from the day under 'Sent'.
  const choose = async (name: RegExp, date: string) => {
    await press(page, name);
    await page.getByLabel('Date', { exact: true }).fill(date);
    await press(page, 'OK');
  };
  const paidOn = (day: string) =>
    page.getByRole('button', { name: new RegExp(`^Paid on, ${day}`) });
  await expect(paidOn('Tue, Mar 10')).toBeVisible();
  await choose(/^Sent/, '2025-11-03');
  // Due 30 days after Nov 3, which is past, so that day is proposed as the day of payment.
  await expect(paidOn('Wed, Dec 3')).toBeVisible();
  // One of last month isn't due yet.
  await choose(/^Sent/, '2026-02-20');
  // Feb 20 and 30 days give Mar 22, which is still to come. A payment can't lie ahead, so it falls
  // back to today.
  await expect(paidOn('Tue, Mar 10')).toBeVisible();
  await choose(/^Paid on/, '2026-03-02');
  await choose(/^Sent/, '2025-11-03');
  // Once the user has picked a day of payment, a change of the sent date no longer moves it.
  await expect(paidOn('Mon, Mar 2')).toBeVisible();
});

test('pay of last year’s work that is entered as received was received then', async ({ page }) => {
  await open(page, `/assignment/${MARCH}`, (state) => {
    // Only the dates of the assignment move into last year; its shifts stay as they are.
    const change = (own: (typeof state.assignments)[number]) =>
      own.id === MARCH ? { ...own, startDate: '2025-10-07', endDate: '2025-10-13' } : own;
    return { ...state, assignments: state.assignments.map(change) };
  });
  await press(page, 'Add invoice');
  await page.getByRole('switch', { name: 'Payment received' }).click();
  // Nobody has touched the sent date yet, so the end of the work counts: Oct 13 and 30 days give
  // Nov 12.
  await expect(page.getByRole('button', { name: /^Paid on, Wed, Nov 12, 2025/ })).toBeVisible();
  // Whoever did send an invoice was paid when that was due.
  await press(page, /^Sent/);
  await page.getByLabel('Date', { exact: true }).fill('2025-12-02');
  await press(page, 'OK');
  // With a sent date chosen, the due date takes over: Dec 2 and 30 days give Jan 1.
  await expect(page.getByRole('button', { name: /^Paid on, Thu, Jan 1/ })).toBeVisible();
});

test('a payment goes along when the mistyped day of its invoice is put right', async ({ page }) => {
  await open(page, `/assignment/${MARCH}`, (state) => {
    // Paid on the very day it was due, 30 days after it was sent. A payment day like this goes
    // along with the due date when the sent date is corrected: Jan 20 gives Feb 19.
    const days = { sentOn: '2025-02-20', dueOn: '2025-03-22', paidOn: '2025-03-22' };
    const invoices = [{ id: 'bill', amountCents: 900_000, ...days }];
    const change = (own: (typeof state.assignments)[number]) =>
      own.id === MARCH ? { ...own, invoices } : own;
    return { ...state, assignments: state.assignments.map(change) };
  });
  await press(page, /9,000/);
  await press(page, /^Sent/);
  await page.getByLabel('Date', { exact: true }).fill('2026-01-20');
  await press(page, 'OK');
  await expect(page.getByRole('button', { name: /^Paid on, Thu, Feb 19/ })).toBeVisible();
});

test('a flight that is billed on its own leaves all pay open', async ({ page }) => {
  await open(page, `/assignment/${MARCH}`);
  await press(page, 'Add invoice');
  await expect(amountOf(page)).toHaveValue('20580.00');
  // $380 is less than a single shift, so the form takes it for something other than work and lists
  // no shifts.
  await amountOf(page).fill('380');
  await expect(page.getByRole('button', { name: 'No shifts' })).toBeVisible();
  await expect(
    page.getByText(/^Lists no shifts, so their pay stays open\. If it is for some, tick them\./),
  ).toBeVisible();
  await expect(
    page.getByText(/set them to “Tax-deductible”: what an invoice pays is income\.$/),
  ).toBeVisible();
  await press(page, 'Add invoice');
  await press(page, 'Add: Invoices · 1');
  // The invoice of $380 billed no shift, so all seven are proposed again at their full pay.
  await expect(amountOf(page)).toHaveValue('20580.00');
  // More than the open pay keeps the seven shifts listed, and the rest is shown as a difference:
  // $21,000 − $20,580 = $420.
  await amountOf(page).fill('21000');
  await expect(page.getByRole('button', { name: '7 shifts · $20,580.00' })).toBeVisible();
  await expect(
    page.getByText(/^\$20,580\.00 of work is listed; \$420\.00 is printed as “Adjustment”\./),
  ).toBeVisible();
});

test('who is asked for a part of the pay is asked for the rest next', async ({ page }) => {
  await open(page, `/assignment/${MARCH}`);
  await press(page, 'Add invoice');
  await press(page, '7 shifts · $20,580.00');
  await tick(page, 'All up to Mar 10');
  // With nothing ticked the amount is empty rather than zero.
  await expect(amountOf(page)).toHaveValue('');
  await tick(page, /^Mar 2 /);
  await expect(amountOf(page)).toHaveValue('2940.00');
  await press(page, 'Add invoice');

  await press(page, 'Add: Invoices · 1');
  // The one shift that was billed is left out: $20,580 − $2,940 = $17,640.
  await expect(amountOf(page)).toHaveValue('17640.00');
  // Slightly less than the ticked work still counts as billing it, with $17,640 − $17,000 = $640
  // left over.
  await amountOf(page).fill('17000');
  await expect(
    page.getByText('$640.00 stays open for the next invoice. Untick what this one isn’t for.'),
  ).toBeVisible();
  await press(page, 'Add invoice');
  await press(page, 'Add: Invoices · 2');
  await expect(amountOf(page)).toHaveValue('640.00');
  await press(page, '1 shift · $640.00');
  // The shortfall lands on the latest of the shifts, so Mar 10 is asked for again, but only with
  // the $640 that is missing.
  await expect(
    page.getByRole('checkbox', { name: /^Mar 10 · ED day shift \$640\.00 still open/ }),
  ).toBeChecked();
});

test('an invoice whose amount is put right bills all its shifts', async ({ page }) => {
  await open(page, `/assignment/${MARCH}`);
  await press(page, 'Add invoice');
  // A zero too few: below the pay of one shift, so this is saved without any shifts.
  await amountOf(page).fill('2058');
  await expect(page.getByRole('button', { name: 'No shifts' })).toBeVisible();
  await press(page, 'Add invoice');
  await press(page, /^Invoice · Mar 10/);
  await amountOf(page).fill('20580');
  // Put right, the amount is exactly the open pay, so the saved invoice takes on the seven shifts
  // after all. The two shifts still to come make up the $5,880 below.
  await expect(page.getByRole('button', { name: '7 shifts · $20,580.00' })).toBeVisible();
  await press(page, 'Save');
  await expect(page.getByText('$5,880.00 of expected pay isn’t invoiced yet.')).toBeVisible();
});

test('whatever else is billed, all work is asked for once, and a raise for what it adds', async ({
  page,
}) => {
  await open(page, `/assignment/${MARCH}`);
  // Adds one invoice. `proposed` is checked before `asked` overwrites it, and `shifts` only
  // afterwards, because the typed amount can change which shifts are listed.
  const add = async (proposed: string, shifts: string, asked?: string) => {
    await page.getByRole('button', { name: /^Add: Invoices/ }).click();
    await expect(amountOf(page)).toHaveValue(proposed);
    if (asked) await amountOf(page).fill(asked);
    await expect(page.getByRole('button', { name: shifts })).toBeVisible();
    await andSave(page, () => page.getByRole('button', { name: 'Add invoice' }).last().click());
  };
  // With a day that is paid without being worked, and for one that was called off.
  await add('20580.00', '7 shifts · $20,580.00', '23520');
  // Everything up to today is billed by now, so nothing is proposed, and $4,000 is saved without
  // shifts.
  await add('', 'No shifts', '4000');

  // Four days on, two more shifts are over. They are proposed in full: neither the $2,940 too much
  // on the first invoice nor the $4,000 is set against them.
  await page.clock.setSystemTime(new Date('2026-03-14T16:00:00Z'));
  await page.reload();
  await add('5880.00', '2 shifts · $5,880.00');
  await expect(page.getByText(/isn’t invoiced yet/)).toHaveCount(0);

  await page.getByRole('textbox', { name: /^Rate per hour/ }).fill('250');
  // The raise adds $5 for each of 9 × 12 hours, which is $540. All nine shifts are listed again,
  // but only with what is new.
  await add('540.00', '9 shifts · $540.00');
  await expect(title(page, 'Invoices · 4')).toBeVisible();
  await expect(page.getByText(/isn’t invoiced yet/)).toHaveCount(0);
});

test('a sent invoice keeps its lines until its shifts or its amount change', async ({ page }) => {
  const path = `/invoice/invoice_${FEBRUARY}?assignmentId=${FEBRUARY}`;
  await open(page, path);
  await press(page, 'Send invoice');
  await press(page, 'Share PDF');
  await expect(toast(page)).toHaveText('Invoice sent · logged on the invoice');
  // Looks into the stored state, because the screen doesn't tell whether the lines were kept with
  // the invoice or worked out anew.
  const hasLines = async () => {
    const { assignments } = (await storedState(page)) as State;
    const { invoices = [] } = assignments.find(({ id }) => id === FEBRUARY)!;
    return invoices[0]?.lines !== undefined;
  };
  // The lines are stored with the sending, so this polls until they have been written.
  await expect.poll(hasLines).toBe(true);
  await page.goBack();
  await page.getByLabel('Invoice number (optional)').fill('A-1');
  await press(page, 'Save');
  await expect(page.getByRole('button', { name: /^Invoice A-1/ })).toBeVisible();
  // Another invoice number changes neither the shifts nor the amount, so the lines stay.
  expect(await hasLines()).toBe(true);

  await press(page, /^Invoice A-1/);
  await press(page, '9 shifts · $26,460.00');
  await tick(page, /^Feb 12 /);
  // Without Feb 12 eight shifts are left: 8 × $2,940 = $23,520.
  await expect(amountOf(page)).toHaveValue('23520.00');
  await page.getByRole('link', { name: /, back$/ }).click();
  // Leaving with unsaved changes asks first. 'Keep editing' must bring back the form with its
  // changes, or the save below would have nothing to drop the lines for.
  await press(page, 'Keep editing');
  await press(page, 'Save');
  await expect.poll(hasLines).toBe(false);
  await expect(page.getByText('$2,940.00 of expected pay isn’t invoiced yet.')).toBeVisible();
});

test('who hasn’t said who bills is asked before anything is sent', async ({ page }) => {
  await open(page, `/invoice/invoice_${FEBRUARY}?assignmentId=${FEBRUARY}`, (state) => ({
    ...state,
    billingIdentity: null as never,
  }));
  await press(page, 'Send invoice');
  await page.getByLabel('Message').fill('As agreed with Dana.');
  // Both ways of sending have to stop at the billing details. The first time the test goes back to
  // try the other; the second time it stays there to fill them in.
  for (const way of ['Open in Mail', 'Share PDF']) {
    await press(page, way);
    await expect(title(page, 'Billing details').last()).toBeVisible();
    if (way === 'Share PDF') break;
    await page.goBack();
  }
  await page.getByRole('textbox', { name: /^Name/ }).fill('Dr. Maya Lindholm');
  await press(page, 'Save');
  await expect(toast(page)).toHaveText('Billing details saved');

  // What was typed before the detour is still there, and the detour itself logged nothing as sent.
  await expect(page.getByLabel('Message')).toHaveValue('As agreed with Dana.');
  await expect(title(page, /^Sent$/)).toHaveCount(0);
  await press(page, 'Share PDF');
  await expect(toast(page)).toHaveText('Invoice sent · logged on the invoice');
  expect(await seen(page, 'page')).toContain('Dr. Maya Lindholm');
});

/** The work of February alone, which was never billed. */
const unbilled = (state: State): State => ({
  ...state,
  assignments: state.assignments
    .filter(({ id }) => id === FEBRUARY)
    .map((assignment) => ({ ...assignment, status: 'active' as const, invoices: [] })),
});

test('whoever closes out an assignment is told of the pay that was never invoiced', async ({
  page,
}) => {
  await open(page, '/', unbilled);
  // Nine shifts at $2,940, none of them on an invoice.
  await press(page, /\$26,460\.00 not invoiced/);
  await expect(page.getByText('$26,460.00 of expected pay isn’t invoiced yet.')).toBeVisible();
  await press(page, 'Add invoice');
  await expect(page.getByRole('textbox', { name: /^Amount(,|$)/ })).toHaveValue('26460.00');
  await page.getByRole('button', { name: 'Add invoice' }).last().click();
  // Saving leads back to where the user came from, here the close-out and not the assignment.
  await expect(title(page, 'Close out')).toBeVisible();
  await expect(page.getByText(/isn’t invoiced yet/)).toHaveCount(0);
  // It is on an invoice, and nobody got that.
  await expect(page.getByText('Your invoice of $26,460.00 wasn’t sent from Velno.')).toBeVisible();
  await press(page, 'Send invoice');
  await expect(title(page, 'Send invoice')).toBeVisible();
  // It would lie over the payer's address, and lead to where the user is.
  await expect(page.getByRole('button', { name: 'Send: Invoice added' })).toHaveCount(0);
});

test('whoever closes out an assignment without a rate is led to it, and on to the invoice', async ({
  page,
}) => {
  await open(page, '/', (state) => {
    const { assignments, hospitals, ...rest } = unbilled(state);
    // Takes the pay off any record and keeps its type, so it serves for assignments and hospitals
    // alike. Both lose it here, so neither of them is left with a rate.
    const unpaid = <Paid extends object>(record: Paid) => ({ ...record, pay: undefined });
    return { ...rest, assignments: assignments.map(unpaid), hospitals: hospitals.map(unpaid) };
  });
  await press(page, /no pay rate/);
  await press(page, 'Set the rate');
  await expect(page.getByLabel('Rate per hour')).toBeFocused();
  await page.getByLabel('Rate per hour').fill('245');
  await press(page, 'Save');
  await press(page, 'Add invoice');
  // The typed rate gives 9 shifts × 12 hours × $245.
  await expect(page.getByRole('textbox', { name: /^Amount(,|$)/ })).toHaveValue('26460.00');
});

test('who sent an invoice by other means is offered its payment, and asks for nothing twice', async ({
  page,
}) => {
  await open(page, `/closeout/${FEBRUARY}`, (state) => {
    // The same $26,460.00 as the invoice, written in cents, and not matched to anything yet. That
    // likeness makes the page offer the match in place of 'Send invoice'.
    const payment = {
      id: 'payment',
      date: '2026-03-09',
      description: 'ACH CREDIT NORTHSTAR STAFFING PAYROLL',
      amountCents: 2_646_000,
      importedAt: '2026-03-10T12:00:00.000Z',
    };
    return { ...state, deposits: [payment] };
  });
  await expect(page.getByText(/wasn’t sent from Velno\. A deposit looks like/)).toBeVisible();
  await expect(page.getByRole('button', { name: 'Send invoice' })).toHaveCount(0);
  await press(page, 'Match deposit');
  await expect(page.getByText('ACH CREDIT NORTHSTAR STAFFING PAYROLL')).toBeVisible();
});

test('a closed assignment asks for pay that is on no invoice, until it has none', async ({
  page,
}) => {
  await open(page, '/', (state) => {
    const { assignments, ...rest } = unbilled(state);
    // Without receipts there are no expenses to ask for, so what is asked here is about the pay
    // alone.
    const receipts = { receipts: [], allocations: [] };
    return {
      ...rest,
      ...receipts,
      assignments: assignments.map((assignment) => ({ ...assignment, status: 'closed' })),
    };
  });
  await press(page, /Closed · \$26,460\.00 not invoiced/);
  await expect(
    page.getByText(/If a W-2 reports this pay, clear the assignment’s rate\.$/),
  ).toBeVisible();
  await press(page, 'Check the shifts');
  // Without a rate no pay is expected, so the question disappears from this page and, as checked
  // at the end, from Today.
  await page.getByLabel('Rate per hour').fill('');
  await press(page, 'Save');
  await expect(title(page, 'Reimbursement').first()).toBeVisible();
  await expect(page.getByText(/isn’t invoiced yet/)).toHaveCount(0);
  await page.goBack();
  await expect(title(page, 'Today').first()).toBeVisible();
  await expect(page.getByRole('button', { name: /not invoiced/ })).toHaveCount(0);
});

test('whoever closes out an assignment is told of the shifts that wait to be confirmed', async ({
  page,
}) => {
  // Shifts that come from the calendar, with neither a confirmation nor a timesheet, are the ones
  // that wait for the user.
  await open(page, '/', (state) => ({
    ...unbilled(state),
    timesheets: [],
    shifts: state.shifts.map((shift) => ({
      ...shift,
      origin: 'calendar_auto',
      confirmedAt: undefined,
    })),
  }));
  await press(page, /shifts to confirm/);
  await expect(page.getByText(/shifts waiting for your confirmation not included\./)).toBeVisible();
  await press(page, 'Check the shifts');
  await expect(title(page, 'Assignment')).toBeVisible();
});

/** The last four shifts of February are only in the calendar. */
function withFourInReview(state: State): State {
  // Shifts of other assignments are dropped too, so the state holds only February's nine before
  // the last four are moved.
  const shifts = state.shifts.filter(({ assignmentId }) => assignmentId === FEBRUARY);
  const found = state.candidates[0]!;
  // Each calendar entry takes over the id and the times of the shift it stands for, and the rest
  // from a candidate that the state already has.
  const waiting = shifts.slice(-4).map(({ id, start, end }) => {
    const event = { ...found.event, externalId: id, title: 'Lakeshore General ED', start, end };
    return { ...found, id, event, inference: {} };
  });
  const candidates = [...state.candidates, ...waiting];
  // The four must leave `shifts`, or they would count as accepted already. Five stay behind, worth
  // 5 × $2,940 = $14,700.
  return { ...unbilled(state), timesheets: [], shifts: shifts.slice(0, -4), candidates };
}

test('whoever closes out an assignment is told of its shifts that were never accepted', async ({
  page,
}) => {
  await open(page, '/', withFourInReview);
  await press(page, /4 shifts to confirm · \$14,700\.00 not invoiced/);
  await expect(page.getByText('Not accepted yet: 4 shifts in your calendar.')).toBeVisible();
  await press(page, 'Review the calendar');
  await press(page, /^Accept \(4\)/);
  // Accepting the four brings the open pay back to that of all nine shifts.
  await expect(page.getByText('$26,460.00 of expected pay isn’t invoiced yet.')).toBeVisible();
});

test('whoever bills the planned shifts of an offer is told to accept the real ones first', async ({
  page,
}) => {
  const draft = { source: 'manual' as const, notes: OFFER_DRAFT_SHIFT_NOTE, userEditedFields: [] };
  await open(page, `/invoice/new?assignmentId=${FEBRUARY}`, (before) => {
    const state = withFourInReview(before);
    // Makes planned drafts of the five stored shifts, while the four real ones still wait in the
    // calendar.
    return { ...state, shifts: state.shifts.map((shift) => ({ ...shift, ...draft })) };
  });
  // A locator is looked up anew on each use, so the same one serves for the new invoice and for
  // the saved one.
  const note = page.getByText(/from the offer: check the dates\./);
  await expect(note).toHaveText(/ First accept the shifts found in your calendar\.$/);
  // Billed drafts make way for no other day: it is too late then.
  await press(page, 'Add invoice');
  await press(page, /^Invoice · Mar 10/);
  await expect(note).toHaveText(/check the dates\.$/);
});

test('a payer who is late is reminded, at the address that is added on the way', async ({
  page,
}) => {
  await open(page, '/', (state) => {
    const invoices = state.assignments.flatMap((assignment) => assignment.invoices ?? []);
    // An unpaid invoice has to be found, since only one that is still open can be reminded of.
    const late = invoices.find(({ reference, paidOn }) => reference === 'INV-2601' && !paidOn)!;
    const at = '2026-01-27T16:00:00.000Z';
    // The log says that the invoice itself went out before, so what follows is a reminder.
    const contact = { id: 'sent', invoiceId: late.id, kind: 'invoice', at, subject: 'INV-2601' };
    return { ...state, invoiceContacts: [contact], deposits: [] };
  });
  await press(page, 'Send reminder for Atlas Locums');
  await expect(title(page, 'Send reminder')).toBeVisible();
  await press(page, /^Atlas Locums, Add a billing email/);
  await page.getByRole('textbox', { name: 'Billing email' }).fill('pay@atlas.example ');
  await press(page, 'Save');
  // The space that was typed after the address is gone; left in, it would end up in the e-mail's
  // address.
  await expect(page.getByLabel('To', { exact: true })).toHaveValue('pay@atlas.example');

  await page.getByLabel('Subject').fill('{number} is late');
  await press(page, 'Save as my reminder template');
  await press(page, 'Open in Mail');
  await expect(toast(page)).toHaveText('Reminder sent · logged on the invoice');
  const mail = decodeURIComponent(await seen(page, 'mail'));
  // The placeholder is filled in for this one e-mail, while the template that is stored below
  // keeps `{number}` for other invoices.
  expect(mail).toMatch(/^mailto:pay@atlas\.example\?subject=INV-2601 is late&body=Hello Atlas/);
  // Twelve days before Mar 10 is Feb 26, the day on which it was due.
  expect(mail).toContain('is now 12 days overdue. The balance due is $26,100.00.');
  await expect(
    page.getByText(/^just.now.· pay@atlas\.example.· INV-\u20602601\sis\slate$/),
  ).toBeVisible();
  await expect
    .poll(async () => (await storedState(page)).reminderTemplate)
    .toMatchObject({ subject: '{number} is late' });
});

test('an invoice takes the hours that were signed, and what came in for it', async ({ page }) => {
  await open(page, `/invoice/invoice_${FEBRUARY}?assignmentId=${FEBRUARY}`, (state) => {
    const { invoices = [] } = state.assignments.find(({ id }) => id === FEBRUARY)!;
    // A payment of $600 that is already matched to this invoice, so it counts towards what was
    // received.
    const deposit = {
      id: 'part',
      date: '2026-03-02',
      description: 'ACH NORTHSTAR',
      amountCents: 60_000,
      importedAt: '2026-03-03T00:00:00.000Z',
      matchedAt: '2026-03-03T00:00:00.000Z',
      applications: [{ assignmentId: FEBRUARY, invoiceId: invoices[0]!.id, amountCents: 60_000 }],
    };
    return { ...state, deposits: [deposit] };
  });
  const amount = page.getByRole('textbox', { name: /^Amount(,|$)/ });
  const fill = page.getByRole('button', { name: 'Fill amount from approved timesheets' });
  await expect(fill).toBeDisabled();
  await amount.fill('100');
  await fill.click();
  // An amount that the user typed is replaced only after a question that names both sums.
  await expect(page.getByText('Replace $100.00 with $26,460.00?')).toBeVisible();
  await press(page, 'Replace');
  await expect(amount).toHaveValue('26460.00');

  await expect(title(page, /^Send$/)).toBeVisible();
  await page.getByRole('switch', { name: /^Payment received/ }).click();
  // Once the payment is marked as received, the form no longer offers to send the invoice.
  await expect(title(page, /^Send$/)).toHaveCount(0);
  await expect(page.getByText(/with the \$600\.00 from matched deposits/)).toBeVisible();
  await page.getByLabel('Amount received').fill('26000');
  // $26,460 − $26,000 = $460. The invoice counts as paid all the same, as its row shows after
  // saving.
  await expect(page.getByText('$460.00 less than invoiced')).toBeVisible();
  await press(page, 'Save');
  await press(page, /^Invoice INV-2602, Paid Mar 10 · \$26,000\.00 received, Paid/);

  await press(page, 'Delete invoice');
  await press(page, 'Delete');
  await expect(title(page, 'No invoices yet')).toBeVisible();
  // An address can outlive its invoice, so an unknown id has to end on a page that says so.
  await page.goto(`/invoice/gone?assignmentId=${FEBRUARY}`);
  await expect(title(page, 'Invoice not found')).toBeVisible();
});

test('who bills and how payers are billed is kept', async ({ page }) => {
  await open(page, '/settings', (state) => ({ ...state, billingIdentity: null as never }));
  await press(page, /^Billing details/);
  // Saving without a name is refused, and the message says what is missing.
  await press(page, 'Save');
  await expect(
    page.getByText('Add your name as it should appear on invoices.').first(),
  ).toBeVisible();
  await page.getByRole('textbox', { name: /^Name/ }).fill(' Dr. Maya Lindholm ');
  await press(page, 'Save');
  await expect(toast(page)).toHaveText('Billing details saved');

  await press(page, /^Northstar Staffing, ap@northstar/);
  // The hint shows this with four digits, as INV-0007, yet saving refuses it: leading zeros aren't
  // accepted.
  await page.getByLabel('Next invoice number').fill('007');
  await expect(page.getByText(/becomes INV-.?0007\.$/)).toBeVisible();
  await press(page, 'Save');
  await expect(page.getByText('Use a whole number from 1.').first()).toBeVisible();
  // Longer than four digits, and kept whole: the filling up with zeros never cuts a number short.
  await page.getByLabel('Next invoice number').fill('12345');
  await press(page, 'Save');
  await expect(page.getByRole('button', { name: /^Northstar Staffing,.*12345/ })).toBeVisible();
});
