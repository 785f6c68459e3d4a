/*
 * Checks which accepted candidates become new shifts, and under which ids, given the shifts that
 * are stored already. The cases share one event with its candidate and its shift, and vary copies
 * of them.
 */
import { describe, expect, it } from 'vitest';
import { candidateOf, eventOf, NOW, shiftOf } from '../test-world/records';
import { shiftsToAccept } from './candidates';

const event = eventOf();
const shift = shiftOf(event);

describe('accepting candidates', () => {
  const candidate = candidateOf(event);

  it('makes one shift of an event in two calendars', () => {
    const copy = candidateOf({ ...event, calendarId: 'home' });
    expect(shiftsToAccept([candidate, copy], [], NOW)).toMatchObject([
      { id: 'shift_google_g1', sourceLinks: ['google:home:g1', 'google:work:g1'] },
    ]);
  });

  it('makes no second shift, not even of a deleted one', () => {
    expect(shiftsToAccept([candidate], [{ ...shift, deletedAt: NOW }], NOW)).toEqual([]);
    // The stored shift still has the id `shift_google_g1`, so the candidate of g2 can only be
    // matched by the event that the shift follows now.
    const followed = { ...shift, externalId: 'g2' };
    const target = candidateOf(eventOf({ externalId: 'g2' }));
    expect(shiftsToAccept([target], [followed], NOW)).toEqual([]);
  });

  it('makes a new shift of an event that came back after its shift had followed another', () => {
    const followed = { ...shift, externalId: 'g2' };
    const added = { id: 'shift_google_g1_2', externalId: 'g1' };
    // The id without a number is held by the shift that now follows g2, so `freeId` starts at 2.
    expect(shiftsToAccept([candidate], [followed], NOW)).toMatchObject([added]);
    // On another phone, the id may be that of an event which the shift never had.
    const parted = { ...followed, sourceLinks: ['google:work:g2'] };
    expect(shiftsToAccept([candidate], [parted], NOW)).toMatchObject([added]);
  });
});
