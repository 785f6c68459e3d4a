import { expect, test } from 'vitest';
import { mergeAssignments } from './merge-rules';
import { withLaterParts, withPartTimes } from './record-parts';

const at = (hour: number) => `2026-03-10T0${hour}:00:00.000Z`;

test('a note that the last version of the app enters takes no per diem back', () => {
  const made = { id: 'block', createdAt: at(1), updatedAt: at(1), userEditedAt: at(1) };
  const edited = (hour: number) => ({ ...made, updatedAt: at(hour), userEditedAt: at(hour) });
  const perDiem = { enabled: true };
  const present = withPartTimes({ ...edited(2), perDiem }, made, mergeAssignments);
  // It counted the per diem to the rest, which it left alone.
  const former = {
    ...edited(3),
    notes: 'Gate 4',
    partsEditedAt: { of: at(3), pay: at(1), rest: at(1) },
  };
  const joined = { perDiem, notes: 'Gate 4' };
  expect(withLaterParts(present, former, mergeAssignments)).toMatchObject([joined, joined]);
  expect(withLaterParts(former, present, mergeAssignments)).toMatchObject([joined, joined]);

  // Where it has changed the rest, that is the last word on the per diem, too.
  const ended = { ...former, partsEditedAt: { of: at(3), pay: at(1), notes: at(1) } };
  const [own] = withLaterParts(present, ended, mergeAssignments);
  expect(own).not.toHaveProperty('perDiem');
});
