/*
 * Pins how a bank's raw description becomes a merchant's name and a spending category. Two tables
 * pair descriptions with the exact result, so a changed rule shows up as the line it breaks. A
 * last test feeds in very long texts to keep the rules from becoming slow.
 */
import { expect, test } from 'vitest';
import { categoryFromDescription, merchantFromDescription } from './merchant-name';

// Traced for "TST* CORNER PIZZA 1234 SEATTLE WA": the leading "TST*" goes, then the number, then
// the state, and the shouted rest gets capitals. The town stays, as only state and country codes
// are taken off the end. "POS 1234" and "***" would be cleaned to nothing, so they come back as
// written.
test.each([
  ['SQ *HARBOR CAFE', 'Harbor Cafe'],
  ['TST* CORNER PIZZA 1234 SEATTLE WA', 'Corner Pizza Seattle'],
  ['POS DEBIT 03/14 GREEN GROCER #1234 PORTLAND OR', 'Green Grocer Portland'],
  ['ACME MEDICAL GROUP, INC. DES:PAYROLL ID:123456', 'Acme Medical Group'],
  ['PAYPAL *EBAY INC 800-555-0100 CA', 'eBay'],
  ['AMZN Mktp US*2K1AB3', 'Amazon'],
  ['AMAZONIA GRILL', 'Amazonia Grill'],
  ['THE RIVER GRILL - SAN DIEGO', 'The River Grill'],
  ['CITY PARKING OF BOSTON', 'City Parking of Boston'],
  ['XX4821 ACME LAB', 'Acme Lab'],
  ['Harbor Cafe', 'Harbor Cafe'],
  [
    'PURCHASE AUTHORIZED ON 03/14 GREEN GROCER PORTLAND OR S466073123456789 CARD 1234',
    'Green Grocer Portland',
  ],
  ['RECURRING PAYMENT AUTHORIZED ON 03/14 UPTODATE 781-392-2000 MA S58607 CARD 1234', 'UpToDate'],
  ['WWW.QUILLSCRUBS.COM 888-555-0100', 'Quillscrubs'],
  ['UBER   *TRIP HELP.UBER.COM', 'Uber'],
  ["MCDONALD'S F1234 AUSTIN TX", "McDonald's F1234 Austin"],
  ['CAFÉ ÉCLAIR LLC', 'Café Éclair'],
  [
    'WIRE TYPE:WIRE IN DATE: 260316 TRN:2026031600123456 ORIG:ACME STAFFING LLC ID:000123456789 SND BK:CHASE ID:0002',
    'Acme Staffing',
  ],
  [
    'FEDWIRE CREDIT VIA: HARBOR BANK/121000248 B/O: NORTHSTAR LOCUMS LLC DALLAS TX 75201-1234 REF: CHASE NYC/BNF=PAT DOE',
    'Northstar Locums',
  ],
  ['ORIG CO NAME:CEDAR LOCUMS ORIG ID:1234567890 CO ENTRY DESCR:PAY', 'Cedar Locums'],
  ['ORIG CO NAME:CEDAR LOCUMS CO ENTRY DESCR:PAY SEC:CCD ORIG ID:1234567890', 'Cedar Locums'],
  ['WT FED#01234 HARBOR BANK /ORG=MERCY HOSPITAL SRF# 1234567890 TRN#260316', 'Mercy Hospital'],
  ['ACH CREDIT HARBOR STAFFING INVOICE # 1042 INV-1043', 'Harbor Staffing'],
  ['WT SEQ#123456 HARBOR LOCUMS /ORG= SRF# 0012345', 'Wt Seq Harbor Locums /Org= Srf'],
  ['CONSTRUCTOR', 'Constructor'],
  ['POS 1234', 'POS 1234'],
  ['***', '***'],
  ['', ''],
])('"%s" was paid to "%s"', (description, merchant) => {
  expect(merchantFromDescription(description)).toBe(merchant);
});

test.each([
  ['HAMPTON INN SEATTLE', 'lodging'],
  ['MOTEL 6 #1184 DULUTH', 'lodging'],
  ['BLUESTEM RENT-A-CAR ICT', 'rental_car'],
  ['HOTELS.COM 7214839', 'lodging'],
  ['CENTRAL GARAGE 12', 'parking'],
  ['GREEN GROCER', 'other'],
])('"%s" counts as %s', (description, category) => {
  expect(categoryFromDescription(description)).toBe(category);
});

test('no text takes long, whatever it is made of', () => {
  // The text is cut to 500 characters before the rules run, which bounds their cost.
  for (const piece of ['*', ' ', 'a', '-', '9', 'a1', '.', 'x ', '* ', 'card ']) {
    // The cut also drops "LAB", so only the start is compared, in either case.
    expect(merchantFromDescription(`ACME${piece.repeat(50_000)}LAB`)).toMatch(/^acme/i);
  }
});
