/*
 * Tests how the text of a hotel bill becomes dated lines, stated totals and a list of lines that
 * couldn't be taken. The tables vary one thing each, such as the category, the date, the amount or
 * the summaries, and hold the rest of the bill fixed. Most cases go through parsed, which also
 * validates the result; the test of failures calls parseFolioText itself. The last test is about
 * size and running time.
 */
import { expect, test } from 'vitest';
import { FolioParseSchema, type FolioParse } from './folio';
import { parseFolioText, receiptLineNeedsReview } from './parse-folio-text';

/**
 * Throws when parsing fails, so a test stops with the error's name. The schema runs on every
 * result, so each case also proves that the record is a valid one.
 */
function parsed(...lines: string[]): FolioParse {
  const result = parseFolioText(lines.join('\n'));
  if (!result.ok) throw new Error(result.error);
  return FolioParseSchema.parse(result.value);
}

test('a folio becomes its charges and payments, checked against what it states', () => {
  // The charges 18,900 + 2,268 + 1,332 make 22,500, and the payment of -22,500 leaves 0, which
  // agrees with both stated figures. The heading has neither date nor amount and disappears
  // without a trace.
  const folio = parsed(
    'Lakeshore Inn  Room 411',
    '2025-03-05  Room   Charge ........ 189.00\r',
    '03/05/2025 Room Tax 22.68',
    '',
    '5 Mar 2025 Café Lune $ 13.32',
    '03/06/25 Visa Payment (225.00)',
    'Total Charges: $225.00',
    'Balance Due 0.00',
  );
  expect(folio).toEqual({
    lines: [
      {
        date: '2025-03-05',
        description: 'Room Charge',
        amountCents: 18_900,
        category: 'room',
        confidence: 0.9,
        raw: '2025-03-05 Room Charge ........ 189.00',
      },
      expect.objectContaining({ amountCents: 2268, category: 'tax', confidence: 0.7 }),
      expect.objectContaining({ description: 'Café Lune', amountCents: 1332, category: 'meal' }),
      expect.objectContaining({ amountCents: -22_500, category: 'payment', confidence: 0.9 }),
    ],
    unmatched: [],
    totals: {
      chargesCents: 22_500,
      paymentsCents: -22_500,
      reportedTotalCents: 22_500,
      reportedBalanceCents: 0,
      differenceCents: 0,
    },
    balanced: true,
  });
  // The tax line also matches the room words, which lowers it to 0.7 and below the threshold for
  // review.
  expect(folio.lines.map(receiptLineNeedsReview)).toEqual([false, true, false, false]);
});

// Words count as wholes, so "Barber" is no bar. Two words of one category, as in "Valet Parking",
// keep 0.9; words of two categories give 0.7 and the category listed first, so "Garage Tax" is a
// tax. The room pattern leaves out "Room Service" and "In-Room".
test.each([
  ['Room Service 35.00', 'meal', 0.9],
  ['In-Room Dining 35.00', 'meal', 0.9],
  ['CAFE\u0301 35.00', 'meal', 0.9],
  ['Minibar 35.00', 'meal', 0.9],
  ['Barber 35.00', 'other', 0.6],
  ['Valet Parking 35.00', 'parking', 0.9],
  ['PRE-TAX 35.00', 'tax', 0.9],
  ['Garage Tax 35.00', 'tax', 0.7],
  ['Master Card -35.00', 'payment', 0.9],
])('"%s" is of the category %s', (line, category, confidence) => {
  expect(parsed(`03/05/2025 ${line}`).lines).toMatchObject([{ category, confidence }]);
});

// The month comes first in dates with slashes, so 13/05 is invalid. Month names need three letters
// or more and may not run on beyond the English name, and a space or the end must follow the date.
test.each([
  ['2025-03-05', '2025-03-05'],
  ['3-5-25', '2025-03-05'],
  ['05-Mar-25', '2025-03-05'],
  ['5 Sept. 2025', '2025-09-05'],
  ['March 05 2025', '2025-03-05'],
  ['MAR. 5, 2025', '2025-03-05'],
  ['13/05/2025', 'invalid_date'],
  ['02/30/2025', 'invalid_date'],
  ['03/05', 'date_without_year'],
  ['5 Mar', 'date_without_year'],
  ['Mar 5', 'date_without_year'],
  ['5 Ma 2025', 'no_date'],
  ['5 Septembre 2025', 'no_date'],
  ['3/5/2025:', 'no_date'],
  ['03/05\u201307', 'no_date'],
])('the date "%s" is read as %s', (date, expected) => {
  const { lines, unmatched } = parsed(`${date} Room 189.00`);
  expect([...lines.map((line) => line.date), ...unmatched.map(({ reason }) => reason)]).toEqual([
    expected,
  ]);
});

