/*
 * Times the reading of a card statement of 3,000 lines, and its matching with 20,000 made-up
 * receipts, as multiples of a JSON.parse of those receipts. The receipts and hotel bills are made
 * once at load, by arithmetic on their index, so they are the same in every run. The statement's
 * text is made anew at each call and goes through parsing, column detection and reading before the
 * charges are cleaned and matched.
 */
import { parseCsv } from '../src/domain/printing/csv';
import { detectColumnMapping } from '../src/domain/statements/column-mapping';
import { matchTransactions } from '../src/domain/statements/match-transactions';
import {
  categoryFromDescription,
  merchantFromDescription,
} from '../src/domain/statements/merchant-name';
import { readStatement } from '../src/domain/statements/read-statement';
import { atMost, printRatios } from './ratios';

const DAY_MS = 86_400_000;
const START_MS = Date.parse('2016-01-01T00:00:00.000Z');

/**
 * merchantAt takes these modulo 7, so a name added here needs that number changed too; TOWNS and
 * its 5 go together likewise.
 */
const NAMES =
  'HARBOR CAFE,GREEN GROCER,HILTON,UBER TRIP,RIVER GRILL,CITY PARKING,QUILL BOOKS'.split(',');
const TOWNS = 'SEATTLE WA,PORTLAND OR,AUSTIN TX,BOSTON MA,DENVER CO'.split(',');

/**
 * For n = 8 this gives "GREEN GROCER I8". The whole text comes back only after 8,190 receipts, the
 * least common multiple of 7, 26 and 90.
 */
const merchantAt = (n: number) => `${NAMES[n % 7]} ${String.fromCharCode(65 + (n % 26))}${n % 90}`;
const dateAt = (day: number) => new Date(START_MS + day * DAY_MS).toISOString().slice(0, 10);

/**
 * About 5.5 receipts a day, from 2016-01-01 to 2025-12-15. Amounts lie between 5.00 and 99.99: n =
 * 1 gives 500 + 7,919 = 8,419 cents.
 */
const receipts = Array.from({ length: 20_000 }, (_, n) => ({
  id: `receipt_${n}`,
  date: dateAt(Math.floor(n / 5.5)),
  merchant: merchantAt(n),
  amountCents: 500 + ((n * 7919) % 9_500),
}));

/** The last year's statement; every round's is a new one, of which nothing is known from before. */
let round = 0;
function statement(): string {
  round += 1;
  const lines = receipts.slice(-3_000).map(({ date, amountCents }, i) => {
    const number = String(round * 1_000_000 + i);
    const amount = (amountCents / 100).toFixed(2);
    // The quotes around the balance keep its comma from splitting the field.
    return `${date},"PURCHASE AUTHORIZED ON 03/14 SQ *${merchantAt(i)} ${TOWNS[i % 5]} S${number}",-${amount},"1,016.06"`;
  });
  return ['Date,Description,Amount,Running Bal.', ...lines].join('\n');
}

const json = JSON.stringify(receipts);

/** One in seven is a hotel's bill, whose text names the last day of the stay. */
const withBills = receipts.map((receipt, n) =>
  receipt.merchant.startsWith('HILTON')
    ? { ...receipt, category: 'lodging' as const, rawText: billOf(Math.floor(n / 5.5), n) }
    : { ...receipt, category: 'other' as const },
);

/**
 * The day is that of the receipt itself, so the bill starts on its date. Receipt 2 has nights from
 * 2016-01-01 to 2016-01-07 and departs on 2016-01-08.
 */
function billOf(day: number, n: number): string {
  const nights = Array.from(
    { length: 7 },
    (_, i) => `${dateAt(day + i)} Room ${n} 189.00 Tax 24.57`,
  );
  return ['Hilton Riverton', `Departure ${dateAt(day + 7)}`, ...nights, 'Thank you'].join('\n');
}

function read(csv: string) {
  const rows = parseCsv(csv);
  // The assertion relies on the columns being found from the header that statement() writes.
  return readStatement(rows, detectColumnMapping(rows)!, '2026-03-20T12:00:00.000Z').transactions;
}

printRatios(
  'A statement of 3,000 lines, against JSON.parse of 20,000 receipts',
  () => JSON.parse(json),
  {
    read: () => read(statement()),
    'read, cleaned and matched with the receipts': atMost(80, 'about a second', () => {
      const charges = read(statement());
      for (const { description } of charges) {
        merchantFromDescription(description);
        categoryFromDescription(description);
      }
      matchTransactions(charges, withBills);
    }),
  },
);
