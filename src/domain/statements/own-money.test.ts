import { expect, test } from 'vitest';
import { chargesLookNegative } from './charge-signs';
import { merchantFromDescription } from './merchant-name';
import { isOwnMoney, movesOwnMoney } from './own-money';

/** What a line is taken for that stands, with the other sign, beside a hotel's charge. */
function kindOf(description: string, amount = '4200.00') {
  const rows = [
    ['Date', 'Description', 'Amount'],
    ['03/14/2026', 'HILTON SEATTLE', '-218.50'],
    ['03/16/2026', description, amount],
  ];
  if (chargesLookNegative(rows, { headerRow: 0, date: 0, description: 1, amount: 2 })) return 'pay';
  return movesOwnMoney({ description }) ? 'own money' : 'a charge';
}

test.each([
  [
    'own money',
    [
      'AMEX EPAYMENT ACH PMT',
      'AMERICAN EXPRESS ACH PMT M1234 WEB ID: 2005032111',
      'DISCOVER E-PAYMENT 1234',
      'CAPITAL ONE MOBILE PMT',
      'CITI CARD ONLINE DES:PAYMENT ID:4711 INDN:PAT DOE CO ID:CITICTP WEB',
      'CAPITAL ONE CRCARDPMT',
      'CITI AUTOPAY PAYMENT',
      'CITI CARD ONLINE PAYMENT',
      'BARCLAYCARD US CREDITCARD PYMT',
      'APPLECARD GSBANK PAYMENT',
      'CARDMEMBER SERV WEB PYMT',
      'BANK OF AMERICA VISA ONLINE PMT',
      'WF CREDIT CARD AUTO PAY',
      'CHASE CREDIT CRD EPAY',
      'CREDIT CARD 1234 HARBOR BANK PAYMENT',
      'Payment to Chase card ending in 4711',
      'Online Banking payment to CRD 4711',
      'PMT TO CARD',
      'FIDELITY 401K CONTRIB',
      'VANGUARD SOLO 401(K) ACH',
      'SCHWAB SEP-IRA CONTRIBUTION',
      'VANGUARD TRADITIONAL IRA',
      'IRS USATAXPYMT 270612345678901',
      'EFTPS TAX PAYMENT',
    ],
  ],
  [
    'a charge',
    [
      'DISCOVER STUDENT LOANS PAYMENT',
      'CAPITAL ONE AUTO FINANCE PAYMENT',
      'AMERICAN EXPRESS TRAVEL PMT',
      'VISA PURCHASE HARBOR HOTEL PAYMENT',
      'CITIZENS BANK PAYMENT',
      'COMCAST AUTOPAY',
      'CREDIT CARD READER RENTAL',
      'ONLINE PAYMENT TO CARD FACTORY',
      'PAYMENT TO BUSINESS CARD PRINTERS',
      'ACH DEBIT HARBOR DENTAL',
      'HARBOR DEPOT',
      'COMCAST SEP 14',
      'SIMPLE DENTAL',
      'IRA FUEL STOP',
    ],
  ],
  [
    'pay',
    [
      'ACH CREDIT NORTHSTAR STAFFING',
      'MOBILE DEPOSIT',
      'CHECK DEPOSIT 1021',
      'WIRE DEPOSIT MERCY HOSPITAL',
      'CUSTOMER DEPOSIT',
      'DIR DEP ACME STAFFING',
      'ACME STAFFING PAYROLL',
    ],
  ],
])('%s is known by how banks write it', (kind, lines) => {
  expect(lines.filter((line) => kindOf(line) !== kind)).toEqual([]);
});

test('what costs less than any pay says nothing of it', () => {
  expect(kindOf('MOBILE DEPOSIT FEE', '3.00')).toBe('a charge');
});

test('a cost named after a bill is known too, though the name keeps only the issuer', () => {
  const isBill = (description: string) =>
    isOwnMoney({ merchant: merchantFromDescription(description) });
  expect(isBill('AMERICAN EXPRESS ACH PMT')).toBe(true);
  expect(isBill('AMEX EPAYMENT ACH PMT')).toBe(true);
  expect(isBill('VANGUARD SOLO 401(K) ACH')).toBe(true);
  expect(isBill('IRS USATAXPYMT 270612345678901')).toBe(true);
  expect(isBill('AMERICAN EXPRESS TRAVEL PMT')).toBe(false);
});
