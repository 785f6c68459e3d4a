/*
 * These tests cover the list of shifts and the page of a single shift. Each stores its own variant
 * of the same generated data under a fixed clock, then opens the list or goes straight to a shift
 * by its id. Between them they check order, adding, calendar marks, pay and shared costs, unusual
 * ids, and deletion with undo.
 */
import { expect } from '@playwright/test';
import { pathTo } from '@/domain/paths';
import { DEFAULT_TAX_OPTIONS } from '@/domain/records/tax-settings';
import { test } from '../browser-test';
import { tapPlaceOf } from '../gallery/finger';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

test.beforeEach(async ({ context }) => {
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
});

test('lists this month and the coming ones, then the past ones backwards', async ({
  context,
  page,
}) => {
  const data = physician(TODAY, 2);
  // Two of each month, so that the whole list is on the screen.
  const shifts = data.shifts.filter(({ id }) => /_1_[01]$/.test(id));
  await storeState(context, { ...data, shifts, changedShiftIds: [] });
  await page.setViewportSize({ width: 390, height: 2_000 });
  await page.goto('/shifts');

  // Headings and rows are matched together, in the order of the page, so the list below checks
  // both which rows exist and which month they stand under. Days run forwards in the coming months
  // (16, 17) and backwards in the past ones (17, 16).
  const list = page.getByRole('heading').or(page.getByRole('button', { name: /^ED night/ }));
  await expect(list).toContainText([
    'Shifts',
    'March · 2 shifts · 2 nights · 24 h · $5,800.00 expected',
    'MON16',
    'TUE17',
    'April',
    'THU16',
    'FRI17',
    'May',
    'SAT16',
    'SUN17',
    'Earlier',
    'February',
    'TUE17',
    'MON16',
    'January',
    'SAT17',
    'FRI16',
  ]);

  await page.getByRole('tab', { name: 'Assignments' }).click();
  await expect(page.getByRole('button', { name: 'Add assignment' })).toBeVisible();
  await expect(page.getByRole('button', { name: /^Mercy Valley Hospital/ }).first()).toHaveText(
    /Hospital May.*May.16.–.+May.26/s,
  );
});

test('two shifts are added one right after the other', async ({ context, page }) => {
  await storeState(context, physician(TODAY, 1));
  await page.goto('/shifts');
  const add = page.getByRole('button', { name: 'Add shift' });
  for (const title of ['Clinic', 'Backup']) {
    // The open form has an "Add shift" button of its own. Waiting for a single one makes sure that
    // the form of the round before is gone, and `last()` below picks the button in the form.
    await expect(add).toHaveCount(1);
    await tapPlaceOf(page, add);
    await page.getByLabel('Title').fill(title);
    await add.last().click();
    await expect(page.getByRole('alert').last()).toHaveText('Shift added');
  }
  await expect(page.getByRole('button', { name: /^(Clinic|Backup), / })).toHaveCount(2);
});

test('a shift that the calendar has called off or moved says so in every list', async ({
  context,
  page,
}) => {
  await storeState(context, physician(TODAY, 1));
  await page.goto('/shifts');
  const row = (day: string) => page.getByRole('button', { name: `ED night shift, ${day}` });
  await expect(row('Fri, Mar 20')).toContainText('Moved in calendar');
  await expect(row('Sat, Mar 21')).toContainText('Cancelled in calendar');
  // The third shift has no mark, which shows that the notes belong to single shifts and not to the
  // whole list.
  await expect(row('Sun, Mar 22')).not.toContainText('in calendar');
});

