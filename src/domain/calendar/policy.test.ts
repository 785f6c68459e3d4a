/*
 * Parses the shipped policy table with its zod schema, then parses copies that each break one rule
 * and expects the matching message. It also pins the start hours derived from the shift type
 * policy.
 */
import { describe, expect, it } from 'vitest';
import { CALENDAR_POLICY, startHoursOfType, type CalendarPolicy } from './policy';
import { CalendarPolicySchema } from './policy-schema';

describe('the calendar policy', () => {
  const { sync, inference } = CALENDAR_POLICY;
  // Each copy spreads the valid table and spoils one value, so the expected message can't come
  // from another rule. A `capMs` of 1000, for example, lies below the `baseMs` of two minutes,
  // 120,000.
  const badPolicies: [message: RegExp, policy: CalendarPolicy][] = [
    [
      /A source sits in one tier/,
      {
        ...CALENDAR_POLICY,
        sync: { ...sync, dedupe: { ...sync.dedupe, precedence: [['ics', 'google'], ['google']] } },
      },
    ],
    [
      /The cap is at least the base/,
      { ...CALENDAR_POLICY, sync: { ...sync, backoff: { ...sync.backoff, capMs: 1000 } } },
    ],
    [
      /Keys must be unique/,
      {
        ...CALENDAR_POLICY,
        sync: { ...sync, raw: { ...sync.raw, allowedKeys: ['color', 'color'] } },
      },
    ],
    [
      /A lowercase word/,
      {
        ...CALENDAR_POLICY,
        inference: {
          ...inference,
          placement: { ...inference.placement, genericWords: ['Clinic'] },
        },
      },
    ],
    [/2500/, { ...CALENDAR_POLICY, sync: { ...sync, pageSize: { google: 2501 } } }],
  ];

  // Zod strips unknown keys, so comparing the result with the input also catches a tunable that
  // the schema lacks.
  it('keeps its own rules', () => {
    expect(CalendarPolicySchema.parse(CALENDAR_POLICY)).toEqual(CALENDAR_POLICY);
  });

  it.each(badPolicies)('rejects a table that breaks a rule: %s', (message, policy) => {
    expect(() => CalendarPolicySchema.parse(policy)).toThrow(message);
  });

  it('names the hours at which shifts of a type start', () => {
    expect(startHoursOfType('night')).toEqual([0, 1, 2, 3, 4, 17, 18, 19, 20, 21, 22, 23]);
    expect(startHoursOfType('call')).toEqual([]);
  });
});
