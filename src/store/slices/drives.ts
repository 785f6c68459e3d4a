/*
 * Keeps detected drives, the user's decision on each, and the places and route choices around
 * them. Detection adds drives; a decision is stored first and then carried over to the mileage
 * slice, which owns the trips, by saving or deleting one trip. The way back is
 * reconcileDriveTrips, which compares two states and drops decisions whose trip has gone.
 */
import {
  confirmDrive,
  reconcileDriveConfirmations,
  setRouteRuleChoice,
  unconfirmDrive,
} from '@/domain/drives/drive-decisions';
import { confirmedDriveToTrip, driveTripId } from '@/domain/drives/drive-trips';
import { mergeDetectedDrives, upsertDrivePlaces } from '@/domain/drives/stored-drives';
import type {
  DetectedDrive,
  DriveClassification,
  DriveConfirmation,
  DrivePlace,
  RouteKey,
  RouteRuleChoice,
} from '@/domain/records/drive';
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
import type { CreateSlice } from '../slice';
import type { StoreState } from '../state';

/** What the user was driving to or from. */
export type DriveLinks = Pick<DriveConfirmation, 'shiftId' | 'assignmentId'>;

export type DrivesSlice = {
  drives: DetectedDrive[];
  /** What the user decided, at most once for each drive. */
  driveConfirmations: DriveConfirmation[];
  drivePlaces: DrivePlace[];
  driveRouteChoices: RouteRuleChoice[];
  addDetectedDrives(drives: readonly DetectedDrive[], places?: readonly DrivePlace[]): void;
  /** A business drive becomes a trip in the mileage log; a personal one has none. */
  classifyDrive(driveId: Id, classification: DriveClassification, links?: DriveLinks): void;
  unclassifyDrive(driveId: Id): void;
  setRouteRule(routeKey: RouteKey, enabled: boolean): void;
};

export const createDrivesSlice: CreateSlice<DrivesSlice> = (set, get) => ({
  drives: [],
  driveConfirmations: [],
  drivePlaces: [],
  driveRouteChoices: [],

  addDetectedDrives: (drives, places = []) =>
    set((state) => ({
      drives: mergeDetectedDrives(state.drives, drives),
      drivePlaces: upsertDrivePlaces(state.drivePlaces, places),
    })),

  classifyDrive(driveId, classification, { shiftId, assignmentId } = {}) {
    const { drives, driveConfirmations, drivePlaces, saveTrip, deleteTrip } = get();
    const drive = drives.find(({ id }) => id === driveId);
    // An unknown drive leaves both the decisions and the mileage log as they were.
    if (!drive) return;
    const confirmation: DriveConfirmation = {
      driveId,
      classification,
      confirmedAt: nowIso(),
      shiftId,
      assignmentId,
    };
    // Stored before the trip changes. If a business drive turned personal lost its trip first,
    // reconcileDriveTrips could still find the old business decision without a trip.
    set({ driveConfirmations: confirmDrive(driveConfirmations, confirmation) });

    const trip = confirmedDriveToTrip(drive, confirmation, drivePlaces);
    // The trip of an earlier decision may name a shift that this one doesn't.
    if (trip.ok) saveTrip({ ...trip.value, shiftId });
    else deleteTrip(driveTripId(driveId));
  },

  unclassifyDrive(driveId) {
    set(({ driveConfirmations }) => ({
      driveConfirmations: unconfirmDrive(driveConfirmations, driveId),
    }));
    // Runs for a personal drive too, which has no trip to delete. The decision is already gone by
    // then, so the deletion has nothing left to undo.
    get().deleteTrip(driveTripId(driveId));
  },

  setRouteRule: (routeKey, enabled) =>
    set(({ driveRouteChoices }) => ({
      driveRouteChoices: setRouteRuleChoice(driveRouteChoices, {
        routeKey,
        enabled,
        decidedAt: nowIso(),
      }),
    })),
});

/** After trips changed: a business drive whose trip was deleted is undecided again. */
export function reconcileDriveTrips(
  state: StoreState,
  previous: StoreState,
): Pick<StoreState, 'driveConfirmations'> | undefined {
  // Compares the lists by identity. Storing a decision leaves trips untouched, so a business drive
  // isn't taken for undecided in the moment before classifyDrive saves its trip.
  if (state.trips === previous.trips) return undefined;
  const driveConfirmations = reconcileDriveConfirmations(state.driveConfirmations, state.trips);
  // An unchanged list comes back as the same array, and undefined then tells the caller that there
  // is nothing to write.
  return driveConfirmations === state.driveConfirmations ? undefined : { driveConfirmations };
}
