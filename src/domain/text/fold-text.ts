/** The form in which search and the matching of names, merchants and payers compare texts. */
export function foldText(text: string): string {
  return text.normalize('NFKD').replace(/[\u0300-\u036f]/g, '').toLowerCase();
}

/** The key of an event title in ignore patterns and learned rules, which are stored. */
export function titleKey(title: string): string {
  return title.toLowerCase().normalize('NFKD').replace(/\s+/g, ' ').trim();
}

/** The words of a text, of the letters a to z alone, each with a space before and after it. */
export function wordText(text: string): string {
  return ` ${text.toLowerCase().replace(/[^a-z]+/g, ' ').trim()} `;
}
