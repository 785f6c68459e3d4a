/*
 * Takes statements as CSV text through the whole path: parseCsv gives rows, detectColumnMapping
 * finds the columns, and readStatement sorts the rows into charges and deposits and counts the
 * rest. A table of bank layouts holds the same two charges each time, so whatever the layout, the
 * same result must come out. The tests after it turn to single questions: which sign a charge has,
 * which dates and amounts can be read, and whether ids stay the same. The last group reads one
 * statement under both signs and uses these readings as stored records, to check what happens when
 * it is imported again.
 */
import { describe, expect, test } from 'vitest';
import { parseCsv } from '../printing/csv';
import { chargeSignUnclear } from './charge-signs';
import { detectColumnMapping, statementColumns, withChargeSign } from './column-mapping';
import { merchantFromDescription } from './merchant-name';
import { mappingAsImported, misreadLines, readStatement } from './read-statement';

/**
 * One fixed import time for all tests. readStatement stamps it on each line and also hands it to
 * parseStatementDates, so a running clock could make results differ from day to day. It serves as
 * the expected `dismissedAt` and as a `userEditedAt` too.
 */
const IMPORTED_AT = '2026-03-20T12:00:00.000Z';

/** A statement as the app takes it without any help, in a few words. */
function importOf(csv: string) {
  const rows = parseCsv(csv);
  const mapping = detectColumnMapping(rows);
  // A string can never equal the expected object, so a layout whose columns are not found fails
  // with these words in the comparison.
  if (!mapping) return 'no columns found';
  const { transactions, deposits, skipped } = readStatement(rows, mapping, IMPORTED_AT);
  // Amounts have no sign here, since readStatement stores the absolute value: the list a line
  // stands in tells its direction. With charges below zero, `-218.50` for HILTON SEATTLE becomes
  // 21850 cents among the charges and reads `2026-03-14 Hilton 21850`.
  const inWords = (line: { date: string; description: string; amountCents: number }) =>
    `${line.date} ${merchantFromDescription(line.description)} ${line.amountCents}`;
  return {
    charges: transactions.map(inWords),
    deposits: deposits.map(inWords),
    skipped,
    unclear: chargeSignUnclear(rows, mapping),
  };
}

/**
 * The first charge of each layout in the table, 218.50 in whatever form the bank writes it.
 */
const HOTEL = '2026-03-14 Hilton 21850';
/**
 * The second charge of each layout. A `SQ *` in front, a phone number or a state behind it must
 * fall away, while the city stays, unlike for the hotel.
 */
const CAFE = '2026-03-15 Harbor Cafe Seattle 575';

/**
 * Layouts by the name that their test gets. Without `deposits` none are expected, without
 * `skipped` no row may be left over. Skipped rows are those after the header that became neither:
 * the Chase card has four rows, two of them charges and two card payments, so 2. Where titles are
 * not recognized, the title row itself is read as a line and counted: `Paid In` and `Paid Out`
 * stand above three good rows, yet 1 is skipped. Rows above a header that was found do not count,
 * such as the summary of Bank of America.
 */
