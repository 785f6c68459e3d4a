import { DEFAULT_TRUSTED_SENDER_DOMAINS } from '../reading/known-merchants';

// E-mail texts come from anyone and can be long, so nothing here searches a text more than once.

const DOMAIN = '[\\w-]+(?:\\.[\\w-]+)+';
const BARE_ADDRESS = new RegExp(`^[\\w.+-][\\w.+'-]*@${DOMAIN}$`);
const ENCLOSED_ADDRESS = new RegExp(`^[^<>\\s@]+@${DOMAIN}$`);
const DOMAIN_NAME = /^(?:[a-z\d](?:[a-z\d-]*[a-z\d])?\.)+[a-z]{2,}$/i;

/** The address at the end of a text, in lower case: "Jane Doe <jane@example.com>". */
export function emailAddress(text: string): string | null {
  const trimmed = text.trimEnd();
  const isEnclosed = trimmed.endsWith('>') && trimmed.includes('<');
  const address = isEnclosed
    ? trimmed.slice(trimmed.lastIndexOf('<') + 1, -1)
    : trimmed.slice(startOfBareAddress(trimmed));
  const isAddress = (isEnclosed ? ENCLOSED_ADDRESS : BARE_ADDRESS).test(address);
  return isAddress ? address.toLowerCase() : null;
}

function startOfBareAddress(text: string): number {
  let start = Math.max(0, text.lastIndexOf('@'));
  while (start > 0 && /[\w.+'-]/.test(text[start - 1]!)) start -= 1;
  // A quotation mark may stand before the address.
  while (text[start] === "'") start += 1;
  return start;
}

export function emailDomain(text: string): string | null {
  return emailAddress(text)?.split('@')[1] ?? null;
}

export function isEmailAddress(text: string): boolean {
  const trimmed = text.trim();
  return emailAddress(trimmed) === trimmed.toLowerCase();
}

/** Whether a text can stand in the list of trusted senders: an address or a domain. */
export function isSenderEntry(text: string): boolean {
  return isEmailAddress(text) || DOMAIN_NAME.test(text.trim().replace(/^@/, ''));
}

/** A domain in the list also trusts its subdomains. */
export function isTrustedSender(
  sender: string,
  trusted: readonly string[] = DEFAULT_TRUSTED_SENDER_DOMAINS,
): boolean {
  const address = emailAddress(sender);
  const domain = emailDomain(sender);
  if (!address || !domain) return false;
  return trusted
    .map((entry) => entry.toLowerCase().replace(/^@/, ''))
    .some((entry) =>
      entry.includes('@') ? entry === address : domain === entry || domain.endsWith(`.${entry}`),
    );
}

/** Outlook writes no more than the lines of the message's head above it. */
const FORWARDED_FROM =
  /(?:forwarded|original) message[\s\S]{0,400}?from:\s*(.*)|^[ \t>*]*from:(.*)\r?\n[ \t>*]*(?:sent|date):/im;

/** Who sent the message that a forwarded e-mail holds. */
export function extractForwardedSender(body: string): string | null {
  const [, marked, headed] = FORWARDED_FROM.exec(body) ?? [];
  // Outlook adds where an address links to: "Uber <noreply@uber.com<mailto:noreply@uber.com>>".
  const sender = (marked ?? headed)?.replace(/[<[]mailto:([^<>\]]+)[>\]]+\s*$/i, '<$1>');
  return sender === undefined ? null : emailAddress(sender);
}
