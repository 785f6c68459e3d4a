import { redactCredentials } from './redact-credentials';

/** Longer texts are cut before they are scrubbed: scrubbing must not hold up a crashing app. */
const MAX_SCRUBBED_LENGTH = 65_536;

/** An address with a scheme, "www.", a host with a path, or an encoded "@". */
const WEB_ADDRESS = /:\/\/|^[^a-z0-9]*www\.|[a-z0-9-]\.[a-z]{2,}\/|%40/i;
/**
 * The user's own files, whose names tell about the user. Names hold blanks, so a path goes on to
 * what the system writes after one: ": ", a tab or the end of the line.
 */
const USER_FILE =
  /(^|[^a-z0-9])\/(?:data\/(?:user|user_de|data)|storage|sdcard)\/.*?(?=: |\t|$)/gim;
/** Links that write to somebody or lead to a place. Whoever made one may not have encoded it. */
const PERSONAL_LINK = /\b(?:mailto|tel|sms|smsto|geo):(?=\S).*/gi;
const EMAIL = /[A-Za-z0-9_.!#$%&'*+/=?^{|}~`\u0080-\uffff-]@/;

/** Takes from a text what could tell who the user is, or let someone in. */
export function scrubErrorText(text: string, limit: number): string {
  return maskLongNumbers(maskAddressesAndCredentials(text)).slice(0, limit);
}

/** For names of versions and devices: a long number in them is a build, not a person. */
export function scrubVersionText(text: string, limit: number): string {
  return maskAddressesAndCredentials(text).slice(0, limit);
}

function maskAddressesAndCredentials(text: string): string {
  const masked = text
    .slice(0, MAX_SCRUBBED_LENGTH)
    .replace(USER_FILE, '$1[url]')
    .replace(PERSONAL_LINK, '[url]')
    .replace(/\S+/g, maskAddress);
  return redactCredentials(masked);
}

function maskAddress(run: string): string {
  if (WEB_ADDRESS.test(run)) return '[url]';
  return EMAIL.test(run) ? '[email]' : run;
}

/** Phone, account and licence numbers are long; so is the column of a frame in a bundled script. */
function maskLongNumbers(text: string): string {
  return text.replace(/(:[0-9]{1,6}:)?[0-9]{7,}/g, (run, position: string | undefined) =>
    position ? run : '[number]',
  );
}
