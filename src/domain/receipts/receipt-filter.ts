import type { Receipt, ReceiptStatus } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';
import { foldText } from '../text/fold-text';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { remembered } from '../values/remembered';

/** Which receipts a list shows. The order in which keys were set is that of their chips. */
export type ReceiptFilter = {
  /** Search words as typed. */
  text?: string;
  minCents?: Cents;
  maxCents?: Cents;
  category?: ReceiptCategory;
  status?: ReceiptStatus;
  from?: DateKey;
  to?: DateKey;
};

type FilteredRow = Pick<
  Receipt,
  'merchant' | 'notes' | 'location' | 'amountCents' | 'category' | 'date'
> & { status: ReceiptStatus };

export function filterReceipts<Row extends FilteredRow>(
  rows: readonly Row[],
  filter: ReceiptFilter,
): Row[] {
  const { minCents = -Infinity, maxCents = Infinity, category, status, from, to } = filter;
  const words = foldText(filter.text ?? '')
    .split(/\s+/)
    .filter((word) => word !== '');
  const texts = words.length > 0 ? searchTexts(rows) : [];
  return rows.filter(
    (row, i) =>
      row.amountCents >= minCents &&
      row.amountCents <= maxCents &&
      (!category || row.category === category) &&
      (!status || row.status === status) &&
      (!from || row.date >= from) &&
      (!to || row.date <= to) &&
      words.every((word) => texts[i]?.includes(word)),
  );
}

/**
 * What the words are looked for in, one text for each row. Made once for each list: who calls this
 * when the user is about to type spares the first letter the wait.
 */
export const searchTexts = remembered((rows: readonly FilteredRow[]) => rows.map(searchText));

// Also kept for each row, since a list of thousands changes by one or two.
const searchText = remembered(({ merchant, notes = '', location = '' }: FilteredRow) =>
  foldText(`${merchant} ${notes} ${location}`),
);

/** The keys that set a condition, in the order in which they were set. */
export function activeFilterKeys(filter: ReceiptFilter): (keyof ReceiptFilter)[] {
  const keys = Object.keys(filter) as (keyof ReceiptFilter)[];
  return keys.filter((key) => (key === 'text' ? filter.text?.trim() : filter[key] !== undefined));
}

export function clearFilterKey(filter: ReceiptFilter, key: keyof ReceiptFilter): ReceiptFilter {
  const { [key]: _cleared, ...rest } = filter;
  return rest;
}
