import { isCardPayment } from '../billing/deposits';
import type { CardTransaction } from '../records/card-transaction';
import type { Deposit } from '../records/deposit';
import { foldText } from '../text/fold-text';
import type { Cents } from '../values/cents';
import { findById } from '../values/find-by-id';
import { hashText } from '../values/hash-text';
import { prefixedId, type Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import { cellAmount, parseStatementDates, type StatementRows } from './cells';
import { directionInAmount, directionOf } from './charge-signs';
import { withChargeSign, type ColumnMapping } from './column-mapping';
import { isOwnMoneyBack } from './own-money';

export type StatementReading = {
  transactions: CardTransaction[];
  deposits: Deposit[];
  /** Rows that became neither: card payments, and those without a date, a text or an amount. */
  skipped: number;
};

/** Turns the rows of a statement into charges and deposits, in their order. */
export function readStatement(
  rows: StatementRows,
  mapping: ColumnMapping,
  importedAt: Timestamp,
): StatementReading {
  const lines = rows.slice(mapping.headerRow + 1);
  const transactions: CardTransaction[] = [];
  const deposits: Deposit[] = [];
  const lineId = lineIds();

  const dates = parseStatementDates(
    lines.map((row) => row[mapping.date] ?? ''),
    importedAt,
  );
  for (const [position, row] of lines.entries()) {
    const date = dates[position];
    const description = (row[mapping.description] ?? '').replace(/\s+/g, ' ').trim();
    const cents = signedAmount(row, mapping);
    if (!date || !description || cents === 0) continue;
    const line = { date, description, amountCents: Math.abs(cents), importedAt };
    if (cents > 0) {
      transactions.push({ id: lineId('txn', date, cents, description), ...line });
    } else if (!isCardPayment(description)) {
      const deposit = { id: lineId('dep', date, cents, description), ...line };
      // Only its words tell so: the user finds it among what is no income, and can restore it.
      deposits.push(
        isOwnMoneyBack(description) ? { ...deposit, dismissedAt: importedAt } : deposit,
      );
    }
  }
  return { transactions, deposits, skipped: lines.length - transactions.length - deposits.length };
}

type Line = Pick<CardTransaction | Deposit, 'id' | 'userEditedAt'>;
type StoredLines = { transactions: readonly Line[]; deposits: readonly Line[] };

/** Those lines of a reading that are stored, as they are there. */
function storedLines(
  { transactions, deposits }: Pick<StatementReading, 'transactions' | 'deposits'>,
  stored: StoredLines,
): Line[] {
  return [
    ...transactions.flatMap(({ id }) => findById(stored.transactions, id) ?? []),
    ...deposits.flatMap(({ id }) => findById(stored.deposits, id) ?? []),
  ];
}

/**
 * The mapping with the sign of charges under which the statement, or most of it, was imported
 * before; null when it never was.
 */
export function mappingAsImported(
  rows: StatementRows,
  mapping: ColumnMapping,
  stored: StoredLines,
  importedAt: Timestamp,
): ColumnMapping | null {
  if (mapping.amount === undefined) return null;
  const otherSigns = mapping.direction === undefined ? [!mapping.chargesNegative] : [false, true];
  let imported: ColumnMapping | null = null;
  let most = 0;
  for (const each of [mapping, ...otherSigns.map((sign) => withChargeSign(mapping, sign))]) {
    const { length } = storedLines(readStatement(rows, each, importedAt), stored);
    if (length > most) [imported, most] = [each, length];
  }
  return imported;
}

/**
 * What an earlier import of the same statement has left with the wrong sign, pay as charges and
 * charges as pay. It goes when the user says which sign is right, except for what they have worked
 * with.
 */
export function misreadLines(
  rows: StatementRows,
  mapping: ColumnMapping,
  stored: StoredLines,
  importedAt: Timestamp,
): Id[] {
  const right = readStatement(rows, mapping, importedAt);
  const rightIds = new Set([...right.transactions, ...right.deposits].map(({ id }) => id));
  const isMisread = ({ id }: Line) => !rightIds.has(id);
  const wrong = readStatement(rows, withChargeSign(mapping, !mapping.chargesNegative), importedAt);
  const transactions = wrong.transactions.filter(isMisread);
  const deposits = wrong.deposits.filter(isMisread);
  const left = storedLines({ transactions, deposits }, stored);
  // A transfer stands on the statements of two accounts, once with each sign. A whole statement
  // does not.
  const misread = transactions.length + deposits.length;
  if (misread < 2 || left.length < misread) return [];
  return left.filter(({ userEditedAt }) => !userEditedAt).map(({ id }) => id);
}

/** Above zero for a charge, below for money that came in, and 0 when the line tells no amount. */
function signedAmount(row: readonly string[], mapping: ColumnMapping): Cents {
  if (mapping.amount === undefined) {
    return sizeIn(row, mapping.debit) || -sizeIn(row, mapping.credit);
  }
  const size = sizeIn(row, mapping.amount);
  const direction =
    directionInAmount(row[mapping.amount]) ??
    (mapping.direction === undefined ? undefined : directionOf(row[mapping.direction]));
  if (direction) return direction === 'debit' ? size : -size;
  const cents = cellAmount(row[mapping.amount]) ?? 0;
  return mapping.chargesNegative ? -cents : cents;
}

function sizeIn(row: readonly string[], column: number | undefined): Cents {
  return column === undefined ? 0 : Math.abs(cellAmount(row[column]) ?? 0);
}

/**
 * Gives each line an id made from its content, so that importing a statement again adds nothing.
 * Equal lines are told apart by their number. The ids are stored: their making must never change.
 */
function lineIds() {
  const seen = new Map<string, number>();
  return (prefix: 'txn' | 'dep', date: string, cents: Cents, description: string): Id => {
    const content = `${date}|${cents}|${foldText(description)}`;
    const earlier = seen.get(content) ?? 0;
    seen.set(content, earlier + 1);
    return prefixedId(prefix, hashText(`${content}|${earlier}`));
  };
}
