import { toHex } from '../values/hex';

// The recovery secret as a person writes it down: 26 symbols for its 128 bits, and one that checks
// them, in groups of four.

export const RECOVERY_SECRET_BYTES = 16;

/** The secret as the phone stores it. */
export function secretToHex(secret: Uint8Array): string {
  return toHex(secret);
}

/** The secret from its digits, which the caller has checked to be such. */
export function hexToSecret(digits: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(digits.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
}

/** Without the letters that are read as others or as digits. */
const SYMBOLS = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';
const DATA_SYMBOLS = 26;
const GROUP = /.{1,4}/g;

export type RecoveryCodeProblem = 'wrong_length' | 'invalid_character' | 'checksum_mismatch';

export type ReadRecoveryCode =
  | { ok: true; secret: Uint8Array<ArrayBuffer> }
  | { ok: false; error: RecoveryCodeProblem };

/** Odd weights: no single wrong symbol leaves the sum as it is. */
function checkOf(values: readonly number[]): number {
  return values.reduce((sum, value, position) => sum + value * (2 * position + 1), 0) % 32;
}

export function formatRecoveryCode(secret: Uint8Array): string {
  const values: number[] = [];
  let bits = 0;
  let waiting = 0;
  for (const byte of secret) {
    bits = (bits << 8) | byte;
    waiting += 8;
    while (waiting >= 5) {
      waiting -= 5;
      values.push((bits >> waiting) & 31);
    }
    bits &= 31;
  }
  values.push((bits << (5 - waiting)) & 31);
  const code = [...values, checkOf(values)].map((value) => SYMBOLS.charAt(value)).join('');
  return (code.match(GROUP) ?? []).join('-');
}

/**
 * Reads a code as people type it: in any case, with blanks, with letters for similar digits. Some
 * apps turn hyphens into dashes.
 */
export function parseRecoveryCode(text: string): ReadRecoveryCode {
  const symbols = text
    .toUpperCase()
    .replace(/[\s\p{Pd}−]/gu, '')
    .replace(/[IL]/g, '1')
    .replace(/O/g, '0');
  if (symbols.length !== DATA_SYMBOLS + 1) return { ok: false, error: 'wrong_length' };
  const values = [...symbols].map((symbol) => SYMBOLS.indexOf(symbol));
  if (values.includes(-1)) return { ok: false, error: 'invalid_character' };
  const data = values.slice(0, DATA_SYMBOLS);
  if (checkOf(data) !== values[DATA_SYMBOLS]) return { ok: false, error: 'checksum_mismatch' };

  const secret = new Uint8Array(RECOVERY_SECRET_BYTES);
  let bits = 0;
  let waiting = 0;
  let length = 0;
  for (const value of data) {
    bits = ((bits << 5) | value) & 0xfff;
    waiting += 5;
    if (waiting < 8 || length === secret.length) continue;
    waiting -= 8;
    secret[length] = (bits >> waiting) & 255;
    length += 1;
  }
  return { ok: true, secret };
}

/** The last group of a code: who types it has the code before them. */
export function recoveryCodeConfirmation(code: string): string {
  return code.slice(code.lastIndexOf('-') + 1);
}

export function confirmsRecoveryCode(code: string, typed: string): boolean {
  return typed.trim().toUpperCase() === recoveryCodeConfirmation(code);
}
