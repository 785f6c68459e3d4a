import { fromHexadecimal, toHexadecimalInSteps } from './hexadecimal';
import { openBytes, sealBytes } from './sealing';
import { textFromUtf8 } from './utf8';

/** The content of a stored file: sealed UTF-8, as hexadecimal digits in ASCII. */
export type SealedText = Uint8Array<ArrayBuffer>;

export async function sealText(text: string): Promise<SealedText> {
  return toHexadecimalInSteps(await sealBytes(new TextEncoder().encode(text)));
}

export async function openText(sealed: SealedText): Promise<string> {
  return textFromUtf8(await openBytes(fromHexadecimal(sealed)));
}
