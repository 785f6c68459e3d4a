import { photoRefsIn, rehomePhotoRefs, storedPhotoKey } from '@/domain/receipts/photos/photo-references';
import type { Snapshot } from '@/domain/storage/snapshot';
import { base64ToBytes, bytesToBase64 } from '@/domain/values/base64';
import { joinBytes, type Bytes } from '@/platform/bytes';
import { idle } from '@/platform/idle';
import { photoUriForKey } from '../photos/photo-files';

// What a backup has to do with all records and all bytes takes a phone seconds. Here it is done in
// pieces of a few milliseconds, between which the screen gets its turn.

const RECORDS = 256;

/** Divisible by three, so that the texts of two pieces make one. */
const BYTES = 96 * 1024;
const DIGITS = (BYTES / 3) * 4;

export async function toBase64(bytes: Bytes): Promise<string> {
  const pieces: string[] = [];
  for (let from = 0; from < bytes.length; from += BYTES) {
    if (from > 0) await idle.next();
    pieces.push(bytesToBase64(bytes.subarray(from, from + BYTES)));
  }
  return pieces.join('');
}

/** Null when the text is no base64. */
export async function fromBase64(text: string): Promise<Bytes | null> {
  const pieces: Bytes[] = [];
  for (let from = 0; from < text.length; from += DIGITS) {
    if (from > 0) await idle.next();
    const piece = base64ToBytes(text.slice(from, from + DIGITS));
    if (!piece) return null;
    pieces.push(piece);
  }
  return joinBytes(pieces);
}

/** The photos of records, which are replaced and never changed. */
const refs = new WeakMap<object, readonly string[]>();
const NONE: readonly string[] = [];

/** The addresses of the photos in a backup state, each once. */
async function photoUrisIn(state: Snapshot): Promise<ReadonlySet<string>> {
  const uris = new Set<string>();
  let searched = 0;
  for (const value of Object.values(state)) {
    for (const item of Array.isArray(value) ? (value as readonly unknown[]) : [value]) {
      if (typeof item !== 'object' || item === null) continue;
      let found = refs.get(item);
      if (!found) {
        const all = photoRefsIn(item);
        found = all.length > 0 ? all : NONE;
        refs.set(item, found);
        searched += 1;
        if (searched % RECORDS === 0) await idle.next();
      }
      for (const uri of found) uris.add(uri);
    }
  }
  return uris;
}

/** The keys of the photos to which a backup state refers. */
export async function photoKeysIn(state: Snapshot): Promise<ReadonlySet<string>> {
  const keys = new Set<string>();
  for (const uri of await photoUrisIn(state)) {
    const key = storedPhotoKey(uri);
    if (key !== undefined) keys.add(key);
  }
  return keys;
}

/** Whether a state names photos by the addresses that they have on another phone. */
export async function hasForeignPhotos(
  state: Snapshot,
  keys: ReadonlySet<string>,
): Promise<boolean> {
  for (const uri of await photoUrisIn(state)) {
    const key = storedPhotoKey(uri);
    if (key !== undefined && keys.has(key) && photoUriForKey(key) !== uri) return true;
  }
  return false;
}

/** Points the addresses of these photos at this phone's own files. */
export function rehomed<State extends Snapshot>(state: State, keys: ReadonlySet<string>): State {
  return rehomePhotoRefs(state, (key) => (keys.has(key) ? photoUriForKey(key) : undefined));
}
