import type { DetectedDrive, DriveConfirmation, DrivePlace, RouteRuleChoice } from '@/domain';
import type { CreateSlice } from './slice';

export type DrivesSlice = {
  drives: DetectedDrive[];
  /** What the user decided, at most once for each drive. */
  driveConfirmations: DriveConfirmation[];
  drivePlaces: DrivePlace[];
  driveRouteChoices: RouteRuleChoice[];
};

export const createDrivesSlice: CreateSlice<DrivesSlice> = () => ({
  drives: [],
  driveConfirmations: [],
  drivePlaces: [],
  driveRouteChoices: [],
});
