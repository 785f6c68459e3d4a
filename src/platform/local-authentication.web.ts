import type { LocalAuthentication } from './local-authentication.types';

/** Always the same user, so that each new key takes the place of the last. */
const USER = { id: new TextEncoder().encode('velno'), name: 'Velno', displayName: 'Velno' };
const SIGNATURES = [-7, -257];

export const localAuthentication: LocalAuthentication = {
  async enrolledLevel() {
    if (typeof PublicKeyCredential === 'undefined') return 'none';
    const canAsk = await PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable();
    return canAsk ? 'secret' : 'none';
  },

  // A browser doesn't tell.
  biometricKinds: async () => [],

  /**
   * A browser asks for what unlocks the computer when a page wants a key. The key itself is of no
   * use here: one that was kept could be deleted, and nobody would get in any more.
   */
  async prompt() {
    const key = await navigator.credentials.create({
      publicKey: {
        challenge: crypto.getRandomValues(new Uint8Array(32)),
        rp: { name: 'Velno' },
        user: USER,
        pubKeyCredParams: SIGNATURES.map((alg) => ({ type: 'public-key', alg })),
        authenticatorSelection: {
          authenticatorAttachment: 'platform',
          userVerification: 'required',
        },
      },
    });
    return key !== null;
  },

  // A browser always answers.
  cancelPrompt() {},
};
