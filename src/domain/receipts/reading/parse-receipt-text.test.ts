/*
 * Pins down what is read from the raw text of a receipt: a value and a confidence for the
 * merchant, amount, tax, date and category. Whole receipts come first, then tables for single
 * fields, then short texts that mislead, and last the sender of an e-mail and very long input. The
 * confidence matters as much as the value, because a value under REVIEW_CONFIDENCE_THRESHOLD must
 * be confirmed by the user. Most tables go through read, which fixes the reference date, and two
 * helpers reduce its result to the fields that were found.
 */
import { describe, expect, it, test } from 'vitest';
import type { ExtractedFields } from '../../records/draft';
import { REVIEW_CONFIDENCE_THRESHOLD } from './field-review';
import { categoryOfName, namesOtherMoney, parseReceiptText } from './parse-receipt-text';

/**
 * Dates are judged against this day: 03/25/2025 lies after it and is passed over, while 3/1/25
 * counts. Being fixed, it gives the same results on whatever day the tests run.
 */
const REFERENCE_DATE = new Date('2025-03-20T18:00:00.000Z');

/**
 * No sender is passed, so the merchant has to come from the text itself.
 */
const read = (text: string) => parseReceiptText(text, { referenceDate: REFERENCE_DATE });

/** The value of each field and how sure it is; fields that are left out were not read. */
type Reading = { [Name in keyof ExtractedFields]?: [ExtractedFields[Name]['value'], number] };

/**
 * Drops fields whose value is null, so that a row lists just what was read. A zero stays, being a
 * value. The confidence of a dropped field goes unchecked here; the tables for single fields check
 * that it is 0.
 */
function readingOf(fields: ExtractedFields): Reading {
  const entries = Object.entries(fields)
    .filter(([, { value }]) => value !== null)
    .map(([name, { value, confidence }]) => [name, [value, confidence]]);
  // Object.fromEntries loses the link between a field's name and the type of its value, hence the
  // cast. The comparison in the test does the real checking.
  return Object.fromEntries(entries) as Reading;
}

// As tills, hotels, pumps and machines print them.
const RECEIPTS: Record<string, { text: string; reading: Reading }> = {
  'a restaurant, tip included': {
    text: `
      THE   BRIDGE TAVERN
      214 Main St, Riverton OH
      Server: Dana        Table 12
      03/14/2025  7:42 PM
      1 Burger            16.50
      1 Iced Tea           3.25
      Subtotal            19.75
      Sales Tax 8.25%      1.63
      Total               21.38
      Tip                  4.00
      Grand Total        $25.38
      Thank you!`,
    reading: {
      merchant: ['THE BRIDGE TAVERN', 0.5],
      amountCents: [2538, 0.95],
      taxCents: [163, 0.85],
      date: ['2025-03-14', 0.9],
      category: ['meals', 0.6],
    },
  },
  'a restaurant with a total before and after the tip': {
    text: 'Chipotle\nSub Total 19.75\nTax 1.63\nTotal 21.38\nTip 4.00\nTotal 25.38',
    reading: {
      merchant: ['Chipotle', 0.95],
      amountCents: [2138, 0.7],
      taxCents: [163, 0.85],
      category: ['meals', 0.9],
    },
  },
  'a supermarket that praises its savings': {
    text: 'Order Receipt\nCorner Market\nTOTAL SAVINGS 5.10\nTOTAL TAX 0.80\nTOTAL 10.80',
    reading: {
      merchant: ['Corner Market', 0.5],
      amountCents: [1080, 0.88],
      taxCents: [80, 0.85],
      category: ['other', 0.2],
    },
  },
  'a hotel bill, paid in full': {
    text: `
      Courtyard Riverton     Folio 88121
      Arrival Mar 10, 2025   Departure Mar 12, 2025
      03/10/25 Room 411      $189.00
      03/10/25 Occupancy Tax  $24.57
      03/11/25 Room 411      $189.00
      03/11/25 Occupancy Tax  $24.57
      Total Charges          $427.14
      03/12/25 VISA 4242    -$427.14
      Balance Due              $0.00`,
    reading: {
      merchant: ['Marriott', 0.95],
      amountCents: [42714, 0.88],
      date: ['2025-03-10', 0.65],
      category: ['lodging', 0.9],
    },
  },
  'a parking garage with the hour beside the day': {
    text: 'CITY GARAGE\nENTRY MAR 05 1742\nEXIT MAR 06 0610\nAMOUNT PAID ..... $18.00',
    reading: {
      merchant: ['CITY GARAGE', 0.5],
      amountCents: [1800, 0.95],
      category: ['parking', 0.6],
    },
  },
  'a parking machine that gave change': {
    text: 'Lot 7 Parking\n2025-03-05\nFee 18.00\nAmount Paid 20.00\nChange 2.00',
    reading: {
      merchant: ['Lot 7 Parking', 0.5],
      amountCents: [1800, 0.45],
      date: ['2025-03-05', 0.9],
      category: ['parking', 0.6],
    },
  },
  'a pump': {
    text: `
      SHELL OIL 57442
      Tue Mar 4
      1045 Main St
      PUMP# 4  UNLEADED
      GALLONS   12.895
      PRICE/GAL $3.499
      FUEL TOTAL $ 45.12
      Call 800.555.0123`,
    reading: {
      merchant: ['Shell', 0.95],
      amountCents: [4512, 0.88],
      category: ['fuel', 0.9],
    },
  },
  'a refund': {
    text: 'Harbor Outfitters\nMarch 5th, 2025\nScrubs -45.00\nRefund total -$45.00',
    reading: {
      merchant: ['Harbor Outfitters', 0.5],
      amountCents: [-4500, 0.7],
      date: ['2025-03-05', 0.9],
      category: ['supplies', 0.6],
    },
  },
};

