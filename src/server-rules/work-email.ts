import { z } from 'zod';
import { MAX_ADDRESS_LENGTH } from '@/domain/server/account-settings';

// Organisations sign up with an address at their own domain, which then tells their people apart
// from others.

/** An address as people type it into a form of the web site. */
export const OrgEmailSchema = z
  .string()
  .trim()
  .toLowerCase()
  .pipe(z.email().max(MAX_ADDRESS_LENGTH));

const DOMAIN = /^(?:[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?\.)+[a-z]{2,63}$/;

export const WorkEmailDomainSchema = z
  .string()
  .trim()
  .toLowerCase()
  .max(253)
  .regex(DOMAIN, 'Use a domain such as lakeshore.example.');

export type WorkEmail =
  | { ok: true; email: string; domain: string }
  | { ok: false; error: 'invalid_email' | 'free_mail_domain' };

/** Whether an organisation can sign up with the address. */
export function validateWorkEmail(text: string): WorkEmail {
  const domain = emailDomainOf(text);
  if (domain === undefined) return { ok: false, error: 'invalid_email' };
  if (isFreeMailDomain(domain)) return { ok: false, error: 'free_mail_domain' };
  return { ok: true, email: text.trim().toLowerCase(), domain };
}

export function emailDomainOf(text: string): string | undefined {
  const email = OrgEmailSchema.safeParse(text).data;
  return WorkEmailDomainSchema.safeParse(email?.slice(email.lastIndexOf('@') + 1)).data;
}

/** Whether the address is at the domain, given in lower case, or at one of its subdomains. */
export function emailBelongsToDomain(email: string, domain: string): boolean {
  const own = emailDomainOf(email);
  return own === domain || own?.endsWith(`.${domain}`) === true;
}

/** Where anyone can get an address. */
// prettier-ignore
export const FREE_MAIL_DOMAINS: ReadonlySet<string> = new Set([
  'aim.com', 'aol.com', 'att.net', 'comcast.net', 'fastmail.com', 'gmail.com', 'gmx.com', 'gmx.net',
  'googlemail.com', 'hotmail.com', 'icloud.com', 'live.com', 'mac.com', 'mail.com', 'me.com',
  'msn.com', 'outlook.com', 'pm.me', 'proton.me', 'protonmail.com', 'rocketmail.com',
  'tutanota.com', 'verizon.net', 'yahoo.com', 'yandex.com', 'ymail.com', 'zoho.com',
]);

/** Such as hotmail.fr, yahoo.co.uk and yahoo.com.br. */
const NATIONAL_FREE_MAIL = new RegExp(
  '^(?:aol|fastmail|gmail|gmx|googlemail|hotmail|icloud|live|msn|outlook|protonmail|yahoo|yandex' +
    String.raw`|zoho)\.(?:com?\.)?[a-z]{2}$`,
);

/** Their subdomains are free mail too. */
export function isFreeMailDomain(domain: string): boolean {
  const labels = domain.trim().toLowerCase().split('.');
  // None of them has more than three labels.
  return [2, 3]
    .map((count) => labels.slice(-count).join('.'))
    .some((suffix) => FREE_MAIL_DOMAINS.has(suffix) || NATIONAL_FREE_MAIL.test(suffix));
}
