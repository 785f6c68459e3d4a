import { isWithinTravelWindow } from '../receipts/match-suggestions';
import type { Assignment } from '../records/assignment';
import type { CardTransaction } from '../records/card-transaction';
import type { ExtractedFields } from '../records/draft';
import { categoryFromDescription, merchantFromDescription } from './merchant-name';

/** Of charges without a receipt, those that an assignment explains, on the way there included. */
export function missingReceiptCandidates(
  unmatched: readonly CardTransaction[],
  { startDate, endDate }: Pick<Assignment, 'startDate' | 'endDate'>,
): CardTransaction[] {
  return unmatched.filter(({ date, description }) =>
    isWithinTravelWindow(
      { date, category: categoryFromDescription(description) },
      startDate,
      endDate,
    ),
  );
}

/** What a charge tells of its receipt. The bank knows the amount and the day, not the merchant. */
export function fieldsFromTransaction({
  description,
  amountCents,
  date,
}: Pick<CardTransaction, 'description' | 'amountCents' | 'date'>): ExtractedFields {
  return {
    merchant: { value: merchantFromDescription(description), confidence: 0.5 },
    amountCents: { value: amountCents, confidence: 1 },
    taxCents: { value: null, confidence: 1 },
    date: { value: date, confidence: 1 },
    category: { value: categoryFromDescription(description), confidence: 0.5 },
  };
}
