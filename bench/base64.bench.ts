/*
 * Times Base64 in both directions, against JSON.parse of a text as long as the encoded one.
 */
import { base64ToBytes, bytesToBase64 } from '../src/domain/values/base64';
import { printRatios } from './ratios';
import { receiptsText } from './ten-year-store';

const size = 5 * 1024 * 1024;
/**
 * The array keeps the lowest 8 bits: index 1 gives 324027, stored as 187.
 */
const bytes = Uint8Array.from({ length: size }, (_, i) => Math.imul(i, 2654435761) >>> 13);
const text = bytesToBase64(bytes);
const json = receiptsText(text.length);

printRatios('Base64 of 5 MiB, against JSON.parse of as much text', () => JSON.parse(json), {
  'bytes to text': () => bytesToBase64(bytes),
  'text to bytes': () => base64ToBytes(text),
});
