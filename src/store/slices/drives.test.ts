/*
 * Classifies detected drives on the real store and checks that the mileage log and the
 * confirmations stay in step, whichever side changes first.
 */
import { expect, test } from 'vitest';
import { applyRevertibly } from '../edits/revert';
import { startFresh, state } from '../test-store';

startFresh();

const drive = {
  id: 'd1',
  start: '2026-03-01T15:00:00.000Z',
  end: '2026-03-01T16:00:00.000Z',
  from: { lat: 30.2, lng: -97.7 },
  to: { lat: 31.5, lng: -97.1 },
  miles: 88.25,
};

test('a drive has a trip while it counts as business', () => {
  const trips = () => state().trips.map(({ id, shiftId, miles }) => ({ id, shiftId, miles }));
  state().addDetectedDrives([drive]);
  state().classifyDrive('d1', 'business', { shiftId: 's1' });
  // 88.25 miles is logged as 88.3, to one decimal. The trip id is built from the drive id, so
  // later decisions reach this same trip.
  expect(trips()).toEqual([{ id: 'drive:d1', shiftId: 's1', miles: 88.3 }]);

  state().classifyDrive('d1', 'business');
  // Without links the shift has to be overwritten with undefined; a merge that skipped it would
  // leave 's1'.
  expect(trips()).toEqual([{ id: 'drive:d1', shiftId: undefined, miles: 88.3 }]);

  state().classifyDrive('d1', 'personal');
  expect(trips()).toEqual([]);
  expect(state().driveConfirmations).toMatchObject([{ driveId: 'd1', classification: 'personal' }]);
  expect(state().deletedRecords.trips).toMatchObject([{ id: 'drive:d1' }]);

  state().unclassifyDrive('d1');
  expect(state().driveConfirmations).toEqual([]);
});

test('deleting its trip from the mileage log makes a drive undecided again', () => {
  state().addDetectedDrives([drive, { ...drive, id: 'd2' }]);
  state().classifyDrive('d1', 'business');
  state().classifyDrive('d2', 'personal');
  const { driveConfirmations } = state();
  const undo = applyRevertibly(() => state().deleteTrip('drive:d1'));
  expect(state().driveConfirmations).toMatchObject([{ driveId: 'd2' }]);

  undo();
  expect(state().trips).toMatchObject([{ id: 'drive:d1' }]);
  // arrayContaining ignores order and extra entries, so the length is checked too. The restored
  // decision may come back at another place.
  expect(state().driveConfirmations).toHaveLength(2);
  expect(state().driveConfirmations).toEqual(expect.arrayContaining(driveConfirmations));
});
