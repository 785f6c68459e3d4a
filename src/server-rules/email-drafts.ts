import type { ExtractedFields, ReceiptDraft } from '@/domain/records/draft';
import { foldText } from '@/domain/text/fold-text';
import { appendTo } from '@/domain/values/append-to';

/** One receipt as it was read from a forwarded e-mail, with the text that it was read from. */
export type ExtractedReceipt = Pick<ReceiptDraft, 'fields' | 'rawText'> & {
  /** The position of the e-mail in which it stood, among all that came as one. */
  readonly email?: number;
};

/** The same for two readings of one receipt, such as the e-mail's text and the PDF beside it. */
export function receiptKey({ amountCents, date, merchant }: ExtractedFields): string | null {
  if (amountCents.value === null) return null;
  const [word = ''] = /[a-z\d]+/.exec(foldText(merchant.value ?? '')) ?? [];
  return [amountCents.value, date.value ?? '', word].join('|');
}

/**
 * Each receipt once, with the values of its best reading. Without an amount it is none. Two e-mails
 * hold two receipts, also for the same fare there and back.
 */
export function dedupeReceipts(readings: readonly ExtractedReceipt[]): ExtractedReceipt[] {
  const keyed = readings.flatMap((reading) => {
    const key = receiptKey(reading.fields);
    return key === null ? [] : [{ key, reading }];
  });
  const firstEmails = new Map<string, number>();
  for (const { key, reading } of keyed) {
    if (reading.email !== undefined && !firstEmails.has(key)) firstEmails.set(key, reading.email);
  }
  const receipts = new Map<string, ExtractedReceipt[]>();
  for (const { key, reading } of keyed) {
    appendTo(receipts, `${key}|${reading.email ?? firstEmails.get(key)}`, reading);
  }
  return [...receipts.values()].map((same) => {
    const best = bestOf(same);
    return { fields: best.fields, rawText: joinTexts([best, ...same]) };
  });
}

/**
 * The drafts that an e-mail makes. There is always one, even an empty one, so that no forwarded
 * receipt disappears without a word.
 */
export function draftsFromCandidates(
  readings: readonly ExtractedReceipt[],
  fallback: ExtractedReceipt,
): ExtractedReceipt[] {
  const receipts = dedupeReceipts(readings);
  if (receipts.length > 0) return receipts;
  const { fields } = bestOf([fallback, ...readings]);
  return [{ fields, rawText: joinTexts([...readings, fallback]) }];
}

/** The reading with the most values, and among equals the most certain, then the first. */
function bestOf(readings: readonly ExtractedReceipt[]): ExtractedReceipt {
  return readings.reduce((best, reading) => (score(reading) > score(best) ? reading : best));
}

function score({ fields }: ExtractedReceipt): number {
  const { merchant, amountCents, taxCents, date, category } = fields;
  const read = [merchant, amountCents, taxCents, date, category].filter(
    ({ value }) => value !== null,
  );
  const certainty = read.reduce((sum, { confidence }) => sum + confidence, 0);
  return read.length + certainty / 10;
}

function joinTexts(readings: readonly ExtractedReceipt[]): string {
  const texts = new Set(readings.map(({ rawText }) => rawText.trim()));
  texts.delete('');
  return [...texts].join('\n\n');
}