const EXPORTS: Record<string, { csv: string; deposits?: string[]; skipped?: number }> = {
  'a Chase card': {
    csv: `Transaction Date,Post Date,Description,Category,Type,Amount,Memo
03/14/2026,03/15/2026,HILTON SEATTLE,Travel,Sale,-218.50,
03/15/2026,03/16/2026,SQ *HARBOR CAFE SEATTLE,Food & Drink,Sale,-5.75,
03/16/2026,03/16/2026,Payment Thank You-Mobile,,Payment,900.00,
03/17/2026,03/17/2026,Payment Thank You - Web,,Payment,100.00,`,
    skipped: 2,
  },
  'a Chase account': {
    csv: `Details,Posting Date,Description,Amount,Type,Balance,Check or Slip #
CREDIT,03/16/2026,"ACME STAFFING       PAYROLL    PPD ID: 1234567890",9500.00,ACH_CREDIT,10275.75,,
CREDIT,03/16/2026,"ACME STAFFING       PAYROLL    PPD ID: 1234567890",9500.00,ACH_CREDIT,775.75,,
CREDIT,03/16/2026,"NORTHSTAR LOCUMS DES:PAY ID:99",250.00,ACH_CREDIT,525.75,,
DEBIT,03/14/2026,"HILTON SEATTLE 03/13",-218.50,DEBIT_CARD,302.00,,
DEBIT,03/15/2026,"HARBOR CAFE SEATTLE WA 03/14",-5.75,DEBIT_CARD,296.25,,`,
    deposits: [
      '2026-03-16 Acme Staffing Payroll 950000',
      '2026-03-16 Acme Staffing Payroll 950000',
      '2026-03-16 Northstar Locums 25000',
    ],
  },
  'American Express': {
    csv: `Date,Description,Card Member,Account #,Amount
03/14/2026,HILTON SEATTLE           SEATTLE             WA,PAT DOE,-21004,218.50
03/15/2026,HARBOR CAFE SEATTLE      800-555-0100        WA,PAT DOE,-21004,5.75
03/16/2026,AUTOPAY PAYMENT - THANK YOU,PAT DOE,-21004,-900.00
03/17/2026,MOBILE PAYMENT - THANK YOU,PAT DOE,-21004,-100.00`,
    skipped: 2,
  },
  Discover: {
    csv: `Trans. Date,Post Date,Description,Amount,Category
03/14/2026,03/14/2026,"HILTON SEATTLE WA",218.50,"Travel/ Entertainment"
03/15/2026,03/15/2026,"HARBOR CAFE SEATTLE WA",5.75,"Restaurants"
03/16/2026,03/16/2026,"DIRECTPAY FULL BALANCE",-900.00,"Payments and Credits"`,
    skipped: 1,
  },
  'a Capital One card': {
    csv: `Transaction Date,Posted Date,Card No.,Description,Category,Debit,Credit
2026-03-14,2026-03-16,1234,HILTON SEATTLE,Lodging,218.50,
2026-03-15,2026-03-16,1234,HARBOR CAFE SEATTLE,Dining,5.75,
2026-03-16,2026-03-16,1234,CAPITAL ONE MOBILE PYMT,Payment/Credit,,900.00`,
    skipped: 1,
  },
  'a Capital One account, which writes all amounts alike': {
    csv: `Account Number,Transaction Description,Transaction Date,Transaction Type,Transaction Amount,Balance
1234,Debit Card Purchase - HILTON SEATTLE,03/14/26,Debit,218.50,1000.00
1234,Debit Card Purchase - HARBOR CAFE SEATTLE WA,03/15/26,Debit,5.75,994.25
1234,Deposit from ACME STAFFING,03/16/26,Credit,9500,10494.25`,
    deposits: ['2026-03-16 Deposit from ACME STAFFING 950000'],
  },
  Citi: {
    csv: `Status,Date,Description,Debit,Credit
Cleared,03/14/2026,"HILTON SEATTLE           SEATTLE       WA",218.50,
Cleared,03/15/2026,"HARBOR CAFE SEATTLE WA",5.75,
Cleared,03/16/2026,"ONLINE PAYMENT, THANK YOU",,-900.00`,
    skipped: 1,
  },
  'Apple Card': {
    csv: `Transaction Date,Clearing Date,Description,Merchant,Category,Type,Amount (USD),Purchased By
03/14/2026,03/15/2026,"HILTON SEATTLE 1 PIKE ST SEATTLE 98101 WA USA",Hilton,Hotels,Purchase,218.50,Pat Doe
03/15/2026,03/16/2026,"HARBOR CAFE SEATTLE",Harbor Cafe,Restaurants,Purchase,5.75,Pat Doe
03/16/2026,03/16/2026,"ACH DEPOSIT INTERNET TRANSFER FROM ACCOUNT ENDING IN 1234",Ach Deposit,Payment,Payment,-900.00,Pat Doe`,
    skipped: 1,
  },
  'Wells Fargo, without a header': {
    csv: `"03/14/2026","-218.50","*","","PURCHASE AUTHORIZED ON 03/13 HILTON SEATTLE WA S466073123456789 CARD 1234"
"03/15/2026","-5.75","*","","RECURRING PAYMENT AUTHORIZED ON 03/14 HARBOR CAFE SEATTLE WA S586073123456789 CARD 1234"
"03/16/2026","9500.00","*","","ACME STAFFING PAYROLL 260316 XXXXX1234 PAT DOE"`,
    deposits: ['2026-03-16 Acme Staffing Payroll Pat Doe 950000'],
  },
  'Wells Fargo, with more pay than charges and no purchase by card': {
    csv: `"03/14/2026","-218.50","*","1021","HILTON SEATTLE"
"03/15/2026","-5.75","*","","HARBOR CAFE SEATTLE"
"03/16/2026","9500.00","*","","ACME STAFFING PAYROLL"
"03/17/2026","9500.00","*","","ACME STAFFING PAYROLL"
"03/18/2026","250.00","*","","NORTHSTAR LOCUMS"`,
    deposits: [
      '2026-03-16 Acme Staffing Payroll 950000',
      '2026-03-17 Acme Staffing Payroll 950000',
      '2026-03-18 Northstar Locums 25000',
    ],
  },
  'an account without a balance, whose lines name the purchases': {
    csv: `Date,Description,Amount
03/14/2026,DEBIT CARD PURCHASE HILTON SEATTLE,-218.50
03/15/2026,POS PURCHASE HARBOR CAFE SEATTLE WA,-5.75
03/16/2026,ACME STAFFING PAYROLL,9500.00
03/17/2026,NORTHSTAR LOCUMS,250.00
03/18/2026,PURCHASE RETURN HILTON,20.00
03/18/2026,PURCHASE RETURN HILTON,20.00`,
    deposits: [
      '2026-03-16 Acme Staffing Payroll 950000',
      '2026-03-17 Northstar Locums 25000',
      '2026-03-18 Hilton 2000',
      '2026-03-18 Hilton 2000',
    ],
  },
  'an account that writes withdrawals and deposits alike': {
    csv: `Date,Amount,Type,Description,Balance
2026-03-14,218.50,Withdrawal,HILTON SEATTLE,1000.00
2026-03-15,5.75,Withdrawal,HARBOR CAFE SEATTLE,994.25
2026-03-16,9500.00,Deposit,ACME STAFFING PAYROLL,10494.25`,
    deposits: ['2026-03-16 Acme Staffing Payroll 950000'],
  },
  'an account with columns of its own titles for what goes out and comes in': {
    csv: `Date,Details,Paid In,Paid Out,Balance
03/14/2026,HILTON SEATTLE,,218.50,1000.00
03/15/2026,HARBOR CAFE SEATTLE,,5.75,994.25
03/16/2026,ACME STAFFING PAYROLL,9500.00,,10494.25`,
    deposits: ['2026-03-16 Acme Staffing Payroll 950000'],
    skipped: 1,
  },
  'such an account in a month without pay': {
    csv: `Date,Details,Withdrawals (-),Deposits (+),Balance
03/14/2026,HILTON SEATTLE,218.50,0.00,1000.00
03/15/2026,HARBOR CAFE SEATTLE,5.75,,994.25`,
    skipped: 1,
  },
  'a card whose lines all say that it is a credit card': {
    csv: `Date,Account Type,Description,Amount
2026-03-14,Credit,HILTON SEATTLE,218.50
2026-03-15,Credit,HARBOR CAFE SEATTLE,5.75
2026-03-16,Credit,HILTON SEATTLE,-20.00`,
    deposits: ['2026-03-16 Hilton 2000'],
  },
  'Bank of America, a summary first': {
    csv: `Description,,Summary Amt.
Beginning balance as of 03/01/2026,,"1,234.56"
Total credits,,"19,000.00"
Total debits,,"-224.25"
Ending balance as of 03/20/2026,,"20,010.31"

Date,Description,Amount,Running Bal.
03/01/2026,Beginning balance as of 03/01/2026,,"1,234.56"
03/14/2026,"HILTON SEATTLE 03/13 PURCHASE SEATTLE WA","-218.50","1,016.06"
03/15/2026,"HARBOR CAFE SEATTLE WA","-5.75","1,010.31"
03/16/2026,"ACME STAFFING DES:PAYROLL ID:1234 INDN:PAT DOE CO ID:99 PPD","9,500.00","10,510.31"
03/17/2026,"ACME STAFFING DES:PAYROLL ID:1234 INDN:PAT DOE CO ID:99 PPD","9,500.00","20,010.31"`,
    deposits: ['2026-03-16 Acme Staffing 950000', '2026-03-17 Acme Staffing 950000'],
    skipped: 1,
  },
  'US Bank, with four decimals': {
    csv: `"Date","Transaction","Name","Memo","Amount"
"2026-03-14","DEBIT","HILTON SEATTLE","24692161234567; 03640; ; ; ;","-218.5000"
"2026-03-15","DEBIT","HARBOR CAFE SEATTLE","24692161234568; 05812; ; ; ;","-5.7500"
"2026-03-16","CREDIT","ACME STAFFING PAYROLL","Download from usbank.com.","9500.0000"
"2026-03-17","CREDIT","NORTHSTAR LOCUMS","Download from usbank.com.","250.0000"
"2026-03-18","CREDIT","NORTHSTAR LOCUMS","Download from usbank.com.","250.0000"`,
    deposits: [
      '2026-03-16 Acme Staffing Payroll 950000',
      '2026-03-17 Northstar Locums 25000',
      '2026-03-18 Northstar Locums 25000',
    ],
  },
  'a credit union': {
    csv: `Transaction Number,Date,Description,Memo,Amount Debit,Amount Credit,Balance,Check Number
"20260314 1",03/14/2026,"HILTON SEATTLE","",-218.50,,781.50,
"20260315 1",03/15/2026,"HARBOR CAFE SEATTLE","",-5.75,,775.75,
"20260316 1",03/16/2026,"ACME STAFFING","PAYROLL",,9500.00,10275.75,`,
    deposits: ['2026-03-16 Acme Staffing 950000'],
  },
  'a Chase card by way of a spreadsheet, which parts cells by tabs': {
    csv: `Transaction Date\tPost Date\tDescription\tCategory\tType\tAmount\tMemo\r
03/14/2026\t03/15/2026\tHILTON, SEATTLE, WA\t\tSale\t-218.50\t\r
03/15/2026\t03/16/2026\t"SQ *HARBOR CAFE SEATTLE"\tFood & Drink\tSale\t-5.75\t\r
`,
  },
  'an account abroad, with the day first': {
    csv: `Date,Details,Description,Amount,Balance
14/03/2026,POS,HILTON SEATTLE,-218.50,1000.00
15/03/2026,POS,HARBOR CAFE SEATTLE,-5.75,994.25
05/03/2026,TFR,ACME STAFFING,9500.00,10494.25`,
    deposits: ['2026-03-05 Acme Staffing 950000'],
  },
  'titles that nobody knows, and a balance': {
    csv: `Booked,Details,Running Bal.,Value
2026-03-14,HILTON SEATTLE,1000.00,-218.50
2026-03-15,HARBOR CAFE SEATTLE,994.25,-5.75
2026-03-16,ACME STAFFING,10494.25,9500.00
2026-03-17,NORTHSTAR LOCUMS,10744.25,250.00
2026-03-18,NORTHSTAR LOCUMS,10994.25,250.00`,
    deposits: [
      '2026-03-16 Acme Staffing 950000',
      '2026-03-17 Northstar Locums 25000',
      '2026-03-18 Northstar Locums 25000',
    ],
    skipped: 1,
  },
};

