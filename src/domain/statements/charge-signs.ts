import { foldText } from '../text/fold-text';
import type { Cents } from '../values/cents';
import { cellAmount, type StatementRows } from './cells';
import type { ColumnMapping } from './column-mapping';

// Card statements mostly write charges as positive amounts, bank statements as negative ones. Taken
// the wrong way round, a month's pay would be imported as charges.

type AmountColumns = Pick<
  ColumnMapping,
  'headerRow' | 'date' | 'description' | 'amount' | 'direction'
>;

type Line = { row: readonly string[]; amount: Cents };

const DIRECTIONS = new Map<string, 'debit' | 'credit'>([
  ['debit', 'debit'],
  ['withdrawal', 'debit'],
  ['dr', 'debit'],
  ['credit', 'credit'],
  ['deposit', 'credit'],
  ['cr', 'credit'],
]);

/** Whether a cell says that its line is a charge or money that came in. */
export function directionOf(cell = ''): 'debit' | 'credit' | undefined {
  return DIRECTIONS.get(foldText(cell));
}

/** What is written behind an amount: "75.00 CR" came in, whatever sign charges have. */
export function directionInAmount(cell = ''): 'debit' | 'credit' | undefined {
  return directionOf(cell.replace(/^[^a-z]+/i, ''));
}

/** The column that says "debit" or "credit", and nothing else, in every line with an amount. */
export function directionColumn(rows: StatementRows, columns: AmountColumns): number | undefined {
  const lines = linesOf(rows, columns);
  const first = lines[0]?.row ?? [];
  const { date, description, amount } = columns;
  return [...first.keys()].find((column) => {
    if ([date, description, amount].includes(column)) return false;
    const directions = new Set(lines.map(({ row }) => directionOf(row[column])));
    // "Credit" in all lines, charges and payments alike, is the kind of the account.
    return !directions.has(undefined) && (directions.size > 1 || !haveBothSigns(lines));
  });
}

export function chargesLookNegative(rows: StatementRows, columns: AmountColumns): boolean {
  const lines = linesOf(rows, columns);
  const { direction } = columns;
  if (direction !== undefined) {
    return negativeSurplus(lines.filter(({ row }) => directionOf(row[direction]) === 'debit')) > 0;
  }
  return signFromWords(rows, columns, lines) ?? negativeSurplus(lines) > 0;
}

/** Whether the user should look: as many amounts speak for one sign as for the other. */
export function chargeSignUnclear(rows: StatementRows, columns: AmountColumns): boolean {
  if (columns.amount === undefined || columns.direction !== undefined) return false;
  const lines = linesOf(rows, columns);
  if (lines.length === 0 || negativeSurplus(lines) !== 0) return false;
  return signFromWords(rows, columns, lines) === undefined;
}

/** What the statement's words tell of the sign, if anything. */
function signFromWords(
  rows: StatementRows,
  { headerRow, description }: AmountColumns,
  lines: readonly Line[],
): boolean | undefined {
  const [payment, ...others] = lines.filter(({ row }) => thanksForPayment(row[description]));
  // Some banks write all amounts alike. Then payments tell the sign only where there is little else.
  const isTelling = haveBothSigns(lines) || 2 * (others.length + 1) >= lines.length;
  if (payment && isTelling) return payment.amount > 0;
  // Only bank accounts take in pay, or list what is left after each line. Titles that nobody knows
  // stand in the first row too.
  if (lines.some((line) => isPay(line, description))) return true;
  const titles = rows[headerRow] ?? (rows[0] === lines[0]?.row ? [] : rows[0]);
  if (titles?.some(namesBalance)) return true;
  const charges = negativeSurplus(lines.filter(({ row }) => namesCharge(row[description])));
  if (charges !== 0) return charges > 0;
  // Wells Fargo marks each line so. Its exports have no titles, and all charges have a minus.
  return lines.length > 0 && lines.every(({ row }) => row.includes('*')) ? true : undefined;
}

/** Above what the services cost that pay out salaries, whose charges name them too. */
const LEAST_PAY: Cents = 20_000;

/** How banks name the pay of employees, and what comes from agencies and clients. */
const PAY =
  /\b(?:payroll|salary|ach credit|(?:fed ?)?wire (?:transfer[ -])?(?:in|incoming|credit)|incoming (?:\w+ )?wire|(?:dir(?:ect)?|mobile|check|wire|customer) ?dep(?:osit)?)\b/i;

function isPay({ row, amount }: Line, description: number): boolean {
  return amount >= LEAST_PAY && PAY.test(row[description] ?? '');
}

export function namesBalance(cell: string): boolean {
  return /\bbal(?:ance)?\b/i.test(cell);
}

/** Whether the bank itself calls a line a charge, whoever was paid. */
function namesCharge(description = ''): boolean {
  return (
    /\b(?:purchase|withdrawal|authorized on)\b/i.test(description) &&
    !/\b(?:return|refund|reversal|adjustment|credit)\b/i.test(description)
  );
}

function haveBothSigns(lines: readonly Line[]): boolean {
  return lines.some(({ amount }) => amount < 0) && lines.some(({ amount }) => amount > 0);
}

/** Only the bank that issued a card thanks for paying its bill. */
function thanksForPayment(description = ''): boolean {
  const start = description.search(/\bpayment\b/i);
  return start !== -1 && /\bthank\s*you\b/i.test(description.slice(start));
}

/** By how many the negative amounts outnumber the positive ones. */
function negativeSurplus(lines: readonly Line[]): number {
  return lines.reduce((surplus, { amount }) => surplus - Math.sign(amount), 0);
}

/** The lines whose sign tells something. */
function linesOf(rows: StatementRows, { headerRow, amount: column }: AmountColumns): Line[] {
  if (column === undefined) return [];
  return rows.slice(headerRow + 1).flatMap((row) => {
    const amount = directionInAmount(row[column]) ? null : cellAmount(row[column]);
    return amount ? [{ row, amount }] : [];
  });
}