// A true minus sign may have a space after it and still counts, but a hyphen with a space is a
// leader to the amount: the same 20.00 is a credit after the one and a charge after the other. A
// sign before a foreign currency is reported as ambiguous, as are words like Visa or Credit beside
// a positive figure. Ten digits before the point are the most that is read.
test.each([
  ['Room Adjustment -20.00', -2000],
  ['Room Adjustment \u221220.00', -2000],
  ['Room Adjustment \u2212 20.00', -2000],
  ['Room Adjustment \u2212 $20.00', -2000],
  ['Room Adjustment - 20.00', 2000],
  ['Room Adjustment \u2212\u2212\u2212 20.00', 2000],
  ['Room Adjustment -€20.00', 'ambiguous_sign'],
  ['Room Adjustment \u2212 € 20.00', 'ambiguous_sign'],
  ['Room Adjustment (€20.00)', 'ambiguous_sign'],
  ['Room Adjustment -USD 20.00', 'ambiguous_sign'],
  ['Room Adjustment € - 20.00', 'ambiguous_sign'],
  ['Room Adjustment CR 20.00', 'ambiguous_sign'],
  ['Room Adjustment (CR) $20.00', 'ambiguous_sign'],
  ['Room Adjustment €-20.00', -2000],
  ['Room Adjustment \u2013$20.00', -2000],
  ['Room Adjustment -$ 20.00', -2000],
  ['Room Adjustment(20.00)', -2000],
  ['Room Adjustment $(20.00)', -2000],
  ['Room Adjustment ( 20.00)', -2000],
  ['Room Adjustment 20.00 Cr', -2000],
  ['Room Adjustment - $1,234,567,890.00', 123_456_789_000],
  ['Room Adjustment 9999999999.99', 999_999_999_999],
  ['Room Adjustment 99999999999999999999.00', 'no_amount'],
  ['Room Adjustment 10,000,000,000.00', 'no_amount'],
  ['Room Adjustment 8.25%', 'no_amount'],
  ['Room Adjustment 1.234.50', 'no_amount'],
  ['Room Adjustment A20.00', 'no_amount'],
  ['Room Adjustment 20.00 20.00', 'multiple_amounts'],
  ['Room Adjustment 20.00 night 1', 'amount_not_last'],
  ['Room Adjustment (20.00', 2000],
  ['101 20.00', 'no_description'],
  ['Visa 20.00', 'ambiguous_sign'],
  ['Room Credit 20.00', 'ambiguous_sign'],
  ['Parking refunded 20.00', 'ambiguous_sign'],
  ['Subtotal 20.00', 'unrecognized_summary'],
])('"%s" gives %s', (line, expected) => {
  const { lines, unmatched } = parsed(`03/06/2025 ${line}`);
  // Each line must end up in exactly one of the two lists, neither lost nor reported twice.
  expect([...lines, ...unmatched]).toHaveLength(1);
  expect(lines[0]?.amountCents ?? unmatched[0]?.reason).toBe(expected);
  // Leaders and signs must be gone from the description; an unclosed parenthesis or a euro sign
  // may stay, since the amount doesn't include them.
  if (lines[0]) expect(lines[0].description).toMatch(/^Room Adjustment( [(€])?$/);
});

const STAY = ['3/5/2025 Room 200.00', '3/5/2025 Room Tax 25.00', '3/6/2025 Visa -225.00'];

// The difference is taken from the total if there is one, else from the balance. A wrong balance
// beside a right total therefore gives 0 and still isn't balanced. With neither stated, agreeing
// payments alone don't make a stay balanced.
test.each([
  [[], false, undefined],
  [['Balance Due 0.00'], true, 0],
  [['Balance 0.00', 'Grand Total 225.00', 'Total Paid -225.00'], true, 0],
  [['Total 225.00', 'Total Charges 225.00'], true, 0],
  [['Total 225.01'], false, -1],
  [['Total 225.00', 'Balance Due 5.00'], false, 0],
  // Whether that is a payment or a refund, only its sign could tell.
  [['Total 225.00', 'Total Payments 225.00'], false, 0],
  [['Total Payments -225.00'], false, undefined],
])('a stay that states %j is balanced: %s', (summaries, balanced, differenceCents) => {
  const folio = parsed(...STAY, ...summaries);
  expect(folio.unmatched).toEqual([]);
  expect(folio.balanced).toBe(balanced);
  expect(folio.totals.differenceCents).toBe(differenceCents);
});

test('what no line item or known total could be is listed with the reason', () => {
  const folio = parsed(
    'Balance 5.00',
    'Total 100.00',
    'Balance Forward 0.00',
    'Total 120.00',
    'Wi-Fi 9.00',
    'Balance 6.00',
  );
  // Lines refused while reading come first, in their order; conflicts follow by kind, totals
  // before balances. Both sides of a conflict are listed and neither is reported as a total.
  expect(folio.unmatched.map(({ raw, reason }) => `${raw}: ${reason}`)).toEqual([
    'Balance Forward 0.00: unrecognized_summary',
    'Wi-Fi 9.00: no_date',
    'Total 100.00: conflicting_summary',
    'Total 120.00: conflicting_summary',
    'Balance 5.00: conflicting_summary',
    'Balance 6.00: conflicting_summary',
  ]);
  expect(folio.totals).toEqual({ chargesCents: 0, paymentsCents: 0 });
});

test('a text without amounts is no folio', () => {
  expect(parseFolioText(' \r\n\t\n')).toEqual({ ok: false, error: 'empty' });
  expect(parseFolioText('Room 101\nWelcome')).toEqual({ ok: false, error: 'no_line_items' });
});

test('crafted folios neither hold the server up nor break the record', () => {
  // Each piece is repeated 100,000 times, so a pattern that rescans a run from each of its
  // characters would take far too long here.
  for (const piece of ['-', '. ', '1', '1,234', '(', '$ (', ' 1.00', '\u0301\u0323', 'master ']) {
    parsed(`1/1/25 a${piece.repeat(100_000)} 1.00`);
  }
  // These lines add up to about 2e16 cents, above the cap of 1e15, and the capped sum still has to
  // pass the schema. No total is stated, hence false.
  expect(parsed(...Array<string>(20_000).fill('1/1/25 a 9999999999.99')).balanced).toBe(false);
});
