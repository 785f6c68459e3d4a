import { addDays } from '../dates/calendar-days';
import {
  isWithinTravelWindow,
  LONGEST_TRAVEL_WINDOW,
} from '../receipts/matching/match-suggestions';
import type { Assignment } from '../records/assignment';
import type { CardTransaction } from '../records/card-transaction';
import type { ExtractedFields } from '../records/draft';
import { firstIndex } from '../values/first-index';
import { categoryFromDescription, merchantFromDescription } from './merchant-name';

/**
 * Of charges without a receipt, the earliest first, those that an assignment explains, on the way
 * there included. Each of a hundred assignments asks, so only the charges of its days are looked
 * at.
 */
export function missingReceiptCandidates(
  unmatched: readonly CardTransaction[],
  { startDate, endDate }: Pick<Assignment, 'startDate' | 'endDate'>,
): CardTransaction[] {
  const from = addDays(startDate, -LONGEST_TRAVEL_WINDOW);
  const to = addDays(endDate, LONGEST_TRAVEL_WINDOW);
  return unmatched
    .slice(
      firstIndex(unmatched, ({ date }) => date >= from),
      firstIndex(unmatched, ({ date }) => date > to),
    )
    .filter(({ date, description }) =>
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
