/*
 * Puts drives and the suggestions about them into words for the user. The reason of a suggestion
 * picks the sentence, and its ids are resolved through assignments, shifts, hospitals and places
 * to a name. Where no name is found, the sentence falls back to a general wording, so a deleted or
 * unnamed record does not leave a gap.
 */
import type { Assignment } from '../records/assignment';
import type {
  DetectedDrive,
  DriveClassification,
  DriveConfirmation,
  DrivePlace,
} from '../records/drive';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { SHIFT_WINDOW_MINUTES, type DriveSuggestion } from './drive-suggestions';
import { driveEndpointLabel } from './drive-trips';

export const DRIVE_CLASSIFICATION_LABELS: Readonly<Record<DriveClassification, string>> = {
  business: 'Business',
  personal: 'Personal',
};

/** "Home → Mercy" */
export function driveRouteLabel(
  { from, to }: Pick<DetectedDrive, 'from' | 'to'>,
  places: readonly DrivePlace[],
  { fromLabel, toLabel }: Pick<DriveConfirmation, 'fromLabel' | 'toLabel'> = {},
): string {
  // A blank label of the user counts as none; then a labeled place nearby or the coordinates name
  // the end.
  const start = driveEndpointLabel(from, places, fromLabel);
  return `${start} → ${driveEndpointLabel(to, places, toLabel)}`;
}

type NamingRecords = {
  hospitals: readonly Hospital[];
  assignments: readonly Assignment[];
  shifts: readonly Shift[];
  places: readonly DrivePlace[];
};

/** Why the app takes a drive for what it suggests. */
export function driveSuggestionReasonText(
  suggestion: DriveSuggestion,
  records: NamingRecords,
): string {
  const { reason, classification, assignmentId, shiftId } = suggestion;
  // The assignment goes first, as it is the one whose hospital the drive ended near.
  const place = assignmentName(assignmentId, records) ?? shiftName(shiftId, records);
  // There is no default case: with strict null checks, a new reason without a sentence fails to
  // compile.
  switch (reason) {
    case 'hospital_and_shift':
      return `Ended near ${place ?? 'your assignment hospital'} around your shift`;
    case 'assignment_hospital':
      return `Ended near ${place ?? 'your assignment hospital'} during your assignment`;
    case 'route_rule':
      // Ruling out 'unknown' also narrows the type, since the labels have no entry for it.
      return classification === 'unknown'
        ? 'Matches a route you set a rule for'
        : `On a route you classify as ${DRIVE_CLASSIFICATION_LABELS[classification].toLowerCase()}`;
    case 'shift_window': {
      // Names the shift itself here, because it was found by time and the drive may have ended far
      // from any hospital.
      const shift = shiftName(shiftId, records);
      return `Within ${SHIFT_WINDOW_MINUTES} minutes of your shift${shift ? ` at ${shift}` : ''}`;
    }
    case 'no_match':
      return 'Nothing links this drive to a shift or assignment';
  }
}

function shiftName(id: Id | undefined, records: NamingRecords): string | undefined {
  const shift = findById(records.shifts, id);
  if (!shift) return undefined;
  const { hospitalId, assignmentId, title } = shift;
  // The title is the last resort: a shift without a hospital or assignment, titled "Clinic", reads
  // "your shift at Clinic".
  return hospitalName(hospitalId, records) ?? assignmentName(assignmentId, records) ?? title;
}

function assignmentName(id: Id | undefined, records: NamingRecords): string | undefined {
  const assignment = findById(records.assignments, id);
  return assignment && (hospitalName(assignment.hospitalId, records) ?? assignment.title);
}

function hospitalName(
  id: Id | undefined,
  { hospitals, places }: NamingRecords,
): string | undefined {
  if (id === undefined) return undefined;
  // Serves only when the hospital has no record with a name. Places with a blank label are passed
  // over, so a later place of the same hospital can still supply one.
  const place = places.find(({ hospitalId, label }) => hospitalId === id && label?.trim());
  return findById(hospitals, id)?.name ?? place?.label?.trim();
}
