/** Every text in a value. So many levels below its own, lists and objects are not looked into. */
export function textsIn(value: unknown, levels = Infinity): string[] {
  if (typeof value === 'string') return [value];
  if (typeof value !== 'object' || value === null || levels < 0) return [];
  return Object.values(value).flatMap((member) => textsIn(member, levels - 1));
}
