/*
 * Tests how readings of a forwarded e-mail become receipt drafts. Readings with the same key and
 * e-mail are merged, the best one gives the values, and the fallback steps in when no reading has
 * an amount.
 */
import { expect, test } from 'vitest';
import type { ExtractedFields } from '@/domain/records/draft';
import { dedupeReceipts, draftsFromCandidates, receiptKey } from './email-drafts';

interface Values {
  merchant?: string;
  amountCents?: number;
  taxCents?: number;
  date?: string;
}

/**
 * Confidences go by position: merchant, amount, tax, date. One that is left out counts as 0.5.
 */
const fields = (values: Values, confidences: readonly number[] = []): ExtractedFields => {
  const field = <Value>(value: Value | undefined, place: number) => ({
    value: value ?? null,
    confidence: confidences[place] ?? 0.5,
  });
  return {
    merchant: field(values.merchant, 0),
    amountCents: field(values.amountCents, 1),
    taxCents: field(values.taxCents, 2),
    date: field(values.date, 3),
    category: { value: null, confidence: 0 },
  };
};
const reading = (rawText: string, values: Values, confidences?: readonly number[]) => ({
  rawText,
  fields: fields(values, confidences),
});

// The word is the first run of letters or digits after folding, so "#12 Lumen" gives 12. An amount
// of zero still makes a key; only a missing one gives null.
test.each<[Values, string | null]>([
  [{ merchant: 'Café Lumen #12', amountCents: 4250, date: '2025-03-05' }, '4250|2025-03-05|cafe'],
  [{ merchant: '#12 Lumen', amountCents: -4250 }, '-4250||12'],
  [{ merchant: '—', amountCents: 0 }, '0||'],
  [{ merchant: 'Café Lumen', date: '2025-03-05' }, null],
])('a receipt is known by amount, date and first word', (values, key) => {
  expect(receiptKey(fields(values))).toBe(key);
});

test('readings of one receipt make one draft, with the best values and every text once', () => {
  const lunch = { merchant: 'Café Lumen', amountCents: 4250, date: '2025-03-05' };
  // Three readings share the key with date and "cafe". The one with tax has four values and scores
  // 4.2 against 3.15, so its text comes first. The last reading has no date, so its key differs
  // and it stays a receipt of its own.
  const receipts = dedupeReceipts([
    reading(' Lunch 42.50 ', lunch),
    reading('Taxi', { merchant: 'Taxi', amountCents: 2317 }),
    reading('no amount', { merchant: 'Café Lumen' }),
    reading('CAFE LUMEN 42.50', { ...lunch, merchant: 'CAFE LUMEN 12', taxCents: 300 }),
    reading('Lunch 42.50', lunch),
    reading('Lunch', { merchant: 'Café Lumen', amountCents: 4250 }),
  ]);
  expect(receipts.map(({ rawText }) => rawText)).toEqual([
    'CAFE LUMEN 42.50\n\nLunch 42.50',
    'Taxi',
    'Lunch',
  ]);
  expect(receipts[0]!.fields.merchant.value).toBe('CAFE LUMEN 12');
});

test('the same fare in two e-mails makes two drafts', () => {
  const fare = { merchant: 'Shuttle', amountCents: 2500, date: '2025-03-05' };
  const inEmail = (email: number | undefined, text: string) => ({ ...reading(text, fare), email });
  const texts = (...readings: ReturnType<typeof inEmail>[]) =>
    dedupeReceipts(readings).map(({ rawText }) => rawText);
  // The e-mail's position is part of the grouping, so 1 and 4 stay apart while the PDF joins its
  // own e-mail. A reading without a position joins the first e-mail that has the same key.
  expect(texts(inEmail(1, 'out'), inEmail(4, 'back'), inEmail(1, 'out.pdf'))).toEqual([
    'out\n\nout.pdf',
    'back',
  ]);
  // One of which nobody knows where it stood.
  expect(texts(inEmail(undefined, 'scan'), inEmail(1, 'out'), inEmail(4, 'back'))).toEqual([
    'scan\n\nout',
    'back',
  ]);
});

test('among readings with as many values the most certain counts, then the first', () => {
  const values = { merchant: 'A', amountCents: 1, date: '2025-03-05' };
  // The winner's text is put first, so the first character of the joined text is the place of the
  // best reading.
  const best = (...confidences: number[][]) =>
    dedupeReceipts(confidences.map((entry, place) => reading(`${place}`, values, entry)))[0]!
      .rawText[0];
  // The missing tax is not scored, so it is 3.15 against 3.16.
  expect(best([0.5, 0.5, 0, 0.5], [0.5, 0.5, 0, 0.6])).toBe('1');
  expect(best([0.5, 0.5, 0, 0.5], [0.5, 0.5, 0, 0.5])).toBe('0');
});

test('an e-mail without any amount makes one draft, an empty one if need be', () => {
  const fallback = reading('Subject', { merchant: 'Uber' });
  const better = reading('Body', { merchant: 'Uber Trip', date: '2025-03-05' });
  // The fallback's text comes last, though it is compared first.
  expect(draftsFromCandidates([reading('Logo', { merchant: 'U' }), better], fallback)).toEqual([
    { fields: better.fields, rawText: 'Logo\n\nBody\n\nSubject' },
  ]);
  // Both score 1.05, and the fallback wins the tie because it is compared first.
  expect(draftsFromCandidates([reading('Logo', { merchant: 'U' })], fallback)[0]!.fields).toBe(
    fallback.fields,
  );
  const empty = reading('', {});
  expect(draftsFromCandidates([], empty)).toEqual([empty]);
});
