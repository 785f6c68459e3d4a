/**
 * Turns the provider name that a build asks for into a known id, or into the reason why there is
 * none.
 */
const PROVIDER_IDS = ['dev', 'workos', 'demo'] as const;
type ProviderId = (typeof PROVIDER_IDS)[number];

export type AuthProviderSelection =
  | { readonly kind: 'provider'; readonly id: ProviderId }
  | {
      readonly kind: 'unavailable';
      readonly reason: 'not-configured' | 'unknown-provider' | 'dev-only-provider';
    };

/** Which account service a build signs in with. Users never get one that is made for developing. */
export function selectAuthProvider(build: {
  readonly isRelease: boolean;
  readonly requested: string | undefined;
}): AuthProviderSelection {
  const requested = build.requested?.trim().toLowerCase() ?? '';
  const id = PROVIDER_IDS.find((known) => known === requested);

  // Outside a release there is always a provider: ` WorkOS ` gives `workos`, while `other` or
  // nothing gives `dev`.
  if (!build.isRelease) return { kind: 'provider', id: id ?? 'dev' };
  if (requested === '') return { kind: 'unavailable', reason: 'not-configured' };
  if (!id) return { kind: 'unavailable', reason: 'unknown-provider' };
  // Catches `dev` and `demo` alike.
  if (id !== 'workos') return { kind: 'unavailable', reason: 'dev-only-provider' };
  return { kind: 'provider', id };
}