test.each(Object.entries(RECEIPTS))('%s', (_what, { text, reading }) => {
  // A field that is read but not listed in the row fails the test too, as with the garage, where
  // MAR 05 1742 must give no date. The sums explain the amounts: 21.38 + 4.00 = 25.38 makes the
  // grand total 2538 at 0.95, and 20.00 paid less 2.00 change makes the parking fee 1800, though
  // at 0.45.
  expect(readingOf(read(text))).toEqual(reading);
});

describe('the amount', () => {
  // Amounts are whole cents. A plain total gets 0.88, one with a doubtful label 0.7, and sums
  // without a label 0.45, where the larger of 4.00 and 12.00 is taken. Dashes between label and
  // sum can be mere filler, so "Total - 45.00" is 4500, but a minus or CR behind the sum gives
  // null rather than a positive amount. So does a figure of thirty nines, far beyond what a number
  // holds exactly.
  it.each([
    ['Total: $ 1,250.00', 125_000, 0.88],
    ['TOTAL (USD) 12.50', 1250, 0.88],
    ['Total - 45.00', 4500, 0.88],
    ['Total ------45.00', 4500, 0.88],
    ['Balance due 80.00\nTotal 12.50', 8000, 0.9],
    // The first total holds nothing, and the second place does not count as one.
    ['Total 0.00\nTotal 15.00', 1500, 0.7],
    ['Total 2 items 12.50', 1250, 0.7],
    ['Sub-total 10.00', 1000, 0.7],
    ['Sub. total 10.00', 1000, 0.7],
    ['Total before tip 43.30', 4330, 0.7],
    ['Grand total savings 5.00', 500, 0.7],
    ['4.00 and 12.00', 1200, 0.45],
    ['TOTAL 45.00-', null, 0],
    ['TOTAL 45.00 -', null, 0],
    ['TOTAL 45.00 CR', null, 0],
    ['TOTAL \u221245.00', null, 0],
    ['12 and 12.5 and 3.499 and 5.00%', null, 0],
    ['Total l2.50', null, 0],
    [`Total ${'9'.repeat(30)}.00`, null, 0],
  ])('of %j', (text, value, confidence) => {
    // An amount that wasn't read must have confidence 0. As the amount is a required field,
    // fieldsNeedingReview then lists it although it is null.
    expect(read(text).amountCents).toEqual({ value, confidence });
  });

  // The other figures of a receipt are the evidence for or against its total. 64.00 + 5.12 is
  // 69.12, so a total of 89.12 is doubted, while 64.00 - 4.00 + 4.80 = 64.80 bears out the
  // discount. Payments count as well: 10.00 + 2.96 = 12.96 confirms the two cards, and 20.00 -
  // 9.20 = 10.80 the cash.
  it.each([
    ['a part of the bill', 'Wine total 13.20\nTax 3.56\nAmount 46.76', false],
    ['what is left after a deposit', 'Total 614.58\nDeposit 200.00\nBalance due 414.58', false],
    ['a tip to be filled in', 'Total 46.76\nVisa 46.76\nTip ______\nTotal ______', false],
    ['tips to choose from', 'Total 46.76\nSuggested gratuities: 18% 8.42', false],
    ['a tip that is part of it', 'Total 51.76\nFare 46.76\nTip 5.00\nVisa 51.76', true],
    ['a validated parking ticket', 'Total 18.00\nValidation -8.00\nPaid 10.00', false],
    ['a hotel bill and its payment', 'Total 189.00\nVisa 189.00-\nBalance 0.00', true],
    ['more cash than the price', 'Total 10.80\nCash 20.00\nChange 9.20', true],
    ['a refund by its heading', '*** REFUND ***\nTotal 45.00', false],
    ['a refund by its last line', 'Total 45.00\nRefunded to Visa 45.00', false],
    ['a word about refunds', 'Total 45.00\nNo refund without receipt', true],
    ['a minus in parentheses', 'Total (45.00)', false],
    ['a refund by its kind', 'Trans type: REFUND\nTotal 45.00', false],
    ['a sale that came to nothing', '** VOIDED **\nTotal 45.00', false],
    ['a tax beneath it, and a faded sum', 'Total 12.00\nSales tax 0.96', false],
    ['a tax that is part of it', 'Net 12.00\nTotal 12.96\nVAT 0.96', true],
    ['a misread figure', 'Total 72.96\nVisa 12.96', false],
    ['a voucher', 'Total 12.96\nLoyalty 3.00\nVisa 9.96', false],
    ['two cards', 'Total 12.96\nGift card 10.00\nVisa 2.96', true],
    ['two currencies', 'Total EUR 45.00\nCharged USD 41.20', false],
    ['a sign and another currency', 'Total €45.00\nCharged $41.20', false],
    ['one currency', 'Total $45.00 USD', true],
    ['a misread total', 'Subtotal 64.00\nTax 5.12\nTotal 89.12', false],
    [
      'a total with its tip',
      'Sub-total 64.00\nTax 5.12\nTotal 69.12\nTip 10.00\nGrand total 79.12',
      true,
    ],
    ['a discount', 'Subtotal 64.00\nMember -4.00\nTax 4.80\nTotal 64.80', true],
    ['a tax that wasn’t read', 'Subtotal 64.00\nTotal 69.12', true],
  ])('is sure only if nothing speaks against it: %s', (_what, text, isSure) => {
    // Exactly 0.8 counts as sure, just as fieldsNeedingReview asks for strictly less. An amount
    // that wasn't read has confidence 0 and passes as unsure, so a row with false doesn't prove
    // that a value was found.
    expect(read(text).amountCents.confidence >= REVIEW_CONFIDENCE_THRESHOLD).toBe(isSure);
  });
});

