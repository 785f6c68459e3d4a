import { isSnapshotRecord } from './snapshot';

/**
 * The JSON text of a value with its keys in order: equal values give equal texts. Phones compare
 * hashes of these texts with each other, so the form must stay exactly as it is.
 */
export function stableJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map((item) => stableJson(item)).join(',')}]`;
  if (!isSnapshotRecord(value)) return plainJson(value);

  const members: string[] = [];
  for (const key of Object.keys(value).sort()) {
    const member = value[key];
    if (member !== undefined) members.push(`${JSON.stringify(key)}:${stableJson(member)}`);
  }
  return `{${members.join(',')}}`;
}

/** `JSON.stringify` gives nothing for an absent value and for a function. */
function plainJson(value: unknown): string {
  const text: string | undefined = JSON.stringify(value);
  return text ?? 'null';
}
