/*
 * Makes the records of a ten-year store by arithmetic alone, so that each run measures the same
 * data. listOf gives each maker an index and the part of the ten years that has passed by then,
 * which timeAt turns into an instant and assignmentAt into an assignment. Records refer to each
 * other by ids that idOf works out again from the same prefix and index, without any lookup, so a
 * prefix or index changed in one maker must be changed wherever it is referred to.
 */
import type { Allocation } from '@/domain/records/allocation';
import type { Assignment } from '@/domain/records/assignment';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { CardTransaction } from '@/domain/records/card-transaction';
import type { Hospital } from '@/domain/records/hospital';
import type { Receipt } from '@/domain/records/receipt';
import type { Shift } from '@/domain/records/shift';
import { DEFAULT_TAX_OPTIONS } from '@/domain/records/tax-settings';
import type { Trip } from '@/domain/records/trip';
import { classifyCategory, GLOBAL_DEFAULT_RULES } from '../src/domain/receipts/classification';
import type { CalendarMirror } from '../src/domain/records/calendar-mirror';

// The store of someone who has worked as a locum for ten years.

const SHIFTS = 2_500;
/**
 * Eight for each shift, which is how allocation spreads them.
 */
const RECEIPTS = 20_000;
const ASSIGNMENTS = 120;
const HOSPITALS = 25;
/**
 * As many as the receipts, so that line i and receipt i fall on the same instant and the line can
 * point to that receipt.
 */
const STATEMENT_LINES = 20_000;
const MIRRORED_EVENTS = 5_000;

/**
 * Months count from zero here, so this is 4 January 2016, 13:00 UTC.
 */
const START = Date.UTC(2016, 0, 4, 13);
const TEN_YEARS = 3_652 * 86_400_000;

/** What is bought, and how the names of those end who sell it. */
const TRADES = [
  ['lodging', 'Inn & Suites'],
  ['meals', 'Grill'],
  ['fuel', 'Fuel'],
  ['airfare', 'Airline'],
  ['parking', 'Parking'],
  ['supplies', 'Scrubs'],
] as const;
const PLACES = ['Harbour', 'Lake', 'River', 'Summit', 'Prairie', 'Canyon', 'Forest', 'Island'];
const SIDES = ['North', 'South', 'East', 'West', 'Upper', 'Lower', 'Old'];

/**
 * One of 336 merchants, and what it sells. Their names differ by letters: numbers are ignored, and
 * would make one merchant of all.
 */
function merchantAt(i: number) {
  // The index is read like a number with mixed digits: the trade changes at each step, the place
  // after 6 and the side after 48. So 50 gives fuel, Harbour and South, "South Harbour Fuel", and
  // 336 starts again with the first.
  const [category, trade] = TRADES[i % TRADES.length]!;
  const place = PLACES[Math.floor(i / TRADES.length) % PLACES.length]!;
  const side = SIDES[Math.floor(i / TRADES.length / PLACES.length) % SIDES.length]!;
  return { merchant: `${side} ${place} ${trade}`, category };
}

/** An instant, the given part of the ten years in. */
function timeAt(part: number): string {
  // A part may exceed 1, as for the due dates of the last invoices, and then gives an instant
  // after the ten years. 0.5 gives 2021-01-03 at 13:00 UTC.
  return new Date(START + Math.floor(part * TEN_YEARS)).toISOString();
}

/** Digits that look random, as those of real ids do, but are the same in every run. */
function idOf(prefix: string, seed: number): string {
  // The prefix's length moves the seed, so a hospital and a trip of the same index get other
  // digits. Prefixes of equal length, such as shift and draft, share them and differ by the prefix
  // alone.
  let state = seed + prefix.length * 7_919;
  const random = 'xxxxxxxx-xxxx-4xxx-axxx-xxxxxxxxxxxx'.replace(/x/g, () => {
    // Math.imul and the shift keep the state a whole number of 32 bits. A plain product could pass
    // what a double holds exactly.
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    return ((state >>> 16) & 15).toString(16);
  });
  return prefix ? `${prefix}_${random}` : random;
}

function listOf<Item>(length: number, make: (i: number, part: number) => Item): Item[] {
  // The part starts at 0 and stays below 1: the last of 20,000 items gets 0.99995.
  return Array.from({ length }, (_, i) => make(i, i / length));
}

/** The assignment during which the given part of the ten years passed. */
function assignmentAt(part: number): number {
  // Parts below 1 give 0 to 119, so the assignment exists. A part of 1 would give 120, which is
  // none of them.
  return Math.floor(part * ASSIGNMENTS);
}

