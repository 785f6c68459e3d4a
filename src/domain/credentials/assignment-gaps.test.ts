/*
 * Sets credentials against one assignment in Texas and compares the sentences that
 * credentialGapText makes of the gaps found. Today lies eleven months before that assignment, so a
 * license can be valid now and still run out before the first day. The license cases also hold a
 * DEA registration without an expiry, which leaves the license as the one possible cause of a
 * text.
 */
import { expect, test } from 'vitest';
import type { Credential } from '../records/credential';
import { assignmentCredentialGaps, credentialGapText } from './assignment-gaps';
import { credentialOf } from './test-records';

const TODAY = '2026-03-01';
const FEBRUARY = { startDate: '2027-02-01', endDate: '2027-02-28' };
const TEXAS = { location: 'Amarillo, TX' };

const dea = credentialOf({ type: 'dea' });
/**
 * With a number a license counts as issued even without an expiry date, and then it never runs
 * out. The one applied for has neither.
 */
const license = (expiresOn?: string, fields: Partial<Credential> = {}) =>
  credentialOf({ number: '58211', expiresOn, ...fields });
const appliedFor = credentialOf();

const textsOf = (...args: Parameters<typeof assignmentCredentialGaps>) =>
  assignmentCredentialGaps(...args).map((gap) => credentialGapText(gap, TODAY));

// Of two licenses that end too early the later date is told: February 27 and 3 both miss the last
// day, and 27 isn't before the first, so the text says "during".
test.each<[string, Credential[], string[]]>([
  ['runs out on the last day', [license('2027-02-28')], []],
  ['never runs out', [license(), license('2020-01-01')], []],
  ['covers DOs', [license('2027-12-31', { licenseType: 'DO' })], []],
  [
    'runs out the day before the last',
    [license('2027-02-27'), license('2027-02-03')],
    ['TX medical license: expires Feb 27, 2027, during this assignment.'],
  ],
  [
    'is valid today and not by then',
    [license('2026-12-31')],
    ['TX medical license: expires Dec 31, 2026, before this assignment.'],
  ],
  ['has run out', [license('2026-02-28')], ['TX medical license: expired Feb 28, 2026.']],
  [
    'was only applied for',
    [appliedFor],
    ['TX medical license: no number or expiry date on file yet.'],
  ],
  ['was applied for beside another', [appliedFor, license('2027-12-31')], []],
  [
    'was applied for as another one ran out',
    [appliedFor, license('2026-02-28')],
    ['TX medical license: expired Feb 28, 2026.'],
  ],
  [
    'is for another state',
    [license(undefined, { state: 'OK' })],
    ['TX medical license: none on file.'],
  ],
])('tells of a license that %s', (_, licenses, texts) => {
  expect(textsOf(FEBRUARY, TEXAS, [dea, ...licenses])).toEqual(texts);
});

test('a license that ran out while the assignment goes on doesn’t expire again', () => {
  const underWay = { startDate: '2026-02-01', endDate: '2026-04-30' };
  expect(textsOf(underWay, TEXAS, [dea, license('2026-02-10')])).toEqual([
    'TX medical license: expired Feb 10, 2026, during this assignment.',
  ]);
});

test('the agency asks for a certificate, however it is written', () => {
  // Trimming takes off the outer spaces only; the run of inner ones and the capitals are left to
  // isRespelled.
  const pay = { rateCents: 0, unit: 'hour' as const, payer: '  Quillmoor   LOCUMS ' };
  const coi = credentialOf({ type: 'malpractice_coi', agency: 'quillmoor locums' });
  const unknown = 'Add the hospital’s state to check your license and DEA.';
  // No hospital means no state, so one gap stands in for the license and DEA checks, while the
  // certificate is still checked.
  expect(textsOf({ ...FEBRUARY, pay }, undefined, [coi])).toEqual([unknown]);
  expect(textsOf(FEBRUARY, { agency: 'Quillmoor Locums LLC' }, [coi])).toEqual([unknown]);
  expect(textsOf(FEBRUARY, { agency: 'Atlas Locums' }, [coi])).toEqual([
    unknown,
    'Malpractice COI for Atlas Locums: none on file.',
  ]);
});
