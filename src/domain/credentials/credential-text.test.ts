/*
 * Feeds the text of cards to parseCredentialText and compares the type, number, state, issuer and
 * dates it suggests. Whole cards come first, then the same labels and values in three layouts,
 * then tables of short texts that each look at one or two fields. Today is fixed because dates
 * without a label are told apart by whether they lie ahead or behind. firstStateName is checked by
 * itself, and the last test guards the running time on very long input.
 */
import { expect, test } from 'vitest';
import { firstStateName, parseCredentialText } from './credential-text';

const TODAY = '2026-03-01';

/**
 * The number stands here in lower case and is expected in capitals.
 */
const LICENSE = `TEXAS MEDICAL BOARD
Physician License
License Number: q1234
Issued: 01/15/2025
Expires: 01/31/2027`;

/**
 * Two dates compete: the one beside the number is later, but the labeled expiration date has to
 * win although it is already over. The issuer's name is broken across two lines and must still be
 * recognized, and the city in its address must not be suggested as a state.
 */
const DEA = `DEA CONTROLLED SUBSTANCE REGISTRATION CERTIFICATE
UNITED STATES DEPARTMENT OF JUSTICE
DRUG ENFORCEMENT
ADMINISTRATION WASHINGTON D.C. 20537
FK1234567 03-05-2029
Expiration Date: 02/28/2025`;

/**
 * Both labels share a line and both dates the next, so they pair up by order: the first date is
 * the issue date, the second the renewal. The state in the address is expected to be left out,
 * unlike that of a license.
 */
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
  // toEqual ignores properties that are undefined, so a field missing from the expectation may be
  // absent or undefined, but it can't hold a value.
  expect(parseCredentialText(text, TODAY)).toEqual(suggestion);
});

/** What stands on cards beside their names: labels with a number or a date. */
const CARDS: readonly [
  title: string,
  fields: [string, string][],
  ...read: (string | undefined)[],
][] = [
  [
    'DEA Controlled Substance Registration Certificate',
    [
      ['DEA Registration Number', 'FK1234567'],
      ['This Registration Expires', '05-31-2027'],
      ['Issue Date', '04-20-2024'],
    ],
    'FK1234567',
    '2024-04-20',
    '2027-05-31',
  ],
  [
    'American Heart Association BLS Provider',
    [
      ['Issue Date', '11/14/2025'],
      ['Renew By', '11/2027'],
    ],
    undefined,
    '2025-11-14',
    '2027-11-30',
  ],
  [
    'American Heart Association ACLS Provider',
    [
      ['Issue Date', 'Nov 2025'],
      ['Recommended Renewal Date', 'Nov 2027'],
    ],
    undefined,
    undefined,
    '2027-11-30',
  ],
  [
    'Florida Board of Medicine, Medical Doctor',
    [
      ['License No.', 'ME 128841'],
      ['Expiration Date', '01/31/2028'],
    ],
    'ME 128841',
    undefined,
    '2028-01-31',
  ],
  [
    'Illinois Licensed Physician and Surgeon',
    [
      ['License No.', '036.123456'],
      ['Expires', '07/31/2026'],
    ],
    '036.123456',
    undefined,
    '2026-07-31',
  ],
  [
    'Louisiana State Board of Medical Examiners, License',
    [
      ['License Number', 'MD.025789'],
      ['Original Issue Date', '06/15/1998'],
      ['Expiration Date', '02/28/2025'],
    ],
    'MD.025789',
    '1998-06-15',
    '2025-02-28',
  ],
  [
    'Certificate of Liability Insurance, Professional Liability',
    [
      ['Policy Number', 'MPL-004521-26'],
      ['Policy Effective Date', '07/01/2025'],
      ['Policy Expiration Date', '07/01/2026'],
    ],
    'MPL-004521-26',
    '2025-07-01',
    '2026-07-01',
  ],
];

// The rest of each row is the expected number, issue date and expiry date, in the order that
// readFrom returns them. A month without a day counts as its last day for an expiry, so "Nov 2027"
// gives November 30, but "Nov 2025" gives no issue date.
test.each(CARDS)('reads the %s with its labels before and above', (title, fields, ...read) => {
  const readFrom = (lines: string[]) => {
    const card = parseCredentialText([title, ...lines].join('\n'), TODAY);
    return [card.number, card.issuedOn, card.expiresOn];
  };
  // First layout: each label and its value share a line.
  expect(readFrom(fields.map(([label, value]) => `${label}: ${value}`))).toEqual(read);
  const [number, ...dates] = read;
  // Letters that stand apart belong to a number only in the line of its label.
  const below = number?.includes(' ') ? undefined : number;
  // Second layout: each value stands on the line below its label. There "ME 128841" is expected to
  // give no number, while "036.123456" is still read.
  expect(readFrom(fields.flat())).toEqual([below, ...dates]);
  // Third layout: one line with all the labels above one with all the values, as in a printed
  // table. Here a number with a space is read again, because the columns tell where it belongs.
  const columns = [0, 1].map((part) => fields.map((row) => row[part]).join('   '));
  expect(readFrom(columns)).toEqual(read);
});

