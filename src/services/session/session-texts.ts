export const AUTH_UNAVAILABLE_MESSAGE =
  'Account sign-in isn’t available in this version yet. You can use Velno without an account; your data stays on this device.';

export function demoBlockedMessage(accountSignIn: boolean): string {
  return accountSignIn
    ? 'Not available in the demo. Sign in with your own email to use this.'
    : 'Not available in the demo. To use your own data, sign out in Settings, then choose Continue without an account.';
}

/** `action` completes "you can’t ...", such as "send feedback". */
export function reauthenticateMessage(accountSignIn: boolean, action: string): string {
  return accountSignIn
    ? `Sign in again to ${action}.`
    : `Velno couldn’t confirm this device with its server, so you can’t ${action} right now. Try again later.`;
}
