/**
 * The letters and accents of a text apart from each other. Sorting the accents of one letter takes
 * a time that grows with their square, and a title from outside can hold 100,000: so a long text is
 * taken apart in slices.
 */
export function decomposed(text: string): string {
  if (text.length <= 256) return text.normalize('NFKD');
  return text.replace(/[^]{1,256}/gu, (slice) => slice.normalize('NFKD'));
}

const PLAIN = /^[ -~]*$/;

/** The form in which search and the matching of names, merchants and payers compare texts. */
export function foldText(text: string): string {
  // Most texts have no accents, and the first letter of a search folds thousands of them.
  if (PLAIN.test(text)) return text.toLowerCase();
  return decomposed(text)
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();
}

/** The words of a title, whatever stands between them: "ED Day - Alder" and "ED Day Alder" are one. */
export function titleWords(title: string): string {
  const words = foldText(title).split(/[^\p{L}\p{N}]+/u);
  return words.filter(Boolean).join(' ') || title.trim();
}

/** The key of an event title in ignore patterns and learned rules, which are stored. */
export function titleKey(title: string): string {
  return decomposed(title.toLowerCase()).replace(/\s+/g, ' ').trim();
}

/** The words of a text, of the letters a to z alone, each with a space before and after it. */
export function wordText(text: string): string {
  return ` ${text
    .toLowerCase()
    .replace(/[^a-z]+/g, ' ')
    .trim()} `;
}
