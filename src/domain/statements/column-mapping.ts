import { z } from 'zod';
import { foldText } from '../text/fold-text';
import { cellAmount, looksLikeAmount, parseStatementDate, type StatementRows } from './cells';
import { chargesLookNegative, directionColumn, namesBalance } from './charge-signs';

const columnSchema = z.int().min(0);

/** Where a statement holds what the app needs of it. Columns count from 0. */
export const ColumnMappingSchema = z.object({
  /** -1 when every row is a line of the statement. */
  headerRow: z.int().min(-1),
  date: columnSchema,
  description: columnSchema,
  /** One signed amount a line; without it, charges and credits have columns of their own. */
  amount: columnSchema.optional(),
  debit: columnSchema.optional(),
  credit: columnSchema.optional(),
  /** A column that says "debit" or "credit" in each line, which then tells the amount's sign. */
  direction: columnSchema.optional(),
  /** Whether the amount column writes charges with a minus. */
  chargesNegative: z.boolean(),
});
export type ColumnMapping = z.infer<typeof ColumnMappingSchema>;

/** The titles that banks give each column; the first one found names it. */
const HEADER_TEXTS = {
  date: [
    'transaction date',
    'trans. date',
    'trans date',
    'date',
    'posted date',
    'post date',
    'posting date',
  ],
  description: ['description', 'payee', 'merchant', 'name', 'memo', 'transaction description'],
  amount: ['amount', 'transaction amount', 'amount (usd)'],
  debit: ['debit', 'debit amount', 'withdrawals', 'withdrawal', 'amount debit'],
  credit: ['credit', 'credit amount', 'deposits', 'deposit', 'amount credit'],
} as const;

/** Some banks put a summary before the header row. */
const HEADER_SEARCH_ROWS = 10;
const SNIFFED_ROWS = 20;

/** Finds the columns by their titles, else by what stands in them. */
export function detectColumnMapping(rows: StatementRows): ColumnMapping | null {
  return detectFromHeaders(rows) ?? detectFromValues(rows);
}

/** The user's word on the sign of charges; it also overrules what the lines say of themselves. */
export function withChargeSign(mapping: ColumnMapping, chargesNegative: boolean): ColumnMapping {
  const { direction: _overruled, ...rest } = mapping;
  return { ...rest, chargesNegative };
}

/** What a column can hold, as the user picks it. */
export type ColumnRole = 'date' | 'description' | 'amount' | 'debit' | 'credit';

/**
 * Takes a role from another column. How charges are written is judged anew there: a bank may list
 * purchases above zero in one column of amounts and below it in the next.
 */
export function withColumn(
  rows: StatementRows,
  mapping: ColumnMapping,
  role: ColumnRole,
  column: number,
): ColumnMapping {
  const { direction: _former, ...columns } = { ...mapping, [role]: column };
  const { amount } = columns;
  return amount === undefined ? columns : withSigns(rows, { ...columns, amount });
}

/** A title for every column, for the user to choose from. */
export function statementColumns(rows: StatementRows, headerRow: number): string[] {
  return Array.from({ length: widthOf(rows) }, (_, i) => rows[headerRow]?.[i] || `Column ${i + 1}`);
}

function detectFromHeaders(rows: StatementRows): ColumnMapping | null {
  for (const [headerRow, row] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const cells = row.map(normalizeHeader);
    const date = findHeader(cells, HEADER_TEXTS.date);
    const description = findHeader(cells, HEADER_TEXTS.description);
    const amount = findHeader(cells, HEADER_TEXTS.amount);
    const debit = findHeader(cells, HEADER_TEXTS.debit);
    if (date === undefined || description === undefined) continue;
    if (amount !== undefined) return withSigns(rows, { headerRow, date, description, amount });
    if (debit === undefined) continue;
    const credit = findHeader(cells, HEADER_TEXTS.credit);
    return {
      headerRow,
      date,
      description,
      debit,
      ...(credit !== undefined && { credit }),
      chargesNegative: false,
    };
  }
  return null;
}

