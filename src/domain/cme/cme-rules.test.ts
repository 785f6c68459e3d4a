/*
 * Guards the rule table as data, then the small functions that read it. The table is checked for
 * its shape, for one rule per state and licence type, and for keys that stay distinct once a rule
 * has become a checklist. The rest covers the lookup, unknown hours, staleness and the version's
 * day.
 */
import { expect, test } from 'vitest';
import { UsStateSchema } from '../places/us-states';
import { LICENSE_TYPES } from '../records/credential';
import { cmeLicenseProgress } from './cme-progress';
import {
  cmeHoursStatus,
  FederalCmeRuleSchema,
  isCmeRuleStale,
  StateCmeRuleSchema,
} from './cme-rule';
import { CME_RULES, cmeRulesVersionDate, DEA_CME_RULE, stateCmeRule } from './cme-rules';
import { cmeChecklist } from './cme-status';
import { licenseOf } from './test-records';

test('every rule of the table holds what a rule may hold', () => {
  // Parsing drops keys that the schema doesn't know, so the comparison also catches a misspelt
  // field.
  for (const rule of CME_RULES) expect(StateCmeRuleSchema.parse(rule)).toEqual(rule);
  expect(FederalCmeRuleSchema.parse(DEA_CME_RULE)).toEqual(DEA_CME_RULE);
});

test('each licence has exactly one rule, and the table is in the order of the states', () => {
  const covered = CME_RULES.flatMap(({ state, licenseTypes }) =>
    licenseTypes.map((type) => `${state} ${type}`),
  );
  const states = UsStateSchema.options.toSorted();
  // One comparison finds gaps, duplicates and rows out of order, since a row for both types
  // unfolds into two entries.
  expect(covered).toEqual(
    states.flatMap((state) => LICENSE_TYPES.map((type) => `${state} ${type}`)),
  );
});

test('no two requirements of a licence share a key', () => {
  for (const { state, licenseTypes } of CME_RULES) {
    // The first type is enough: a row's other type would get the same rule.
    const license = licenseOf({ state, licenseType: licenseTypes[0] });
    const progress = cmeLicenseProgress(license, [], '2026-10-01', { deaRegistered: true });
    const keys = cmeChecklist(progress, '2026-10-01').map(({ key }) => key);
    expect(new Set(keys).size, state).toBe(keys.length);
  }
});

test('only a rule that somebody has checked says when', () => {
  for (const rule of [...CME_RULES, DEA_CME_RULE]) {
    expect(rule.verifiedAt !== undefined).toBe(rule.verified);
  }
});

test('a licence without a type is an MD', () => {
  expect(stateCmeRule('AK')).toMatchObject({ licenseTypes: ['MD'], category1Hours: 50 });
  expect(stateCmeRule('AK', 'DO')).toMatchObject({ category1Hours: 'none_set' });
  // toBe, because one row serves both types and the very same object comes back.
  expect(stateCmeRule('TX', 'DO')).toBe(stateCmeRule('TX'));
});

test('hours that nobody knows are not the same as none', () => {
  expect([0, 'none_set' as const, null].map(cmeHoursStatus)).toEqual([
    { kind: 'hours', hours: 0 },
    { kind: 'none_set' },
    { kind: 'unconfirmed' },
  ]);
});

// A year after 2024-02-29 is the text "2025-02-29". February 28 sorts before it and March 1 after
// it.
test.each([
  ['2026-09-26', '2027-09-26', false],
  ['2026-09-26', '2027-09-27', true],
  ['2024-02-29', '2025-02-28', false],
  ['2024-02-29', '2025-03-01', true],
  [undefined, '2026-09-26', true],
])('a rule checked on %s is stale on %s: %s', (verifiedAt, today, stale) => {
  expect(isCmeRuleStale({ verifiedAt }, today)).toBe(stale);
});

test.each([
  [' 2026-09-26.10 ', '2026-09-26'],
  ['2026-09-26', '2026-09-26'],
  ['2026-09-26.', undefined],
  ['2026-02-30', undefined],
  ['', undefined],
])('the version "%s" names the day %s', (version, day) => {
  expect(cmeRulesVersionDate(version)).toBe(day);
});
