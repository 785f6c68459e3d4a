/*
 * Checks the calculations and record changes around a detected drive: distances, the mileage trip
 * made from a business decision, the search for a trip typed by hand, and the reading of stored
 * state. One drive and one business decision about it serve most tests, each of which varies a
 * field or two. The link between a drive and its trip is the trip's id, the drive's id behind
 * "drive:", and several tests depend on it.
 */
import { describe, expect, it, test } from 'vitest';
import type { DetectedDrive, DriveConfirmation, DrivePlace } from '../records/drive';
import { distanceMeters, formatCoordinates, metersToMiles } from './coordinates';
import { confirmDrive, reconcileDriveConfirmations, setRouteRuleChoice } from './drive-decisions';
import { confirmedDrivesToTrips, confirmedDriveToTrip, tripTypedFor } from './drive-trips';
import { mergeDetectedDrives, parseStoredDriveState, upsertDrivePlaces } from './stored-drives';

const NOW = '2026-03-02T10:00:00.000Z';
/**
 * Starts at 05:30 UTC on March 1. The tests expect February 28 as its day, so they need a time
 * zone more than five and a half hours behind UTC.
 */
const drive: DetectedDrive = {
  id: 'd1',
  start: '2026-03-01T05:30:00.000Z',
  end: '2026-03-01T06:10:00.000Z',
  from: { lat: 30.2, lng: -97.7 },
  to: { lat: 31.5, lng: -97.1 },
  miles: 88.25,
};
const confirmation: DriveConfirmation = {
  driveId: 'd1',
  classification: 'business',
  confirmedAt: NOW,
};
const place = (hospitalId: string, lat: number, label?: string): DrivePlace => ({
  hospitalId,
  coordinates: { lat, lng: -97.1 },
  label,
});

test('distances follow the earth, also to its other side', () => {
  expect(distanceMeters(drive.from, drive.from)).toBe(0);
  expect(distanceMeters({ lat: 0, lng: 0 }, { lat: 1, lng: 0 })).toBeCloseTo(111_195, -1);
  // These points are exactly opposite, half the way around the earth, where the haversine reaches
  // 1. A precision of -2 allows 50 meters of difference, and the -1 above allows 5.
  expect(distanceMeters({ lat: 45, lng: 0 }, { lat: -45, lng: 180 })).toBeCloseTo(20_015_114, -2);
  expect(metersToMiles(16_093.44)).toBeCloseTo(10);
  // Both numbers round away from zero in the third decimal, also the negative one, which lies
  // exactly halfway.
  expect(formatCoordinates({ lat: 12.3456, lng: -98.0625 })).toBe('12.346, -98.063');
});

