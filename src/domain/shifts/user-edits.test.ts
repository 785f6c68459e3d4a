/*
 * Follows the list of user-edited fields through successive saves: when it starts empty, when it
 * is left out, and how it grows.
 */
import { expect, test } from 'vitest';
import type { Shift } from '../records/shift';
import { withUserEdits } from './user-edits';

const NOW = '2025-03-05T10:00:00.000Z';

test('remembers which fields the user changed', () => {
  const stored: Shift = {
    id: 's1',
    createdAt: NOW,
    updatedAt: NOW,
    title: 'Night',
    start: '2025-03-05T10:00:00.000Z',
    end: '2025-03-05T22:00:00.000Z',
    location: 'Harbor',
    source: 'google',
  };
  const same = {
    ...stored,
    title: ' Night ',
    end: '2025-03-05T16:00:00-06:00',
    type: 'day',
  } as const;
  // Nothing counts as changed: titles are compared trimmed, 16:00 at -06:00 is 22:00 UTC, and a
  // new type alone is not recorded.
  expect(withUserEdits(stored, same)).toEqual({ ...same, userEditedFields: [] });
  const former = { ...stored, userEditedAt: NOW };
  // An earlier edit without a list gets none now, and the very same object comes back.
  expect(withUserEdits(former, same)).toBe(same);
  expect(withUserEdits(undefined, stored)).toBe(stored);

  const changed = { ...stored, location: undefined, start: '2025-03-05T11:00:00.000Z' };
  const edited = withUserEdits({ ...stored, userEditedFields: ['type'] }, changed);
  expect(edited.userEditedFields).toEqual(['start', 'location', 'type']);
  // Restoring the old values removes nothing, because the previous list is merged in first.
  expect(withUserEdits(edited, stored).userEditedFields).toEqual(['start', 'location', 'type']);
});