// A printed 0.00 is a tax of zero, not null, but it gives way to the 0.50 of a later line. Of
// several taxes, the line with their total is taken: 24.57 + 24.57 = 49.14. Without such a line,
// as with TAX1 and TAX2, or with total taxes that disagree, the result is null rather than one
// part of the tax.
test.each([
  ['Tax 0.00', 0, 0.85],
  ['Taxes & Fees: $12.10', 1210, 0.85],
  ['Total incl. tax 21.65', null, 0],
  ['Tax 0.00\nCity tax 0.50\nTotal 10.50', 50, 0.85],
  ['Room & Tax 189.00\nTotal 189.00', null, 0],
  ['Total inclusive of GST 21.65\nGST 1.20', 120, 0.85],
  ['Total exclude GST 12.00\nGST 0.72', 72, 0.85],
  ['Tax 11.5% on 200.00: 23.00', null, 0],
  ['Tax 8 % on 200.00: 16.00', null, 0],
  ['TAX 1 3.12', 312, 0.85],
  ['TAX1: 3.12\nTAX2: 1.00', null, 0],
  ['Tax 24.57\nTax 24.57\nTotal tax 49.14\nTotal 427.14', 4914, 0.85],
  ['Tax 2.00\nTotal tax 2.00\nTotal taxes 3.00\nTotal 30.00', null, 0],
  ['Tax ID 12-3456789\nVAT 3.00', 300, 0.85],
])('the tax of %j', (text, value, confidence) => {
  // 0.85 is over the threshold, and null asks nothing of the user, since the tax isn't required. A
  // wrong tax would therefore pass without a question, a missing one does no harm to saving.
  expect(read(text).taxCents).toEqual({ value, confidence });
});