// A renewal date counts as the expiry only where nothing better is named: "Expires" wins over a
// later "Next renewal", and a last renewal never counts. Two numbers such as 11/27 are a month and
// a year after "Valid thru", which gives November 30, 2027.
test.each([
  // The last renewal stands above the day that counts.
  ['Last Renewal Date: 01/15/2026\nExpiration Date: 02/28/2028', '2028-02-28'],
  ['Last Renewal Date: 01/15/2026\nMember since 2019', undefined],
  ['Expires 02/28/2028\nRenewal Date: 01/15/2026', '2028-02-28'],
  ['Expires 02/28/2027\nNext renewal 02/28/2029', '2027-02-28'],
  // A birthday, and a month that nothing says the card ends with.
  ['Born 06/15/75', undefined],
  ['DOB 06/15/98, Expires 06/30/2026', '2026-06-30'],
  ['Class of 05/2028', undefined],
  ['Valid thru 11/27', '2027-11-30'],
  ['Expires 01 / 31/ 2028', '2028-01-31'],
  ['Expires 01.31.2028', '2028-01-31'],
  [
    'Last renewal: 01/15/2026\nRegistered to practice in New York State through 05/31/2027',
    '2027-05-31',
  ],
  ['Registered to practice in New York State through 05/31/2025', '2025-05-31'],
  ['Renew by 5 March 2027', '2027-03-05'],
])('%j is valid until %s', (text, expiresOn) => {
  expect(parseCredentialText(text, TODAY).expiresOn).toBe(expiresOn);
});

// The row for workers compensation comes first and ends later, so neither the first policy nor the
// latest date may decide. The certificate's own number mustn't pass for that of the policy either.
test('of several policies the one against malpractice counts', () => {
  const text = `CERTIFICATE OF LIABILITY INSURANCE
COVERAGES CERTIFICATE NUMBER: CL26220 REVISION NUMBER:
WORKERS COMPENSATION WC-7712 01/01/2026 01/01/2027 Per statute
B Medical Professional Liability MPL-0045 07/01/2025 07/01/2026 Each claim $1,000,000`;
  expect(parseCredentialText(text, TODAY)).toEqual({
    type: 'malpractice_coi',
    number: 'MPL-0045',
    issuedOn: '2025-07-01',
    expiresOn: '2026-07-01',
  });
});

// A label lets through what would be refused without one: "q1234" is read after "License Number",
// but "fk1234567" after a bare "DEA Registration" isn't. "A12" is refused even with its label.
// Under a row of headings the number is taken from the column of its own label, so the audit
// number to the left of a license number is passed over.
test.each([
  ['DEA Registration No. X123-45', 'X123-45'],
  ['DEA Registration fk1234567', undefined],
  ['License Number Issue Date', undefined],
  ['License No: A12', undefined],
  ['License No. Exp 05-31-2027', undefined],
  ['Provider No.\nDr 1234 Main Street', undefined],
  ['License #G.12345. Renewed', 'G.12345'],
  [
    'Type Policy Number Eff Exp Limits\nLiability MPL-0045 07/01/2025 07/01/2026 Each $1,000,000',
    'MPL-0045',
  ],
  ['License No. Control No. Expires\nME 128841 5512345 01/31/2028', 'ME 128841'],
  ['Audit No. License No. Expiration Date\n3312345 4301098765 01/31/2028', '4301098765'],
  ['LicenseNo. A12345', 'A12345'],
  ['License No. Expires Fee\n4301098765 01/31/2028 3312345', undefined],
  ['Certificate\nof nothing, Policy # 00-17b', '00-17B'],
])('%j holds the number %s', (text, number) => {
  expect(parseCredentialText(text, TODAY).number).toBe(number);
});

// Labels decide before the calendar does. Without any, 2019 and 2025 lie behind today and 2027
// ahead, so the earliest becomes the issue date and the latest the expiry; with nothing ahead
// there is no expiry. In the last case forty dots part the label from its date, which is then
// treated as unlabeled and, being over, as the issue date.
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
  [
    'Policy Period: 01/01/2025 to 01/01/2026\nRetroactive Date: 07/01/2015',
    '2025-01-01',
    '2026-01-01',
  ],
  [
    'Malpractice, effective 07/01/2025, retro date 07/01/2015\nExpires 07/01/2026',
    '2025-07-01',
    '2026-07-01',
  ],
  ['DOB 03/08/1971\nExpires 01/31/2028', undefined, '2028-01-31'],
  ['Birth date: 03/08/1971, original 06/01/2004', '2004-06-01', undefined],
  ['License No. DOB Expires\nME 1288 03/08/1971 01/31/2028', undefined, '2028-01-31'],
  [`Expires ${'.'.repeat(40)} 01/31/2025`, '2025-01-31', undefined],
])('%j names the days %s and %s', (text, issuedOn, expiresOn) => {
  // Renamed because the parameters of the test already use these names for the expected days.
  const { issuedOn: issued, expiresOn: expires } = parseCredentialText(text, TODAY);
  expect([issued, expires]).toEqual([issuedOn, expiresOn]);
});

// The state named first in the text wins, and a longer name beats one inside it, so West Virginia
// isn't read as Virginia. Washington followed by DC is no state, but a later Washington on its own
// is. Abbreviations such as TX don't count here.
test.each([
  ['New Mexico, then Texas', 'NM'],
  ['The West Virginia Board of Medicine', 'WV'],
  ['Washington, DC 20537', undefined],
  ['Washington D.C. and Washington', 'WA'],
  ['Hospital in TX, OR', undefined],
])('%j names the state %s', (text, state) => {
  expect(firstStateName(text)).toBe(state);
});

// A rule whose cost grows with the square of the text would outlast the time limit of a test.
test.each(['a', ' '])('a card with an endless run of %j is read in time', (letter) => {
  // One run is glued to a label and the other lies between two dates, so both the search for a
  // number and the pairing of dates meet it. At 400,000 characters a quadratic rule would take
  // some 160 billion steps. The expected date also shows that the text is read to its end.
  const text = `License No${letter.repeat(400_000)}\n01/15/2025 ${letter.repeat(400_000)} 01/31/2027`;
  expect(parseCredentialText(text, TODAY).expiresOn).toBe('2027-01-31');
});
