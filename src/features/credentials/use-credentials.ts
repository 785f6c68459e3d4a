import {
  credentialAlerts,
  todayCredentialAlerts,
  type CredentialAlert,
} from '@/domain/credentials/credential-expiry';
import type { Credential } from '@/domain/records/credential';
import { compareText } from '@/domain/text/compare-text';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { useToday } from '@/ui/now';

const NEVER = '9999';

const selectCredentials = selector(['credentials'], ({ credentials }): readonly Credential[] =>
  [...credentials].sort((a, b) => compareText(a.expiresOn ?? NEVER, b.expiresOn ?? NEVER)),
);

const selectAlerts = selector(
  ['credentials'],
  ({ credentials }, today: string): readonly CredentialAlert[] =>
    credentialAlerts(credentials, today),
);

const selectUrgentAlerts = selector(
  ['credentials'],
  (state, today: string): readonly CredentialAlert[] =>
    todayCredentialAlerts(selectAlerts(state, today)),
);

/** All credentials: what runs out first comes first, and what never does last. */
export function useCredentials(): readonly Credential[] {
  return useStore(selectCredentials);
}

/** Those that have expired or soon will, the most urgent first. */
export function useCredentialAlerts(): readonly CredentialAlert[] {
  const today = useToday();
  return useStore((state) => selectAlerts(state, today));
}

/** Those of them that can't wait. */
export function useUrgentCredentialAlerts(): readonly CredentialAlert[] {
  const today = useToday();
  return useStore((state) => selectUrgentAlerts(state, today));
}