test('a shift shows what it pays and its own share of what was spent', async ({
  context,
  page,
}) => {
  // The shift below is changed in place. It is the same object as in `data.shifts`, so the new
  // location is stored along with `data`.
  const data = physician(TODAY, 1);
  const [shift, other] = data.shifts;
  const [receipt] = data.receipts;
  if (!shift || !other || !receipt) throw new Error('The physician has worked.');
  const share = { receiptId: receipt.id, createdAt: receipt.createdAt };
  // Where this one was worked, which its taxes go by.
  shift.location = 'Red Cedar Clinic, Hudson, WI';
  // One receipt of €100.00 is split into €40.00 for this shift and €60.00 for the other. At 1.1
  // dollars to the euro, the share here is 4,000 × 1.1 = 4,400 cents, the $44.00 in the heading.
  await storeState(context, {
    ...data,
    receipts: [{ ...receipt, merchant: 'Hotel Adlon', currency: 'EUR', amountCents: 10_000 }],
    allocations: [
      { ...share, id: 'a1', shiftId: shift.id, amountCents: 4_000 },
      { ...share, id: 'a2', shiftId: other.id, amountCents: 6_000 },
    ],
    taxOptions: { ...DEFAULT_TAX_OPTIONS, usdRates: { EUR: 1.1 } },
  });
  await page.goto(`/shift/${shift.id}`);
  // 12 hours at $245.00 make the $2,940.00 expected next.
  await expect(page.getByText('12 h × $245.00/hr')).toBeVisible();
  await expect(page.getByText('$2,940.00')).toBeVisible();
  await expect(page.getByText('Red Cedar Clinic, Hudson, WI')).toBeVisible();
  // Sums are in dollars, each receipt is in its own currency.
  await expect(page.getByRole('heading', { name: 'Receipts · $44.00' })).toBeVisible();
  await expect(page.getByText('€40.00')).toBeVisible();

  await page.goto(`/shift/${other.id}-gone`);
  await expect(page.getByRole('heading', { name: 'Shift not found' })).toBeVisible();
});

test('a receipt that is added to a shift goes there, whatever its feed calls it', async ({
  context,
  page,
}) => {
  const data = physician(TODAY, 1);
  // An id with characters that mean something in an address. Unescaped, "#" would cut the path
  // short and "%2F" could be read as a slash, so `pathTo` has to encode it and the app has to get
  // the same id back.
  const shift = { ...data.shifts[0]!, id: 'shift_ics_7%2Fnight#1@hospital' };
  await storeState(context, { ...data, shifts: [shift], receipts: [], allocations: [] });
  await page.goto(pathTo('shift', shift.id));
  await page.getByRole('button', { name: 'Add receipt' }).click();
  await page.getByRole('textbox', { name: 'Amount' }).fill('12');
  await page.getByRole('textbox', { name: 'Merchant' }).fill('Harbor Cafe');
  await page.getByRole('button', { name: 'Save receipt' }).click();
  // The stored data began without receipts or allocations, so there is something to unlink only if
  // the new receipt was tied to this shift.
  await expect(page.getByRole('button', { name: 'Unlink all' })).toBeVisible();
});

test('a shift that is moved by hand says whose pay it keeps, and comes back when it is deleted', async ({
  context,
  page,
}) => {
  const data = physician(TODAY, 1);
  // A shift of the first hospital is chosen, so that `own` below is the hospital whose pay it
  // counts for.
  const shift = data.shifts.find(({ hospitalId }) => hospitalId === data.hospitals[0]?.id)!;
  await storeState(context, { ...data, changedShiftIds: [] });
  await page.goto(pathTo('shift', shift.id));
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('Edit').click();
  const [own, other] = data.hospitals;
  await expect(page.getByText(/^The location names/)).toHaveCount(0);
  // Only the text of the location changes, not the hospital that the shift belongs to. The notice
  // must therefore name both: the one in the text and the one that still pays.
  await page.getByRole('textbox', { name: 'Location' }).fill(`${other!.name}, ED`);
  await expect(page.getByText(`The location names ${other!.name}`)).toBeVisible();
  await expect(page.getByText(`The shift still counts for ${own!.name}, with its`)).toBeVisible();

  await button('Delete shift').click();
  await button('Delete').click();
  // The undo has to be stored before the page is loaded anew, or the shift would still be missing
  // there.
  await andSave(page, () => button('Undo: Shift deleted').click());
  await page.goto(pathTo('shift', shift.id));
  await expect(button('Edit')).toBeVisible();
});