describe('the trip of a business drive', () => {
  it('takes its day from the phone and the names of its ends from what is nearest', () => {
    // Measured from the end at 31.5 degrees, the first place is about 1,100 meters off and out of
    // reach. The second lies right there but has a blank label, so the choice is between about 445
    // and 222 meters, and the nearer one gives its name without the spaces around it.
    const places = [
      place('far', 31.51, 'Too far away'),
      place('unnamed', 31.5, '  '),
      place('near', 31.504, 'Near'),
      place('nearest', 31.502, ' Mercy Waco '),
    ];
    expect(confirmedDriveToTrip(drive, { ...confirmation, purpose: ' ' }, places)).toEqual({
      ok: true,
      value: {
        id: 'drive:d1',
        createdAt: NOW,
        updatedAt: NOW,
        userEditedAt: NOW,
        date: '2026-02-28',
        // Its coordinates, which payers would read, may be those of the user's home.
        from: 'Unnamed place',
        to: 'Mercy Waco',
        miles: 88.3,
        purpose: 'Business drive',
        roundTrip: false,
        notes: 'Logged from a detected drive',
      },
    });
  });

  it("prefers the user's own words", () => {
    // The blank label for the start counts as none, and without places the end falls back to the
    // general name.
    const own = { purpose: 'Night shift', toLabel: ' Waco ER ', fromLabel: ' ', shiftId: 's1' };
    const trip = confirmedDriveToTrip(drive, { ...confirmation, ...own }, []);
    expect(trip).toMatchObject({
      value: { purpose: 'Night shift', to: 'Waco ER', from: 'Unnamed place', shiftId: 's1' },
    });
  });

  it('exists for no other drive', () => {
    const personal: DriveConfirmation = { ...confirmation, classification: 'personal' };
    expect(confirmedDriveToTrip(drive, personal, [])).toMatchObject({ error: 'not_business' });
    expect(confirmedDriveToTrip({ ...drive, id: 'd2' }, confirmation, [])).toMatchObject({
      error: 'drive_mismatch',
    });
    // Only the last of these makes a trip: the first is personal and the second has no drive in
    // the list.
    const decisions = [personal, { ...confirmation, driveId: 'gone' }, confirmation];
    expect(confirmedDrivesToTrips([drive], decisions, [])).toMatchObject([{ id: 'drive:d1' }]);
  });

  it('takes the decision with it when it is deleted', () => {
    const personal: DriveConfirmation = {
      ...confirmation,
      driveId: 'd2',
      classification: 'personal',
    };
    // The new decision goes to the end of the list instead of taking the place of the old one.
    const confirmations = confirmDrive([confirmation, personal], { ...confirmation, purpose: 'x' });
    expect(confirmations).toEqual([personal, { ...confirmation, purpose: 'x' }]);
    // With nothing to take back, the very same list must return, hence toBe. In the next check the
    // bare id of the drive is not the id of its trip, so the business decision goes, while the
    // personal one needs no trip.
    expect(reconcileDriveConfirmations(confirmations, [{ id: 'drive:d1' }])).toBe(confirmations);
    expect(reconcileDriveConfirmations(confirmations, [{ id: 'd1' }])).toEqual([personal]);
  });
});

test('a trip that was typed for the day of a drive, about as far, is found', () => {
  const result = confirmedDriveToTrip(drive, confirmation, []);
  const own = result.ok ? result.value : undefined;
  // The drive's own trip comes first in the list and matches in miles, but its id marks it as made
  // from the drive, so it is skipped.
  const typed = { ...own!, id: 'trip_1', miles: 90, roundTrip: true };
  expect(tripTypedFor(drive, [own!, typed])).toBe(typed);
  // Twice 88.25 is 176.5, and 180 is within a fifth of that. The 12 miles below are far from both
  // the single and the double way.
  expect(tripTypedFor(drive, [{ ...typed, miles: 180, roundTrip: false }])).toBeDefined();
  expect(tripTypedFor(drive, [{ ...typed, miles: 12 }])).toBeUndefined();
  expect(tripTypedFor(drive, [{ ...typed, date: '2026-03-02' }])).toBeUndefined();
});

test('what is known of a drive, a place or a route is replaced, not doubled', () => {
  const longer = { ...drive, miles: 90 };
  const other = { ...drive, id: 'd2' };
  // The replacement moves to the end, as it does for places and route choices below.
  expect(mergeDetectedDrives([drive, other], [longer])).toEqual([other, longer]);
  const moved = place('h1', 32);
  expect(upsertDrivePlaces([place('h1', 31), place('h2', 31)], [moved])).toEqual([
    place('h2', 31),
    moved,
  ]);
  const choice = (routeKey: string, enabled: boolean) => ({ routeKey, enabled, decidedAt: NOW });
  expect(setRouteRuleChoice([choice('a', true), choice('b', true)], choice('a', false))).toEqual([
    choice('b', true),
    choice('a', false),
  ]);
});

test('a stored drive that makes no sense costs no other drive', () => {
  const backwards = { ...drive, end: '2026-03-01T05:00:00.000Z' };
  const stored = { trips: [], drives: [backwards, drive], driveRouteChoices: {} };
  // The backwards drive is dropped and reported with its index, while the drive after it is kept.
  // A value that is no list at all is left out of the state under its key, and its issue has no
  // index.
  const { state, issues } = parseStoredDriveState(stored);
  expect(state).toEqual({ trips: [], drives: [drive] });
  expect(issues).toEqual([
    {
      key: 'drives',
      index: 0,
      message: expect.stringMatching(/A drive cannot end before it starts[^]*end/),
      value: backwards,
    },
    { key: 'driveRouteChoices', message: 'Expected an array', value: {} },
  ]);
});