// Slashed dates are read month first, so 01/03/2025 is 3 January. A pound sign, EUR or a GST
// amount lowers that to 0.65, unless the day can't be a month, as in 01/20/2025, or the text also
// spells out 3 January. 28/02/2025 fits only with the day first and is read so, with doubt. Two
// different days cause doubt as well, while two spellings of one day keep 0.9.
test.each([
  // A day to come is none of a receipt, and says nothing about the others.
  ['Valid until 03/25/2025, bought 3/1/25', '2025-03-01', 0.9],
  ['2025-03-01, posted 1 March 2025', '2025-03-01', 0.9],
  ['3/5/25, shipped 2025-03-04', '2025-03-05', 0.65],
  ['3/5/1999', null, 0],
  // Fourteen minutes past eight in the evening, or a year.
  ['EXPIRES MAR 05 2014', '2014-03-05', 0.65],
  ['05 MAR 2014, printed 3/4/25', '2025-03-04', 0.65],
  ['05MAR2014, printed 3/4/25', '2025-03-04', 0.65],
  ['MAR 05 2025', '2025-03-05', 0.9],
  // The end of the year has faded, or stands apart.
  ['03/05/20', '2020-03-05', 0.65],
  ['03/05/20 25', '2020-03-05', 0.65],
  // The day of the payment wasn't read.
  ['Member since 03/05/2019', '2019-03-05', 0.65],
  ['Member since 05/02/2015\n03/05/2025', '2025-03-05', 0.65],
  ['Exp. date: 03/05/25', '2025-03-05', 0.65],
  ['Return by 03/05/25, bought 3/5/25', '2025-03-05', 0.9],
  ['Mar 5, 2014', '2014-03-05', 0.9],
  // In Britain, the first of March.
  ['01/03/2025\nTotal £45.00', '2025-01-03', 0.65],
  ['01/03/2025\nTotal EUR 45.00', '2025-01-03', 0.65],
  ['01/03/2025\nGST 2.25\nTotal $47.25', '2025-01-03', 0.65],
  ['01/03/2025\nTBL 12 GST 2\nTotal $47.25', '2025-01-03', 0.9],
  ['01-03-2025\nTotal £45.00', '2025-01-03', 0.65],
  // There is no month 28.
  ['Arrival 28/02/2025, departure 01/03/2025\nTotal $45.00', '2025-02-28', 0.65],
  ['28-02-25, February 28, 2025', '2025-02-28', 0.65],
  ['February 28, 2025, 28/02/25', '2025-02-28', 0.9],
  ['28/02-25, 28/13/2025, 555-28-02-25, 28-02-25-7', null, 0],
  ['01/03/2025\nTotal C$45.00', '2025-01-03', 0.65],
  ['01/03/2025, 3 January 2025\nTotal £45.00', '2025-01-03', 0.9],
  ['01/20/2025\nTotal £45.00', '2025-01-20', 0.9],
  ['01/03/2025\nFruit CUP 4.50', '2025-01-03', 0.9],
])('the date of %j', (text, value, confidence) => {
  expect(read(text).date).toEqual({ value, confidence });
});

// A bare $ fits both USD and CAD, so it names no other money, but A$ or CAD beside it does against
// USD. A tax can tell too: HST 5.18 speaks against USD and not against CAD, whereas "GST 2" on a
// table's line has no cents and is ignored. EUR doesn't count once the expected USD is named with
// its own sum.
test.each([
  ['Total £45.00', 'USD', true],
  ['Total £45.00', 'gbp', false],
  ['TOTAL CAD $45.00', 'USD', true],
  ['TOTAL A$45.00', 'USD', true],
  ['TOTAL NZD 45.00', 'USD', true],
  ['HST 5.18 / TOTAL $45.00', 'USD', true],
  ['HST 5.18 / TOTAL $45.00', 'CAD', false],
  ['TBL 12 GST 2 / TOTAL $45.00', 'USD', false],
  ['EUR 40.00, charged as USD 45.00', 'USD', false],
  ['Fruit CUP $4.50', 'USD', false],
  ['Total $45.00', 'CAD', false],
])('whether %j names other money than %s', (text, currency, expected) => {
  // The slash stays in the text here; the tables further down turn it into a line break.
  expect(namesOtherMoney(text, currency)).toBe(expected);
});

