/** In characters: two words that are longer may need more than one line where text is large. */
const MOST_KEPT = 16;

/**
 * A phone fills the lines of a text one after the other, and often leaves one short word for the last.
 * This keeps it with the word before it.
 */
export function keepLastWord(text: string): string {
  const last = text.lastIndexOf(' ');
  const before = text.lastIndexOf(' ', last - 1);
  const isShort = text.length - last <= MOST_KEPT / 2 && text.length - before <= MOST_KEPT;
  // Of three words or fewer, each may stand on a line of its own.
  const isLong = text.lastIndexOf(' ', before - 1) > 0;
  return isShort && isLong ? `${text.slice(0, last)}\u00a0${text.slice(last + 1)}` : text;
}
