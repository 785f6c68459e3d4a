/*
 * Turns link records and error codes into the texts that the screens and dialogs of this feature
 * show. Nothing is kept here: what a text depends on, such as today's date or the whole list of
 * links, comes from the caller.
 */
import { formatDateKey } from '@/domain/dates/format-dates';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import { NETWORK_PAGE_MESSAGE } from '@/domain/server/network-failure';
import type { ShareLinkError } from '@/domain/share-links/share-link-errors';
import type { ShareLinkSummary, UserAgentFamily } from '@/domain/share-links/share-records';
import { keepTogether, plural } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import type { Timestamp } from '@/domain/values/timestamp';
import { reauthenticateMessage } from '@/services/session/session-texts';
import { dayTime, time } from '@/ui/format/dates';

/**
 * There is no default case, so under strict null checks an error code added without a text fails
 * to compile. Only 'sign_in' depends on accountSignIn.
 */
export function shareLinkErrorMessage(error: ShareLinkError, accountSignIn: boolean): string {
  switch (error) {
    case 'offline':
      return "You're offline. Connect to the internet and try again.";
    case 'network_page':
      return NETWORK_PAGE_MESSAGE;
    case 'unavailable':
      return "Secure links aren't available yet. Export the package and send it another way.";
    case 'sign_in':
      return reauthenticateMessage(accountSignIn, 'manage secure links');
    case 'not_found':
      return 'This link no longer exists. It may have expired or been revoked.';
    case 'limit_reached':
      return 'You have the most active links allowed. Revoke one you no longer need, then try again.';
    case 'too_large':
      return 'This package is too large for a secure link. Pick a shorter period or export it instead.';
    case 'rate_limited':
      return 'Too many requests. Wait a minute and try again.';
    case 'clock':
      return "Your phone's date and time look off. Set them to automatic and try again.";
    case 'failed':
      return 'Something went wrong. Try again.';
  }
}

export function shareDate(at: Timestamp): string {
  return formatDateKey(timestampToDateKey(at));
}

/**
 * With the time, and the seconds where two links were made within a minute: whoever sent one to a
 * wrong address and the next to the right one must not revoke the right one.
 */
export function createdLabel(
  { token, createdAt }: ShareLinkSummary,
  links: readonly ShareLinkSummary[],
): string {
  // The first 16 characters of a timestamp reach to the minute, as in '2026-03-05T20:14'; the
  // three after them are the seconds with their colon, as in ':41'.
  const minuteOf = (at: Timestamp) => at.slice(0, 16);
  // The link itself is in the list too and must be skipped, or it would never count as alone.
  const isAlone = links.every(
    (other) => other.token === token || minuteOf(other.createdAt) !== minuteOf(createdAt),
  );
  const seconds = isAlone ? '' : createdAt.slice(16, 19);
  // The pattern finds the minutes and `$&` puts them back ahead of the seconds, so '2:14 PM'
  // becomes '2:14:41 PM'. With no seconds the time stays as it was.
  return `Shared ${shareDate(createdAt)}, ${time(createdAt).replace(/:\d\d/, `$&${seconds}`)}`;
}

/**
 * Any status other than 'active' reads as expired.
 */
export function expiryLabel({ status, expiresAt }: ShareLinkSummary): string {
  return `${status === 'active' ? 'Expires' : 'Expired'} ${shareDate(expiresAt)}`;
}

export function opensLabel(
  { accessCount, lastAccessedAt }: ShareLinkSummary,
  today: DateKey,
): string {
  // Either sign of no opens is enough; past this line lastAccessedAt is known to be a time, which
  // dayTime needs.
  if (accessCount === 0 || lastAccessedAt === null) return keepTogether('Not opened yet');
  return `Opened ${plural(accessCount, 'time')} · last ${dayTime(lastAccessedAt, today)}`;
}

const BROWSERS: Readonly<Record<UserAgentFamily, string>> = {
  edge: 'Edge',
  chrome: 'Chrome',
  firefox: 'Firefox',
  safari: 'Safari',
  other: 'Other browser',
};

export function browserLabel(family: UserAgentFamily): string {
  return BROWSERS[family];
}