/** What the form shows; with a question mark, the user must confirm it. */
function shown(text: string) {
  // An amount of 1296 at 0.7 becomes "1296?", and at 0.88 plain "1296". Fields that weren't read
  // get no key, which is why a row can expect undefined.
  return Object.fromEntries(
    Object.entries(read(text))
      .filter(([, { value }]) => value !== null)
      .map(([name, { value, confidence }]) => [
        name,
        `${value}${confidence < REVIEW_CONFIDENCE_THRESHOLD ? '?' : ''}`,
      ]),
  );
}

// Each shows one way in which receipts mislead.
test.each<[lines: string, amount: string | undefined]>([
  ['TOTAL QTY 3.00 / TOTAL SALES TAX 0.96 / TOTAL 12.96', '1296'],
  ['TOTAL (EXCL. TAX) 12.00 / TOTAL 12.96 / Tax included in total 0.96', '1296'],
  ['TOTAL SALES (EXCLUDING GST) 12.00 / GST TOTAL 0.96 / TOTAL SALES 12.96', '1296'],
  ['TOTAL EXCLUDE GST 12.00 / GST 0.72', '1200?'],
  ['TOTAL AMOUNT (EXC. GST) 12.00 / TOTAL 12.72', '1272'],
  ['PRETAX TOTAL 12.00 / TOTAL 12.96', '1296'],
  ['Total per night 189.00 / 2 nights', '18900?'],
  ['TOTAL KWH 40.12 / Cost 13.40', '4012?'],
  ['TOTAL GALS 10.12 / TOTAL 33.40', '3340'],
  ['Total 12.00 / Total 12.96 / VISA ****4242 12.96', '1296?'],
  ['Total 12.00 / Total 12.96 / Visa ending in 4242 $12.96', '1296?'],
  ['Total 12.00 / Total 12.96 / Cash 20.00 / Change 7.04', '1296?'],
  ['Total 12.00 / Total 12.96 / Cash 20.00 / Change -7.04', '1296?'],
  ['Total 12.00 / Total 0.00 / Credit 0.00 / Tip 2.00', '1200?'],
  ['Total 12.96 / Cash 20.00 / Change 7.04', '1296'],
  ['Accepted total 20.00 / Change 8.00', '2000?'],
  ['Room total 389.00 / Visa -412.00', '38900?'],
  ['Fee 18.00 / Amount paid 20.00 / Change 2.00', '1800?'],
  ['Cash 20.00 / Change 20.00 / Total 0.00', '2000?'],
  ['Room 189.00 / Room 189.00 / Visa -378.00', '37800?'],
  ['Room 110.00 / Room 110.00 / Tax 24.20 / VI -244.20', '24420?'],
  ['Room 110.00 / Room 110.00 / Tax 24.20 / VI -204.20', '11000?'],
  ['Shoes 45.00 / Hat 20.00 / Refund -65.00', '4500?'],
  ['Restocking 5.00 / Refund -45.00', '500?'],
  ['Restocking 5.00 / Refund to Visa -45.00', '500?'],
  ['Total 45.00 / Refund to Visa -45.00', '4500?'],
  ['Scrubs -45.00 / Visa -45.00', undefined],
  ['Scrubs -79.37 / Tax -6.35 / REFUND TOTAL -85.72 / Balance 0.00', '-8572?'],
  ['REFUND / Scrubs 79.37- / Tax 6.35- / Total 85.72-', '-8572?'],
])('%s: the amount is %s', (lines, amount) => {
  // Arithmetic picks among the sums, yet the question mark stays where the labels leave doubt.
  // After totals of 12.00 and 12.96, cash 20.00 less change 7.04 is 12.96 and chooses the second.
  // Two rooms at 110.00 and a tax of 24.20 make 244.20, which a payment of 244.20 confirms as the
  // amount; with a payment of 204.20 nothing adds up, and a single 110.00 is left.
  expect(shown(lines.replaceAll(' / ', '\n')).amountCents).toBe(amount);
});

