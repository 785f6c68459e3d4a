/*
 * Makes up the records of a physician's work, two assignments a month, from some months back until
 * two months ahead. workOf counts out the months and joins the lists; blockOf builds one
 * assignment and hands it to the helpers, which derive shifts, receipts, trips, timesheets and the
 * invoice from its dates. What exists and how far it has come depends on how those dates lie to
 * today, which the caller passes in. Days are YYYY-MM-DD strings, so comparing them as text
 * compares them in time. A key of month and block runs through the ids and ties the records
 * together.
 */
import { proposedInvoiceCents } from '@/domain/billing/invoice-amount';
import { invoiceDueOn } from '@/domain/billing/invoices';
import { addDays } from '@/domain/dates/calendar-days';
import type { Allocation } from '@/domain/records/allocation';
import type { Assignment, Invoice } from '@/domain/records/assignment';
import type { DrawnSignature } from '@/domain/records/drawn-signature';
import type { Hospital } from '@/domain/records/hospital';
import type { Receipt } from '@/domain/records/receipt';
import type { ReceiptCategory } from '@/domain/records/receipt-category';
import type { Shift } from '@/domain/records/shift';
import type { Timesheet } from '@/domain/records/timesheet';
import type { Trip } from '@/domain/records/trip';
import { timesheetLinesFromShifts } from '@/domain/timesheets/lines';
import { timesheetPeriods } from '@/domain/timesheets/pay-weeks';
import { approveTimesheet } from '@/domain/timesheets/sign-off';
import { at, DAY, dayOf, stamps, ZONE } from './local-time';

// The physician's assignments, with the shifts, costs, timesheets and invoices of each.

const HOSPITALS = [
  { name: 'Lakeshore General', agency: 'Northstar Staffing', location: 'Duluth, MN', state: 'MN' },
  {
    name: 'Mercy Valley Hospital',
    agency: 'Atlas Locums',
    location: 'Rapid City, SD',
    state: 'SD',
  },
  { name: 'St. Brendan Medical Center', location: 'Madison, WI', state: 'WI' },
] as const;

/** An assignment of each month: where, from and to which day, and what it pays. */
const BLOCKS = [
  { hospital: 0, from: 2, to: 13, rateCents: 24_500, unit: 'hour' },
  { hospital: 1, from: 16, to: 26, rateCents: 290_000, unit: 'shift' },
] as const;

/** What a block costs: day of the block, merchant, category and amount. */
const EXPENSES: readonly (readonly [number, string, ReceiptCategory, number])[] = [
  [0, 'Delta Air Lines', 'airfare', 38_640],
  [0, 'Hertz', 'rental_car', 41_275],
  [1, 'Holiday Inn Express', 'lodging', 64_890],
  [1, 'Uber', 'ground', 2_317],
  [2, 'Chipotle', 'meals', 1_486],
  [3, 'Shell', 'fuel', 4_402],
  [4, 'Starbucks', 'meals', 785],
  [5, 'Airport Parking', 'parking', 9_600],
];

/**
 * Each signed timesheet gets this same object, so nothing may change it in place.
 */
const SIGNATURE: DrawnSignature = {
  height: 450,
  strokes: [
    [
      [90, 300],
      [160, 90],
      [220, 300],
      [150, 210],
      [240, 200],
      [300, 290],
      [330, 200],
      [360, 290],
    ],
    [
      [430, 300],
      [470, 100],
      [520, 90],
      [500, 190],
      [440, 200],
      [560, 290],
      [620, 210],
      [900, 260],
    ],
  ],
};

/**
 * Start dates are parsed as midnight UTC, so they are formatted in UTC too. A zone west of it
 * would show the day before.
 */
const MONTHS = new Intl.DateTimeFormat('en-US', { month: 'long', timeZone: 'UTC' });

/** Months are counted from the year 0. */
const dayOfMonth = (month: number, day: number) =>
  Date.UTC(Math.floor(month / 12), month % 12, day);

/** All work since so many months, and of two months ahead. */
export function workOf(today: string, months: number) {
  // One running number for year and month lets the subtraction cross a new year. For 2025-03-05
  // and 3 months it is 24300 + 3 - 1 - 3 = 24299, which dayOfMonth turns back into year 2024 and
  // month 11, December.
  const first = Number(today.slice(0, 4)) * 12 + Number(today.slice(5, 7)) - 1 - months;
  const since = dayOf(dayOfMonth(first, 1));
  const hospitals = HOSPITALS.map((hospital, i): Hospital => ({
    ...hospital,
    id: `hospital_${i}`,
    ...stamps(since),
    timeZone: ZONE,
  }));
  // The 3 stands for the current month and the two ahead: with 2 months back, five months and so
  // ten blocks.
  const blocks = Array.from({ length: months + 3 }, (_, i) => first + i).flatMap((month) =>
    BLOCKS.map((_block, b) => blockOf(month, b, hospitals, today)),
  );
  // Invoices have no list here, because they stay inside their assignments.
  return {
    hospitals,
    assignments: blocks.map(({ assignment }) => assignment),
    shifts: blocks.flatMap(({ shifts }) => shifts),
    receipts: blocks.flatMap(({ receipts }) => receipts),
    allocations: blocks.flatMap(({ allocations }) => allocations),
    trips: blocks.flatMap(({ trips }) => trips),
    timesheets: blocks.flatMap(({ timesheets }) => timesheets),
  };
}

