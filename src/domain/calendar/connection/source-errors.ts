import { z } from 'zod';

/** Why a calendar source, or one of its calendars, could not be read. */
export const SourceErrorSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('auth_expired') }),
  z.object({ kind: z.literal('auth_revoked') }),
  z.object({ kind: z.literal('consent_blocked') }),
  z.object({ kind: z.literal('calendar_gone') }),
  z.object({ kind: z.literal('forbidden') }),
  z.object({ kind: z.literal('rate_limited'), retryAfterMs: z.number().optional() }),
  z.object({ kind: z.literal('network') }),
  z.object({ kind: z.literal('bad_response'), detail: z.string() }),
]);
export type SourceError = z.infer<typeof SourceErrorSchema>;

/** A feed's link leads to something else: to the page of a guest Wi-Fi, or to that of a sign-in. */
export const NO_CALENDAR = {
  kind: 'bad_response',
  detail: 'The link did not return a calendar',
} as const satisfies SourceError;

/** True for errors that fail the whole source until the user reconnects it. */
export function isConnectionError(error: SourceError): boolean {
  return (
    error.kind === 'auth_expired' ||
    error.kind === 'auth_revoked' ||
    error.kind === 'consent_blocked'
  );
}

/** True for errors that a later run may not meet again. */
export function isRetryableError(error: SourceError): boolean {
  return error.kind === 'rate_limited' || error.kind === 'network' || error.kind === 'bad_response';
}

/** The sentence a person reads about the error; `label` names the source. */
export function describeSourceError(error: SourceError, label: string): string {
  switch (error.kind) {
    case 'auth_expired':
    case 'auth_revoked':
      return `${label} needs to be reconnected.`;
    case 'consent_blocked':
      return (
        `Your organization blocks access to ${label}. ` +
        'Ask your IT admin to allow Velno, then reconnect.'
      );
    case 'calendar_gone':
      return `${label} could not find this calendar. It may have been deleted or unsubscribed.`;
    case 'forbidden':
      return `${label} no longer lets this account read this calendar.`;
    case 'rate_limited':
      return `${label} asked us to slow down. We'll try again later.`;
    case 'network':
      return `Could not reach ${label}. We'll try again later.`;
    case 'bad_response':
      if (error.detail === NO_CALENDAR.detail) {
        return 'This link gave no calendar. On guest Wi-Fi, sign in there first and try again. Otherwise copy the link again from your scheduling app.';
      }
      return `${label} returned an unexpected response (${error.detail}).`;
  }
}
