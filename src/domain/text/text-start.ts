/** The first characters of a text, never ending in half an emoji, which databases refuse. */
export function textStart(text: string, length: number): string {
  return text.slice(0, length).replace(/[\ud800-\udbff]$/, '');
}
