import { foldText, titleWords } from '../text/fold-text';
import { fullWords } from './city-and-state';

/** What the full name of a hospital adds to the one that people use. */
const KINDS = new Set(
  'center centre health healthcare hospital hospitals medical system the'.split(' '),
);

/**
 * Whether two names are one, or one of them only says in full what the other leaves out: "Mercy" is
 * "Mercy Medical Center", but neither "Mercy Clinic" nor "Mercy Hospital South".
 */
export function isNameCompleted(name: string, other: string): boolean {
  const [short, long] = [name, other].map(wordsOf).sort((a, b) => a.length - b.length);
  let found = 0;
  for (const word of long ?? []) {
    if (word === short?.[found]) found += 1;
    else if (!KINDS.has(word)) return false;
  }
  return found > 0 && found === short?.length;
}

/**
 * Whether two names only differ by a few letters of a word: "Aya Healthcare" and "AMN Healthcare" are
 * two, for all the letters that they share.
 */
export function isMistyped(name: string, other: string): boolean {
  const [short = '', long = ''] = [name, other]
    .map((each) => foldText(each).trim())
    .sort((a, b) => a.length - b.length);
  let start = 0;
  while (start < short.length && short[start] === long[start]) start += 1;
  let end = 0;
  while (end < short.length - start && short.at(-1 - end) === long.at(-1 - end)) end += 1;
  const letters = long.length - start - end;
  const before = long.slice(0, start).split(' ').at(-1) ?? '';
  const [after = ''] = long.slice(start + letters).split(' ');
  return letters * 4 <= before.length + letters + after.length;
}

function wordsOf(name: string): string[] {
  return fullWords(titleWords(name)).split(' ');
}
