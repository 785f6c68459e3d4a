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
import { directionOf } from './charge-signs';
import { withChargeSign, type ColumnMapping } from './column-mapping';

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

  const dates = parseStatementDates(lines.map((row) => row[mapping.date] ?? ''));
  for (const [position, row] of lines.entries()) {
    const date = dates[position];
    const description = (row[mapping.description] ?? '').replace(/\s+/g, ' ').trim();
    const cents = signedAmount(row, mapping);
    if (!date || !description || cents === 0) continue;
    const line = { date, description, amountCents: Math.abs(cents), importedAt };
    if (cents > 0) {
      transactions.push({ id: lineId('txn', date, cents, description), ...line });
    } else if (!isCardPayment(description)) {
      deposits.push({ id: lineId('dep', date, cents, description), ...line });
    }
  }
  return { transactions, deposits, skipped: lines.length - transactions.length - deposits.length };
}

type Line = Pick<CardTransaction | Deposit, 'id' | 'userEditedAt'>;

/**
 * What an earlier import of the same statement has left with the wrong sign, pay as charges and
 * charges as pay. It goes when the user imports the statement anew with the right one, except for
 * what they have worked with.
 */
export function misreadLines(
  rows: StatementRows,
  mapping: ColumnMapping,
  stored: { transactions: readonly Line[]; deposits: readonly Line[] },
): Id[] {
  const right = readStatement(rows, mapping, '');
  const wrong = readStatement(rows, withChargeSign(mapping, !mapping.chargesNegative), '');
  const rightIds = new Set([...right.transactions, ...right.deposits].map(({ id }) => id));
  const leftAmong = (lines: readonly Line[], all: readonly Line[]) => {
    const misread = lines.filter(({ id }) => !rightIds.has(id));
    const left = misread.flatMap(({ id }) => findById(all, id) ?? []);
    // A transfer stands on the statements of two accounts, once with each sign. A whole statement
    // does not.
    if (misread.length < 2 || left.length < misread.length) return [];
    return left.filter(({ userEditedAt }) => !userEditedAt).map(({ id }) => id);
  };
  return [
    ...leftAmong(wrong.transactions, stored.transactions),
    ...leftAmong(wrong.deposits, stored.deposits),
  ];
}

/** Above zero for a charge, below for money that came in, and 0 when the line tells no amount. */
function signedAmount(row: readonly string[], mapping: ColumnMapping): Cents {
  if (mapping.amount === undefined) {
    return sizeIn(row, mapping.debit) || -sizeIn(row, mapping.credit);
  }
  const size = sizeIn(row, mapping.amount);
  const direction =
    mapping.direction === undefined ? undefined : directionOf(row[mapping.direction]);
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
