import { titleWords } from '../text/fold-text';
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

function wordsOf(name: string): string[] {
  return fullWords(titleWords(name)).split(' ');
}