/**
 * Builds one assignment with all that hangs on it. The order matters: receipts need the status,
 * timesheets need the shifts, and the invoice needs both shifts and timesheets.
 */
function blockOf(month: number, b: number, hospitals: readonly Hospital[], today: string) {
  const { hospital: h, from, to, rateCents, unit } = BLOCKS[b]!;
  const hospital = hospitals[h]!;
  const key = `${month}_${b}`;
  const startDate = dayOf(dayOfMonth(month, from));
  const endDate = dayOf(dayOfMonth(month, to));
  // Settled means over for more than 45 days: an end on 2025-01-13 gives 2025-02-27, so the
  // assignment is closed from 2025-02-28 on. The status then decides whether receipts are
  // reimbursed and the invoice is paid.
  const isSettled = addDays(endDate, 45) < today;
  const assignment: Assignment = {
    id: `assignment_${key}`,
    ...stamps(addDays(startDate, -30)),
    hospitalId: hospital.id,
    title: `${hospital.name} ${MONTHS.format(Date.parse(startDate))}`,
    startDate,
    endDate,
    pay: { rateCents, unit, payer: hospital.agency },
    status: isSettled ? 'closed' : 'active',
  };
  const shifts = shiftsOf(assignment, key, hospital, b === 1);
  // The third argument, from 0 to 49, sets the prices of this block apart. Month 24302 and block 0
  // give 170114 % 50 = 14, which receiptsOf turns into 140 cents more on each receipt.
  const receipts = receiptsOf(assignment, key, (month * 7 + b * 3) % 50, today);
  // The latest ones still wait to be matched.
  const matched = receipts.filter((_receipt, i) => endDate < today || i % 2 === 0);
  // The hospital that pays by the hour wants each week signed.
  const timesheets = unit === 'hour' ? timesheetsOf(assignment, hospital, shifts, today) : [];
  // The invoice goes out on the day after the end, and that day must have passed: an end on
  // 2025-03-13 is billed from 2025-03-15 on.
  const isBilled = addDays(endDate, 1) < today;
  // This is false before billing, and spreading false adds nothing, so an unbilled assignment has
  // no invoices field at all.
  const invoices = isBilled && [invoiceOf({ assignment, hospital, shifts, timesheets })];
  // The first day of a block is always worked, so shifts[0] exists to take the receipts. Shifts
  // are planned ahead, but the trip appears only once the start day has come.
  return {
    assignment: { ...assignment, ...(invoices && { invoices }) },
    shifts,
    receipts,
    allocations: matched.map((receipt) => allocationTo(shifts[0]!, receipt)),
    trips: startDate > today ? [] : [tripTo(hospital, key, startDate)],
    timesheets,
  };
}

/** Three days of work, then one off. */
function shiftsOf(
  { id, startDate, endDate }: Assignment,
  key: string,
  { id: hospitalId, location }: Hospital,
  isNight: boolean,
): Shift[] {
  // Both ends count, hence the 1: from the 2nd to the 13th is 12 days. Leaving out days 3, 7 and
  // 11, counted from 0, makes 9 shifts.
  const days = (Date.parse(endDate) - Date.parse(startDate)) / DAY + 1;
  return Array.from({ length: days }, (_, i) => i)
    .filter((i) => i % 4 !== 3)
    .map((i) => {
      const date = addDays(startDate, i);
      // Hour 31 is 7 in the morning of the next day, since at() just adds hours to midnight. Day
      // and night shifts both last 12 hours. The number in the id is the day of the block, so it
      // skips days off.
      return {
        id: `shift_${key}_${i}`,
        ...stamps(addDays(startDate, -30)),
        title: isNight ? 'ED night shift' : 'ED day shift',
        start: at(date, isNight ? 19 : 7),
        end: at(date, isNight ? 31 : 19),
        location,
        hospitalId,
        assignmentId: id,
        source: 'manual',
        origin: 'manual',
        type: isNight ? 'night' : 'day',
      };
    });
}

