/*
 * Checks how the category that a user picks for a merchant grows into a rule, and how that rule
 * then fills in later receipts. A merchant's text is reduced to a key, saved choices are counted
 * in candidates under that key and a scope, and a candidate with enough receipts is proposed. The
 * functions keep no state: the candidates that one call returns are passed to the next. Several
 * cases compare with `toBe`, because an unchanged list must come back as the same object.
 */
import { describe, expect, it, test } from 'vitest';
import type { MerchantRule, MerchantRuleCandidate } from '../records/merchant-rule';
import type { Receipt } from '../records/receipt';
import {
  applyMerchantRule,
  findMerchantRule,
  merchantKey,
  observeMerchantChoice,
  relinkMerchantChoice,
  removeMerchantRule,
  ruleFromCandidate,
  upsertMerchantRule,
} from './merchant-rules';
import { userFields } from './reading/field-review';
import { NOW, receiptOf } from './test-records';

const AT_H = { hospitalId: 'H' };
const AT_H_FOR_A = { hospitalId: 'H', assignmentId: 'A' };

/** A receipt as saved at a coffee shop. */
function saved(id: string, fields: Partial<Receipt> = {}): Receipt {
  // The spaces and the number show two treatments of the name: the candidate keeps it trimmed, as
  // `Blue Bottle #12`, while the key is cut at the `#`. The classification stays out of the
  // learned choice unless `classificationSetByUser` is set.
  return receiptOf({
    id,
    merchant: ' Blue Bottle #12 ',
    category: 'meals',
    classification: 'tax_deductible',
    ...fields,
  });
}

function rule(fields: Partial<MerchantRule> = {}): MerchantRule {
  return { merchantKey: 'blue bottle', category: 'meals', updatedAt: NOW, ...fields };
}

/**
 * Shares its scope and category with `rule()`, so by default the two agree and a test names just
 * what differs.
 */
function candidate(fields: Partial<MerchantRuleCandidate> = {}): MerchantRuleCandidate {
  return { ...rule(), count: 1, receiptIds: ['r1'], ...fields };
}

// A known merchant gives its own name as the key, whatever the spelling, but a name that merely
// begins alike keeps its own words. Otherwise the text is cut at the first `*` or `#`, and company
// forms and numbers go as whole words: `co` is not taken out of `cocoa`. `1234 - LLC` loses
// everything and has an empty key, for which nothing is learned.
test.each([
  ['Blue Bottle Coffee #1234', 'blue bottle coffee'],
  ["Joe's Café, Inc.", 'joe s cafe'],
  ['7-Eleven', 'eleven'],
  ['SQ *Blue Bottle', 'sq'],
  ['AT&T Corp', 'at&t'],
  ['Cocoa Company', 'cocoa company'],
  ['UBER   EATS 8005928996', 'uber eats'],
  ['Uber trip', 'uber'],
  ['Delta Dental', 'delta dental'],
  ['delta 0062341', 'delta air lines'],
  ['DELTA AIR0062341234567', 'delta air lines'],
  ['Delta Air Conditioning', 'delta air conditioning'],
  ['Delta County Memorial Hospital', 'delta county memorial hospital'],
  ['Southwest', 'southwest airlines'],
  ['SOUTHWEST 5262104567890', 'southwest airlines'],
  ['SOUTHWES 5262104567890', 'southwest airlines'],
  ['UNITED 0162345678901 800-932-2732 TX', 'united airlines'],
  ['AMERICAN AIR0012345678901 FORT WORTH TX', 'american airlines'],
  ['ALASKA AIR 0272345678901 SEATTLE WA', 'alaska airlines'],
  ['Southwest Avenue Deli', 'southwest avenue deli'],
  ['Mobil 88', 'exxon'],
  ['1234 - LLC', ''],
  ['*', ''],
])('the key of %j is %j', (merchant, key) => {
  expect(merchantKey(merchant)).toBe(key);
});

