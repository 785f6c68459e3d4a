export const AUTH_UNAVAILABLE_MESSAGE =
  'Account sign-in isn’t available in this version yet. You can use Velno without an account; your data stays on this device.';

export function demoBlockedMessage(accountSignIn: boolean): string {
  return accountSignIn
    ? 'Not available in the demo. Sign in with your own email to use this.'
    : 'Not available in the demo. To use your own data, sign out in Settings, then choose Continue without an account.';
}

/** What helps a phone that the server no longer knows. `action` is such as "send feedback". */
export function reauthenticateMessage(accountSignIn: boolean, action: string): string {
  return accountSignIn
    ? `Sign out and in again to ${action}.`
    : 'Sign out in Settings, then continue without an account. Your data stays on this phone.';
}