/** What was spent until today. No two blocks cost the same. */
function receiptsOf(
  { startDate, status }: Assignment,
  key: string,
  dearer: number,
  today: string,
): Receipt[] {
  // Receipts are numbered before the later ones are filtered out, so an id stays the same whatever
  // today is.
  return EXPENSES.map(([offset, merchant, category, cents], i): Receipt => {
    const date = addDays(startDate, offset);
    const receipt: Receipt = {
      id: `receipt_${key}_${i}`,
      ...stamps(date),
      merchant,
      amountCents: cents + dearer * 10,
      currency: 'USD',
      date,
      category,
      classification: category === 'meals' ? 'tax_deductible' : 'reimbursable',
      source: 'manual',
      reimbursement: status === 'closed' ? 'reimbursed' : 'none',
    };
    // The lodging receipt alone gets a scan and a history of changes.
    return category === 'lodging' ? corrected(receipt) : receipt;
  }).filter(({ date }) => date <= today);
}

/** A receipt that was scanned and read wrongly. */
function corrected(receipt: Receipt): Receipt {
  const { merchant, amountCents, date, category, createdAt: capturedAt } = receipt;
  // Fifty dollars too little: an amount of 65,030 cents was first read as 60,030.
  const misread = amountCents - 5_000;
  // Both changes share noon of that day, three hours after the capture at 9. The second puts its
  // own `by` after the spread, which replaces the user by the rule.
  const change = { at: at(date, 12), by: 'user' as const };
  return {
    ...receipt,
    source: 'camera',
    original: {
      source: 'camera',
      capturedAt,
      values: { merchant, amountCents: misread, taxCents: null, date, category },
      rawText: `HOLIDAY INN EXPRESS\nROOM 214\nTOTAL ${misread / 100}`,
    },
    history: [
      { ...change, field: 'amountCents', from: misread, to: amountCents },
      { ...change, field: 'classification', from: 'personal', to: 'reimbursable', by: 'rule' },
    ],
  };
}

/**
 * Gives the whole amount to one shift. The id follows from the receipt's, as receipt_24302_0_3
 * becomes allocation_24302_0_3, so a receipt can't get two under different ids.
 */
function allocationTo(shift: Shift, { id, amountCents, createdAt }: Receipt): Allocation {
  return {
    id: id.replace('receipt', 'allocation'),
    receiptId: id,
    shiftId: shift.id,
    amountCents,
    createdAt,
  };
}

function tripTo({ name }: Hospital, key: string, date: string): Trip {
  return {
    id: `trip_${key}`,
    ...stamps(date),
    date,
    from: 'Home',
    to: name,
    miles: 154.5,
    purpose: 'Travel to assignment',
    roundTrip: true,
  };
}

/** Of each week that is over. Those of an assignment that goes on aren't signed yet. */
function timesheetsOf(
  assignment: Assignment,
  hospital: Hospital,
  shifts: readonly Shift[],
  today: string,
): Timesheet[] {
  // A week whose last day is today isn't over yet and gets no timesheet.
  const weeks = timesheetPeriods(assignment).filter(({ to }) => to < today);
  return weeks.map(({ from, to }) => {
    const draft: Timesheet = {
      id: `timesheet_${assignment.id}_${from}`,
      ...stamps(from),
      assignmentId: assignment.id,
      periodStart: from,
      periodEnd: to,
      lines: timesheetLinesFromShifts(
        { assignment, hospital, shifts, timesheets: [] },
        { from, to },
      ),
      status: 'draft',
    };
    // On its last day an assignment still counts as going on, so its finished weeks stay drafts
    // until the day after.
    if (assignment.endDate >= today) return draft;
    // Only the assignment paid by the hour has timesheets, and its day shifts end at 19, so 20 is
    // after the last work of the week.
    const signedAt = at(to, 20);
    const signOff = {
      method: 'drawn' as const,
      name: 'Ada Lindqvist',
      title: 'Medical director',
      statement: 'I confirm the times on this timesheet are accurate.',
      signedAt,
      signature: SIGNATURE,
    };
    const approved = approveTimesheet(draft, signOff, signedAt);
    // A refused approval leaves the draft in the list instead of failing the whole history.
    return approved.ok ? approved.value : draft;
  });
}

/** Sent once the assignment is over, and paid a little early or, as yet, not at all. */
function invoiceOf(work: Parameters<typeof proposedInvoiceCents>[0]): Invoice {
  const { id, endDate, status } = work.assignment;
  const sentOn = addDays(endDate, 1);
  const dueOn = invoiceDueOn(sentOn);
  // Sent on 2025-03-14, it has the reference INV-2503. An amount that can't be proposed counts as
  // 0, and paidOn is left out until the assignment is closed.
  return {
    id: `invoice_${id}`,
    reference: `INV-${sentOn.slice(2, 4)}${sentOn.slice(5, 7)}`,
    amountCents: proposedInvoiceCents(work, sentOn) ?? 0,
    sentOn,
    dueOn,
    ...(status === 'closed' && { paidOn: addDays(dueOn, -3) }),
  };
}
