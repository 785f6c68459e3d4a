/*
 * Follows job offers from entry and comparison to acceptance, and on to the assignment, draft
 * shifts and invoice that come of it. A helper fixes the clock and stores one hospital, its past
 * assignments and a hotel receipt, over which each test lays its own offers and shifts. The tests
 * then act on the screen, and those that accept an offer and look into its records read them from
 * storage. The past receipt matters to the first test, since the cost of lodging is estimated from
 * it.
 */
import { expect, type Page } from '@playwright/test';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { Offer } from '@/domain/records/offer';
import type { Receipt } from '@/domain/records/receipt';
import type { Shift } from '@/domain/records/shift';
import { test } from '../browser-test';
import { physician } from '../physician';
import { andSave } from './stored-files';
import { storedState, storeState } from './stored-state';

const TODAY = '2026-03-10';
const stamps = { createdAt: `${TODAY}T12:00:00.000Z`, updatedAt: `${TODAY}T12:00:00.000Z` };

/**
 * Shares its name with the offer in Boston below, which must still get a hospital of its own.
 */
const mercyInMissouri: Hospital = {
  id: 'mercy',
  ...stamps,
  name: 'Mercy Hospital',
  location: 'Springfield, MO',
};

/** Two weeks of each month. Agencies booked the hotels, but for that of February. */
const blocks = ['2025-12', '2026-01', '2026-02'].map((month): Assignment => ({
  id: `block_${month}`,
  ...stamps,
  hospitalId: 'mercy',
  title: month,
  startDate: `${month}-02`,
  endDate: `${month}-15`,
  status: 'closed',
}));
/**
 * $2,100.00 for the February block, which has 14 days, as many as the offers from Apr 9 to Apr 22.
 * That is why the estimate for such an offer is the same sum.
 */
const hotel: Receipt = {
  id: 'hotel',
  ...stamps,
  merchant: 'Harbor Hotel',
  amountCents: 210_000,
  currency: 'USD',
  date: '2026-02-15',
  category: 'lodging',
  classification: 'reimbursable',
  source: 'manual',
  reimbursement: 'none',
};

/**
 * Lists in state replace those given here. They are emptied or set one by one so that nothing of
 * the physician's own changes the estimates or the counts.
 */
async function open(page: Page, path: string, state: object = {}) {
  await page.context().clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  await storeState(page.context(), {
    ...physician(TODAY, 1),
    offers: [],
    hospitals: [mercyInMissouri],
    assignments: blocks,
    shifts: [],
    receipts: [hotel],
    allocations: [],
    ...state,
  });
  await page.goto(path);
}

/**
 * Whole names are needed, as 'Accept' would otherwise also find 'Accept offer, Mercy Hospital'.
 * Patterns are not affected by exact.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true });
/**
 * Matches a part of the name in any case, so 'Rate' would also find a visible 'Call rate per
 * hour'. The first test fills the rate before the call hours.
 */
const field = (page: Page, name: string) => page.getByRole('textbox', { name });

async function stored(page: Page) {
  const { hospitals, assignments, shifts, offers } = await storedState(page);
  return {
    hospitals: hospitals as Hospital[],
    assignments: assignments as Assignment[],
    shifts: shifts as Shift[],
    offers: offers as Offer[],
  };
}