function hospital(i: number): Hospital {
  return {
    id: idOf('hospital', i),
    createdAt: timeAt(0),
    updatedAt: timeAt(0),
    name: `Harbour General ${i}`,
    agency: i % 3 === 0 ? `Northstar Staffing ${i % 5}` : undefined,
    location: `${400 + i} Harbour Road, Duluth, MN`,
    state: 'MN',
    pay: { rateCents: 15_000, unit: 'hour' },
  };
}

function assignment(i: number, part: number): Assignment {
  const startDate = timeAt(part).slice(0, 10);
  // Each assignment has a slot of about 30.4 days and ends after nine tenths of it, some 27 days,
  // which leaves a gap of about three days before the next.
  const endDate = timeAt(part + 0.9 / ASSIGNMENTS).slice(0, 10);
  // Counts back from the newest, which has 1, to the oldest, which has 120. Ages 1 to 4 are
  // active, 5 and 6 submitted, and the rest closed. Invoices are paid from age 9 on, so the closed
  // assignments of ages 7 and 8 still have one open.
  const age = ASSIGNMENTS - i;
  return {
    id: idOf('assignment', i),
    createdAt: timeAt(part),
    updatedAt: timeAt(part),
    hospitalId: idOf('hospital', i % HOSPITALS),
    title: `Harbour General ${i}`,
    startDate,
    endDate,
    perDiem: { enabled: i % 2 === 0 },
    spendingCaps: { meals: 6_000, lodging: 25_000 },
    invoices: [
      {
        id: idOf('invoice', i),
        amountCents: 2_000_000,
        sentOn: endDate,
        dueOn: timeAt(part + 0.02).slice(0, 10),
        ...(age > 8 && { paidOn: endDate }),
      },
    ],
    // The last one is under way, three are to be closed out, and two wait for their money.
    status: age > 6 ? 'closed' : age > 4 ? 'submitted' : 'active',
  };
}

/**
 * There is one trip for every two shifts. Trip i lies at i / 1,250 of the ten years, which is
 * where shift 2i lies, so it has the date of the shift it names.
 */
function trip(i: number, part: number): Trip {
  return {
    id: idOf('trip', i),
    createdAt: timeAt(part),
    updatedAt: timeAt(part),
    date: timeAt(part).slice(0, 10),
    from: 'Home',
    to: 'Harbour General',
    miles: 12 + (i % 30) / 10,
    roundTrip: true,
    purpose: 'Shift',
    shiftId: idOf('shift', i * 2),
  };
}

/**
 * The hospital is worked out just as assignment() does it, so a shift and its assignment agree:
 * shift 1,250 lies at 0.5, which gives assignment 60 and hospital 60 % 25 = 10. The external id is
 * built again in candidate() and mirroredEvent().
 */
function shift(i: number, part: number): Shift {
  const start = timeAt(part);
  const end = new Date(Date.parse(start) + 12 * 3_600_000).toISOString();
  return {
    id: idOf('shift', i),
    createdAt: start,
    updatedAt: end,
    userEditedAt: end,
    title: `ED day shift ${i % 40}`,
    start,
    end,
    location: '400 Harbour Road, Duluth, MN',
    assignmentId: idOf('assignment', assignmentAt(part)),
    hospitalId: idOf('hospital', assignmentAt(part) % HOSPITALS),
    source: 'google',
    externalId: `event${i}`,
    calendarId: 'work@example.com',
    sourceLinks: [`google:work@example.com:event${i}`],
  };
}

function receipt(i: number, part: number): Receipt {
  const createdAt = timeAt(part);
  // 0.0003 of the ten years is about 26 hours, so each receipt was edited the day after it was
  // made, or later still.
  const editedAt = timeAt(part + 0.0003);
  const { merchant, category } = merchantAt(i);
  // Follows the default rules, which fits the mark below that the user didn't set it.
  const classification = classifyCategory(category, GLOBAL_DEFAULT_RULES);
  // From 400 to 90,399 cents; receipt 100 has 97,700 % 90,000 + 400 = 8,100. allocation() and
  // statementLine() repeat this formula, and must change with it for their amounts to agree. The
  // original and the history start 100 cents lower, which stays above zero even for the least
  // amount.
  const amountCents = 400 + ((i * 977) % 90_000);
  const date = createdAt.slice(0, 10);
  // The same count as in assignment(), with the same limits, so receipts are reimbursed or
  // submitted in step with the status of their assignment.
  const age = ASSIGNMENTS - assignmentAt(part);
  return {
    id: idOf('rcpt', i),
    createdAt,
    updatedAt: editedAt,
    userEditedAt: editedAt,
    partsEditedAt: { of: editedAt, rest: createdAt, place: createdAt },
    merchant,
    amountCents,
    currency: 'USD',
    date,
    category,
    classification,
    classificationSetByUser: false,
    source: 'camera',
    reimbursement: age > 6 ? 'reimbursed' : age > 4 ? 'submitted' : 'none',
    submittedVia: 'portal',
    submittedOn: editedAt.slice(0, 10),
    imageUri: `file:///data/user/0/app/files/receipts/${idOf('img', i)}.enc`,
    rawText: `${merchant}\nTOTAL ${amountCents / 100}\nTHANK YOU – CALL AGAIN`,
    draftId: idOf('draft', i),
    original: {
      source: 'camera',
      capturedAt: createdAt,
      values: { merchant, amountCents: amountCents - 100, taxCents: null, date, category },
      rawText: `${merchant}\nTOTAL ${amountCents / 100}\nTHANK YOU – CALL AGAIN`,
      imageUri: `file:///data/user/0/app/files/receipts/${idOf('img', i)}.enc`,
    },
    history: [
      { field: 'amountCents', from: amountCents - 100, to: amountCents, at: createdAt, by: 'user' },
      { field: 'reimbursement', from: 'none', to: 'submitted', at: editedAt, by: 'user' },
      { field: 'submittedVia', from: null, to: 'portal', at: editedAt, by: 'user' },
    ],
  };
}