describe('learning a choice', () => {
  it('proposes a rule at the second receipt with the same choice', () => {
    const first = observeMerchantChoice([], [], saved('r1'), {}, NOW);
    expect(first.proposal).toBeUndefined();
    expect(first.candidates).toEqual([candidate({ merchant: 'Blue Bottle #12' })]);

    // Saving the same receipt again must not bring the proposal nearer: its id is already listed,
    // so the count stays at 1.
    const again = observeMerchantChoice([], first.candidates, saved('r1'), {}, NOW);
    expect(again).toEqual(first);

    // The hospital makes no difference while the merchant has no rule: both receipts are counted
    // in the scope that holds everywhere.
    const second = observeMerchantChoice([], first.candidates, saved('r2'), AT_H, NOW);
    expect(second.proposal).toMatchObject({ count: 2, receiptIds: ['r2', 'r1'] });
    expect(second.proposal).toBe(second.candidates[0]);
  });

  it('starts anew when the choice differs, also in a class that the user set', () => {
    const declined = [candidate({ count: 4, declined: true })];
    // The category is the same as before, but a class set by hand is part of the choice, so the
    // two differ.
    const byHand = saved('r2', { classificationSetByUser: true });
    const { candidates, proposal } = observeMerchantChoice([], declined, byHand, {}, NOW);
    expect(proposal).toBeUndefined();
    expect(candidates).toHaveLength(1);
    expect(candidates[0]).toMatchObject({ count: 1, classification: 'tax_deductible' });
    // A refusal was meant for the old choice and must not silence the new one.
    expect(candidates[0]).not.toHaveProperty('declined');
  });

  it('goes on counting a declined choice without proposing it', () => {
    const declined = [candidate({ count: 2, declined: true })];
    const { candidates, proposal } = observeMerchantChoice([], declined, saved('r9'), {}, NOW);
    expect(candidates[0]).toMatchObject({ count: 3, declined: true });
    expect(proposal).toBeUndefined();
  });

  // The columns are the rules, the context of the shift and the scope expected. Scopes run from
  // assignment to hospital to everywhere, and learning takes place one step before the first that
  // has a rule. A rule everywhere thus leads to `H`, or to `A` if no hospital is given; if no
  // narrower scope is left, it stays where the rule is.
  it.each([
    ['no rule', [], AT_H_FOR_A, {}],
    ['a rule everywhere', [rule()], AT_H_FOR_A, { hospitalId: 'H' }],
    ['a rule everywhere, no hospital', [rule()], { assignmentId: 'A' }, { assignmentId: 'A' }],
    ['a rule everywhere, no shift', [rule()], {}, {}],
    ['a rule at the hospital', [rule(AT_H)], AT_H_FOR_A, { assignmentId: 'A' }],
    ['a rule at the hospital, no assignment', [rule(AT_H)], AT_H, { hospitalId: 'H' }],
    [
      'a rule for the assignment',
      [rule({ assignmentId: 'A' }), rule()],
      AT_H_FOR_A,
      { assignmentId: 'A' },
    ],
  ])('with %s counts where it says something new', (_what, rules, context, scope) => {
    // The category must differ from the `meals` of the rules, or the rule in force would answer it
    // and nothing would be counted.
    const supplies = saved('r1', { category: 'supplies' });
    const { candidates } = observeMerchantChoice(rules, [], supplies, context, NOW);
    expect(candidates).toEqual([
      { ...candidate({ merchant: 'Blue Bottle #12', category: 'supplies' }), ...scope },
    ]);
  });

  it('forgets what a rule already answers, and changes nothing without reason', () => {
    const other = candidate({ merchantKey: 'other' });
    // Counted at the hospital against the rule; a receipt there that agrees with the rule discards
    // it.
    const atH = candidate({ hospitalId: 'H', category: 'supplies' });
    const seen = observeMerchantChoice([rule()], [atH, other], saved('r1'), AT_H, NOW);
    expect(seen).toEqual({ candidates: [other] });

    const candidates = [other];
    expect(observeMerchantChoice([rule()], candidates, saved('r1'), AT_H, NOW).candidates).toBe(
      candidates,
    );
    const nameless = saved('r1', { merchant: '#1' });
    expect(observeMerchantChoice([], candidates, nameless, {}, NOW).candidates).toBe(candidates);
  });
});