function normalizeHeader(cell: string): string {
  return foldText(cell).replace(/\s+/g, ' ').trim();
}

function findHeader(cells: readonly string[], texts: readonly string[]): number | undefined {
  return texts.map((text) => cells.indexOf(text)).find((column) => column !== -1);
}

function detectFromValues(rows: StatementRows): ColumnMapping | null {
  const sample = rows.slice(0, SNIFFED_ROWS);
  const columns = Array.from({ length: widthOf(sample) }, (_, column) => column);
  const best = (taken: readonly (number | undefined)[], score: (cell: string) => number) =>
    bestColumn(
      sample,
      columns.filter((column) => !taken.includes(column)),
      score,
    );

  const date = best([], (cell) => (parseStatementDate(cell) ? 1 : 0));
  // The running balance looks like an amount, and every line has one.
  const balances = columns.filter((column) =>
    sample.some((row) => namesBalance(row[column] ?? '')),
  );
  const amount = best([date, ...balances], (cell) => (looksLikeAmount(cell) ? 1 : 0));
  const description = best([date, amount], (cell) => cell.replace(/[^a-z]+/gi, '').length);
  if (date === undefined || amount === undefined || description === undefined) return null;
  const found = { headerRow: -1, date, description };
  const others = columns.filter((column) => ![date, amount, ...balances].includes(column));
  const sides = withOtherSide(rows, amount, others);
  return sides
    ? { ...found, ...sides, chargesNegative: false }
    : withSigns(rows, { ...found, amount });
}

const IN = /\b(?:in|credits?|deposits?)\b/i;
const IN_OR_OUT = /\b(?:in|out|credits?|debits?|deposits?|withdrawals?)\b/i;

/**
 * Charges and what came in may have columns of their own, whatever their titles: then no line has
 * an amount in both. One that is empty this month is known by its title.
 */
function withOtherSide(
  rows: StatementRows,
  amount: number,
  others: readonly number[],
): { debit: number; credit: number } | undefined {
  const isAmount = (cell?: string) => looksLikeAmount(cell) && cellAmount(cell) !== 0;
  // The columns with an amount in a line that has none in `amount`, or has one there as well, and
  // those in which something else is written below the first line.
  const alone = new Set<number>();
  const beside = new Set<number>();
  const written = new Set<number>();
  for (const [line, row] of rows.entries()) {
    const amounts = isAmount(row[amount]) ? beside : alone;
    for (const [column, cell] of row.entries()) {
      if (isAmount(cell)) amounts.add(column);
      else if (line > 0 && cell && cellAmount(cell) !== 0) written.add(column);
    }
  }
  const title = (column: number) => rows[0]?.[column] ?? '';
  const isEmpty = (column: number) => !written.has(column) && IN_OR_OUT.test(title(column));
  const other = others.find(
    (column) => !beside.has(column) && (alone.has(column) || isEmpty(column)),
  );
  if (other === undefined) return undefined;
  const [left, right] = other < amount ? [other, amount] : [amount, other];
  const isTurned = IN.test(title(left)) && !IN.test(title(right));
  return isTurned ? { debit: right, credit: left } : { debit: left, credit: right };
}

/** The leftmost column with the highest score above 0. */
function bestColumn(
  sample: StatementRows,
  columns: readonly number[],
  score: (cell: string) => number,
): number | undefined {
  let best: number | undefined;
  let highest = 0;
  for (const column of columns) {
    const total = sample.reduce((sum, row) => sum + score(row[column] ?? ''), 0);
    if (total > highest) [best, highest] = [column, total];
  }
  return best;
}

function withSigns(
  rows: StatementRows,
  columns: Pick<ColumnMapping, 'headerRow' | 'date' | 'description'> & { amount: number },
): ColumnMapping {
  const direction = directionColumn(rows, columns);
  const mapping = { ...columns, ...(direction !== undefined && { direction }) };
  return { ...mapping, chargesNegative: chargesLookNegative(rows, mapping) };
}

function widthOf(rows: StatementRows): number {
  return rows.reduce((width, row) => Math.max(width, row.length), 0);
}