// Merchant and category are doubted separately: a burger and a tip at the Hyatt leave the name
// sure but turn the category into "meals?". Signs of a stay, such as a folio, nights, an arrival
// or a room charge, keep it at lodging even beside valet or restaurant lines. A known name can
// also be a destination or a dish, as in "To Marriott" or "Soft shell crab", and then isn't the
// seller.
test.each<[lines: string, merchant: string, category: string]>([
  ['SHELL OIL 57442 / PUMP 4', 'Shell', 'fuel'],
  ['CUSTOMER COPY / SHELL OIL 57442', 'Shell', 'fuel'],
  ['Thank you for choosing Hertz', 'Hertz', 'rental_car'],
  ['Taquería Luna / 8 Southwest Avenue', 'Taquería Luna?', 'other?'],
  ['Taquería Luna / Soft shell crab 12.00', 'Taquería Luna?', 'other?'],
  ['Southwest Regional Clinic / Cafeteria', 'Southwest Regional Clinic?', 'other?'],
  ['Courtyard Cafe / marriott.com', 'Courtyard Cafe?', 'meals?'],
  ['Courtyard Bistro', 'Courtyard Bistro?', 'other?'],
  ['200 Shell Road / Luna Tacos', '200 Shell Road?', 'other?'],
  ['WELCOME TO / SHELL OIL 57442', 'Shell', 'fuel'],
  ['National Car Wash', 'National Car Wash?', 'other?'],
  ['Southwest Air-Conditioning', 'Southwest Air-Conditioning?', 'other?'],
  ['DELTA AIR LINES / Ticket 0062341234567', 'Delta Air Lines', 'airfare'],
  ['DELTA / Seat 14C', 'Delta Air Lines', 'airfare'],
  ['CITY OF DELTA / PARKING', 'CITY OF DELTA?', 'parking?'],
  ['Delta Shine / Deluxe wash 18.00', 'Delta Shine?', 'other?'],
  ['Hyatt Regency / Table 12 / Burger 18.00 / Tip 4.00', 'Hyatt', 'meals?'],
  ['Hyatt Regency / Breakfast buffet 24.00 / Total 26.00', 'Hyatt', 'meals?'],
  ['Hyatt Regency / Hotel bar / IPA 9.00 / Thank you for visiting Hyatt', 'Hyatt', 'meals?'],
  ['Hilton Riverton / Room service / Room 411 / Club sandwich 18.00', 'Hilton', 'meals?'],
  ['Marriott / Overnight valet 45.00', 'Marriott', 'parking?'],
  ['Hyatt Regency / Table 12 / Burger 18.00', 'Hyatt', 'meals?'],
  ['Hyatt Regency / Lounge / Check out our specials / Tip 4.00', 'Hyatt', 'meals?'],
  ['Marriott / Starbucks / Latte 5.00 / Earn Marriott points', 'Marriott', 'meals?'],
  ['Marriott / Gift shop / Scarf 25.00', 'Marriott', 'other?'],
  ['Marriott / Folio 88121 / Room 189.00 / Valet 45.00 / Restaurant 30.00', 'Marriott', 'lodging'],
  ['Hilton / 2 nights / Room 378.00 / Parking 40.00', 'Hilton', 'lodging'],
  ['Hyatt / Arrival 03/01 / Departure 03/03 / Bar 12.00', 'Hyatt', 'lodging'],
  ['Hyatt / Check In: 03/01/2025 / Room 189.00 / Valet 45.00', 'Hyatt', 'lodging'],
  ['Hyatt / Room charge 189.00', 'Hyatt', 'lodging'],
  ['Marriott Parking', 'Marriott Parking?', 'parking?'],
  ['Your trip / uber.com', 'Uber?', 'ground?'],
  ['Your trip / myuber.com, uber.com.example', 'Your trip?', 'other?'],
  ['Order at www.doordash.com / Luna Cafe', 'DoorDash?', 'meals?'],
  ['Yellow Cab / To Marriott / Fare 34.50', 'Yellow Cab?', 'ground?'],
  ['Receipt / To: Marriott / Riverton Rides / Trip fare 34.50', 'Riverton Rides?', 'ground?'],
  ['To Marriott / Riverton Rides / Trip fare 34.50', 'To Marriott?', 'ground?'],
  ['Sky Travel / Flight 12, taxi to the gate', 'Sky Travel?', 'airfare?'],
  ['Sky Travel / Baggage 35.00', 'Sky Travel?', 'airfare?'],
  ['Yellow Cab / To Sheraton / Fare 34.50', 'Yellow Cab?', 'ground?'],
])('%s: %s was paid, for %s', (lines, merchant, category) => {
  // The amount, tax and date of these rows go unchecked, because toMatchObject ignores further
  // keys. The travel rows agree with the order of CATEGORY_WORDS: flight comes before taxi, and
  // cab before fare.
  expect(shown(lines.replaceAll(' / ', '\n'))).toMatchObject({ merchant, category });
});

