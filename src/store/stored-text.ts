import { PERSISTED_STORE_VERSION } from '@/domain/storage/migrations';
import { idle } from '@/platform/idle';
import { SAVED_KEYS, type SavedState } from './saved-keys';

// Writing out ten years of records takes a phone a second, and even joining their 60,000 texts a
// tenth of that. But records never change, they are replaced. So they are written out in blocks of
// neighbours, and a save writes only the blocks in which something is new since the last one.

/** The records of one block: a few milliseconds of work on a slow phone. */
const BLOCK_SIZE = 256;

/** Smaller blocks are joined with their neighbours when one of those is written anew. */
const SMALL_BLOCK = BLOCK_SIZE / 2;

type Block = { readonly records: readonly object[]; readonly text: string };

/** By their first record, so that a block is found again wherever its records have moved. */
const blocks = new WeakMap<object, Block>();

/** The texts of settings and of lists without records, which are short. */
const texts = new WeakMap<object, string>();

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

function knownBlock(list: readonly object[], start: number): Block | undefined {
  const block = blocks.get(list[start]!);
  if (!block) return undefined;
  // Tens of thousands of comparisons for each save: a callback for each would take twice as long.
  const { records } = block;
  for (let at = 0; at < records.length; at += 1) {
    if (records[at] !== list[start + at]) return undefined;
  }
  return block;
}

/** Ends where a block begins that can be taken over, so that one new record moves no others. */
function newBlock(list: readonly object[], start: number): Block {
  let end = start + 1;
  for (; end < list.length && end < start + BLOCK_SIZE; end += 1) {
    const record = list[end]!;
    if ((blocks.get(record)?.records.length ?? 0) >= SMALL_BLOCK) break;
    blocks.delete(record);
  }
  const records = list.slice(start, end);
  const block = { records, text: JSON.stringify(records).slice(1, -1) };
  // No list mixes records and other values, but one that did must still be saved.
  if (isObject(list[start])) blocks.set(list[start], block);
  return block;
}

function textOf(value: unknown): string {
  // A value that has no text, as a missing one, would leave a hole and spoil the whole file.
  if (!isObject(value)) return JSON.stringify(value) ?? 'null';
  let text = texts.get(value);
  if (text === undefined) {
    text = JSON.stringify(value);
    texts.set(value, text);
  }
  return text;
}

/** Makes the text of the state, and stops whenever it had to write more than a block. */
function* writeOut(state: SavedState): Generator<void, string> {
  // The same comma parts elements and members on every level. So one join makes the whole text,
  // which may be tens of megabytes long and dear to copy once more.
  const parts: string[] = [];
  let written = 0;
  for (const key of SAVED_KEYS) {
    const value: unknown = state[key];
    if (!Array.isArray(value) || !isObject(value[0])) {
      if (value !== undefined) parts.push(`"${key}":${textOf(value)}`);
      continue;
    }
    const first = parts.length;
    for (let at = 0; at < value.length; ) {
      const known = knownBlock(value, at);
      const block = known ?? newBlock(value, at);
      parts.push(block.text);
      at += block.records.length;
      if (!known) written += block.records.length;
      if (written <= BLOCK_SIZE) continue;
      written = 0;
      yield;
    }
    parts[first] = `"${key}":[${parts[first]}`;
    parts[parts.length - 1] += ']';
  }
  parts[0] = `{"state":{${parts[0]}`;
  parts[parts.length - 1] += '}';
  parts.push(`"version":${PERSISTED_STORE_VERSION}}`);
  return parts.join(',');
}

/** The text under which a state is stored. */
export function storedText(state: SavedState): string {
  const writing = writeOut(state);
  for (;;) {
    const step = writing.next();
    if (step.done) return step.value;
  }
}

/** `storedText` with pauses in which the app answers touches, should many records be new. */
export async function storedTextInSteps(state: SavedState): Promise<string> {
  const writing = writeOut(state);
  for (;;) {
    const step = writing.next();
    if (step.done) return step.value;
    await idle.next();
  }
}
