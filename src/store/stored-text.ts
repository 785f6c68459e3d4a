import { PERSISTED_STORE_VERSION } from '@/domain/storage/migrations';
import { idle } from '@/platform/idle';
import { SAVED_KEYS, type SavedState } from './saved-keys';

// Writing out ten years of records takes a phone a second. But records never change, they are
// replaced, so each is written out once, and a save only for what is new since the last one.
const texts = new WeakMap<object, string>();

function textOf(value: unknown): string {
  // A value that has no text, as a missing one, would leave a hole and spoil the whole file.
  if (typeof value !== 'object' || value === null) return JSON.stringify(value) ?? 'null';
  let text = texts.get(value);
  if (text === undefined) {
    text = JSON.stringify(value);
    texts.set(value, text);
  }
  return text;
}

/** The text under which a state is stored. */
export function storedText(state: SavedState): string {
  // The same comma parts elements and members on every level. So one join makes the whole text,
  // which may be tens of megabytes long and dear to copy once more.
  const parts: string[] = [];
  const addList = (key: string, list: readonly unknown[]) => {
    const first = parts.length;
    list.forEach((element) => parts.push(textOf(element)));
    parts[first] = `"${key}":[${parts[first]}`;
    parts[parts.length - 1] += ']';
  };
  for (const key of SAVED_KEYS) {
    const value: unknown = state[key];
    if (Array.isArray(value) && value.length > 0) addList(key, value);
    else if (value !== undefined) parts.push(`"${key}":${textOf(value)}`);
  }
  parts[0] = `{"state":{${parts[0]}`;
  parts[parts.length - 1] += '}';
  parts.push(`"version":${PERSISTED_STORE_VERSION}}`);
  return parts.join(',');
}

/** Records that are written out between two pauses: a few milliseconds of work on a slow phone. */
const STEP = 200;

/** `storedText` with pauses in which the app answers touches, should many records be new. */
export async function storedTextInSteps(state: SavedState): Promise<string> {
  let written = 0;
  for (const key of SAVED_KEYS) {
    const value: unknown = state[key];
    if (!Array.isArray(value)) continue;
    for (const element of value) {
      if (typeof element !== 'object' || element === null || texts.has(element)) continue;
      textOf(element);
      written += 1;
      if (written % STEP === 0) await idle.next();
    }
  }
  return storedText(state);
}