test('the offer that pays more after the hotels that the user knows is accepted', async ({
  page,
}) => {
  await open(page, '/shifts');
  await button(page, 'Offers').click();
  await button(page, 'Add offer').click();
  await expect(page.getByText('Add the pay rate.')).toBeVisible();
  // The list and the form both have a button of this name; the last one is the form's.
  await expect(button(page, 'Add offer').last()).toBeDisabled();
  await field(page, 'Facility').fill('Lakeview Clinic');
  await field(page, 'Rate').fill('200');
  await expect(page.getByText('$189.07 net per hour')).toBeInViewport();
  await page.getByRole('switch', { name: 'Housing paid' }).click();
  // The switch was on, and the click turns it off. Seven shifts of 12 hours are 84 hours, and
  // $2,100.00 of lodging over 84 hours is $25.00, so $189.07 falls to $164.07.
  await expect(page.getByText('$164.07 net per hour')).toBeInViewport();
  await expect(page.getByText('$164.07', { exact: true })).toBeVisible();
  await button(page, 'Add offer').last().click();
  await expect(page.getByText('Add another offer to compare side by side.')).toBeVisible();

  await button(page, 'Add offer').click();
  await field(page, 'Facility').fill('Mercy Hospital');
  await field(page, 'City').fill('Boston');
  await field(page, 'State').fill('massachusetts');
  await field(page, 'Rate').fill('190');
  await field(page, 'Call or overtime hours').fill('10');
  await field(page, 'Call rate per hour').fill('150');
  // Pressed twice on purpose: the second press must not add a third offer, and the stored count
  // below is 2.
  await button(page, 'Add offer').last().dblclick();

  const lodging = (facility: string, cost: string) =>
    page.getByLabel(`Lodging, ${facility}: ${cost}`, { exact: true });
  // Only the February block has a hotel receipt. Averaged over the three blocks, it would give
  // $700.00 instead.
  await expect(lodging('Lakeview Clinic', '$2,100.00, Your past receipts')).toBeVisible();
  await expect(lodging('Mercy Hospital', 'Covered')).toBeVisible();
  await expect(
    button(page, 'Edit offer, Mercy Hospital, Apr 9 – Apr 22, best net rate'),
  ).toBeVisible();

  await button(page, 'Accept offer, Mercy Hospital').click();
  await expect(
    page.getByText(/^Creates an assignment at Mercy Hospital with 7 draft shifts spread/),
  ).toBeVisible();
  await andSave(page, () => button(page, 'Accept').last().click());
  await expect(page.getByText('Assignment created').first()).toBeVisible();
  await expect(page).toHaveURL(/\/assignment\//);

  const { hospitals, assignments, shifts, offers } = await stored(page);
  expect(offers).toHaveLength(2);
  // The new hospital is the one that was not seeded. The offer kept out of Mercy in Springfield,
  // although the names agree, because its city is another.
  const hospital = hospitals.find(({ id }) => id !== 'mercy');
  expect(hospital).toMatchObject({ name: 'Mercy Hospital', location: 'Boston', state: 'MA' });
  const assignment = assignments.at(-1);
  // The dates were never typed: the form proposes a start 30 days after today, and Mar 10 plus 30
  // days is Apr 9.
  expect(assignment).toMatchObject({
    hospitalId: hospital?.id,
    startDate: '2026-04-09',
    pay: { rateCents: 19_000, unit: 'hour', callRateCents: 15_000 },
  });
  expect(shifts).toHaveLength(7);
  // At seven in Boston, which is six here.
  const first = { assignmentId: assignment?.id, start: '2026-04-09T11:00:00.000Z' };
  expect(shifts[0]).toMatchObject(first);

  await page.goBack();
  await expect(button(page, 'Mercy Hospital, Accepted · Apr 9 – Apr 22')).toBeVisible();
});

/**
 * Accepted before, but its assignment is not among the stored ones, so it can be accepted again.
 * Other tests turn it into an open offer by replacing the status and clearing assignmentId.
 */
const accepted: Offer = {
  id: 'offer',
  ...stamps,
  facility: 'Mercy Hospital',
  rateCents: 19_000,
  unit: 'hour',
  startDate: '2026-04-09',
  endDate: '2026-04-22',
  shiftCount: 7,
  shiftHours: 12,
  shiftStartTime: '07:00',
  covered: { travel: true, lodging: true, rentalCar: true, malpractice: true },
  travelMode: 'fly',
  status: 'accepted',
  assignmentId: 'deleted',
};
/**
 * Lies within the dates of the offer and at its hospital but belongs to no assignment, as a shift
 * that was kept when its assignment was deleted.
 */
const left: Shift = {
  id: 'left',
  ...stamps,
  title: 'Mercy Hospital',
  start: '2026-04-10T12:00:00.000Z',
  end: '2026-04-11T00:00:00.000Z',
  hospitalId: 'mercy',
  source: 'manual',
};

test('an offer whose assignment was deleted is accepted again, and what it had is among its shifts', async ({
  page,
}) => {
  await open(page, '/offers', { offers: [accepted], shifts: [left] });
  await button(page, 'Mercy Hospital, Accepted · Apr 9 – Apr 22').click();
  // The shift left at this hospital counts as part of the offer and not as a conflict with it.
  await expect(page.getByText('Overlaps')).toBeHidden();
  await field(page, 'Rate').fill('195');
  await button(page, 'Accept').click();
  // The shift already there counts towards the 7 of the offer, so 6 drafts are added.
  await expect(
    page.getByText(/with the 1 shift already planned there and 6 draft shifts spread/),
  ).toBeVisible();
  await andSave(page, () => button(page, 'Accept').last().click());
  await expect(page).toHaveURL(/\/assignment\//);

  const { hospitals, assignments, shifts } = await stored(page);
  // This offer names no city, so the stored Mercy Hospital is used and no second one appears.
  expect(hospitals).toHaveLength(1);
  expect(assignments.at(-1)).toMatchObject({ hospitalId: 'mercy', pay: { rateCents: 19_500 } });
  // The old shift keeps its id and is joined to the new assignment, which is the last in the list.
  expect(shifts[0]).toMatchObject({ id: 'left', assignmentId: assignments.at(-1)?.id });
  expect(shifts).toHaveLength(7);
});

test('the bonus of an accepted offer stands above the amount of a new invoice', async ({
  page,
}) => {
  await open(page, '/offers', {
    offers: [{ ...accepted, status: 'open', assignmentId: undefined, stipendCents: 150_000 }],
  });
  await button(page, /^Accept offer/).click();
  await button(page, 'Accept').last().click();
  await button(page, 'Add invoice').click();
  const bonus = page.getByText(/^Stipends and bonuses to invoice: \$1,500\.00 \(delete/);
  await expect(bonus).toBeVisible();
  const amount = field(page, 'Amount');
  // The visibility check comes first because boundingBox gives null for an element that is not
  // visible. A smaller y is higher on the page.
  const [above, below] = [await bonus.boundingBox(), await amount.boundingBox()];
  expect(above!.y).toBeLessThan(below!.y);

  await amount.fill('1500');
  await button(page, 'Add invoice').last().click();
  await button(page, /^Invoice · .*\$1,500\.00/).click();
  await expect(amount).toHaveValue('1500.00');
  // The invoice now bills the $1,500.00, so the reminder of it is gone when the invoice is opened
  // again.
  await expect(bonus).toBeHidden();
});

test('the drafts of an offer that is withdrawn go with its assignment, and come back with it', async ({
  page,
}) => {
  const offered: Offer = { ...accepted, status: 'open', assignmentId: undefined };
  // Ended on Mar 9, the day before today. It is still listed as open but has no button to accept
  // it, hence the count of 1 below.
  const unanswered: Offer = {
    ...offered,
    id: 'unanswered',
    facility: 'Fox River Clinic',
    startDate: '2026-02-23',
    endDate: '2026-03-09',
  };
  await open(page, '/offers', { offers: [offered, unanswered] });
  await expect(button(page, 'Fox River Clinic, Open · Feb 23 – Mar 9')).toBeVisible();
  await expect(button(page, /^Accept offer/)).toHaveCount(1);
  await button(page, /^Accept offer/).click();
  await button(page, 'Accept').last().click();
  // Used twice: first with an Undo, which must bring the drafts back, then for good.
  const remove = async () => {
    await button(page, 'Delete assignment').click();
    await expect(
      page.getByText('Shifts and receipts are kept. 7 draft shifts are deleted with it.'),
    ).toBeVisible();
    await andSave(page, () => button(page, 'Delete').click());
  };
  await remove();
  await andSave(page, () => button(page, 'Undo: Assignment deleted').click());
  const next = page.getByText('Next shift');
  const inList = page.getByRole('button', { name: /^Mercy Hospital, / });
  await page.goto('/');
  await expect(next).toBeVisible();
  await page.goto('/shifts');
  await expect(inList.first()).toBeVisible();

  // The assignment made by the acceptance was added last, after the three past ones, and its id is
  // needed to open it again.
  const [assignment] = (await stored(page)).assignments.slice(-1);
  await page.goto(`/assignment/${assignment!.id}`);
  await remove();
  await page.goto('/');
  // An element that is not drawn yet also counts as hidden. Waiting for the tab makes sure that
  // the page is there before the absence of a next shift is checked.
  await expect(page.getByRole('tab', { name: 'Shifts' })).toBeVisible();
  await expect(next).toBeHidden();
  await page.getByRole('tab', { name: 'Shifts' }).click();
  // The same wait for the list, as a count of 0 would pass on an empty page.
  await expect(button(page, 'Offers')).toBeVisible();
  await expect(inList).toHaveCount(0);
});

test('an offer that moves keeps its length, and names the first few of its conflicts', async ({
  page,
}) => {
  // Eight shifts, one on each day from May 12 to May 19.
  const shifts = Array.from({ length: 8 }, (_, i): Shift => {
    const day = 12 + i;
    const [start, end] = [`2026-05-${day}T12:00:00.000Z`, `2026-05-${day + 1}T00:00:00.000Z`];
    return {
      ...left,
      id: `may_${day}`,
      title: 'Night at Alder',
      hospitalId: undefined,
      start,
      end,
    };
  });
  const offered: Offer = { ...accepted, status: 'open', assignmentId: undefined };
  await open(page, '/offer/offer', { offers: [offered], shifts });
  const pickFirstDay = async (date: string) => {
    await button(page, /^First day/).click();
    await page.getByLabel('Date', { exact: true }).fill(date);
    await button(page, 'OK').click();
  };
  // Still before the last day, so that day stays and the offer now runs three days, Apr 20 to 22.
  await pickFirstDay('2026-04-20');
  await expect(button(page, 'Last day, Wed, Apr 22, 2026')).toBeVisible();
  // Past the last day, so the whole span moves: three days from May 11 end on May 13.
  await pickFirstDay('2026-05-11');
  await expect(button(page, 'Last day, Wed, May 13, 2026')).toBeVisible();
  // Stretches the offer to the 13 days from May 1 to May 13. The next pick lies beyond its end, so
  // it moves by that length, from May 14 to May 26.
  await pickFirstDay('2026-05-01');
  await pickFirstDay('2026-05-14');
  await expect(button(page, 'Last day, Tue, May 26, 2026')).toBeVisible();

  const conflicts = page.getByText(/Night at Alder/);
  // May 14 to 26 meets the shifts of May 14 to 19, which are six. Five are named until the rest
  // are asked for.
  await expect(conflicts).toHaveCount(5);
  await button(page, 'Show all 6').click();
  await expect(conflicts).toHaveCount(6);
  await button(page, 'Accept').click();
  // The conflicts are separated by semicolons, and the pattern wants May 14 in the first of them.
  // \s also accepts a space that does not break.
  await expect(page.getByText(/Heads up: [^;]*May\s14;/)).toBeVisible();
});

test('an offer is declined, taken up again and deleted', async ({ page }) => {
  await open(page, '/offers', {
    offers: [{ ...accepted, status: 'open', assignmentId: undefined }],
  });
  const editing = button(page, /^Edit offer, Mercy Hospital/);
  await editing.click();
  await button(page, 'Decline').click();
  // The declined offer is still in the list, so this message appears rather than the one for an
  // empty list, which comes after the deletion.
  await expect(page.getByText('No open offers')).toBeVisible();
  await button(page, /^Mercy Hospital, Declined/).click();
  await button(page, 'Reopen').click();
  await editing.click();
  await button(page, 'Delete offer').click();
  await andSave(page, () => button(page, 'Delete').click());
  await expect(page.getByText('Compare locum offers')).toBeVisible();
  await page.goto('/offer/offer');
  await expect(page.getByText('Offer not found')).toBeVisible();
});
