import { saysSame } from '@/domain/merging/same-content';
import {
  mapPhotoRefs,
  photoRefsIn,
  storedPhotoKey,
} from '@/domain/receipts/photos/photo-references';
import { base64ToBytes, bytesToBase64 } from '@/domain/values/base64';
import { isSnapshotRecord, recordsOf, type Snapshot } from '@/domain/values/snapshot';
import { joinBytes, type Bytes } from '@/platform/bytes';
import { idle } from '@/platform/idle';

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

type PhotoRef = { readonly uri: string; readonly key: string };

/** What records say of photos. They are replaced and never change, so each is searched once. */
const known = new WeakMap<object, readonly PhotoRef[]>();
const NONE: readonly PhotoRef[] = [];

function search(record: object): readonly PhotoRef[] {
  const refs = photoRefsIn(record).flatMap((uri) => {
    const key = storedPhotoKey(uri);
    return key === undefined ? [] : { uri, key };
  });
  return refs.length > 0 ? refs : NONE;
}

/** What a backup state says of photos, as often as it does. */
export async function photoRefsOf(state: Snapshot): Promise<readonly PhotoRef[]> {
  const found: PhotoRef[] = [];
  let searched = 0;
  for (const value of Object.values(state)) {
    for (const item of Array.isArray(value) ? (value as readonly unknown[]) : [value]) {
      if (typeof item !== 'object' || item === null) continue;
      let refs = known.get(item);
      if (!refs) {
        refs = search(item);
        known.set(item, refs);
        searched += 1;
        if (searched % RECORDS === 0) await idle.next();
      }
      if (refs !== NONE) found.push(...refs);
    }
  }
  return found;
}

/** The keys of the photos that a backup state shows. */
export async function photoKeysIn(state: Snapshot): Promise<ReadonlySet<string>> {
  return new Set((await photoRefsOf(state)).map(({ key }) => key));
}

/** `mapPhotoRefs` for all records. */
export async function mapPhotoRefsInSteps(
  state: Snapshot,
  rewrite: (uri: string) => string | undefined,
): Promise<Snapshot> {
  const mapped: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(state)) {
    const pieces: unknown[] = [];
    const list = Array.isArray(value) ? value : [];
    for (let from = 0; from < list.length; from += RECORDS) {
      await idle.next();
      const piece = mapPhotoRefs({ [key]: list.slice(from, from + RECORDS) }, rewrite);
      pieces.push(...(piece[key] ?? []));
    }
    mapped[key] = Array.isArray(value) ? pieces : mapPhotoRefs({ [key]: value }, rewrite)[key];
  }
  return mapped;
}

/**
 * A backup state with this phone's own records in the place of those that say the same. Most do, and
 * a merge, which holds up the screen, then has only the others to compare.
 */
export async function withOwnRecords(state: Snapshot, own: Snapshot): Promise<Snapshot> {
  const settled: Record<string, unknown> = { ...state };
  for (const [key, value] of Object.entries(state)) {
    if (!Array.isArray(value)) continue;
    const known = new Map(recordsOf(own, key).map((record) => [record.id, record]));
    const records: unknown[] = [];
    for (const record of value as readonly unknown[]) {
      const same = isSnapshotRecord(record) ? known.get(record.id) : undefined;
      records.push(same && saysSame(same, record) ? same : record);
      if (records.length % RECORDS === 0) await idle.next();
    }
    settled[key] = records;
  }
  return settled;
}
