import { appendTo } from '../../values/append-to';
import { CALENDAR_POLICY, type PlacementPolicy } from '../policy';

/** Whether one inserted, deleted or replaced character makes one word of the other. */
export function withinOneEdit(a: string, b: string): boolean {
  if (Math.abs(a.length - b.length) > 1) return false;
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a];
  let at = 0;
  while (at < shorter.length && shorter[at] === longer[at]) at += 1;
  const rest = a.length === b.length ? at + 1 : at;
  return shorter.slice(rest) === longer.slice(at + 1);
}

/** How alike two words are, from 0 to 1; people shorten names and mistype them. */
export function wordSimilarity(
  a: string,
  b: string,
  { similarity }: PlacementPolicy = CALENDAR_POLICY.inference.placement,
): number {
  if (a === b) return 1;
  const length = Math.min(a.length, b.length);
  if (length >= similarity.prefix.minLength && (a.startsWith(b) || b.startsWith(a))) {
    return similarity.prefix.score;
  }
  if (length >= similarity.typo.minLength && withinOneEdit(a, b)) return similarity.typo.score;
  return 0;
}

/** Known words, found by the few characters at either end. */
export type WordIndex = {
  endLength: number;
  byBeginning: ReadonlyMap<string, readonly string[]>;
  byEnding: ReadonlyMap<string, readonly string[]>;
};

/**
 * Similar words share their beginning or their ending: a single edit leaves at least half of the
 * other characters alone on one side of it. So a word need not be compared with every known word.
 */
export function indexWords(words: Iterable<string>, { similarity }: PlacementPolicy): WordIndex {
  const endLength = Math.min(
    similarity.prefix.minLength,
    Math.floor((similarity.typo.minLength - 1) / 2),
  );
  const byBeginning = new Map<string, string[]>();
  const byEnding = new Map<string, string[]>();
  for (const word of new Set(words)) {
    appendTo(byBeginning, beginningOf(word, endLength), word);
    appendTo(byEnding, endingOf(word, endLength), word);
  }
  return { endLength, byBeginning, byEnding };
}

/** For each known word that resembles any of the given words, how much it does so at best. */
export function bestSimilarities(
  index: WordIndex,
  words: Iterable<string>,
  policy: PlacementPolicy,
): Map<string, number> {
  const best = new Map<string, number>();
  for (const word of words) {
    const compare = (known: string) => {
      const similarity = wordSimilarity(known, word, policy);
      if (similarity > (best.get(known) ?? 0)) best.set(known, similarity);
    };
    index.byBeginning.get(beginningOf(word, index.endLength))?.forEach(compare);
    index.byEnding.get(endingOf(word, index.endLength))?.forEach(compare);
  }
  return best;
}

function beginningOf(word: string, length: number): string {
  return word.slice(0, length);
}

function endingOf(word: string, length: number): string {
  return word.slice(Math.max(0, word.length - length));
}