/** The calendar event that a shift was made from, or one of the last few that wait for review. */
function candidate(i: number, part: number): CandidateShift {
  // Only these fields are taken over from the made shift. Indexes below 2,500 carry the external
  // id of a stored shift and are accepted; the 20 above have ids of their own and are pending.
  const { title, start, end, location } = shift(i, part);
  return {
    id: idOf('cand', i),
    event: {
      provider: 'google',
      externalId: i < SHIFTS ? `event${i}` : `new${i}`,
      calendarId: 'work@example.com',
      title,
      start,
      end,
      allDay: false,
      location,
      status: 'confirmed',
      updated: start,
    },
    score: 0.9,
    reasons: [],
    status: i < SHIFTS ? 'accepted' : 'pending',
    discoveredAt: start,
  };
}

/**
 * Gives the whole amount of a receipt to one shift: receipt 100 lies at 0.005, and 0.005 × 2,500 =
 * 12.5 gives shift 12.
 */
function allocation(i: number, part: number): Allocation {
  return {
    id: idOf('alloc', i),
    receiptId: idOf('rcpt', i),
    shiftId: idOf('shift', Math.floor(part * SHIFTS)),
    amountCents: 400 + ((i * 977) % 90_000),
    createdAt: timeAt(part),
  };
}

function statementLine(i: number, part: number): CardTransaction {
  const importedAt = timeAt(part);
  return {
    id: `txn_${(i * 7_919).toString(36)}`,
    date: importedAt.slice(0, 10),
    description: `SQ *${merchantAt(i).merchant.toUpperCase()} MN`,
    amountCents: 400 + ((i * 977) % 90_000),
    importedAt,
    ...(i % 3 === 0 && { receiptId: idOf('rcpt', i % RECEIPTS) }),
  };
}

function mirroredEvent(i: number, part: number): CalendarMirror['events'][number] {
  // The list is twice as long as that of the shifts, so only the first 2,500 external ids are also
  // those of stored shifts.
  const start = timeAt(part);
  return { externalId: `event${i}`, title: `ED day shift ${i % 40}`, start, end: start };
}

/** JSON text of receipts, of about the given length. */
export function receiptsText(length: number): string {
  // The first receipt stands for the size of all, and commas aren't counted, so the length is met
  // only roughly. Less than half a receipt gives an empty list.
  const size = JSON.stringify(receipt(0, 0)).length;
  return JSON.stringify(listOf(Math.round(length / size), receipt));
}

/** The state of the store, as it is stored. */
export function tenYearStore() {
  // Each call makes new records, but the tax options and the rules are the imported objects
  // themselves. A caller that wants other values must copy these instead of altering them.
  return {
    onboarded: true,
    hospitals: listOf(HOSPITALS, hospital),
    assignments: listOf(ASSIGNMENTS, assignment),
    timesheets: [],
    trips: listOf(SHIFTS / 2, trip),
    shifts: listOf(SHIFTS, shift),
    candidates: listOf(SHIFTS + 20, candidate),
    receipts: listOf(RECEIPTS, receipt),
    // The last receipts have yet to find their shifts.
    allocations: listOf(RECEIPTS, allocation).slice(0, -40),
    deposits: [],
    changedShiftIds: [],
    taxOptions: DEFAULT_TAX_OPTIONS,
    globalRules: GLOBAL_DEFAULT_RULES,
    transactions: listOf(STATEMENT_LINES, statementLine),
    calendarMirror: [
      {
        provider: 'google',
        calendarId: 'work@example.com',
        seenAt: timeAt(1),
        events: listOf(MIRRORED_EVENTS, mirroredEvent),
      } satisfies CalendarMirror,
    ],
  };
}
