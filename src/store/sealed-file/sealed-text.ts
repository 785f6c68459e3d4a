import type { Bytes } from '@/platform/bytes';
import { encodings } from '@/platform/encodings';
import { openBytes, sealBytes } from './sealing';

/** The content of a stored file: sealed UTF-8, as hexadecimal digits in ASCII. */
export type SealedText = Bytes;

/** Seals a text, which may be in UTF-8 already. */
export async function sealText(text: string | Bytes): Promise<SealedText> {
  const bytes = typeof text === 'string' ? new TextEncoder().encode(text) : text;
  return encodings.toHexadecimal(await sealBytes(bytes));
}

export async function openText(sealed: SealedText): Promise<string> {
  return encodings.textFromUtf8(await openBytes(await encodings.fromHexadecimal(sealed)));
}

/**
 * Whether the device can open a sealed text of this length. Without memory for it, a good file
 * fails just as a damaged one does.
 */
export async function canOpenAsMuch(sealedLength: number): Promise<boolean> {
  try {
    await openText(await sealText(' '.repeat(sealedLength / 2)));
    return true;
  } catch {
    return false;
  }
}
