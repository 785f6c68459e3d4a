import { addDays } from '../dates/calendar-days';
import {
  isWithinTravelWindow,
  LONGEST_TRAVEL_WINDOW,
  suggestMatches,
  type MatchContext,
} from '../receipts/matching/match-suggestions';
import type { Assignment } from '../records/assignment';
import type { CardTransaction } from '../records/card-transaction';
import type { ExtractedFields } from '../records/draft';
import { compareText } from '../text/compare-text';
import { findById } from '../values/find-by-id';
import { firstIndex } from '../values/first-index';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';
import { categoryFromDescription, merchantFromDescription } from './merchant-name';

/**
 * Of charges without a receipt, the earliest first, those that an assignment explains, on the way
 * there included. Each of a hundred assignments asks, so only the charges of its days are looked
 * at. Of several that explain a charge, one lists it.
 */
export function missingReceiptCandidates(
  unmatched: readonly CardTransaction[],
  assignment: Assignment,
  context: MatchContext,
): CardTransaction[] {
  const { startDate, endDate } = assignment;
  const from = addDays(startDate, -LONGEST_TRAVEL_WINDOW);
  const to = addDays(endDate, LONGEST_TRAVEL_WINDOW);
  return unmatched
    .slice(
      firstIndex(unmatched, ({ date }) => date >= from),
      firstIndex(unmatched, ({ date }) => date > to),
    )
    .filter(
      (charge) =>
        isExplainedBy(charge, assignment) && likeliestOf(context)(charge) === assignment.id,
    );
}

function isExplainedBy(
  { date, description }: CardTransaction,
  { startDate, endDate }: Assignment,
): boolean {
  const category = categoryFromDescription(description);
  return isWithinTravelWindow({ date, category }, startDate, endDate);
}

/** The assignment of the shift that a charge fits best, or else the one that began last. */
const likeliestOf = remembered((context: MatchContext) =>
  remembered((charge: CardTransaction): Id | undefined => {
    const { id, date, description } = charge;
    const from = addDays(date, -LONGEST_TRAVEL_WINDOW);
    const to = addDays(date, LONGEST_TRAVEL_WINDOW);
    const [first, ...others] = context.assignments
      // Most are years away, and counting the days takes far longer.
      .filter(({ startDate, endDate }) => startDate <= to && endDate >= from)
      .filter((assignment) => isExplainedBy(charge, assignment))
      .sort((a, b) => compareText(b.startDate, a.startDate));
    if (others.length === 0) return first?.id;
    const receipt = {
      id,
      date,
      merchant: merchantFromDescription(description),
      category: categoryFromDescription(description),
      // It names the town, too.
      location: description,
    };
    const [best] = suggestMatches(receipt, context, 1);
    const ofShift = findById(context.shifts, best?.shiftId)?.assignmentId;
    return others.some((assignment) => assignment.id === ofShift) ? ofShift : first?.id;
  }),
);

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
