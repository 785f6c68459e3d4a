/*
 * Signs in with Expo's `AuthRequest` and turns its outcome into one of three results: success,
 * error or cancelled.
 */
import { AuthRequest, makeRedirectUri, Prompt } from 'expo-auth-session';
import type { BrowserSignIn } from './browser-sign-in.types';

/** Opens the system's browser, which comes back to the app through its own link. */
export const browserSignIn: BrowserSignIn = {
  async signIn({ authorizationUrl, clientId, scopes }) {
    const redirectUri = makeRedirectUri({ scheme: 'velno', path: 'auth' });
    const request = new AuthRequest({
      clientId,
      redirectUri,
      scopes: [...scopes],
      prompt: Prompt.SelectAccount,
    });
    const result = await request.promptAsync({ authorizationEndpoint: authorizationUrl });
    if (result.type === 'error') {
      const { error } = result;
      // With `||`, an empty description gives way to the message as well.
      return { type: 'error', message: error?.description || error?.message };
    }
    // Anything else that isn't a success, such as a dismissed browser, counts as cancelled.
    if (result.type !== 'success') return { type: 'cancelled' };
    // Read after the prompt, as the request makes its verifier while preparing it.
    const { codeVerifier } = request;
    return { type: 'success', code: result.params.code, codeVerifier, redirectUri };
  },
};
