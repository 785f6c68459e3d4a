import type { ExtractedFields } from '../records/draft';
import type { MerchantRule, MerchantRuleCandidate } from '../records/merchant-rule';
import type { Receipt } from '../records/receipt';
import { foldText } from '../text/fold-text';
import type { Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import { findKnownMerchant } from './reading/known-merchants';

/** How often the same choice must be saved before it is proposed as a rule. */
export const RULE_PROPOSAL_SAVES = 2;

/** A category taken from a rule must be confirmed by the user. */
export const RULE_SUGGESTION_CONFIDENCE = 0.6;

const COUNTED_RECEIPTS = 20;

/** Where a rule applies: at one assignment, at one hospital, or (with neither) everywhere. */
export type RuleScope = Pick<MerchantRule, 'merchantKey' | 'hospitalId' | 'assignmentId'>;

/** The hospital and the assignment of a receipt's shift. */
export type RuleContext = { hospitalId?: Id; assignmentId?: Id };

export type LearnedChoice = {
  candidates: MerchantRuleCandidate[];
  /** A candidate to offer to the user as a rule. */
  proposal?: MerchantRuleCandidate;
};

type Choice = Pick<MerchantRule, 'category' | 'classification'>;

/** The name by which receipts of one merchant find each other; empty when nothing identifies it. */
export function merchantKey(merchant: string): string {
  const known = findKnownMerchant(merchant);
  if (known) return foldText(known.name);
  const [name = ''] = merchant.split(/[*#]/, 1);
  return foldText(name)
    .replace(/[^a-z0-9&]+/g, ' ')
    .replace(/\b(?:inc|llc|ltd|corp|co|\d+)\b/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
}

export function sameRuleScope(a: RuleScope, b: RuleScope): boolean {
  return (
    a.merchantKey === b.merchantKey &&
    (a.hospitalId ?? '') === (b.hospitalId ?? '') &&
    (a.assignmentId ?? '') === (b.assignmentId ?? '')
  );
}

export function merchantRuleLabel(rule: Pick<MerchantRule, 'merchant' | 'merchantKey'>): string {
  return rule.merchant || rule.merchantKey;
}

/** The rule that applies to a merchant: of several, the one with the narrowest scope. */
export function findMerchantRule(
  rules: readonly MerchantRule[],
  merchant: string | null | undefined,
  context: RuleContext = {},
): MerchantRule | undefined {
  const key = merchantKey(merchant ?? '');
  if (!key) return undefined;
  return rulesByScope(rules, key, context).find(({ rule }) => rule)?.rule;
}

/** Files what was read of a receipt as the rule says; only a "default" needs no confirmation. */
export function applyMerchantRule(
  fields: ExtractedFields,
  rule: MerchantRule | undefined,
  mode: 'default' | 'suggest',
): ExtractedFields {
  if (!rule || fields.category.value === rule.category) return fields;
  // That a hotel is lodging, which is known without a rule, says nothing about a dinner there.
  const isKnown = findKnownMerchant(rule.merchantKey)?.category === rule.category;
  if (isKnown && fields.category.confidence >= RULE_SUGGESTION_CONFIDENCE) return fields;
  const confidence = mode === 'default' ? 1 : RULE_SUGGESTION_CONFIDENCE;
  return { ...fields, category: { value: rule.category, confidence } };
}

/** Counts what the user chose for a merchant, where it would tell something new. */
export function observeMerchantChoice(
  rules: readonly MerchantRule[],
  candidates: MerchantRuleCandidate[],
  receipt: Receipt,
  context: RuleContext,
  now: Timestamp,
): LearnedChoice {
  const key = merchantKey(receipt.merchant);
  if (!key) return { candidates };

  const choice = choiceOf(receipt);
  const { scope, ruleInForce } = learningScope(rules, key, context);
  const counted = candidates.find((candidate) => sameRuleScope(candidate, scope));
  const others = candidates.filter((candidate) => !sameRuleScope(candidate, scope));
  if (ruleInForce && sameChoice(ruleInForce, choice)) {
    return { candidates: counted ? others : candidates };
  }

  const merchant = receipt.merchant.trim();
  const candidate: MerchantRuleCandidate =
    counted && sameChoice(counted, choice)
      ? { ...withReceiptCounted(counted, receipt.id), merchant, updatedAt: now }
      : { ...scope, merchant, ...choice, count: 1, receiptIds: [receipt.id], updatedAt: now };
  const proposed = candidate.count >= RULE_PROPOSAL_SAVES && !candidate.declined;
  return { candidates: [candidate, ...others], ...(proposed && { proposal: candidate }) };
}

/** Moves a counted choice along when the receipt moves to another shift. */
export function relinkMerchantChoice(
  rules: readonly MerchantRule[],
  candidates: MerchantRuleCandidate[],
  receipt: Receipt,
  from: RuleContext,
  to: RuleContext,
  now: Timestamp,
): LearnedChoice {
  const key = merchantKey(receipt.merchant);
  if (!key) return { candidates };

  const { scope } = learningScope(rules, key, from);
  if (sameRuleScope(scope, learningScope(rules, key, to).scope)) return { candidates };

  const choice = choiceOf(receipt);
  const remaining = candidates.flatMap((candidate) => {
    if (!sameRuleScope(candidate, scope) || !sameChoice(candidate, choice)) return [candidate];
    const uncounted = withReceiptUncounted(candidate, receipt.id);
    return uncounted.count > 0 ? [uncounted] : [];
  });
  return observeMerchantChoice(rules, remaining, receipt, to, now);
}

/** `replaced` names the scope the rule had before, when the user moved it to another one. */
export function upsertMerchantRule(
  rules: readonly MerchantRule[],
  rule: MerchantRule,
  replaced: RuleScope = rule,
): MerchantRule[] {
  return [rule, ...removeMerchantRule(removeMerchantRule(rules, rule), replaced)];
}

export function removeMerchantRule(
  rules: readonly MerchantRule[],
  scope: RuleScope,
): MerchantRule[] {
  return rules.filter((rule) => !sameRuleScope(rule, scope));
}

export function ruleFromCandidate(candidate: MerchantRuleCandidate, now: Timestamp): MerchantRule {
  const { count: _count, declined: _declined, receiptIds: _receiptIds, ...rule } = candidate;
  return { ...rule, updatedAt: now };
}

/** A class counts as the user's choice only when the user set it. */
function choiceOf(receipt: Receipt): Choice {
  const { category, classification, classificationSetByUser } = receipt;
  return classificationSetByUser ? { category, classification } : { category };
}

function sameChoice(a: Choice, b: Choice): boolean {
  return a.category === b.category && a.classification === b.classification;
}

/** The scopes in which a receipt's merchant can have a rule, narrowest first, and their rules. */
function rulesByScope(
  rules: readonly MerchantRule[],
  key: string,
  { hospitalId, assignmentId }: RuleContext,
): { scope: RuleScope; rule: MerchantRule | undefined }[] {
  const scopes: RuleScope[] = [
    ...(assignmentId ? [{ merchantKey: key, assignmentId }] : []),
    ...(hospitalId ? [{ merchantKey: key, hospitalId }] : []),
    { merchantKey: key },
  ];
  return scopes.map((scope) => ({
    scope,
    rule: rules.find((rule) => sameRuleScope(rule, scope)),
  }));
}

/**
 * A choice is learned one step more specific than the narrowest rule that exists for the receipt,
 * so that an exception at one hospital never overwrites what holds everywhere.
 */
function learningScope(
  rules: readonly MerchantRule[],
  key: string,
  context: RuleContext,
): { scope: RuleScope; ruleInForce: MerchantRule | undefined } {
  const narrowestFirst = rulesByScope(rules, key, context);
  const withRule = narrowestFirst.findIndex(({ rule }) => rule);
  if (withRule < 0) return { scope: { merchantKey: key }, ruleInForce: undefined };
  return {
    scope: narrowestFirst[Math.max(0, withRule - 1)]?.scope ?? { merchantKey: key },
    ruleInForce: narrowestFirst[withRule]?.rule,
  };
}

function withReceiptCounted(
  candidate: MerchantRuleCandidate,
  receiptId: Id,
): MerchantRuleCandidate {
  const receiptIds = candidate.receiptIds ?? [];
  if (receiptIds.includes(receiptId)) return candidate;
  return {
    ...candidate,
    count: candidate.count + 1,
    receiptIds: [receiptId, ...receiptIds].slice(0, COUNTED_RECEIPTS),
  };
}

/** A receipt that is not listed was counted only if more were counted than the list still holds. */
function withReceiptUncounted(
  candidate: MerchantRuleCandidate,
  receiptId: Id,
): MerchantRuleCandidate {
  const receiptIds = candidate.receiptIds ?? [];
  const listed = receiptIds.includes(receiptId);
  if (!listed && candidate.count <= receiptIds.length) return candidate;
  return {
    ...candidate,
    count: candidate.count - 1,
    receiptIds: receiptIds.filter((id) => id !== receiptId),
  };
}
