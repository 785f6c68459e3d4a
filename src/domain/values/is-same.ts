/**
 * Whether two values of records or forms say the same. A field that is absent equals an unset one.
 * `isAlike` may let two texts or numbers pass that differ.
 */
export function isSame(
  a: unknown,
  b: unknown,
  isAlike?: (a: unknown, b: unknown) => boolean,
): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) {
    return isAlike !== undefined && isAlike(a, b);
  }
  if (Array.isArray(a) !== Array.isArray(b)) return false;
  const names = Object.keys(a);
  const others = Object.keys(b);
  // Two phones' records are compared by the ten thousand, and mostly they list the same fields.
  let inStep = names.length === others.length;
  for (let i = 0; i < names.length; i += 1) {
    const name = names[i]!;
    if (name !== others[i]) inStep = false;
    if (!isSame(Reflect.get(a, name), Reflect.get(b, name), isAlike)) return false;
  }
  const isCompared = (name: string) => Object.hasOwn(a, name) || Reflect.get(b, name) === undefined;
  return inStep || others.every(isCompared);
}
