/*
 * Checks that a secret of 16 bytes survives being written as a recovery code and typed in again,
 * that typing errors are told apart, and that the last group alone confirms a saved code. Random
 * secrets are joined by fixed ones for the extremes and the exact format.
 */
import { expect, it } from 'vitest';
import { randomNumbers } from '../../../tests/random-numbers';
import { confirmsRecoveryCode, formatRecoveryCode, parseRecoveryCode } from './recovery-code';

/**
 * The 32 symbols of a code: the digits and the letters without I, L, O and U.
 */
const SYMBOLS = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';
const random = randomNumbers(31);
const randomSecret = () => Uint8Array.from({ length: 16 }, () => random(256));

it('gives back every secret, however its code is typed', () => {
  const extremes = [0, 255].map((byte) => new Uint8Array(16).fill(byte));
  const secrets = [...extremes, ...Array.from({ length: 200 }, randomSecret)];
  for (const secret of secrets) {
    const code = formatRecoveryCode(secret);
    expect(code).toMatch(/^([0-9A-HJKMNP-TV-Z]{4}-){6}[0-9A-HJKMNP-TV-Z]{3}$/);
    // Lower case, stray spaces, line breaks and the letter o for zero, all at once.
    const careless = ` ${code.toLowerCase().replace(/-/g, ' -\n')} `.replace(/0/g, 'o');
    const dashed = code.replace(/-/g, '–');
    for (const typed of [
      code,
      careless,
      dashed,
      code.replace(/1/g, 'l'),
      code.replace(/1/g, 'I'),
    ]) {
      expect(parseRecoveryCode(typed)).toEqual({ ok: true, secret });
    }
  }
});

it('reads what was written down for the first version', () => {
  const secret = Uint8Array.from({ length: 16 }, (_, position) => position * 0x11);
  // A literal code pins the format: the round trip above would also pass if both directions
  // changed together.
  expect(formatRecoveryCode(secret)).toBe('008J-4CT4-ANK7-F24S-NAXW-SQFE-ZWB');
});

it('notices every single wrong symbol, and says what is wrong with others', () => {
  const code = formatRecoveryCode(randomSecret());
  for (const [position, right] of [...code].entries()) {
    if (right === '-') continue;
    // Tries the 31 other symbols in each of the 27 places.
    for (const symbol of SYMBOLS.replace(right, '')) {
      const typed = code.slice(0, position) + symbol + code.slice(position + 1);
      expect(parseRecoveryCode(typed)).toEqual({ ok: false, error: 'checksum_mismatch' });
    }
  }
  expect(parseRecoveryCode(code.slice(1))).toEqual({ ok: false, error: 'wrong_length' });
  // U is no symbol, yet the length is reported first. Only at the right length does it count as an
  // invalid character.
  expect(parseRecoveryCode(`${code}U`)).toEqual({ ok: false, error: 'wrong_length' });
  expect(parseRecoveryCode(`U${code.slice(1)}`)).toEqual({ ok: false, error: 'invalid_character' });
});

it('takes the last group for a sign that the code was saved', () => {
  const code = 'AAAA-BBBB-CCCC-DDDD-EEEE-FFFF-G0J';
  expect([' g0j ', 'G0J'].every((typed) => confirmsRecoveryCode(code, typed))).toBe(true);
  // Unlike in parsing, the letter O doesn't pass for a zero here.
  expect(['', 'GOJ', 'FFFF', code].some((typed) => confirmsRecoveryCode(code, typed))).toBe(false);
});
