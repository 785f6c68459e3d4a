/*
 * Checks how stored rules and ignore patterns are matched against one calendar event. The rule
 * that settles whether it is a shift is picked by its verdict first, then by how narrow its match
 * is, then by id, while other fields are gathered from several rules at once. Ignore patterns are
 * made from one event and then tried on others.
 */
import { describe, expect, it } from 'vitest';
import type {
  ExtractionRule,
  ExtractionRuleEffect,
  ExtractionRuleMatch,
} from '../../records/extraction-rule';
import { decidingRule, fieldEffectOf } from './extraction-rules';
import { createIgnorePattern, matchesIgnorePattern } from './ignore-patterns';
import { calendarEvent } from './test-fixtures';

const now = '2024-05-01T00:00:00.000Z';
const minting = { now, createId: (prefix: string) => `${prefix}_1` };
const event = calendarEvent({ title: 'ICU nights', recurringEventId: 'series1' });

/**
 * Each value fits the shared `event`, so only kind, effect and id can decide between the rules
 * built here. From narrow to broad, the kinds are event, series, titleKey.
 */
function rule(
  id: string,
  kind: ExtractionRuleMatch['kind'],
  effect: ExtractionRuleEffect,
): ExtractionRule {
  const values = { event: 'event1', series: 'series1', titleKey: 'icu nights' };
  return { id, match: { kind, value: values[kind] }, effect, createdAt: now, updatedAt: now };
}

describe('the deciding rule', () => {
  it.each([
    [
      'a "no" wins over a narrower "yes"',
      'no',
      [rule('yes', 'event', { isShift: true }), rule('no', 'titleKey', { isShift: false })],
    ],
    [
      'the narrowest "yes" wins',
      'narrow',
      [rule('a', 'titleKey', { isShift: true }), rule('narrow', 'series', { isShift: true })],
    ],
    [
      'the lowest id wins among equals',
      'rule_a',
      [rule('rule_b', 'series', { isShift: true }), rule('rule_a', 'series', { isShift: true })],
    ],
    ['a rule about a field never decides', undefined, [rule('a', 'event', { type: 'night' })]],
  ])('%s', (_, id, rules) => {
    expect(decidingRule(event, rules)?.id).toBe(id);
  });

  it('never takes an event without a series for one of a series', () => {
    const single = calendarEvent({ recurringEventId: '' });
    const emptySeries = rule('a', 'series', { isShift: true });
    // Both sides are now the empty string, so a bare comparison would match and tie the rule to
    // every event without a series.
    emptySeries.match.value = '';
    expect(decidingRule(single, [emptySeries])).toBeUndefined();
  });
});

// All three rules set `type`, and the event rule wins it; the broader two still supply the fields
// that it leaves open.
it('takes each field from the narrowest rule that sets it', () => {
  expect(
    fieldEffectOf(event, [
      rule('a', 'event', { type: 'day' }),
      rule('b', 'titleKey', { type: 'night', hospitalId: 'h1' }),
      rule('c', 'series', { type: 'call', assignmentId: 'asg1' }),
    ]),
  ).toEqual({ type: 'day', hospitalId: 'h1', assignmentId: 'asg1' });
});

describe('ignore patterns', () => {
  it('remember a title whatever its blanks and capitals, but not its accents', () => {
    const pattern = createIgnorePattern(
      calendarEvent({ title: '  Café \n Lunch ' }),
      'title',
      minting,
    );
    const matches = (title: string) => matchesIgnorePattern(calendarEvent({ title }), [pattern]);
    expect(pattern).toMatchObject({ id: 'ign_1', title: '  Café \n Lunch ', createdAt: now });
    expect(matches('CAFÉ lunch')).toBe(true);
    expect(matches('Cafe Lunch')).toBe(false);
  });

  it('remember the series of an event, or the id that a series may still get', () => {
    expect(matchesIgnorePattern(event, [createIgnorePattern(event, 'series', minting)])).toBe(true);
    const single = calendarEvent();
    // Without a series, the pattern keeps the event's own id: it misses the event itself but
    // catches one whose series id is `event1`.
    const pattern = createIgnorePattern(single, 'series', minting);
    expect(matchesIgnorePattern(single, [pattern])).toBe(false);
    expect(matchesIgnorePattern(calendarEvent({ recurringEventId: 'event1' }), [pattern])).toBe(
      true,
    );
  });
});
