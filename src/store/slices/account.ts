import { GLOBAL_DEFAULT_RULES } from '@/domain/receipts/classification';
import type { ReimbursementRules } from '@/domain/records/receipt-category';
import type { DeviceRegistrationResponse } from '@/domain/server/device-registration';
import { addMarks } from '../edits/marks';
import type { CreateSlice } from '../slice';

/** The addresses from which the user forwards receipts. */
export type ForwardingAddresses = {
  forwardingAddresses: string[];
  /** Those whose confirmation link the user has not opened yet. */
  pendingForwardingAddresses: string[];
};

export type AccountSlice = ForwardingAddresses & {
  /** What the server gave this phone when it registered; null before. */
  account: DeviceRegistrationResponse | null;
  /** Domains and addresses of senders whose e-mails may become receipts. */
  trustedSenders: string[];
  /** The server may read photos of receipts. */
  aiConsent: boolean;
  intakeSummaryEmails: boolean;
  hapticsEnabled: boolean;
  crashReportsEnabled: boolean;
  globalRules: ReimbursementRules;
  onboarded: boolean;
  /** One-time hints that were shown. */
  seenHints: string[];
  /** What the Today tab does when it next shows; never saved. */
  launchIntent: 'add-shift' | null;
  setAccount(account: DeviceRegistrationResponse | null): void;
  setTrustedSenders(domains: string[]): void;
  setForwardingAddresses(addresses: ForwardingAddresses): void;
  setAiConsent(consent: boolean): void;
  setIntakeSummaryEmails(enabled: boolean): void;
  setHapticsEnabled(enabled: boolean): void;
  setCrashReportsEnabled(enabled: boolean): void;
  setGlobalRules(rules: ReimbursementRules): void;
  setOnboarded(onboarded: boolean): void;
  markHintSeen(hintId: string): void;
  setLaunchIntent(intent: 'add-shift' | null): void;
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
  onboarded: false,
  seenHints: [],
  launchIntent: null,

  setAccount: (account) => set({ account }),
  setTrustedSenders: (trustedSenders) => set({ trustedSenders }),
  // Callers pass the server's whole answer, of which only these two belong here.
  setForwardingAddresses: ({ forwardingAddresses, pendingForwardingAddresses }) =>
    set({ forwardingAddresses, pendingForwardingAddresses }),
  setAiConsent: (aiConsent) => set({ aiConsent }),
  setIntakeSummaryEmails: (intakeSummaryEmails) => set({ intakeSummaryEmails }),
  setHapticsEnabled: (hapticsEnabled) => set({ hapticsEnabled }),
  setCrashReportsEnabled: (crashReportsEnabled) => set({ crashReportsEnabled }),

  setGlobalRules: (globalRules) => set({ globalRules }),

  setOnboarded: (onboarded) => set({ onboarded }),
  markHintSeen: (hintId) => addMarks(set, 'seenHints', [hintId]),
  setLaunchIntent: (launchIntent) => set({ launchIntent }),
});
