import { PHOTO_ROOT_NAME, photoKey } from './photo-keys';

/** The fields in which records name their photos. */
export const PHOTO_URI_FIELDS: readonly string[] = [
  'imageUri',
  'originalImageUri',
  'uri',
  'originalUri',
];

/** Deeper than any record goes; what lies below is not looked at. */
const MAX_DEPTH = 12;

const SAFE_PHOTO_KEY = /^(?:[\w-][\w.-]{0,127}\/)?[\w-][\w.-]{0,127}$/;

/**
 * Whether a key can name a file without leaving the photo folder: a file name, in one folder at
 * most. Keys also come from backups and imports, so only those that pass may become paths.
 */
export function isSafePhotoKey(key: string): boolean {
  return SAFE_PHOTO_KEY.test(key);
}

/** The key of a photo in the photo folder; none for any other address. */
export function storedPhotoKey(
  uri: string,
  rootName: string = PHOTO_ROOT_NAME,
): string | undefined {
  const key = photoKey(uri, rootName);
  return key !== undefined && isSafePhotoKey(key) ? key : undefined;
}

type Rewrite = (uri: string) => string | undefined;

/**
 * Replaces the photo addresses in a record, or in anything that holds records. An address stays
 * where `rewrite` gives nothing, and a value in which nothing changes is given back itself.
 */
export function mapPhotoRefs<Value>(value: Value, rewrite: Rewrite): Value;
export function mapPhotoRefs(value: unknown, rewrite: Rewrite): unknown {
  return rewritten(value, rewrite, 0);
}

function rewritten(value: unknown, rewrite: Rewrite, depth: number): unknown {
  if (typeof value !== 'object' || value === null || depth > MAX_DEPTH) return value;
  if (Array.isArray(value)) {
    const items = value.map((item) => rewritten(item, rewrite, depth + 1));
    return items.some((item, index) => item !== value[index]) ? items : value;
  }
  const changed = Object.entries(value).flatMap(([field, member]) => {
    const next = isPhotoRef(field, member)
      ? (rewrite(member) ?? member)
      : rewritten(member, rewrite, depth + 1);
    return next === member ? [] : [[field, next]];
  });
  return changed.length === 0 ? value : { ...value, ...Object.fromEntries(changed) };
}

/** Looks for a photo address that passes the test, and stops at the first. */
export function somePhotoRef(value: unknown, test: (uri: string) => boolean, depth = 0): boolean {
  if (typeof value !== 'object' || value === null || depth > MAX_DEPTH) return false;
  if (Array.isArray(value)) return value.some((item) => somePhotoRef(item, test, depth + 1));
  return Object.entries(value).some(([field, member]) =>
    isPhotoRef(field, member) ? test(member) : somePhotoRef(member, test, depth + 1),
  );
}

function isPhotoRef(field: string, member: unknown): member is string {
  return typeof member === 'string' && PHOTO_URI_FIELDS.includes(field);
}

/** The photo addresses in a value, each once. */
export function photoRefsIn(value: unknown): string[] {
  const uris = new Set<string>();
  somePhotoRef(value, (uri) => {
    uris.add(uri);
    return false;
  });
  return [...uris];
}

/** The keys of the photos that a value refers to, each once. */
export function storedPhotoKeysIn(value: unknown, rootName: string = PHOTO_ROOT_NAME): string[] {
  const keys = new Set<string>();
  for (const uri of photoRefsIn(value)) {
    const key = storedPhotoKey(uri, rootName);
    if (key !== undefined) keys.add(key);
  }
  return [...keys];
}

/** Points the photo addresses of records from elsewhere at this phone's own files. */
export function rehomePhotoRefs<Value>(
  value: Value,
  rehome: (key: string, uri: string) => string | undefined,
  rootName: string = PHOTO_ROOT_NAME,
): Value {
  return mapPhotoRefs(value, (uri) => {
    const key = storedPhotoKey(uri, rootName);
    return key === undefined ? undefined : rehome(key, uri);
  });
}
