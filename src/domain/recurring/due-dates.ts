import { daysBetween, twoDigits } from '../dates/calendar-days';
import { addMonths, monthsBetween } from '../dates/weeks-and-months';
import type { RecurringCadence } from '../records/recurring-series';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { assertNever } from '../values/result';

export const RECURRING_CADENCE_LABELS: Readonly<Record<RecurringCadence, string>> = {
  monthly: 'Every month',
  yearly: 'Every year',
};

const PERIOD_MONTHS: Readonly<Record<RecurringCadence, number>> = { monthly: 1, yearly: 12 };

/**
 * The due date so many periods after the anchor. A cost of the 31st falls on the last day of
 * shorter months and returns to the 31st after them.
 */
export function recurringDueDate(
  anchor: DateKey,
  cadence: RecurringCadence,
  occurrence: number,
): DateKey {
  const month = addMonths(anchor, occurrence * PERIOD_MONTHS[cadence]);
  const lastDay = daysBetween(month, addMonths(month, 1));
  return `${month.slice(0, 8)}${twoDigits(Math.min(Number(anchor.slice(8)), lastDay))}`;
}

/** The first due date after the anchor that is not before `from`. */
export function nextRecurringDueDate(
  anchor: DateKey,
  cadence: RecurringCadence,
  from: DateKey,
): DateKey {
  return recurringDueDate(anchor, cadence, nextOccurrence(anchor, cadence, from));
}

/** The due dates of a span, both ends included, without the anchor itself. */
export function recurringDueDates(
  anchor: DateKey,
  cadence: RecurringCadence,
  from: DateKey,
  to: DateKey,
): DateKey[] {
  const dates: DateKey[] = [];
  for (let occurrence = nextOccurrence(anchor, cadence, from); ; occurrence += 1) {
    const date = recurringDueDate(anchor, cadence, occurrence);
    if (date > to) return dates;
    dates.push(date);
  }
}

function nextOccurrence(anchor: DateKey, cadence: RecurringCadence, from: DateKey): number {
  const months = monthsBetween(anchor, from);
  let occurrence = Math.max(1, Math.floor(months / PERIOD_MONTHS[cadence]) - 1);
  while (recurringDueDate(anchor, cadence, occurrence) < from) occurrence += 1;
  return occurrence;
}

/** The month or the year that a due date stands for: "2026-03", "2026". */
export function recurringPeriodKey(date: DateKey, cadence: RecurringCadence): string {
  switch (cadence) {
    case 'monthly':
      return date.slice(0, 7);
    case 'yearly':
      return date.slice(0, 4);
    default:
      return assertNever(cadence, `Unhandled cadence ${String(cadence)}`);
  }
}

const DRAFT_ID_PREFIX = 'autoadd:';

/** A series has one draft a period, however often its due date moves within it. */
export function autoAddDraftId(seriesId: Id, date: DateKey, cadence: RecurringCadence): Id {
  return `${DRAFT_ID_PREFIX}${seriesId}:${recurringPeriodKey(date, cadence)}`;
}

export function isAutoAddDraftId(draftId: Id): boolean {
  return draftId.startsWith(DRAFT_ID_PREFIX);
}
