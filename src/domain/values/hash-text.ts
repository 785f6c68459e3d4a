const encoder = new TextEncoder();

// Short, so that an accent or a dash here and there slows down little of a long text.
const CHUNK = 512;

/** `hashOf` in base 36. */
export function hashText(text: string): string {
  return hashOf(text).toString(36);
}

/**
 * A 53-bit hash (cyrb53) for fingerprints and identities, never for security. It goes into stored
 * ids, so it must stay exactly as it is.
 */
export function hashOf(text: string): number {
  const { imul } = Math;
  let h1 = 0xdeadbeef;
  let h2 = 0x41c6ce57;
  for (let start = 0; start < text.length; start += CHUNK) {
    const units = codeUnits(text.slice(start, start + CHUNK));
    const { length } = units;
    for (let i = 0; i < length; i += 1) {
      const unit = units[i]!;
      h1 = imul(h1 ^ unit, 2654435761);
      h2 = imul(h2 ^ unit, 1597334677);
    }
  }
  h1 = imul(h1 ^ (h1 >>> 16), 2246822507) ^ imul(h2 ^ (h2 >>> 13), 3266489909);
  h2 = imul(h2 ^ (h2 >>> 16), 2246822507) ^ imul(h1 ^ (h1 >>> 13), 3266489909);
  return (h2 & 0x1fffff) * 0x100000000 + (h1 >>> 0);
}

// The fingerprint of a backup runs over megabytes, and on a phone `charCodeAt` costs as much as the
// rest of a step. Of plain ASCII text the encoder gives the same numbers at once.
function codeUnits(text: string): Uint8Array | Uint16Array {
  const bytes = encoder.encode(text);
  if (bytes.length === text.length) return bytes;
  const units = new Uint16Array(text.length);
  for (let i = 0; i < text.length; i += 1) units[i] = text.charCodeAt(i);
  return units;
}
