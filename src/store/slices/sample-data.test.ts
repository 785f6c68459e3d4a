/*
 * Checks that taking the demo data away drops a sample trip from its list and leaves a tombstone,
 * while a sample shift stays in its list, marked with `deletedAt`.
 */
import { expect, test } from 'vitest';
import { LATER, NOW, setClock, startFresh, state } from '../test-store';

startFresh();

test('removed sample records leave tombstones, and shifts stay in their list', () => {
  const trip = {
    date: '2026-02-10',
    from: 'Austin',
    to: 'Waco',
    miles: 102,
    purpose: 'Shift',
    roundTrip: false,
  };
  const shift = {
    title: 'ER',
    start: '2026-02-10T13:00:00.000Z',
    end: '2026-02-11T01:00:00.000Z',
    source: 'manual',
  } as const;
  // The same input is saved twice, so only the ids tell the sample from the user's own record.
  const [sample, own] = [state().saveTrip(trip), state().saveTrip(trip)];
  const [sampleShift, ownShift] = [state().saveShift(shift), state().saveShift(shift)];
  state().setSampleSeed({ seededAt: NOW, ids: [sample, sampleShift], calendar: false });

  // Moves the clock on, so that the time of removal differs from that of the saves.
  setClock(LATER);
  state().removeSampleRecords({ trips: [sample], shifts: [sampleShift] });
  expect(state().trips).toMatchObject([{ id: own }]);
  expect(state().deletedRecords).toMatchObject({ trips: [{ id: sample, deletedAt: LATER }] });
  expect(state().shifts).toMatchObject([{ id: sampleShift, deletedAt: LATER }, { id: ownShift }]);
  expect(state().shifts[1]?.deletedAt).toBeUndefined();
  expect(state().sampleSeed).toBeNull();
});
