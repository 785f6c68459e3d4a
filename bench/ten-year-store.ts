import type { Allocation } from '@/domain/records/allocation';
import type { CardTransaction } from '@/domain/records/card-transaction';
import type { Receipt } from '@/domain/records/receipt';
import type { Shift } from '@/domain/records/shift';
import { classifyCategory, GLOBAL_DEFAULT_RULES } from '../src/domain/receipts/classification';
import type { CalendarMirror } from '../src/domain/records/calendar-mirror';

// The store of someone who has worked as a locum for ten years.

const SHIFTS = 2_500;
const RECEIPTS = 15_000;
const STATEMENT_LINES = 20_000;
const MIRRORED_EVENTS = 5_000;

const START = Date.UTC(2016, 0, 4, 13);
const TEN_YEARS = 3_652 * 86_400_000;

const CATEGORIES = ['lodging', 'meals', 'fuel', 'airfare', 'parking', 'supplies'] as const;

/** An instant, the given part of the ten years in. */
function timeAt(part: number): string {
  return new Date(START + Math.floor(part * TEN_YEARS)).toISOString();
}

/** Digits that look random, as those of real ids do, but are the same in every run. */
function idOf(prefix: string, seed: number): string {
  let state = seed + prefix.length * 7_919;
  const random = 'xxxxxxxx-xxxx-4xxx-axxx-xxxxxxxxxxxx'.replace(/x/g, () => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    return ((state >>> 16) & 15).toString(16);
  });
  return prefix ? `${prefix}_${random}` : random;
}

function listOf<Item>(length: number, make: (i: number, part: number) => Item): Item[] {
  return Array.from({ length }, (_, i) => make(i, i / length));
}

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
    assignmentId: idOf('assignment', i % 120),
    hospitalId: idOf('hospital', i % 25),
    source: 'google',
    externalId: `event${i}`,
    calendarId: 'work@example.com',
    sourceLinks: [`google:work@example.com:event${i}`],
  };
}

function receipt(i: number, part: number): Receipt {
  const createdAt = timeAt(part);
  const editedAt = timeAt(part + 0.0003);
  const category = CATEGORIES[i % CATEGORIES.length] ?? 'other';
  const classification = classifyCategory(category, GLOBAL_DEFAULT_RULES);
  const amountCents = 400 + ((i * 977) % 90_000);
  const merchant = `Harbour Inn & Suites ${i % 300}`;
  const date = createdAt.slice(0, 10);
  return {
    id: idOf('rcpt', i),
    createdAt,
    updatedAt: editedAt,
    userEditedAt: editedAt,
    merchant,
    amountCents,
    currency: 'USD',
    date,
    category,
    classification,
    classificationSetByUser: false,
    source: 'camera',
    reimbursement: 'reimbursed',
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

function allocation(i: number, part: number): Allocation {
  return {
    id: idOf('alloc', i),
    receiptId: idOf('rcpt', i),
    shiftId: idOf('shift', i % SHIFTS),
    amountCents: 400 + ((i * 977) % 90_000),
    createdAt: timeAt(part),
  };
}

function statementLine(i: number, part: number): CardTransaction {
  const importedAt = timeAt(part);
  return {
    id: `txn_${(i * 7_919).toString(36)}`,
    date: importedAt.slice(0, 10),
    description: `HARBOUR INN & SUITES ${i % 300} DULUTH MN`,
    amountCents: 400 + ((i * 977) % 90_000),
    importedAt,
    ...(i % 3 === 0 && { receiptId: idOf('rcpt', i % RECEIPTS) }),
  };
}

function mirroredEvent(i: number, part: number): CalendarMirror['events'][number] {
  const start = timeAt(part);
  return { externalId: `event${i}`, title: `ED day shift ${i % 40}`, start, end: start };
}

/** JSON text of receipts, of about the given length. */
export function receiptsText(length: number): string {
  const size = JSON.stringify(receipt(0, 0)).length;
  return JSON.stringify(listOf(Math.round(length / size), receipt));
}

/** The state of the store, as it is stored. */
export function tenYearStore() {
  return {
    onboarded: true,
    shifts: listOf(SHIFTS, shift),
    receipts: listOf(RECEIPTS, receipt),
    allocations: listOf(RECEIPTS, allocation),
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
