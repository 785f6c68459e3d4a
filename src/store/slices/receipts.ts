import type {
  Allocation,
  Id,
  MerchantRule,
  MerchantRuleCandidate,
  Receipt,
  StoredDraft,
} from '@/domain';
import type { CreateSlice } from './slice';

export type ReceiptsSlice = {
  /** The newest first. */
  receipts: Receipt[];
  allocations: Allocation[];
  drafts: StoredDraft[];
  /** Drafts that became receipts or were discarded, oldest first. */
  consumedDraftIds: Id[];
  merchantRules: MerchantRule[];
  merchantRuleCandidates: MerchantRuleCandidate[];
};

export const createReceiptsSlice: CreateSlice<ReceiptsSlice> = () => ({
  receipts: [],
  allocations: [],
  drafts: [],
  consumedDraftIds: [],
  merchantRules: [],
  merchantRuleCandidates: [],
});
