/** Orders texts by code units: the same on every phone, whatever its language. */
export function compareText(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

let collator: Intl.Collator | undefined;

/** Orders names as people look for them in a list: "café" comes before "Dunmore". */
export function compareNames(a: string, b: string): number {
  // Slow to make on a phone.
  collator ??= new Intl.Collator();
  return collator.compare(a, b);
}
