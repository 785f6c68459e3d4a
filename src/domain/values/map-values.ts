/** A record with the same keys, each with what is made of its value. */
export function mapValues<Key extends string, From, To>(
  record: Readonly<Record<Key, From>>,
  make: (value: From) => To,
): Record<Key, To> {
  const entries = Object.entries<From>(record).map(([key, value]) => [key, make(value)]);
  return Object.fromEntries(entries) as Record<Key, To>;
}
