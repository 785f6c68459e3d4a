/*
 * Builds the printed HTML that tells how receipts changed after capture. The appendix wraps one
 * block per receipt in a single section, in the order the receipts are passed in. Each block runs
 * from a heading through the capture line and an optional line on collapsed history to a table of
 * edits, or a sentence where there are none.
 */
import { formatDateKey } from '../dates/format-dates';
import { timestampToDateKey } from '../dates/local-dates';
import { formatCents } from '../money/format-cents';
import { escapeHtml, lineHtml, tableHtml } from '../printing/html-page';
import {
  AUDIT_FIELD_NAME,
  auditValueText,
  collapsedHistoryText,
  EDIT_ACTOR_LABEL,
  originalValuesText,
} from '../receipts/history-text';
import type { Receipt } from '../records/receipt';
import type { Timestamp } from '../values/timestamp';

/** What became of each receipt since it was captured, on pages of their own. */
export function historyAppendixHtml(receipts: readonly Receipt[]): string {
  const blocks = receipts.map(receiptHistoryHtml).join('\n');
  return `<section class="brk"><h2>Receipt history</h2>${blocks}</section>`;
}

export function receiptHistoryHtml(receipt: Receipt): string {
  const { date, merchant, amountCents, currency, history = [], collapsedHistory } = receipt;
  const title = [formatDateKey(date), merchant, formatCents(amountCents, currency)].join(' · ');
  // The cells must keep the order of the table headings below: date, field, from, to, by.
  const edits = history.map(({ at, field, from, to, by }) => [
    dateOf(at),
    AUDIT_FIELD_NAME[field],
    auditValueText(field, from),
    auditValueText(field, to),
    EDIT_ACTOR_LABEL[by],
  ]);
  return [
    `<h3>${escapeHtml(title)}</h3>`,
    lineHtml('muted', captureText(receipt)),
    ...(collapsedHistory ? [lineHtml('muted', collapsedHistoryText(collapsedHistory))] : []),
    edits.length > 0
      ? tableHtml(edits, 0, ['Date', 'Field', 'From', 'To', 'By'])
      : lineHtml('muted', 'No changes since capture.'),
  ].join('\n');
}

function captureText(receipt: Receipt): string {
  const { original } = receipt;
  const first = originalValuesText(receipt);
  // A receipt without stored original values still gets a line, and the last part drops out when
  // there is no text for it.
  return [
    ...(original
      ? [original.source, `captured ${dateOf(original.capturedAt)}`]
      : ['Captured before history was kept']),
    ...(first ? [`originally ${first}`] : []),
  ].join(' · ');
}

function dateOf(at: Timestamp): string {
  return formatDateKey(timestampToDateKey(at));
}
