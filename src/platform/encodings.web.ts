/*
 * Runs the conversions in script.
 */
import type { Encodings } from './encodings.types';
import { fromHexadecimal, toHexadecimal } from './hexadecimal';

export const encodings: Encodings = {
  toHexadecimal,
  // Being async, it turns a thrown error into a rejection.
  fromHexadecimal: async (digits) => fromHexadecimal(digits),
  textFromUtf8: async (bytes) => new TextDecoder().decode(bytes),
};
