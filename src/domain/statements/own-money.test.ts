/*
 * Checks that a statement line is sorted into the user's own money, an ordinary charge or pay, by
 * the wording banks use. The first tests place each line in a tiny statement, where the test for
 * pay is asked before the one for own money. The later ones cover money that comes back to the
 * user, and names from which most of the wording has already been cleaned away.
 */
import { expect, test } from 'vitest';
import { chargesLookNegative } from './charge-signs';
import { merchantFromDescription } from './merchant-name';
import { isOwnMoney, isOwnMoneyBack, movesOwnMoney } from './own-money';

/** What a line is taken for that stands, with the other sign, beside a hotel's charge. */
function kindOf(description: string, amount = '4200.00') {
  const rows = [
    ['Date', 'Description', 'Amount'],
    ['03/14/2026', 'HILTON SEATTLE', '-218.50'],
    ['03/16/2026', description, amount],
  ];
  // The order matters: a line that makes negative amounts look like the charges is pay, and
  // movesOwnMoney is not asked about it. The other two kinds therefore also state that this first
  // check said no.
  if (chargesLookNegative(rows, { headerRow: 0, date: 0, description: 1, amount: 2 })) return 'pay';
  return movesOwnMoney({ description }) ? 'own money' : 'a charge';
}

// Many charges are near twins of own money. "DISCOVER STUDENT LOANS PAYMENT" fails because only
// certain words may stand between a card's name and the paying word. In "ONLINE TRANSFER TO
// XXXXX1234 RENT" the account does match, but "RENT" after it counts as a name or purpose and
// rules it out. A new pattern should be tried against both groups.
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
      'IRS EST TAX PAYMENT 1040ES',
      'IRS TAX PAYMENT',
      'CA FTB EST TAX',
      'FRANCHISE TAX BO DES:PAYMENTS',
      'NYS DTF PIT ES',
      'IL DEPT OF REVENUE IL-1040-ES',
      'STATE ESTIMATED TAX PYMT',
      'NYS ESTIMATED INCOME TAX',
      'Transfer To Savings',
      'Online Transfer to SAV ...1234 transaction#: 12345678901 01/05',
      'Online Transfer 1234567 to Savings ########1234 transaction #: 12',
      'Online Banking transfer to CHK 4711 Confirmation# 1234567890',
      'KEEP THE CHANGE TRANSFER TO ACCT 1234 FOR 01/02/26',
      'ONLINE TRANSFER REF #IB0ABCDEFG TO WAY2SAVE SAVINGS XXXXXX1234 ON 01/05/26',
      'RECURRING TRANSFER TO DOE J SAVINGS REF #OP0123 XXXXXX1234',
      'MOBILE TRANSFER TO ****1234',
      'ONLINE TRANSFER TO 00000XXXXX1234',
      'Withdrawal to 360 Performance Savings XXXXXXX1234',
      'eTransfer Debit, Online Xfer Transfer to SV 0000441234567',
      'XFER TO CHECKING',
      'Withdrawal Transfer To Share 0001',
      'TRANSFER FROM CHK 1234 TO SAV 5678',
      'ALLY BANK DES:$TRANSFER ID:1234',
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
      'AIRPORT TRANSFER TO HOTEL',
      'AIRPORT TRANSFER TO SAV',
      'AIRPORT TRANSFER TO SAVINGS INN',
      'AIRPORT TRANSFER TO 1200 MAIN ST',
      'TRANSFER TO SAVANNAH SHUTTLE',
      'ZELLE TRANSFER TO MARIA LOPEZ',
      'WIRE TRANSFER TO ACCT 1234 HARBOR RENTALS',
      'ONLINE TRANSFER TO XXXXX1234 RENT',
      'ONLINE TRANSFER TO SMITH R EVERYDAY CHECKING XXXXXX1234',
      'INTUIT *TURBOTAX',
      'SMITH CPA EST TAX PREP',
      'ESTIMATED TAX SERVICES LLC',
      'IRS TAX HELP CENTER',
      'WA DEPT OF REVENUE TAX PYMT',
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
  // Collecting the misjudged lines makes a failure show all of them at once, not just the first.
  expect(lines.filter((line) => kindOf(line) !== kind)).toEqual([]);
});

