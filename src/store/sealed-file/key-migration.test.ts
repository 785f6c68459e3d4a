/*
 * Runs `runKeyMigration` against a store in memory and compares both the result and what is left
 * under each name. The table covers each status, and scripted answers make a single read, write or
 * removal fail or give another value.
 */
import { describe, expect, it } from 'vitest';
import { runKeyMigration, type ValueStore } from './key-migration';

const RENAME = { legacy: 'old', current: 'new' };

/** Values in memory; `answers` replaces the answers of single calls, such as "read old 2". */
function values(stored: Record<string, string>, answers: Record<string, string | Error> = {}) {
  const left = new Map(Object.entries(stored));
  const calls = new Map<string, number>();
  const answer = (call: string) => {
    // Calls are counted by kind and name, starting at 1. "read old 1" is the first look at the old
    // name and "read old 2" the confirming read before the copy; "read new 2" is the read that
    // checks the copy.
    const count = (calls.get(call) ?? 0) + 1;
    calls.set(call, count);
    const given = answers[`${call} ${count}`];
    // Thrown before the map is touched, so a failed write stores nothing and a failed removal
    // deletes nothing.
    if (given instanceof Error) throw given;
    return given;
  };
  const store: ValueStore = {
    // A scripted text replaces only what this read returns; the map keeps its value. With `??`, a
    // stored empty text is returned as it is and doesn't turn into null.
    read: async (name) => answer(`read ${name}`) ?? left.get(name) ?? null,
    async write(name, value) {
      // Only an error matters here: a scripted text for a write or a removal has no effect.
      answer(`write ${name}`);
      left.set(name, value);
    },
    async remove(name) {
      answer(`remove ${name}`);
      left.delete(name);
    },
  };
  return { store, left: () => Object.fromEntries(left) };
}

const busy = new Error('busy');

describe('carrying a value over to its new name', () => {
  // Each row holds a title, the values stored at first, the scripted answers, the expected result
  // and the values expected to remain.
  it.each([
    ['nothing stored', {}, {}, { status: 'fresh', name: 'new' }, {}],
    [
      'the same under both',
      { old: 'a', new: 'a' },
      {},
      { status: 'current', name: 'new' },
      { new: 'a' },
    ],
    [
      'two values',
      { old: 'a', new: 'b' },
      {},
      { status: 'current', name: 'new' },
      { old: 'a', new: 'b' },
    ],
    [
      'an empty value counts',
      { old: 'a', new: '' },
      {},
      { status: 'current', name: 'new' },
      { old: 'a', new: '' },
    ],
    ['the old value', { old: 'a' }, {}, { status: 'migrated', name: 'new' }, { new: 'a' }],
    [
      'the old value, read differently the second time',
      { old: 'a' },
      { 'read old 2': 'b' },
      { status: 'kept-legacy', name: 'old', error: 'legacy value read back differently' },
      { old: 'a' },
    ],
    [
      'a copy that reads back differently',
      { old: 'a' },
      { 'read new 2': 'b' },
      { status: 'kept-legacy', name: 'old', error: 'copy did not read back intact' },
      { old: 'a' },
    ],
    [
      'a copy that fails',
      { old: 'a' },
      { 'write new 1': busy },
      { status: 'kept-legacy', name: 'old', error: 'copy failed: busy' },
      { old: 'a' },
    ],
    [
      'an old value that can not be removed',
      { old: 'a' },
      { 'remove old 1': busy },
      { status: 'migrated', name: 'new', error: 'legacy delete failed: busy' },
      { old: 'a', new: 'a' },
    ],
    [
      'an unreadable new name',
      { old: 'a', new: 'b' },
      { 'read new 1': busy },
      { status: 'unavailable', error: 'read new failed: busy' },
      { old: 'a', new: 'b' },
    ],
    [
      'an unreadable old name',
      { old: 'a' },
      { 'read old 1': busy },
      { status: 'unavailable', error: 'read old failed: busy' },
      { old: 'a' },
    ],
    [
      'an unreadable old name beside a new value',
      { new: 'b' },
      { 'read old 1': busy },
      { status: 'current', name: 'new', error: 'read old failed: busy' },
      { new: 'b' },
    ],
  ])('%s', async (_, stored, answers, result, left) => {
    const { store, left: leftover } = values(stored, answers);
    // `toEqual` ignores keys that are undefined, but an unexpected `error` text still fails the
    // row.
    expect(await runKeyMigration(store, RENAME)).toEqual(result);
    // The result alone wouldn't show a lost value or a bad copy left under the new name.
    expect(leftover()).toEqual(left);
  });
});