describe('moving a receipt to another shift', () => {
  // This rule makes the two contexts learn in different places: without a hospital everywhere,
  // with one at `H`. Its category differs from that of the receipt, so the choice still counts.
  const rules = [rule({ category: 'other' })];

  it('moves its count along', () => {
    const everywhere = candidate({ count: 2, receiptIds: ['r1', 'r2'] });
    const moved = relinkMerchantChoice(rules, [everywhere], saved('r1'), {}, AT_H, NOW);
    expect(moved.candidates).toMatchObject([
      { hospitalId: 'H', count: 1, receiptIds: ['r1'] },
      { count: 1, receiptIds: ['r2'] },
    ]);
    // On the way back the candidate at `H` falls to 0 and is dropped, while the other rises from 1
    // to 2 and is proposed.
    const back = relinkMerchantChoice(rules, moved.candidates, saved('r1'), AT_H, {}, NOW);
    expect(back.candidates).toMatchObject([{ count: 2, receiptIds: ['r1', 'r2'] }]);
    expect(back.proposal).toBe(back.candidates[0]);
  });

  it('takes a receipt that was never counted from nobody', () => {
    // As many ids as a candidate lists, and `r1` is not among them.
    const full = Array.from({ length: 20 }, (_, i) => `x${i}`);
    const count = (counted: number) =>
      relinkMerchantChoice(
        rules,
        [candidate({ count: counted, receiptIds: full })],
        saved('r1'),
        {},
        AT_H,
        NOW,
      ).candidates[1]?.count;
    // With 20 counted and 20 listed, `r1` cannot have been counted. With 25, five are no longer
    // listed and `r1` may be one of them, so one is taken off.
    expect(count(20)).toBe(20);
    expect(count(25)).toBe(24);
  });

  it('changes nothing when both shifts learn in the same place', () => {
    const candidates = [candidate()];
    const to = { hospitalId: 'H', assignmentId: 'B' };
    expect(relinkMerchantChoice([], candidates, saved('r1'), {}, to, NOW).candidates).toBe(
      candidates,
    );
    // Two assignments at one hospital both learn at `H` when the rule holds everywhere.
    expect(
      relinkMerchantChoice(rules, candidates, saved('r1'), AT_H_FOR_A, to, NOW).candidates,
    ).toBe(candidates);
  });
});

test('a rule moved to another scope replaces the one there', () => {
  // An empty hospital id means the same scope as a missing one, so `rule()` finds this rule below.
  const everywhere = rule({ category: 'meals', hospitalId: '' });
  const atH = rule({ ...AT_H, category: 'supplies' });
  const moved = rule({ ...AT_H, category: 'meals' });
  // Naming the former scope clears it as well as the new one; without it, the rule everywhere
  // survives.
  expect(upsertMerchantRule([everywhere, atH], moved, rule())).toEqual([moved]);
  expect(upsertMerchantRule([everywhere, atH], moved)).toEqual([moved, everywhere]);
  expect(removeMerchantRule([everywhere, atH], rule())).toEqual([atH]);
});

test('a rule made from a candidate keeps nothing of the counting', () => {
  const learned = candidate({ ...AT_H, merchant: 'Blue Bottle', declined: true });
  expect(ruleFromCandidate(learned, NOW)).toEqual(rule({ ...AT_H, merchant: 'Blue Bottle' }));
});

test('the rule with the narrowest scope applies, and what it proposes must be confirmed', () => {
  const everywhere = rule();
  const atH = rule({ ...AT_H, category: 'supplies' });
  const forA = rule({ assignmentId: 'A', category: 'other' });
  const rules = [everywhere, atH, forA];
  expect(findMerchantRule(rules, 'Blue Bottle #9')).toBe(everywhere);
  expect(findMerchantRule(rules, 'Blue Bottle', AT_H)).toBe(atH);
  expect(findMerchantRule(rules, 'Blue Bottle', AT_H_FOR_A)).toBe(forA);
  expect(findMerchantRule(rules, 'Blue Bottle', { hospitalId: 'X' })).toBe(everywhere);
  // An empty key finds nothing, even where a rule has an empty key too.
  expect(findMerchantRule([rule({ merchantKey: '' })], '#1')).toBeUndefined();

  const fields = userFields({ category: 'meals' });
  expect(applyMerchantRule(fields, everywhere, 'suggest')).toBe(fields);
  expect(applyMerchantRule(fields, atH, 'suggest').category).toEqual({
    value: 'supplies',
    confidence: 0.6,
  });
  expect(applyMerchantRule(fields, atH, 'default').category.confidence).toBe(1);

  // The category of this rule is already known from the merchant, so it yields to one read with
  // enough confidence and fills in just an unread one.
  const hotel = rule({ merchantKey: merchantKey('Hyatt Regency'), category: 'lodging' });
  expect(applyMerchantRule(fields, hotel, 'suggest')).toBe(fields);
  const unread = { ...fields, category: { value: null, confidence: 0 } };
  expect(applyMerchantRule(unread, hotel, 'suggest').category.value).toBe('lodging');
});
