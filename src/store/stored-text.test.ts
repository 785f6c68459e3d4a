/*
 * Applies 300 pseudo-random edits to one list of hospitals and after each compares the bytes of
 * `storedText` with a plain `JSON.stringify` of the same state. Blocks cached by earlier saves
 * carry over, so a stale or misplaced one shows up as a difference.
 */
import { expect, it } from 'vitest';
import { PERSISTED_STORE_VERSION } from '@/domain/storage/migrations';
import { SAVED_KEYS } from './saved-keys';
import { initialState } from './store';
import { storedText } from './stored-text';

it('is that of the whole state, however its records change, move and go between saves', () => {
  // The same choices in every run.
  let seed = 7;
  // From 7 the seed becomes 337,897, so a first `below(10)` gives 7. Products stay under 2^53 and
  // so exact.
  const below = (limit: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % limit;
  };
  let records = 0;
  const times = { createdAt: '2026-03-02T16:00:00.000Z', updatedAt: '2026-03-02T16:00:00.000Z' };
  // The lone surrogate at the end has no UTF-8 form, but `JSON.stringify` writes it as an escape.
  const record = () => ({ ...times, id: `h${(records += 1)}`, name: 'A, "B" [C] 🩺 \ud83e' });
  type Record = ReturnType<typeof record>;
  const changes: readonly ((list: Record[]) => Record[])[] = [
    (list) => [record(), ...list],
    (list) => [...list, record()],
    (list) => list.toSpliced(below(list.length), 1),
    (list) => list.toSpliced(below(list.length), 1, record()),
    (list) => list.toSpliced(below(list.length), below(400)),
    (list) => list.toSpliced(below(list.length), 0, ...Array.from({ length: 300 }, record)),
    (list) => [...list.slice(below(list.length)), record(), ...list],
    (list) => list.toReversed(),
  ];

  let hospitals = Array.from({ length: 2_000 }, record);
  for (let save = 0; save < 300; save += 1) {
    // Small changes are the rule, as in use, so that many blocks are taken over.
    const kinds = below(10) === 0 ? changes.length : 4;
    hospitals = changes[below(kinds)]!(hospitals).slice(0, 3_000);
    // On an empty list the next change would call `below(0)`, which is NaN.
    if (hospitals.length === 0) hospitals = [record()];
    const state = { ...initialState, hospitals };
    // `JSON.stringify` drops undefined values, just as `writeOut` skips them.
    const saved = Object.fromEntries(SAVED_KEYS.map((key) => [key, state[key]]));
    const text = JSON.stringify({ state: saved, version: PERSISTED_STORE_VERSION });
    expect(Buffer.from(text).equals(storedText(state))).toBe(true);
  }
});