// The defaults stand in for what an entry leaves out, so a new layout needs to name only its
// deposits and skipped rows, if it has some.
test.each(Object.entries(EXPORTS))('reads %s', (_bank, { csv, deposits = [], skipped = 0 }) => {
  // The whole result is compared, with order and repeats: two equal payments on one day must come
  // out as two deposits. `unclear: false` demands that the sign was settled without asking the
  // user.
  expect(importOf(csv)).toEqual({ charges: [HOTEL, CAFE], deposits, skipped, unclear: false });
});

// There is no balance or type column here, so only signs and words can tell the direction. Two
// payments of 4800.00 against one charge of -190.00 must still leave the minus as the charge,
// while the word PAYROLL in a software bill must not turn a card into an account. The payment of
// 900.00 that shares its sign with the purchases stays a charge of 90000, because readStatement
// looks for card payments only among money that came in. `75.00 CR` is a deposit of 7500 whatever
// the sign of the column.
test.each([
  [
    'pay outnumbers the charges of an account',
    ['ACME PAYROLL,4800.00', 'DIR DEP CEDAR,4800.00', 'HOTEL,-190.00'],
    { charges: [19_000], deposits: [480_000, 480_000] },
  ],
  [
    'a card paid for software that pays out salaries',
    ['INTUIT PAYROLL,56.00', 'HOTEL,190.00'],
    { charges: [5_600, 19_000], deposits: [] },
  ],
  [
    'a card was only paid, and hardly used',
    ['PAYMENT - THANK YOU,900.00', 'REFUND HOTEL,190.00'],
    { charges: [], deposits: [19_000] },
  ],
  [
    'a card has the same sign on payments and purchases',
    ['PAYMENT - THANK YOU,900.00', 'HOTEL,190.00', 'TAXI,30.00'],
    { charges: [90_000, 19_000, 3_000], deposits: [] },
  ],
  [
    'a credit is written out',
    ['HOTEL,190.00', 'HOTEL REFUND,75.00 CR', 'OTHER REFUND,5.00CR', 'TAXI,$30.00 DR'],
    { charges: [19_000, 3_000], deposits: [7_500, 500] },
  ],
])('tells what came in where %s', (_, lines, { charges, deposits }) => {
  // All lines share one date, so only their text and amount differ between the cases.
  const rows = parseCsv(
    ['Date,Description,Amount', ...lines.map((line) => `3/14/26,${line}`)].join('\n'),
  );
  const reading = readStatement(rows, detectColumnMapping(rows)!, IMPORTED_AT);
  expect(reading.transactions.map(({ amountCents }) => amountCents)).toEqual(charges);
  // Card payments are missing from the deposits too: `PAYMENT - THANK YOU` is dropped, and only
  // the refund of 19000 is left.
  expect(reading.deposits.map(({ amountCents }) => amountCents)).toEqual(deposits);
});

