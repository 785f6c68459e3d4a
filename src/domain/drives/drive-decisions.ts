import type { DriveConfirmation, RouteRuleChoice } from '../records/drive';
import type { Trip } from '../records/trip';
import type { Id } from '../values/id';
import { driveTripId } from './drive-trips';

/** Records the user's decision on a drive in place of an earlier one. */
export function confirmDrive(
  confirmations: readonly DriveConfirmation[],
  confirmation: DriveConfirmation,
): DriveConfirmation[] {
  return [...unconfirmDrive(confirmations, confirmation.driveId), confirmation];
}

export function unconfirmDrive(
  confirmations: readonly DriveConfirmation[],
  driveId: Id,
): DriveConfirmation[] {
  return confirmations.filter((confirmation) => confirmation.driveId !== driveId);
}

/**
 * Takes back the decision on every business drive whose trip was deleted, so that the drive comes
 * up for review again. Gives the very same list when there is none.
 */
export function reconcileDriveConfirmations(
  confirmations: DriveConfirmation[],
  trips: readonly Pick<Trip, 'id'>[],
): DriveConfirmation[] {
  const tripIds = new Set(trips.map(({ id }) => id));
  const kept = confirmations.filter(
    ({ classification, driveId }) =>
      classification !== 'business' || tripIds.has(driveTripId(driveId)),
  );
  return kept.length === confirmations.length ? confirmations : kept;
}

/** Records whether a route's rule may make suggestions, in place of an earlier answer. */
export function setRouteRuleChoice(
  choices: readonly RouteRuleChoice[],
  choice: RouteRuleChoice,
): RouteRuleChoice[] {
  return [...choices.filter(({ routeKey }) => routeKey !== choice.routeKey), choice];
}
