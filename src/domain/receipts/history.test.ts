/*
 * Checks how a receipt's edits are recorded, folded, started from a draft and put back. The
 * fixtures share one receipt whose photo is already an edited one, so that its photo and an
 * untouched one can be told apart. Several tests compare by identity, because an unchanged receipt
 * has to come back as the same object. Others feed the result of one call into the next, as
 * happens when a receipt is edited repeatedly.
 */
import { describe, expect, it, test } from 'vitest';
import type { StoredDraft } from '../records/draft';
import type { ReceiptEdit } from '../records/receipt';
import {
  appendHistory,
  auditValues,
  diffValues,
  offeredReverts,
  originalFromDraft,
  recordEdits,
  withFieldValues,
  withOriginalPhoto,
} from './history';
import { NOW, receiptOf } from './test-records';

const LATER = '2025-03-06T12:00:00.000Z';

const RECEIPT = receiptOf({ amountCents: 1250, source: 'camera', imageUri: 'edited.jpg' });

/**
 * The numbered `to` tells the edits apart. Seconds start again after 60 edits, so times are
 * distinct only within each run of 60, which is enough for the few that are checked.
 */
function edits(count: number, day: string): ReceiptEdit[] {
  return Array.from({ length: count }, (_, i) => ({
    field: 'notes',
    from: null,
    to: `${i}`,
    at: `${day}T10:00:${String(i % 60).padStart(2, '0')}.000Z`,
    by: 'user',
  }));
}

describe('recording edits', () => {
  it('lists each audited change once, in the fixed order, and keeps the first values', () => {
    // Neither the dismissal nor the emptied history is audited: the first gives no edit, and the
    // second is replaced by the list continued from the previous receipt.
    const next = {
      ...RECEIPT,
      date: '2025-03-04',
      amountCents: 1300,
      dismissedAt: LATER,
      history: [],
    };
    // Notes that are present but undefined count as null on both sides, so they give no edit, yet
    // the original keeps them as null.
    const recorded = recordEdits(next, { ...RECEIPT, notes: undefined }, 'user', LATER);
    expect(recorded.history).toEqual([
      { field: 'amountCents', from: 1250, to: 1300, at: LATER, by: 'user' },
      { field: 'date', from: '2025-03-05', to: '2025-03-04', at: LATER, by: 'user' },
    ]);
    expect(recorded.original).toMatchObject({
      source: 'camera',
      capturedAt: NOW,
      imageUri: 'edited.jpg',
      values: { amountCents: 1250, date: '2025-03-05', notes: null },
    });

    const later = recordEdits({ ...recorded, taxCents: 90 }, recorded, 'ai', LATER);
    // The original is taken at the first edit only. Were it taken again here, the amount of 1250
    // would be lost to 1300.
    expect(later.original).toBe(recorded.original);
    expect(later.history).toHaveLength(3);
    expect(later.history?.[2]).toMatchObject({ field: 'taxCents', from: null, to: 90, by: 'ai' });
  });

  it('returns the very same receipt when no audited field changed', () => {
    const dismissed = { ...RECEIPT, dismissedAt: LATER, updatedAt: LATER };
    expect(recordEdits(dismissed, RECEIPT, 'user', LATER)).toBe(dismissed);
  });

  it('folds the oldest edits beyond 200 into a count', () => {
    const before = { ...RECEIPT, history: edits(199, '2025-01-01') };
    // 199 and 3 edits make 202, two over the limit, so those at seconds 00 and 01 are folded.
    const folded = appendHistory(before, edits(3, '2025-02-01'));
    expect(folded.history).toHaveLength(200);
    expect(folded.history?.at(-1)?.at).toBe('2025-02-01T10:00:02.000Z');
    expect(folded.collapsedHistory).toEqual({
      count: 2,
      from: '2025-01-01T10:00:00.000Z',
      to: '2025-01-01T10:00:01.000Z',
    });
    // One more edit makes 201 and pushes out the one at second 02. The count grows from 2 to 3,
    // the start stays and only the end moves.
    expect(
      appendHistory({ ...RECEIPT, ...folded }, edits(1, '2025-03-01')).collapsedHistory,
    ).toEqual({
      count: 3,
      from: '2025-01-01T10:00:00.000Z',
      to: '2025-01-01T10:00:02.000Z',
    });
  });
});

test('a draft gives only what was read, so that only corrected readings are edits', () => {
  const draft: StoredDraft = {
    id: 'd1',
    source: 'email',
    fields: {
      merchant: { value: 'Harbor Hotel', confidence: 0.95 },
      amountCents: { value: null, confidence: 0 },
      taxCents: { value: null, confidence: 0 },
      date: { value: '2025-03-05', confidence: 0.9 },
      category: { value: 'lodging', confidence: 0.9 },
    },
    rawText: 'Harbor Hotel',
    imageUri: 'edited.jpg',
    originalImageUri: 'first.jpg',
    sender: 'stay@example.com',
    receivedAt: NOW,
  };
  const original = originalFromDraft(draft);
  // The untouched photo is preferred to the edited one. The draft has no subject, and `toEqual`
  // passes over the resulting undefined key.
  expect(original).toEqual({
    source: 'email',
    capturedAt: NOW,
    values: {
      merchant: 'Harbor Hotel',
      amountCents: null,
      taxCents: null,
      date: '2025-03-05',
      category: 'lodging',
    },
    rawText: 'Harbor Hotel',
    imageUri: 'first.jpg',
    sender: 'stay@example.com',
  });
  const confirmed = auditValues({ ...RECEIPT, notes: 'Two nights' });
  // Only fields that the draft's values contain are compared, so the added notes are no edit. The
  // amount is one, because it was looked for and read as null.
  expect(diffValues(original.values, confirmed, 'user', LATER)).toEqual([
    { field: 'amountCents', from: null, to: 1250, at: LATER, by: 'user' },
  ]);
});

test('the original takes the untouched photo until it has one of its own', () => {
  expect(withOriginalPhoto(RECEIPT, undefined)).toBe(RECEIPT);
  // The original made here starts with the receipt's own photo, which doesn't count as untouched
  // and is replaced. After that the two differ, so a second photo is refused.
  const first = withOriginalPhoto(RECEIPT, 'first.jpg');
  expect(first.original).toMatchObject({ capturedAt: NOW, imageUri: 'first.jpg' });
  expect(withOriginalPhoto(first, 'second.jpg')).toBe(first);
});

test('setting fields removes those given as null', () => {
  const next = withFieldValues(
    { ...RECEIPT, taxCents: 90, notes: 'Late' },
    { taxCents: null, merchant: 'Bay Inn', amountCents: 0 },
  );
  expect(next).toEqual({ ...RECEIPT, notes: 'Late', merchant: 'Bay Inn', amountCents: 0 });
  // `toEqual` treats an undefined field like a missing one, so this separate check is needed to
  // show that the key is gone.
  expect(next).not.toHaveProperty('taxCents');
});

test('how a receipt was sent can be put back only while it counts as sent', () => {
  const first = receiptOf({ submittedVia: 'mail', submittedOn: '2025-03-06', notes: 'taxi' });
  const original = { source: first.source, capturedAt: NOW, values: auditValues(first) };
  const sent = receiptOf({ reimbursement: 'submitted', original });
  expect(offeredReverts(sent)).toEqual(['reimbursement', 'notes', 'submittedVia', 'submittedOn']);
  // With the state back at 'none' it equals its first value and drops out by itself, while the way
  // and day of sending still differ and are held back.
  expect(offeredReverts({ ...sent, reimbursement: 'none' })).toEqual(['notes']);
});
