/*
 * Checks that cells are written so that spreadsheets take them as text or plain numbers, and that
 * parseCsv reads back both such output and the looser exports of banks.
 */
import { expect, test } from 'vitest';
import { csvCell, parseCsv, toCsv } from './csv';

// The apostrophe is added before the quoting, so "\rx" gets both. A leading minus is left alone
// only if the whole cell is a number.
test.each([
  ['Harbor Cafe', 'Harbor Cafe'],
  [' spaced; cell ', ' spaced; cell '],
  [72.5, '72.5'],
  ['HILTON, "SEATTLE"', '"HILTON, ""SEATTLE"""'],
  ['two\nlines', '"two\nlines"'],
  ['-5.00', '-5.00'],
  ['-12', '-12'],
  ['-', "'-"],
  ['-5.00 credit', "'-5.00 credit"],
  ['+5', "'+5"],
  ['=HYPERLINK("x")', `"'=HYPERLINK(""x"")"`],
  ['@here', "'@here"],
  ['\tx', "'\tx"],
  ['\rx', `"'\rx"`],
])('the cell %j is written as %j', (cell, written) => {
  expect(csvCell(cell)).toBe(written);
});

test('rows are joined by line feeds alone, and read back as they were', () => {
  const rows = [['Merchant', 'Amount'], [], ['Café "Sol", Austin', '-5.00'], ['one\r\ntwo']];
  const text = toCsv(rows);
  expect(text).toBe('Merchant,Amount\n\n"Café ""Sol"", Austin",-5.00\n"one\r\ntwo"');
  // The blank line is dropped in reading. The carriage return in the last cell survives because it
  // stands between quotes; outside them it would be removed.
  expect(parseCsv(text)).toEqual(rows.filter((row) => row.length > 0));
});

// In ",a," the last cell starts at the very end of the text, so the reading loop has to run once
// more there.
test.each([
  [
    'line ends of Windows',
    'a,b\r\nc,d\r\n',
    [
      ['a', 'b'],
      ['c', 'd'],
    ],
  ],
  ['a byte-order mark, also before a quote', '\uFEFF"a",b', [['a', 'b']]],
  ['blank lines and rows of nothing', '\n , ,\n\na\n', [['a']]],
  ['empty cells at either end', ',a,', [['', 'a', '']]],
  [
    'white space around and inside quotes',
    'x,\u00a0 " HILTON, SEATTLE " ,y',
    [['x', 'HILTON, SEATTLE', 'y']],
  ],
  ['text after the closing quote', '"THE" CAFE,-5.00\nb', [['THE CAFE', '-5.00'], ['b']]],
  [
    'quotes inside a cell',
    '5" PIPE,1\nTV 32" ,2',
    [
      ['5" PIPE', '1'],
      ['TV 32"', '2'],
    ],
  ],
  ['a quote after the enclosed part', '"a"b",c\nd', [['ab"', 'c'], ['d']]],
  [
    'an empty enclosed cell',
    '"",a\n"""",b',
    [
      ['', 'a'],
      ['"', 'b'],
    ],
  ],
  ['a quote that is never closed', 'a,"b\nc,d', [['a', 'b\nc,d']]],
  ['nothing', '', []],
])('reads %s', (_what, text, rows) => {
  expect(parseCsv(text)).toEqual(rows);
});
