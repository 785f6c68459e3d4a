import { PERSISTED_STORE_VERSION } from '@/domain/storage/migrations';
import type { Snapshot } from '@/domain/values/snapshot';
import { joinBytes, type Bytes } from '@/platform/bytes';
import { idle } from '@/platform/idle';
import { SAVED_KEYS, type SavedState } from './saved-keys';

// Writing out ten years of records takes a phone a second, and even joining their 60,000 texts a
// tenth of that. But records never change, they are replaced. So they are written out in blocks of
// neighbours, and a save writes only the blocks in which something is new since the last one. They
// are kept as they will be sealed, in UTF-8: what is left to do for all of them is to copy bytes.

/** The records of one block: a few milliseconds of work on a slow phone. */
const BLOCK_SIZE = 256;

/** Smaller blocks are joined with their neighbours when one of those is written anew. */
const SMALL_BLOCK = BLOCK_SIZE / 2;

/** The bytes are used by many saves, so nobody may change them. */
type Block = { readonly records: readonly object[]; readonly bytes: Bytes };

/** By their first record, so that a block is found again wherever its records have moved. */
const blocks = new WeakMap<object, Block>();

/** The texts of settings and of lists without records, which are short. */
const texts = new WeakMap<object, Bytes>();

/** The texts before and after the state. */
type Frame = readonly [string, string];

const encoder = new TextEncoder();
const utf8 = (text: string): Bytes => encoder.encode(text);
const COMMA = utf8(',');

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
  // No character is cut in two: what would be half of one is written as an escape.
  const block = { records, bytes: utf8(JSON.stringify(records)).subarray(1, -1) };
  // No list mixes records and other values, but one that did must still be saved.
  if (isObject(list[start])) blocks.set(list[start], block);
  return block;
}

function bytesOf(value: unknown): Bytes {
  // A value that has no text, as a missing one, would leave a hole and spoil the whole file.
  if (!isObject(value)) return utf8(JSON.stringify(value) ?? 'null');
  let bytes = texts.get(value);
  if (!bytes) {
    bytes = utf8(JSON.stringify(value));
    texts.set(value, bytes);
  }
  return bytes;
}

/** Writes out what a state holds under these keys, and stops whenever that was more than a block. */
function* writeOut(
  state: Snapshot,
  keys: readonly string[],
  [before, after]: Frame,
): Generator<void, Bytes> {
  const parts: Bytes[] = [utf8(before)];
  let written = 0;
  let separator = '{';
  for (const key of keys) {
    const value = state[key];
    if (value === undefined) continue;
    parts.push(utf8(`${separator}${JSON.stringify(key)}:`));
    separator = ',';
    if (!Array.isArray(value) || !isObject(value[0])) {
      parts.push(bytesOf(value));
      continue;
    }
    parts.push(utf8('['));
    for (let at = 0; at < value.length;) {
      const known = knownBlock(value, at);
      const block = known ?? newBlock(value, at);
      if (at > 0) parts.push(COMMA);
      parts.push(block.bytes);
      at += block.records.length;
      if (!known) written += block.records.length;
      if (written <= BLOCK_SIZE) continue;
      written = 0;
      yield;
    }
    parts.push(utf8(']'));
  }
  parts.push(utf8(`${separator === '{' ? '{}' : '}'}${after}`));
  return joinBytes(parts);
}

/** So many bytes take a moment to be copied. */
const MANY_BYTES = 1_000_000;

async function inSteps(writing: Generator<void, Bytes>): Promise<Bytes> {
  let step = writing.next();
  while (!step.done) {
    await idle.next();
    step = writing.next();
  }
  // They were just joined, and are copied again to be sealed.
  if (step.value.length > MANY_BYTES) await idle.next();
  return step.value;
}

const STORED: Frame = ['{"state":', `,"version":${PERSISTED_STORE_VERSION}}`];

/** The text under which a state is stored, in UTF-8. */
export function storedText(state: SavedState): Bytes {
  const writing = writeOut(state, SAVED_KEYS, STORED);
  for (;;) {
    const step = writing.next();
    if (step.done) return step.value;
  }
}

/** `storedText` with pauses in which the app answers touches, should many records be new. */
export function storedTextInSteps(state: SavedState): Promise<Bytes> {
  return inSteps(writeOut(state, SAVED_KEYS, STORED));
}

/** The JSON text of a backup state between two others. Writes only what the last save did not. */
export function backupTextInSteps(state: Snapshot, frame: Frame = ['', '']): Promise<Bytes> {
  return inSteps(writeOut(state, Object.keys(state), frame));
}
