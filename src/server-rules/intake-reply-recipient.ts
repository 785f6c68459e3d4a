// Whether the server answers a forwarded e-mail, and to whom. Answering a machine can start an
// exchange without end, and answering a forged sender mails a stranger.

const BULK_PRECEDENCES = ['bulk', 'junk', 'list', 'auto_reply'];
const SYSTEM_SENDERS = ['mailer-daemon', 'postmaster'];

/** What the server knows of an e-mail that came in. */
export interface IncomingEmail {
  /** By their names in lower case. */
  readonly headers: Readonly<Record<string, string | undefined>>;
  /** The bare address in From. */
  readonly from?: string;
  /**
   * What the check of the sender gave: "pass", or anything else. It must speak for the address in
   * From: who forges that one can still pass the check of the envelope's sender.
   */
  readonly authVerdict: string;
}

/**
 * Whether an e-mail was sent by a machine and gets no reply. The service's own addresses include
 * the `inboxAddress` of every user: two that forward to each other would never stop.
 */
export function isAutomatedEmail(
  { headers, from }: Pick<IncomingEmail, 'headers' | 'from'>,
  ownAddresses: readonly string[],
): boolean {
  const header = (name: string) => headers[name]?.trim().toLowerCase();
  const autoSubmitted = header('auto-submitted');
  const returnPath = header('return-path');
  const sender = normalized(from);
  return (
    (!!autoSubmitted && autoSubmitted !== 'no') ||
    BULK_PRECEDENCES.includes(header('precedence') ?? '') ||
    (returnPath !== undefined && bareAddress(returnPath) === '') ||
    !!header('x-autoreply') ||
    !!header('x-autorespond') ||
    !!header('content-type')?.startsWith('multipart/report') ||
    sender === '' ||
    SYSTEM_SENDERS.includes(sender.split('@', 1)[0]!) ||
    ownAddresses.some((address) => bareAddress(address) === sender)
  );
}

/**
 * Where the reply goes, if anywhere. Allowed are the user's forwarding addresses in lower case
 * without the pending ones: `forwardingAddresses` holds those too, and nobody has confirmed them.
 */
export function intakeReplyRecipient(
  { from, authVerdict }: Pick<IncomingEmail, 'from' | 'authVerdict'>,
  allowed: readonly string[],
): string | null {
  const sender = normalized(from);
  return sender !== '' && authVerdict === 'pass' && allowed.includes(sender) ? sender : null;
}

function normalized(address = ''): string {
  return address.trim().toLowerCase();
}

/** "Velno <receipts@velno.example>" without the name. */
function bareAddress(text: string): string {
  const start = text.lastIndexOf('<');
  const end = text.indexOf('>', start);
  return normalized(start === -1 || end === -1 ? text : text.slice(start + 1, end));
}
