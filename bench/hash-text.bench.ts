/*
 * Times hashText on a long JSON text, against JSON.parse of that same text.
 */
import { hashText } from '../src/domain/values/hash-text';
import { printRatios } from './ratios';
import { receiptsText } from './ten-year-store';

const json = receiptsText(5_000_000);

printRatios('A hash of 5 MB of text, against JSON.parse of it', () => JSON.parse(json), {
  'the hash': () => hashText(json),
});