// Two wires above zero stand against one charge below it, so counting signs alone would take the
// wires for charges. Each wording has to be recognized as incoming to prevent that.
test.each([
  'WIRE TYPE:WIRE IN',
  'Incoming Wire',
  'INCOMING DOMESTIC WIRE',
  'Wire Transfer-IN',
  'FEDWIRE CREDIT VIA: HARBOR BANK',
])('more wires than charges are money that came in: "%s"', (wire) => {
  const rows = parseCsv(`Date,Description,Amount
3/14/26,HOTEL,-190.00
3/15/26,${wire},4800.00
3/16/26,${wire},4800.00`);
  const reading = readStatement(rows, detectColumnMapping(rows)!, IMPORTED_AT);
  // An array in `toMatchObject` must also have the same length, so a wire among the charges fails
  // the test.
  expect(reading.transactions).toMatchObject([{ amountCents: 19_000 }]);
});

// Money from the user's own savings stays in the list with `dismissedAt` set, instead of being
// skipped, or there would be nothing to restore.
test('what comes from savings is marked as no income, and can be restored', () => {
  // The newest row is on top: the balance rises from 6000.00 to 9000.00 with the transfer, so both
  // rows are money that came in. Date and amount are equal, which leaves the description as the
  // only difference.
  const rows = parseCsv(`Date,Description,Amount,Balance
3/14/26,TRANSFER FROM SAVINGS,3000.00,9000.00
3/14/26,ACME STAFFING,3000.00,6000.00`);
  const { deposits } = readStatement(rows, detectColumnMapping(rows)!, IMPORTED_AT);
  expect(deposits.map(({ dismissedAt }) => dismissedAt)).toEqual([IMPORTED_AT, undefined]);
});

