import { containsKeywordForm, keywordForm } from '../../text/keywords';
import { remembered } from '../../values/remembered';

const formsOf = remembered((keywords: readonly string[]) => keywords.map(keywordForm));

/** The keywords found in a text, in the order of their list. `text` is a `keywordForm`. */
export function keywordsIn(text: string, keywords: readonly string[]): string[] {
  const forms = formsOf(keywords);
  return keywords.filter((_, at) => containsKeywordForm(text, forms[at] ?? ''));
}

/** The first keyword of the list that a text contains. `text` is a `keywordForm`. */
export function firstKeywordIn(text: string, keywords: readonly string[]): string | undefined {
  const at = formsOf(keywords).findIndex((form) => containsKeywordForm(text, form));
  return keywords[at];
}
