/*
 * Puts the many ways in which a server or the sealing can refuse a secure link into the few words
 * of `ShareLinkError`. Whatever has no word of its own becomes `failed`.
 */
import type { SealError } from './envelope';

/** Why something about secure links can't be done. */
export const SHARE_LINK_ERRORS = [
  'offline',
  'network_page',
  'unavailable',
  'sign_in',
  'not_found',
  'limit_reached',
  'too_large',
  'rate_limited',
  'clock',
  'failed',
] as const;
export type ShareLinkError = (typeof SHARE_LINK_ERRORS)[number];

const BY_SERVER_CODE: ReadonlyMap<string | undefined, ShareLinkError> = new Map([
  ['share_not_found', 'not_found'],
  ['share_limit_reached', 'limit_reached'],
  ['share_expired', 'clock'],
  ['share_expiry_too_far', 'clock'],
  ['share_created_in_future', 'clock'],
]);

const BY_STATUS: ReadonlyMap<number, ShareLinkError> = new Map([
  // A server that knows no links.
  [404, 'unavailable'],
  [413, 'too_large'],
  [429, 'rate_limited'],
]);

export function shareLinkErrorFromResponse(status: number, serverCode?: string): ShareLinkError {
  // The server's word goes first: a 404 with `share_not_found` is a missing link, a bare 404 is
  // `unavailable`.
  return BY_SERVER_CODE.get(serverCode) ?? BY_STATUS.get(status) ?? 'failed';
}

export function shareLinkErrorFromSeal(error: SealError): ShareLinkError {
  // A wrong key or lifetime is nothing that a smaller package would mend.
  return error === 'too_large' ? 'too_large' : 'failed';
}
