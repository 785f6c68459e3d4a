/*
 * Turns account calls into rejections; only `configure` does nothing, so calling it does no harm
 * here.
 */
import type { GoogleSignIn } from './google-sign-in.types';

async function refuse(): Promise<never> {
  throw new Error('Google sign-in is not available in a browser');
}

export const googleSignIn: GoogleSignIn = {
  available: false,
  configure() {},
  signIn: refuse,
  accessToken: refuse,
  forgetAccessToken: refuse,
  revokeAccess: refuse,
  signOut: refuse,
};
