import { z } from 'zod';
import { payerKey } from '../billing/payers';
import { addDays, daysBetween } from '../dates/calendar-days';
import { licenseTypeOf, type Credential } from '../records/credential';
import { compareText } from '../text/compare-text';
import { plural } from '../text/phrases';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { credentialTitle } from './credential-title';

/** How many days before its expiry the user is reminded of a credential. */
export const CREDENTIAL_ALERT_DAYS = [120, 90, 60, 30, 14] as const;
const [EXPIRING_DAYS] = CREDENTIAL_ALERT_DAYS;

/** From how many days before its expiry on the first screen tells of a credential. */
export const CREDENTIAL_TODAY_DAYS = 30;

export type CredentialStatus = 'no_expiry' | 'expired' | 'expiring' | 'current';

/** Negative once it has expired. On the expiry date itself a credential is still valid. */
export function daysUntilExpiry(
  { expiresOn }: Pick<Credential, 'expiresOn'>,
  today: DateKey,
): number | undefined {
  return expiresOn === undefined ? undefined : daysBetween(today, expiresOn);
}

export function credentialStatus(
  credential: Pick<Credential, 'expiresOn'>,
  today: DateKey,
): CredentialStatus {
  const daysLeft = daysUntilExpiry(credential, today);
  if (daysLeft === undefined) return 'no_expiry';
  if (daysLeft < 0) return 'expired';
  return daysLeft <= EXPIRING_DAYS ? 'expiring' : 'current';
}

/** A credential that has expired or soon will. */
export type CredentialAlert = { readonly credential: Credential; readonly daysLeft: number };

/** What ran out longer ago was given up, or is renewed too late in any case. */
const RENEWABLE_DAYS = 365;

/**
 * The most urgent first, and last what ran out long ago. A card that was renewed on a new one needs
 * nothing more.
 */
export function credentialAlerts(
  credentials: readonly Credential[],
  today: DateKey,
): CredentialAlert[] {
  const latest = new Map<string, DateKey>();
  for (const credential of credentials) {
    const { expiresOn = '' } = credential;
    const purpose = purposeOf(credential);
    if (expiresOn > (latest.get(purpose) ?? '')) latest.set(purpose, expiresOn);
  }
  const isLongGone = ({ daysLeft }: CredentialAlert) => daysLeft < -RENEWABLE_DAYS;
  return credentials
    .filter((credential) => credential.expiresOn === latest.get(purposeOf(credential)))
    .flatMap((credential) => {
      const daysLeft = daysUntilExpiry(credential, today);
      return daysLeft !== undefined && daysLeft <= EXPIRING_DAYS ? [{ credential, daysLeft }] : [];
    })
    .sort((a, b) => Number(isLongGone(a)) - Number(isLongGone(b)) || a.daysLeft - b.daysLeft);
}

/** The same for cards of which one renews the other. */
function purposeOf(credential: Credential): string {
  const { type, state, agency = '', issuer = '' } = credential;
  // A physician may be certified by two boards, and only the issuer tells them apart.
  const board = type === 'board_cert' || type === 'other' ? issuer : '';
  const names = [credentialTitle(credential), agency, board].map(payerKey);
  return JSON.stringify([type, state, licenseTypeOf(credential), ...names]);
}

/** The alerts that can't wait. */
export function todayCredentialAlerts(alerts: readonly CredentialAlert[]): CredentialAlert[] {
  return alerts.filter(({ daysLeft }) => daysLeft <= CREDENTIAL_TODAY_DAYS);
}

export function expiryText(daysLeft: number): string {
  if (daysLeft === -1) return 'Expired yesterday';
  if (daysLeft < 0) return `Expired ${-daysLeft} days ago`;
  if (daysLeft === 0) return 'Expires today';
  if (daysLeft === 1) return 'Expires tomorrow';
  return `Expires in ${daysLeft} days`;
}

export const CredentialBadgeStatusSchema = z.enum(['expired', 'expiring']);
export type CredentialBadgeStatus = z.infer<typeof CredentialBadgeStatusSchema>;

export type CredentialBadge = {
  readonly status: CredentialBadgeStatus;
  readonly title: string;
  readonly subtitle: string;
};

/** Sums up alerts, the most urgent of which comes first; nothing when there are none. */
export function credentialBadge(alerts: readonly CredentialAlert[]): CredentialBadge | undefined {
  const [first] = alerts;
  if (!first) return undefined;
  const status = alerts.some(({ daysLeft }) => daysLeft < 0) ? 'expired' : 'expiring';
  const line = `${credentialTitle(first.credential)} · ${expiryText(first.daysLeft)}`;
  if (alerts.length === 1) {
    return { status, title: line, subtitle: 'Renew it and update the expiry date' };
  }
  const what = status === 'expired' ? 'expired or expiring' : 'expiring soon';
  return { status, title: `${plural(alerts.length, 'credential')} ${what}`, subtitle: line };
}

export type CredentialReminder = {
  readonly key: string;
  readonly credentialId: Id;
  /** The day on which to remind. */
  readonly date: DateKey;
  readonly daysBefore: number;
  readonly title: string;
  readonly body: string;
};

/** The reminders that fall due after a day, the earliest first. */
export function credentialReminders(
  credentials: readonly Credential[],
  after: DateKey,
  limit = 48,
): CredentialReminder[] {
  return credentials
    .flatMap((credential) => remindersOf(credential))
    .filter(({ date }) => date > after)
    .sort((a, b) => compareText(a.date, b.date))
    .slice(0, limit);
}

function remindersOf(credential: Credential): CredentialReminder[] {
  const { id, expiresOn } = credential;
  if (expiresOn === undefined) return [];
  return CREDENTIAL_ALERT_DAYS.map((daysBefore) => ({
    key: `credential:${id}:${daysBefore}`,
    credentialId: id,
    date: addDays(expiresOn, -daysBefore),
    daysBefore,
    title: `${credentialTitle(credential)} expires in ${daysBefore} days`,
    body: 'Start the renewal now so it doesn’t block an assignment.',
  }));
}
