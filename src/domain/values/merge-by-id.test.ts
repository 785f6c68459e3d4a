/*
 * Merges two lists that share some ids and checks which version of each record survives and where
 * it stands.
 */
import { expect, test } from 'vitest';
import { mergeById } from './merge-by-id';

const record = (id: string, updatedAt: string, note: string, userEditedAt?: string) => ({
  id,
  updatedAt,
  note,
  userEditedAt,
});

test('the later edit of each record wins, and the existing one when they tie', () => {
  const existing = [
    record('p', '2025-01-01', 'existing'),
    record('q', '2025-01-05', 'existing'),
    record('r', '2025-01-05', 'existing'),
  ];
  const incoming = [
    // Changed last by the system, but edited last by the user.
    record('q', '2025-01-02', 'incoming', '2025-01-06'),
    record('r', '2025-01-05', 'incoming'),
    record('s', '2025-01-01', 'incoming'),
  ];
  // q keeps its place although its incoming version replaces it; only s, whose id is new, is added
  // at the end.
  expect(mergeById(existing, incoming).map(({ id, note }) => `${id} ${note}`)).toEqual([
    'p existing',
    'q incoming',
    'r existing',
    's incoming',
  ]);
});
