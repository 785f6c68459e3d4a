/*
 * Shows the dialogs for addresses that the user forwards from: one asks before the sign-in address
 * is added, the other offers to resend the link to a pending address or to remove it. Changes of
 * the list go to `saveForwarders`. A resend runs in turn with the other forwarding work, and its
 * answer or failure becomes a title and a message, shown only if the session in which it began
 * still counts.
 */
import { HOUR_MS } from '@/domain/dates/durations';
import type { Timestamp } from '@/domain/values/timestamp';
import { clock } from '@/platform/clock';
import { api } from '@/services/server/api';
import { ApiError } from '@/services/server/api-error';
import { sessionTest } from '@/store/still-wanted';
import { showDialog } from '@/ui/feedback/dialog';
import {
  editOf,
  failureText,
  inTurn,
  readInTurn,
  reportForwarding,
  saveForwarders,
  withAdded,
} from './email-forwarding';

// An address counts once its owner has opened the link that the server sends it.

/** Offers to forward from the address with which the user signed in. */
export function confirmAddSignInEmail(address: string): void {
  showDialog(
    `Forward from ${address}?`,
    'We’ll email this address a link to confirm it’s yours. Forwards from it are accepted once you open the link.',
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Send link', onPress: () => saveForwarders((list) => withAdded(list, [address])) },
    ],
  );
}

/** What can be done with an address whose link was not opened yet. */
export function pendingForwarderMenu(address: string): void {
  showDialog(
    address,
    'Awaiting confirmation. Open the link we emailed to this address; forwards from it are rejected until then.',
    [
      { text: 'Resend confirmation', onPress: () => void resendOnce(address) },
      {
        text: 'Remove',
        style: 'destructive',
        onPress: () => saveForwarders(editOf([address], [])),
      },
      { text: 'Cancel', style: 'cancel' },
    ],
  );
}

/**
 * Shared by the whole module, so a second tap is dropped even if it comes from the dialog of
 * another address.
 */
let isResending = false;

async function resendOnce(address: string): Promise<void> {
  if (isResending) return;
  isResending = true;
  // Taken before the wait, so that it can tell afterwards whether the answer still concerns this
  // session.
  const isWanted = sessionTest();
  // The `catch` turns a failed resend into a message too, so the flag is reset below in either
  // case.
  const outcome = await inTurn(() => resend(address)).catch(failedToResend);
  isResending = false;
  if (isWanted()) showDialog(...outcome);
}

type Outcome = [title: string, message: string];

async function resend(address: string): Promise<Outcome> {
  const answer = await api.resendForwardingConfirmation(address);
  if (answer.status === 'throttled') {
    return [
      'Link already sent',
      `We sent a link to ${address} recently, so we didn’t send another. Check your inbox and spam folder, or try again in ${hoursUntil(answer.retryAt)}.`,
    ];
  }
  if (answer.status === 'sent') {
    return [
      'Check your inbox',
      `We emailed a new link to ${address}. Not there in a few minutes? Check your spam folder.`,
    ];
  }
  // Any status but the two above counts as confirmed. The list is read again first, and if that
  // fails the user sees the failure instead of this message.
  await readInTurn();
  return [
    'Already confirmed',
    `${address} is confirmed. Receipts you forward from it will reach Velno.`,
  ];
}

function failedToResend(error: unknown): Outcome {
  reportForwarding(error, 'resendForwardingVerification');
  const isUnsent = error instanceof ApiError && error.code === 'send_failed';
  return [
    'Could not resend',
    isUnsent
      ? 'We couldn’t send the email just now. No link went out; try again in a few minutes.'
      : failureText(error),
  ];
}

function hoursUntil(at: Timestamp): string {
  // Rounds up, so that nobody is told to return too early: 61 minutes give "2 hours", while 20
  // minutes or a time already past give "an hour".
  const hours = Math.ceil((Date.parse(at) - clock.now().getTime()) / HOUR_MS);
  return hours > 1 ? `${hours} hours` : 'an hour';
}