test('what costs less than any pay says nothing of it', () => {
  // The 3.00 replaces the default of 4200.00, at which "MOBILE DEPOSIT" is listed above as pay.
  expect(kindOf('MOBILE DEPOSIT FEE', '3.00')).toBe('a charge');
});

test('what comes back from savings or taxes is told from the pay of a payer', () => {
  // Three routes lead here: an account of the user after "from", Ally Bank's "$TRANSFER", which
  // needs no "from", and the words of a tax refund. "CASTTAXRFD" counts because the refund pattern
  // may begin inside a word.
  const own = [
    'TRANSFER FROM SAVINGS',
    'Online Transfer from CHK ...1234 transaction#: 123',
    'ONLINE TRANSFER FROM DOE J SAVINGS XXXXXX1234 REF #IB0',
    'ONLINE TRANSFER FROM XXXXX1234',
    'Deposit from 360 Checking XXXXXXX1234',
    'OVERDRAFT XFER FROM SAV 1234',
    'TRANSFER FROM BUSINESS CHECKING 1234',
    'ALLY BANK $TRANSFER',
    'IRS TREAS 310 TAX REF',
    'FRANCHISE TAX BD CASTTAXRFD',
    'MN DEPT OF REVEN DES:MN TAX REF',
  ];
  // A payer's name may stand before the account or after it. "TRANSFER FROM SHARE 365 HEALTH"
  // first matches as a share account with a number, then "HEALTH" rules it out. "INCOMING WIRE
  // TRANSFER FROM ACCT 5678" has no name at all, and is kept as pay only because it is a wire.
  const pay = [
    'TRANSFER FROM NORTHSTAR STAFFING',
    'TRANSFER FROM SAVANNAH MEDICAL GROUP',
    'ONLINE TRANSFER FROM ACME CLINIC LLC BUSINESS CHECKING XXXXXX1234',
    'ONLINE TRANSFER FROM NORTHSTAR STAFFING CHK 1234',
    'ACH TRANSFER FROM BUSINESS CHECKING ACME STAFFING LLC',
    'ONLINE BANKING TRANSFER FROM ACCOUNT 1234 ACME CLINIC',
    'ACH DEPOSIT FROM COASTAL SAVINGS MEDICAL',
    'TRANSFER FROM SHARE 365 HEALTH',
    'INCOMING WIRE TRANSFER FROM ACCT 5678',
    'WIRE TRANSFER TO ACCT 1234 FROM MERCY HOSPITAL',
    'INCOMING WIRE TRANSFER FROM ACCT 5678 MERCY HOSPITAL',
    'TRANSFER TO CHECKING 1234 FROM ACME STAFFING',
    'REAL TIME TRANSFER RECD FROM ABA/CONTR BNK-021000021 FROM: ACME',
    'DIRECT DEPOSIT FROM CHECKMATE STAFFING',
  ];
  // Filtering keeps the order, so this one comparison proves that each own line is accepted and
  // each line of pay refused.
  expect([...own, ...pay].filter(isOwnMoneyBack)).toEqual(own);
});

test('a cost named after a bill is known too, though the name keeps only the issuer', () => {
  const isBill = (description: string) =>
    isOwnMoney({ merchant: merchantFromDescription(description) });
  // "ACH PMT" is cleaned off as a bank phrase, so no paying word is left; a name made up of
  // nothing but the issuer must be enough.
  expect(isBill('AMERICAN EXPRESS ACH PMT')).toBe(true);
  expect(isBill('AMEX EPAYMENT ACH PMT')).toBe(true);
  // This rests on the cleaning rule that spares a number followed by "(k)". If 401 were removed
  // like other numbers of three digits or more, the retirement pattern would find nothing.
  expect(isBill('VANGUARD SOLO 401(K) ACH')).toBe(true);
  expect(isBill('IRS USATAXPYMT 270612345678901')).toBe(true);
  // "TRAVEL" is not among the words allowed beside an issuer, so the name is more than the card
  // alone and stays a purchase.
  expect(isBill('AMERICAN EXPRESS TRAVEL PMT')).toBe(false);
});
