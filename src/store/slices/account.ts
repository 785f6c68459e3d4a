import {
  DEFAULT_TAX_OPTIONS,
  GLOBAL_DEFAULT_RULES,
  type DeviceRegistrationResponse,
  type Id,
  type ReimbursementRules,
  type TaxHome,
  type TaxSummaryOptions,
  type Timestamp,
} from '@/domain';
import type { CreateSlice } from './slice';

export type AccountSlice = {
  account: DeviceRegistrationResponse | null;
  trustedSenders: string[];
  forwardingAddresses: string[];
  pendingForwardingAddresses: string[];
  aiConsent: boolean;
  intakeSummaryEmails: boolean;
  hapticsEnabled: boolean;
  crashReportsEnabled: boolean;
  globalRules: ReimbursementRules;
  taxOptions: TaxSummaryOptions;
  taxHome: TaxHome;
  lastAgingNoticeAt: Timestamp | null;
  /** The assignments and invoices whose reminder was delivered. */
  closeoutNoticeIds: Id[];
  overdueNoticeIds: Id[];
  onboarded: boolean;
  /** One-time hints that were shown. */
  seenHints: string[];
  /** What the Today tab does when it next shows; never saved. */
  launchIntent: 'add-shift' | null;
  setHapticsEnabled(enabled: boolean): void;
};

export const createAccountSlice: CreateSlice<AccountSlice> = (set) => ({
  account: null,
  trustedSenders: [],
  forwardingAddresses: [],
  pendingForwardingAddresses: [],
  aiConsent: false,
  intakeSummaryEmails: true,
  hapticsEnabled: true,
  crashReportsEnabled: true,
  globalRules: GLOBAL_DEFAULT_RULES,
  taxOptions: DEFAULT_TAX_OPTIONS,
  taxHome: {},
  lastAgingNoticeAt: null,
  closeoutNoticeIds: [],
  overdueNoticeIds: [],
  onboarded: false,
  seenHints: [],
  launchIntent: null,
  setHapticsEnabled: (hapticsEnabled) => set({ hapticsEnabled }),
});
