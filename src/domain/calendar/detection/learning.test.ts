/*
 * Checks how corrections by the user change the learned state: the weights of the detection model,
 * the extraction rules, and the corrections themselves as they are derived from a choice or an
 * edit. Most cases run learnAll through one helper with a fixed time and counted ids, so results
 * can be compared exactly. The limits on weights and rules are tested by calling sgdStep and
 * upsertRule directly on full collections.
 */
import { describe, expect, it } from 'vitest';
import { EMPTY_DETECTION_LEARNING, type DetectionLearning } from '../../records/detection-learning';
import type { ExtractionRule } from '../../records/extraction-rule';
import { CALENDAR_POLICY } from '../policy';
import { fieldCorrections, shiftEditCorrections, type Correction } from './corrections';
import { PRIOR_DETECTION_MODEL } from './detection-model';
import { learnAll, sgdStep, upsertRule, type LearnedState } from './learning';
import { calendarEvent, detectionContext } from './test-fixtures';

const now = '2024-05-01T00:00:00.000Z';
const event = calendarEvent({ title: 'Shift' });
const inSeries = calendarEvent({ title: 'Shift', recurringEventId: 'series1' });

/**
 * Starts from an empty state unless a case passes part of one. The counter begins anew on each
 * call, so two calls that create rules alike give them the same ids.
 */
function learned(corrections: Correction[], state: Partial<LearnedState> = {}): LearnedState {
  let ids = 0;
  return learnAll(
    { learning: EMPTY_DETECTION_LEARNING, rules: [], ...state },
    corrections,
    detectionContext(),
    { now, createId: (prefix) => `${prefix}_${(ids += 1)}` },
  );
}

describe('weights', () => {
  // The two changes are 0.1 × (1 − 0.880797) and 0.1 × (0 − 0.880797): the target minus the same
  // starting estimate, scaled alike. Ignoring an event that looked like a shift therefore teaches
  // far more than accepting it.
  it.each([
    ['accepted', { kind: 'accepted', event }, 0.0119203],
    ['ignored', { kind: 'ignored', event, remember: 'event' }, -0.0880797],
  ] satisfies [string, Correction, number][])('learn from an %s event', (_, correction, change) => {
    const { learning } = learned([correction]);
    expect(learning.steps).toBe(1);
    expect(learning.bias).toBeCloseTo(change, 7);
    expect(Object.keys(learning.weights)).toContain('title:shift');
    // Every weight moves exactly as far as the bias.
    for (const weight of Object.values(learning.weights)) expect(weight).toBeCloseTo(change, 7);
  });

  it('stay within their bounds, and rest while their feature is absent', () => {
    // At 3.99 the weight is a hundredth below its bound, so an ordinary step up would overshoot
    // and has to be cut to 4. The low biases keep the event from looking like a certain shift
    // already, which would make the step tiny.
    const before: DetectionLearning = {
      ...EMPTY_DETECTION_LEARNING,
      bias: -1.99,
      weights: { 'title:er': 3.99, 'title:icu': 3 },
    };
    const prior = { ...PRIOR_DETECTION_MODEL, bias: -2 };
    const after = sgdStep(before, { 'title:er': 1 }, 1, prior);
    expect(after.weights).toEqual({ 'title:er': 4, 'title:icu': 3 });
  });

  it('make room by dropping the weakest', () => {
    const { maxWeights } = CALENDAR_POLICY.learning;
    // Fills the weights to the limit with a single weak entry, w10007. Counting from 10,000 gives
    // the numbers equal length, so their order as text is also their numeric order.
    const weights = Object.fromEntries(
      Array.from({ length: maxWeights }, (_, n) => [`title:w${10_000 + n}`, n === 7 ? 0.001 : 1]),
    );
    const { learning } = learned([{ kind: 'timeEdited', event }], {
      learning: { ...EMPTY_DETECTION_LEARNING, weights },
    });
    // An edited time says nothing about whether the event is a shift, so the weights stay the very
    // same object and aren't even copied.
    expect(learning.weights).toBe(weights);

    // One feature more than fits. The new weight is small and negative but still further from zero
    // than 0.001, so w10007 has to go.
    const after = sgdStep(learning, { 'title:a': 1 }, 0, PRIOR_DETECTION_MODEL).weights;
    const ids = Object.keys(after);
    expect(ids).toHaveLength(maxWeights);
    expect(ids).toEqual([...ids].sort());
    expect(after).toHaveProperty(['title:a']);
    expect(after).not.toHaveProperty(['title:w10007']);

    const small = {
      ...CALENDAR_POLICY,
      learning: { ...CALENDAR_POLICY.learning, maxWeights: 3 },
    };
    // Strength is the distance from zero, so c at −1 counts as much as d and e at 1. With room for
    // three, a comes first, b at 0.5 drops out, and the tie between c, d and e goes to the earlier
    // ids.
    const alike = { ...learning, weights: { d: 1, c: -1, b: 0.5, a: 2, e: 1 } };
    const kept = sgdStep(alike, {}, 1, PRIOR_DETECTION_MODEL, small).weights;
    expect(Object.entries(kept)).toEqual([
      ['a', 2],
      ['c', -1],
      ['d', 1],
    ]);
  });
});