// A typed name may be shorter than what a receipt must show: "Enterprise" is enough here, though
// the pattern of that merchant wants "enterprise rent". Whole words are needed, so "Unit" proposes
// nothing, and neither does "United Way". Words for the purchase beat the hotel, as in "Hilton
// parking".
test.each([
  ['Southwest', 'airfare'],
  ['Hertz', 'rental_car'],
  ['Texas Medical Board', 'licensing'],
  ['Hilton parking', 'parking'],
  ['Hilton breakfast', 'meals'],
  ['Hotel bar', 'meals'],
  ['Hilton Garden Inn', 'lodging'],
  ['Best Western', 'lodging'],
  ['Westin breakfast', 'meals'],
  ['Spirit Airlines', 'airfare'],
  ['united ', 'airfare'],
  ['Enterprise', 'rental_car'],
  ['United Way', null],
  ['American Board of Surgery', 'licensing'],
  ['Unit', null],
  [' ', null],
])('the name "%s" alone proposes %s', (typed, category) => {
  // A blank name must give null. An empty start would fit the first known merchant, which
  // findMerchantByShortName prevents by trimming.
  expect(categoryOfName(typed)).toBe(category);
});

test('an e-mail is known by its sender, and the first known merchant wins', () => {
  // The body is the same in each call, so a different merchant can come only from the sender.
  const from = (sender: string) =>
    parseReceiptText('Marriott Parking', { referenceDate: REFERENCE_DATE, sender }).merchant;
  // The display name is enough, even with an unknown domain behind it.
  expect(from('Lyft <no-reply@mail.example>')).toEqual({ value: 'Lyft', confidence: 0.95 });
  expect(from('Receipts <no-reply@aa.com>').value).toBe('American Airlines');
  // aaa.com merely ends in the letters of aa.com. It matches no merchant, and the name falls back
  // to the first line of the body.
  expect(from('Receipts <no-reply@aaa.com>').value).toBe('Marriott Parking');
  const ride = 'Marriott Riverton\nTip 3.00';
  const sender = 'Uber <no-reply@uber.com>';
  const { category } = parseReceiptText(ride, { referenceDate: REFERENCE_DATE, sender });
  // The sender outweighs the body for the category as well: a tip at a hotel would otherwise point
  // to meals.
  expect(category).toEqual({ value: 'ground', confidence: 0.9 });
  // Uber stands before Marriott in KNOWN_MERCHANTS, and that order decides, not the place in the
  // text.
  expect(read('Marriott to airport with Uber').merchant.value).toBe('Uber');
  // Even an empty text yields a category, at 0.2 and thus to be confirmed.
  expect(readingOf(read(''))).toEqual({ category: ['other', 0.2] });
});

// A rule whose cost grows with the square of the text would outlast the time limit of a test.
const PIECES = '*| |a|1|-|$|1,|\n|total |tax |uber |mar 5 |1/|1 st|sale '.split('|');
// With 200,000 repeats, a rule that starts again at each piece and runs to the end takes some 40
// billion steps, against 200,000 for a single pass.
test.each(PIECES)('a text of 200,000 times %j says nothing', (piece) => {
  const { amountCents, taxCents, date } = readingOf(read(piece.repeat(200_000)));
  // The merchant and category are left out because a piece like "uber " does name something.
  // Unread fields are undefined here, which toEqual treats as equal to an absent key.
  expect({ amountCents, taxCents, date }).toEqual({});
});

test('as many totals as payments are compared in time', () => {
  // One line holds 200,001 totals and 200,000 payments; trying each pair would again mean about 40
  // billion comparisons.
  const text = `Total 3.00 ${'cash 1.00 total 2.00 '.repeat(200_000)}`;
  // The first total, 3.00, is kept, but the many that differ from it leave it in doubt.
  expect(shown(text)).toMatchObject({ amountCents: '300?' });
});
