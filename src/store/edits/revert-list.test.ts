/*
 * Tests undoing one change to a list when more may have happened since. revertList gets the list
 * before the change, the list after it and the list as it is now, and takes back only what differs
 * between the first two.
 */
import { expect, it } from 'vitest';
import { revertList } from './revert-list';

type Item = {
  id?: string;
  text: string;
  paid?: boolean;
  note?: string;
  updatedAt?: string;
  userEditedAt?: string;
};

const NOW = '2025-03-03T12:00:00.000Z';
const a: Item = { id: 'a', text: 'a', updatedAt: '2025-01-01T00:00:00.000Z' };
const b: Item = { id: 'b', text: 'b' };
const c: Item = { id: 'c', text: 'c' };
const edited = { ...a, text: 'edited', paid: true };
/**
 * A record put back carries the moment of the undo, not its old time.
 */
const restoredA = { ...a, updatedAt: NOW, userEditedAt: NOW };
const laterB = { ...b, text: 'later' };
const nameless: Item = { text: 'no id' };

// The lists in each row are before, after, now and the expected result. In the second row the text
// goes back and 'paid' disappears, while the later note stays.
it.each<[string, Item[], Item[], Item[], Item[]]>([
  ['an edited record is as it was', [a, b], [edited, b], [edited, b], [restoredA, b]],
  [
    'what was changed later in the same record stays',
    [a],
    [edited],
    [{ ...edited, note: 'later' }],
    [{ ...restoredA, note: 'later' }],
  ],
  ['a removed record comes back at the end', [a, b], [b], [b], [b, restoredA]],
  ['an added record goes, whatever became of it', [a], [a, b], [a, laterB], [a]],
  ['what others did since stays', [a, b], [edited, b], [edited, laterB, c], [restoredA, laterB, c]],
  ['a removed record that is back stays as it is', [b], [], [laterB], [laterB]],
  ['an edited record that was removed later stays away', [a, b], [edited, b], [b], [b]],
  ['records without an id go back as a whole', [nameless], [nameless, nameless], [], [nameless]],
  ['added records without an id go', [], [nameless], [nameless], []],
])('%s', (_, before, after, now, reverted) => {
  expect(revertList(before, after, now, NOW)).toEqual(reverted);
});

// The share has no updatedAt, and the undo adds none: only userEditedAt is set.
it('marks a share that is put back as edited: another phone may know the change by now', () => {
  const share = { id: 's', createdAt: '2025-01-01T00:00:00.000Z', reimbursement: 'submitted' };
  const paid = { ...share, reimbursement: 'reimbursed', userEditedAt: '2025-03-02T12:00:00.000Z' };
  expect(revertList([share], [paid], [paid], NOW)).toEqual([{ ...share, userEditedAt: NOW }]);
});

// A new list around the same record counts as untouched, too.
it('leaves a list that the change did not touch as it is now', () => {
  const before = [a];
  const now = [edited, b];
  expect(revertList(before, before, now, NOW)).toBe(now);
  expect(revertList(before, [a], now, NOW)).toBe(now);
});
