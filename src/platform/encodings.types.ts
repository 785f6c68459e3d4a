import type { Bytes } from './bytes';

/** Texts and digits for bytes, also for many megabytes of them without a frozen screen. */
export interface Encodings {
  /** The lower-case hexadecimal digits of the bytes, as ASCII. */
  toHexadecimal(bytes: Bytes): Promise<Bytes>;
  /** Rejects when the digits are odd in number, or any of them is none. */
  fromHexadecimal(digits: Bytes): Promise<Bytes>;
  textFromUtf8(bytes: Bytes): Promise<string>;
}
