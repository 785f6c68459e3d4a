import { decomposed } from './fold-text';

/** Whether the keyword occurs in the text as a whole word, whatever the case of either. */
export function containsKeyword(text: string, keyword: string): boolean {
  return containsKeywordForm(keywordForm(text), keywordForm(keyword));
}

/** `containsKeyword` for who looks for many keywords in many texts: each is folded only once. */
export function containsKeywordForm(searched: string, wanted: string): boolean {
  let at = searched.indexOf(wanted);
  // A hospital imported without a name would otherwise match every event.
  if (at === -1 || wanted.trim() === '') return false;

  while (at !== -1) {
    if (isBoundary(searched[at - 1]) && isBoundary(searched[at + wanted.length])) return true;
    at = searched.indexOf(wanted, at + 1);
  }
  return false;
}

/** Accents stay, as marks of their own after the letter: "cafe" is found in "Café". */
export function keywordForm(text: string): string {
  return decomposed(text.toLowerCase());
}

function isBoundary(character: string | undefined): boolean {
  return character === undefined || !/[a-z0-9]/.test(character);
}
