import { buildSettings } from '@/platform/build-settings';
import { settings } from '../config';
import {
  demoAuthProvider,
  devAuthProvider,
  workosAuthProvider,
  type AuthProvider,
} from './auth-providers';
import { reviewDemoEnabled } from './review-demo';
import { selectAuthProvider } from './select-auth-provider';

const PROVIDERS = { dev: devAuthProvider, workos: workosAuthProvider, demo: demoAuthProvider };

const selection = selectAuthProvider({
  isRelease: buildSettings.release,
  requested: settings.signInProvider,
});

/** Null in a build that offers no accounts. */
export const buildProvider: AuthProvider | null =
  selection.kind === 'provider' ? PROVIDERS[selection.id] : null;

export const accountSignInAvailable = buildProvider !== null;

/** Whether the sign-in screen asks for an e-mail address and a password at all. */
export const signInFormEnabled = accountSignInAvailable || reviewDemoEnabled;