test('a year in front is no day', () => {
  // Read with the day first, `26/05/07` would be 26 May 2007. Both rows are to be left out rather
  // than stored under such a date, and a row without a date counts as skipped.
  const rows = parseCsv('Date,Description,Amount\n26/05/07,LAB,8.00\n26/05/21,TAXI,20.00');
  expect(readStatement(rows, detectColumnMapping(rows)!, IMPORTED_AT)).toMatchObject({
    transactions: [],
    skipped: 2,
  });
});

test('as many payments as charges leave the sign open until the user tells it', () => {
  // One amount below zero, in parentheses, and one above, with texts that do not tell which of
  // them is the purchase.
  const rows = parseCsv('Date,Description,Amount\n3/14/26,LAB,(8.00)\n3/15/26,ACME,20.00');
  const mapping = detectColumnMapping(rows)!;
  expect(chargeSignUnclear(rows, mapping)).toBe(true);
  // Until the user decides, an amount above zero is taken as the charge: 20.00 gives 2000, and the
  // 8.00 in parentheses is a deposit.
  expect(readStatement(rows, mapping, IMPORTED_AT).transactions[0]?.amountCents).toBe(2000);
  const chosen = withChargeSign(mapping, true);
  // With charges below zero the two change places, so the first charge is now the 8.00.
  expect(readStatement(rows, chosen, IMPORTED_AT).transactions[0]?.amountCents).toBe(800);
});

