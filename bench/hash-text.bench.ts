import { hashText } from '../src/domain/values/hash-text';
import { printRatios } from './ratios';
import { storedText } from './stored-text';

const json = storedText(5_000_000);

printRatios('A hash of 5 MB of text, against JSON.parse of it', () => JSON.parse(json), {
  hashText: () => hashText(json),
});
