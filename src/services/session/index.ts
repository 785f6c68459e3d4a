// The sign-in session, and what a build without accounts or a demo session changes.
export { accountSignInAvailable, signInFormEnabled } from './build-provider';
export { assertNetworkAllowed, DemoModeError } from './demo-guard';
export { isReviewDemoSignIn, reviewDemoEnabled } from './review-demo';
export {
  continueWithoutAccount,
  createLocalSession,
  signIn,
  signOut,
  useSession,
} from './session';
export {
  AUTH_UNAVAILABLE_MESSAGE,
  demoBlockedMessage,
  reauthenticateMessage,
} from './session-texts';