test('the user’s word on the sign beats what the lines say', () => {
  const rows = parseCsv(
    'Date,Type,Description,Amount\n3/14/26,Credit,LAB,8.00\n3/15/26,Debit,ACME,20.00',
  );
  // The Type column decides at first: both amounts are above zero, yet Credit makes 8.00 a deposit
  // and Debit makes 20.00 a charge.
  const mapping = detectColumnMapping(rows)!;
  expect(readStatement(rows, mapping, IMPORTED_AT)).toMatchObject({
    transactions: [{ amountCents: 2000 }],
    deposits: [{ amountCents: 800 }],
  });
  // signedAmount asks the direction column before it looks at `chargesNegative`. Two charges can
  // come out only if withChargeSign also takes that column out of the mapping; otherwise the
  // user's choice would have no effect.
  expect(
    readStatement(rows, withChargeSign(mapping, false), IMPORTED_AT).transactions,
  ).toHaveLength(2);
});

test('a statement read again gives the same ids, and equal lines have ids of their own', () => {
  // The first two lines differ only in case, accent and spaces, which are evened out before the
  // hash, so their running numbers 0 and 1 must keep them apart. The third has its sign in the
  // hashed text and the prefix `dep`.
  const csv = `Date,Description,Amount
2026-03-14,Café  Sol,5.00
2026-03-14,CAFE SOL,5.00
2026-03-14,CAFE SOL,-5.00`;
  const rows = parseCsv(csv);
  const read = () => readStatement(rows, detectColumnMapping(rows)!, IMPORTED_AT);
  const ids = [...read().transactions, ...read().deposits].map(({ id }) => id);
  // Stored ids: they may never come out otherwise.
  expect(ids).toEqual(['txn_1ff8g42uyzy', 'txn_22yckiljgil', 'dep_15ps4qbld6k']);
  expect([...read().transactions, ...read().deposits].map(({ id }) => id)).toEqual(ids);
});

