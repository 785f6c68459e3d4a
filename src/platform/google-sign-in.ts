/*
 * Passes the app's calls on to Google's native library, which keeps the configuration and the
 * account; nothing is stored here.
 */
import { GoogleSignin } from '@react-native-google-signin/google-signin';
import type { GoogleSignIn } from './google-sign-in.types';

export const googleSignIn: GoogleSignIn = {
  available: true,

  configure({ scopes, webClientId, iosClientId }) {
    // Spreading an empty string adds no key, so the library gets no empty id.
    GoogleSignin.configure({
      scopes: [...scopes],
      ...(webClientId && { webClientId }),
      ...(iosClientId && { iosClientId }),
    });
  },

  async signIn() {
    await GoogleSignin.hasPlayServices({ showPlayServicesUpdateDialog: true });
    const response = await GoogleSignin.signIn();
    // A cancelled choice comes back as a response of another type.
    return response.type === 'success' ? response.data.user.email : null;
  },

  accessToken: async () => (await GoogleSignin.getTokens()).accessToken,

  async forgetAccessToken(token) {
    await GoogleSignin.clearCachedAccessToken(token);
  },

  async revokeAccess() {
    await GoogleSignin.revokeAccess();
  },

  async signOut() {
    await GoogleSignin.signOut();
  },
};
