import type { AuthProviderId, Session } from '@/domain/records/session';
import { nowIso } from '@/platform/clock';
import { reviewDemo } from './review-demo';

/** An account service that users can sign in with. */
export interface AuthProvider {
  readonly id: AuthProviderId;
  /** Rejects with a message for the person who signs in. */
  signIn(email: string, password: string): Promise<Session>;
  signOut(): Promise<void>;
}

/** Takes any password, so that a build to develop with needs no server. */
export const devAuthProvider: AuthProvider = {
  id: 'dev',
  async signIn(email) {
    return {
      userId: 'local-user',
      email: email.trim().toLowerCase(),
      provider: 'dev',
      signedInAt: nowIso(),
    };
  },
  async signOut() {},
};

export const workosAuthProvider: AuthProvider = {
  id: 'workos',
  async signIn() {
    throw new Error('WorkOS sign-in is not configured yet');
  },
  async signOut() {},
};

/** For the people who review the app for a store. */
export const demoAuthProvider: AuthProvider = {
  id: 'demo',
  async signIn() {
    if (!reviewDemo) throw new Error('Demo sign-in is not available');
    return {
      userId: 'review-demo',
      email: reviewDemo.email,
      provider: 'demo',
      signedInAt: nowIso(),
    };
  },
  async signOut() {},
};