describe('rules', () => {
  it('gather what the user decides about a series, in an order of their own', () => {
    const typed: Correction = { kind: 'typeChanged', event: inSeries, type: 'night' };
    const accepted: Correction = { kind: 'accepted', event: inSeries };
    const second: Correction = { kind: 'accepted', event: { ...inSeries, externalId: 'event2' } };
    // The corrections are passed out of order, and one concerns another event of the series. They
    // still end in one rule, since the series id is the key, and each of the three adds a hit.
    const { rules, learning } = learned([typed, second, accepted]);
    expect(rules).toEqual([
      {
        id: 'rule_1',
        match: { kind: 'series', value: 'series1' },
        effect: { isShift: true, type: 'night' },
        hits: 3,
        title: 'Shift',
        createdAt: now,
        updatedAt: now,
      },
    ]);
    // Another order must give the same rules and the same weights, although learning in steps
    // would by itself depend on the order.
    expect(learned([accepted, typed, second])).toEqual({ rules, learning });
  });

  it('go by the title for single events, if there is one', () => {
    // The blank title yields no key and so no rule. The other two corrections share the key
    // "shift" and end up in a single rule.
    const { rules } = learned([
      { kind: 'hospitalChanged', event, hospitalId: 'h1' },
      { kind: 'hospitalChanged', event: calendarEvent({ title: ' ' }), hospitalId: 'h1' },
      { kind: 'accepted', event },
    ]);
    expect(rules.map(({ match }) => match)).toEqual([{ kind: 'titleKey', value: 'shift' }]);
  });

  it('make room by dropping the one not confirmed for longest', () => {
    const { maxRules } = CALENDAR_POLICY.learning;
    const rules = Array.from({ length: maxRules }, (_, n): ExtractionRule => {
      // Rule 7 was confirmed four years before the others, which makes it the one to drop.
      const updatedAt = n === 7 ? '2020-01-01T00:00:00.000Z' : '2024-01-01T00:00:00.000Z';
      const match = { kind: 'titleKey' as const, value: `title ${n}` };
      return { id: `old_${n}`, match, effect: { type: 'day' }, createdAt: updatedAt, updatedAt };
    });
    // The time of writing lies before that of all the stored rules. The new rule would be the
    // oldest itself, yet it must survive its own insertion.
    const minting = { now: '2019-01-01T00:00:00.000Z', createId: () => 'new' };
    const write = (value: string) =>
      upsertRule(rules, { match: { kind: 'titleKey', value }, effect: { type: 'day' } }, minting);

    const added = write('another').map(({ id }) => id);
    expect(added).toHaveLength(maxRules);
    expect(added).toContain('new');
    expect(added).not.toContain('old_7');
    // A rule with the same match is updated in place, so nothing has to make room and the order
    // stays.
    expect(write('title 3').map(({ id }) => id)).toEqual(rules.map(({ id }) => id));
  });
});

describe('corrections', () => {
  const field = { confidence: 1, needsReview: false, reason: '' };
  const inference = {
    hospitalId: { value: 'h1', ...field },
    assignmentId: { value: 'a1', ...field },
  };

  it('are what the user chose differently, without the event’s notes', () => {
    // The expected correction holds the plain event, so the description must not be carried into
    // what is learned from.
    const noted = { ...event, description: 'Door code 1234' };
    expect(fieldCorrections(noted, inference, { hospitalId: 'h1', assignmentId: 'a2' })).toEqual([
      { kind: 'assignmentChanged', event, assignmentId: 'a2' },
    ]);
  });

  it('leave out what an edit of the shift didn’t touch', () => {
    // The shift is at h2 although h1 was inferred. That difference was there before the edit, so
    // only the new type may count as a correction.
    const shift = {
      id: 'shift1',
      createdAt: now,
      updatedAt: now,
      title: 'Shift',
      start: event.start,
      end: event.end,
      source: 'google' as const,
      hospitalId: 'h2',
    };
    const edited = { ...shift, type: 'call' as const };
    expect(shiftEditCorrections(event, inference, shift, edited)).toEqual([
      { kind: 'typeChanged', event, type: 'call' },
    ]);
    // The reverse edit only clears the type, and a cleared field names no value to learn.
    expect(shiftEditCorrections(event, inference, edited, shift)).toEqual([]);
  });
});
