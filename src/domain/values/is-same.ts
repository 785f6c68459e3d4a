/**
 * Whether two values of records or forms say the same. A field that is absent equals an unset one.
 * `isAlike` may let two texts or numbers pass that differ.
 */
export function isSame(
  a: unknown,
  b: unknown,
  isAlike?: (a: unknown, b: unknown) => boolean,
): boolean {
  if (a === b) return true;
  if (!isObject(a) || !isObject(b)) return Object.is(a, b) || isAlike?.(a, b) === true;
  if (Array.isArray(a) !== Array.isArray(b)) return false;
  const names = Object.keys(a);
  const others = Object.keys(b);
  // Two phones' records are compared by the ten thousand, and mostly they list the same fields.
  let inStep = names.length === others.length;
  for (let i = 0; i < names.length; i += 1) {
    const name = names[i]!;
    if (name !== others[i]) inStep = false;
    const own = a[name];
    const other = b[name];
    if (own !== other && !isSame(own, other, isAlike)) return false;
  }
  return inStep || others.every((name) => Object.hasOwn(a, name) || b[name] === undefined);
}

function isObject(value: unknown): value is { readonly [name: string]: unknown } {
  return typeof value === 'object' && value !== null;
}
