/*
 * Learns from the user's choices how a merchant's receipts are filed. `learnMerchantChoice` counts
 * a choice among the candidates and may return a proposal, which becomes a rule only when
 * `acceptMerchantRule` is called with it, while `declineMerchantRule` leaves the candidate in the
 * list with a mark. Rules set or deleted directly don't touch the candidates.
 */
import {
  observeMerchantChoice,
  removeMerchantRule,
  ruleFromCandidate,
  sameRuleScope,
  upsertMerchantRule,
} from '@/domain/receipts/merchant-rules';
import type { MerchantRule, MerchantRuleCandidate } from '@/domain/records/merchant-rule';
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
import type { CreateSlice } from '../../slice';
import { ruleContext } from './receipt-rules';

export type MerchantRulesSlice = {
  /** How receipts of a merchant are filed. */
  merchantRules: MerchantRule[];
  /** What the user chose for merchants so far, the latest first. */
  merchantRuleCandidates: MerchantRuleCandidate[];
  /** Counts what the user chose for a receipt; may give a rule to propose. */
  learnMerchantChoice(receiptId: Id): MerchantRuleCandidate | undefined;
  acceptMerchantRule(candidate: MerchantRuleCandidate): void;
  declineMerchantRule(candidate: MerchantRuleCandidate): void;
  /** `before` is the rule as it was, where the user may have changed its scope. */
  setMerchantRule(rule: MerchantRule, before?: MerchantRule): void;
  deleteMerchantRule(rule: MerchantRule): void;
};

export const createMerchantRulesSlice: CreateSlice<MerchantRulesSlice> = (set, get) => ({
  merchantRules: [],
  merchantRuleCandidates: [],

  learnMerchantChoice(receiptId) {
    const state = get();
    const receipt = state.receipts.find(({ id }) => id === receiptId);
    if (!receipt) return undefined;
    // The scope comes from the receipt's first allocation as stored now, so a receipt has to be
    // given to its shifts before this call for their assignment or hospital to count.
    const { candidates, proposal } = observeMerchantChoice(
      state.merchantRules,
      state.merchantRuleCandidates,
      receipt,
      ruleContext(state, receiptId),
      nowIso(),
    );
    // Stored even when nothing is proposed, so that the next choice builds on this one.
    set({ merchantRuleCandidates: candidates });
    return proposal;
  },

  acceptMerchantRule: (candidate) =>
    set(({ merchantRules, merchantRuleCandidates }) => ({
      merchantRules: upsertMerchantRule(merchantRules, ruleFromCandidate(candidate, nowIso())),
      merchantRuleCandidates: merchantRuleCandidates.filter(
        (other) => !sameRuleScope(other, candidate),
      ),
    })),

  // Marks the candidate instead of removing it, so that the refusal is still in the list when the
  // next choice is counted.
  declineMerchantRule: (candidate) =>
    set(({ merchantRuleCandidates }) => ({
      merchantRuleCandidates: merchantRuleCandidates.map((other) =>
        sameRuleScope(other, candidate) ? { ...other, declined: true, updatedAt: nowIso() } : other,
      ),
    })),

  setMerchantRule: (rule, before) =>
    set(({ merchantRules }) => ({
      merchantRules: upsertMerchantRule(merchantRules, { ...rule, updatedAt: nowIso() }, before),
    })),

  deleteMerchantRule: (rule) =>
    set(({ merchantRules }) => ({ merchantRules: removeMerchantRule(merchantRules, rule) })),
});
