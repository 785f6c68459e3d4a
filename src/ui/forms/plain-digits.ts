import type { TextInputProps } from 'react-native';

/** Arabic, Persian, Hindi, Bengali and full-width digits, by their zero. */
const ZEROS = [0x0660, 0x06f0, 0x0966, 0x09e6, 0xff10] as const;

const SIGNS: Readonly<Record<string, string>> = { '\u066b': '.', '\u066c': ',', '\u060c': ',' };

function plain(sign: string): string {
  const code = sign.charCodeAt(0);
  const zero = ZEROS.find((first) => code >= first && code < first + 10);
  return zero === undefined ? (SIGNS[sign] ?? sign) : String(code - zero);
}

/** Numbers as the app reads and writes them, whatever digits the phone's language types. */
export function withPlainDigits(text: string): string {
  return text.replace(/[^\0-\x7f]/g, plain);
}

/** Whether an input with this keyboard is for numbers. */
export function takesNumbers({ keyboardType, inputMode }: TextInputProps): boolean {
  return /^num|^decimal/.test(keyboardType ?? inputMode ?? '');
}
