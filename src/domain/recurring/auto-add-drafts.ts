import { dateKeyToDate, timestampToDateKey } from '../dates/local-dates';
import { recordsAround } from '../dates/records-around';
import type { CardTransaction } from '../records/card-transaction';
import type { StoredDraft } from '../records/draft';
import type { Receipt } from '../records/receipt';
import type { RecurringSeries } from '../records/recurring-series';
import { isCardBill } from '../statements/card-bills';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import { autoAddDraftId, recurringDueDates } from './due-dates';
import {
  DUE_WINDOW_DAYS,
  isSameCharge,
  receiptCharge,
  statementCharge,
  type RecurringCharge,
} from './recurring-charge';

/** After a long absence, nobody wants a draft for each month of it. */
const LATEST_DUE_DATES = 3;

/** The drafts to add for costs that fell due and of which nothing is recorded yet. */
export function dueAutoAddDrafts({
  series,
  receipts,
  transactions,
  drafts,
  knownDraftIds,
  now,
}: {
  series: readonly RecurringSeries[];
  receipts: readonly Receipt[];
  transactions: readonly CardTransaction[];
  drafts: readonly Pick<StoredDraft, 'id'>[];
  /** Of drafts that the user saved or discarded. */
  knownDraftIds: readonly Id[];
  now: Timestamp;
}): StoredDraft[] {
  const active = series.filter((each) => each.autoAdd && !isCardBill(each));
  if (active.length === 0) return [];

  const today = timestampToDateKey(now);
  const taken = new Set([
    ...knownDraftIds,
    ...drafts.map(({ id }) => id),
    ...receipts.flatMap(({ draftId }) => draftId ?? []),
  ]);

  return active.flatMap((each) =>
    recurringDueDates(each.anchorDate, each.cadence, each.autoAddFrom, today)
      .slice(-LATEST_DUE_DATES)
      .filter((dueDate) => !taken.has(autoAddDraftId(each.id, dueDate, each.cadence)))
      .filter((dueDate) => !isRecorded(each, dueDate, receipts, transactions))
      .map((dueDate) => autoAddDraft(each, dueDate)),
  );
}

function isRecorded(
  { id, typicalCents, cadence }: RecurringSeries,
  dueDate: DateKey,
  receipts: readonly Receipt[],
  transactions: readonly CardTransaction[],
): boolean {
  const due = { key: id, date: dueDate, cents: typicalCents };
  const days = DUE_WINDOW_DAYS[cadence];
  const isDue = (charge: RecurringCharge) => isSameCharge(charge, due, days);
  return (
    recordsAround(receipts, dueDate, days).some((receipt) => isDue(receiptCharge(receipt))) ||
    // A line that the user ignored or linked tells of a payment like any other.
    recordsAround(transactions, dueDate, days).some(
      (line) => !line.deletedAt && isDue(statementCharge(line)),
    )
  );
}

/** Merchant and category are known; the user confirms the amount and the day. */
function autoAddDraft(series: RecurringSeries, dueDate: DateKey): StoredDraft {
  return {
    id: autoAddDraftId(series.id, dueDate, series.cadence),
    source: 'manual',
    fields: {
      merchant: { value: series.merchant, confidence: 0.9 },
      amountCents: { value: series.typicalCents, confidence: 0.5 },
      taxCents: { value: null, confidence: 1 },
      date: { value: dueDate, confidence: 0.5 },
      category: { value: series.category, confidence: 0.9 },
    },
    rawText: '',
    receivedAt: toTimestamp(dateKeyToDate(dueDate)),
    autoAdded: { seriesId: series.id, dueDate },
  };
}
