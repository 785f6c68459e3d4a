import { expect, test } from 'vitest';
import { firstStateName, parseCredentialText } from './credential-text';

const TODAY = '2026-03-01';

const LICENSE = `TEXAS MEDICAL BOARD
Physician License
License Number: q1234
Issued: 01/15/2025
Expires: 01/31/2027`;

const DEA = `DEA CONTROLLED SUBSTANCE REGISTRATION CERTIFICATE
UNITED STATES DEPARTMENT OF JUSTICE
DRUG ENFORCEMENT
ADMINISTRATION WASHINGTON D.C. 20537
FK1234567 03-05-2029
Expiration Date: 02/28/2025`;

const ACLS = `American Heart Association
ACLS Provider
Norman Keller
Austin, Texas
Issue Date Renewal Date
11/14/2025 11/30/2027`;

test.each([
  [
    LICENSE,
    {
      type: 'state_license',
      number: 'Q1234',
      state: 'TX',
      issuedOn: '2025-01-15',
      expiresOn: '2027-01-31',
    },
  ],
  [
    DEA,
    {
      type: 'dea',
      number: 'FK1234567',
      issuer: 'Drug Enforcement Administration',
      expiresOn: '2025-02-28',
    },
  ],
  [
    ACLS,
    {
      type: 'acls',
      issuer: 'American Heart Association',
      issuedOn: '2025-11-14',
      expiresOn: '2027-11-30',
    },
  ],
  ['Pediatric advanced life support and basic life support', { type: 'pals' }],
  ['Nothing that a card says', {}],
])('reads the card %#', (text, suggestion) => {
  expect(parseCredentialText(text, TODAY)).toEqual(suggestion);
});

test.each([
  ['DEA Registration No. X123-45', 'X123-45'],
  ['DEA Registration fk1234567', undefined],
  ['License Number Issue Date', undefined],
  ['License No: A12', undefined],
  ['Certificate\nof nothing, Policy # 00-17b', '00-17B'],
])('%j holds the number %s', (text, number) => {
  expect(parseCredentialText(text, TODAY).number).toBe(number);
});

test.each([
  // Without labels the latest date ahead and the earliest behind.
  ['2019-06-01 / 2025-06-01 / 2027-06-30', '2019-06-01', '2027-06-30'],
  ['2019-06-01 and 2025-06-01', '2019-06-01', undefined],
  // Both columns, in either order, also once both are over.
  ['Expiration Date Issue Date\n11/30/2025 11/14/2023', '2023-11-14', '2025-11-30'],
  // The number of the card has a column of its own.
  ['License No. Expiration Date\nA1234 02/28/2025', undefined, '2025-02-28'],
  ['Expires License #\n02/28/2025 A1234', undefined, '2025-02-28'],
  [
    'Issue Date License No. Expiration Date\n02/01/2023 A1234 02/28/2025',
    '2023-02-01',
    '2025-02-28',
  ],
  ['DEA Registration FK1234567\nExpires 05-31-2027', undefined, '2027-05-31'],
  ['Expires 02/28/2027\nA1234 02/01/2023', '2023-02-01', '2027-02-28'],
  ['Valid until Jan 5, 2025 – Jan 5, 2026', '2025-01-05', '2026-01-05'],
  ['Exp. date 01/31/2025, effective 02/01/2023', '2023-02-01', '2025-01-31'],
  // Insurance also names the day from which it covers claims, and may begin only later.
  ['Retroactive Date 07/01/2019\nEffective Date: 04/01/2026', '2026-04-01', undefined],
  [`Expires ${'.'.repeat(40)} 01/31/2025`, '2025-01-31', undefined],
])('%j names the days %s and %s', (text, issuedOn, expiresOn) => {
  const { issuedOn: issued, expiresOn: expires } = parseCredentialText(text, TODAY);
  expect([issued, expires]).toEqual([issuedOn, expiresOn]);
});

test.each([
  ['New Mexico, then Texas', 'NM'],
  ['The West Virginia Board of Medicine', 'WV'],
  ['Washington, DC 20537', undefined],
  ['Washington D.C. and Washington', 'WA'],
  ['Hospital in TX, OR', undefined],
])('%j names the state %s', (text, state) => {
  expect(firstStateName(text)).toBe(state);
});
