import { useEffect, useState, type RefObject } from 'react';
import { clock } from '@/platform/clock';
import { useReducedMotion } from '../theme/accessibility-settings';
import { motion } from '../theme/tokens';

/** Until the last cell has come to rest. */
const SWAP_MS = motion.fast + 50;

interface AnimatedList {
  prepareForLayoutAnimationRender(): void;
}

/**
 * Swaps the data of a list so that its cells fade and glide to their new places. `data` must be a
 * new list only when its content has changed. Gives what the list is to show now, and whether its
 * cells are to be animated. What was found for other `words` shows at once: to move each cell takes
 * longer than to type the next letter.
 */
export function useListLayoutAnimation<Item>(
  data: readonly Item[],
  list: RefObject<AnimatedList | null>,
  words = '',
): { readonly data: readonly Item[]; readonly animating: boolean } {
  const still = useReducedMotion();
  const [shown, setShown] = useState(data);
  const [shownWords, setShownWords] = useState(words);
  const [animating, setAnimating] = useState(false);

  if (words !== shownWords) {
    setShownWords(words);
    setShown(data);
  } else if (data !== shown) {
    if (still || shown.length === 0) setShown(data);
    // The old data stays for one more draw, in which every cell gets its animations.
    else if (!animating) setAnimating(true);
  }

  useEffect(() => {
    if (!animating) return;
    if (data === shown) return clock.after(SWAP_MS, () => setAnimating(false));
    const frame = requestAnimationFrame(() => {
      list.current?.prepareForLayoutAnimationRender();
      setShown(data);
    });
    return () => cancelAnimationFrame(frame);
  }, [animating, data, list, shown]);

  return { data: shown, animating };
}