test('rows that tell no date, text or amount are counted and left out', () => {
  // Slashed dates are month first here, as `2/13/24` shows, so `13/01/2024` has no valid month.
  // INTEREST has 0.00 as its debit, which makes signedAmount go on to the credit column.
  const rows = parseCsv(`Date,Description,Debit,Credit
2024-02-30,NO SUCH DAY,5.00,
13/01/2024,DAY FIRST,5.00,
14.03.2026,DOTS,5.00,
2/13/24,,5.00,
2/3/24,NOTHING,0.00,
2/3/24,TOO MUCH,99999999999999999999.00,
2/3/24,INTEREST,0.00,25.00
2026-09-14T10:30,LATE,1.00,`);
  // Of eight rows one is a charge and one a deposit, which leaves 6. The time after `2026-09-14`
  // is cut off, and a day later than the import is still accepted.
  expect(readStatement(rows, detectColumnMapping(rows)!, IMPORTED_AT)).toMatchObject({
    transactions: [{ date: '2026-09-14', amountCents: 100 }],
    deposits: [{ date: '2024-02-03', amountCents: 2500 }],
    skipped: 6,
  });
});

test('columns can be chosen where none are found', () => {
  const rows = [['Total', '', '5'], ['x']];
  expect(detectColumnMapping(rows)).toBeNull();
  expect(detectColumnMapping([])).toBeNull();
  // An empty title is replaced by its position, counted from 1, so each column has a name to
  // choose.
  expect(statementColumns(rows, 0)).toEqual(['Total', 'Column 2', '5']);
  // A header row of -1 means that there is none. The widest row sets the number of columns: three,
  // though the second row has a single cell.
  expect(statementColumns(rows, -1)).toEqual(['Column 1', 'Column 2', 'Column 3']);
});

describe('a statement that was imported before', () => {
  const rows = parseCsv(`Date,Description,Amount
2026-03-14,HILTON,218.50
2026-03-15,CAFE SOL,5.00
2026-03-15,CAFE SOL,-5.00
2026-03-16,HERTZ,90.00
2026-03-17,ACME LOCUMS,-4800.00`);
  const mapping = detectColumnMapping(rows)!;
  // The right sign gives three charges (Hilton, the coffee, Hertz) and two deposits (the coffee's
  // refund, the pay).
  const right = readStatement(rows, mapping, IMPORTED_AT);
  // The same rows with the sign turned round: the pay and the refund become charges, the other
  // three deposits.
  const wrong = readStatement(rows, withChargeSign(mapping, true), IMPORTED_AT);
  const nothing = { transactions: [], deposits: [] };

  test('keeps the sign that it had then', () => {
    const signOf = (stored: Pick<typeof right, 'transactions' | 'deposits'>) =>
      mappingAsImported(rows, mapping, stored, IMPORTED_AT)?.chargesNegative;
    // The sign under which more lines are found in the store wins. For `wrong` the detected
    // mapping finds only the coffee and its refund, two lines, and the other sign finds all five.
    // With nothing stored there is no earlier sign to keep, hence undefined.
    expect([right, wrong, nothing].map(signOf)).toEqual([false, true, undefined]);
  });

  test('leaves nothing behind once the user puts the sign right', () => {
    const misread = (stored: Pick<typeof right, 'transactions' | 'deposits'>) =>
      misreadLines(rows, mapping, stored, IMPORTED_AT);
    // Deposits keep the order of the rows, so the skipped middle one is the coffee.
    const [hilton, , hertz] = wrong.deposits;
    const pay = wrong.transactions.find(({ amountCents }) => amountCents === 480_000);
    // The coffee and its refund are the same two lines either way.
    expect(misread(wrong)).toEqual([pay?.id, hilton?.id, hertz?.id]);
    // None of the three ids that only the wrong sign yields is stored, so there is nothing to
    // remove.
    expect(misread(right)).toEqual([]);
    // Edited lines still count as proof that the whole statement was misread, three of three, and
    // are spared only afterwards. Leaving them out before the count would keep the pay from being
    // removed as well.
    const edited = wrong.deposits.map((line) => ({ ...line, userEditedAt: IMPORTED_AT }));
    expect(misread({ ...wrong, deposits: edited })).toEqual([pay?.id]);
    // Some of them alone may be the other side of transfers.
    expect(misread({ ...nothing, deposits: [hilton!] })).toEqual([]);
  });
});
