import { isWithin } from '../dates/calendar-days';
import { MINUTE_MS } from '../dates/durations';
import { timestampToDateKey } from '../dates/local-dates';
import type { Assignment } from '../records/assignment';
import type { DetectedDrive, DriveClassification, DrivePlace } from '../records/drive';
import type { Shift } from '../records/shift';
import { wholeDays } from '../shifts/shift-days';
import { appendTo } from '../values/append-to';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';
import { placesNear } from './places-near';
import { routeRuleForDrive, type RouteRule } from './routes';

// What the app takes a drive for. It only proposes: each drive is for the user to decide.

/** How long before or after a shift a drive may still be for it. */
export const SHIFT_WINDOW_MINUTES = 90;
const SHIFT_WINDOW_MS = SHIFT_WINDOW_MINUTES * MINUTE_MS;

export type DriveSuggestion = {
  driveId: Id;
  classification: DriveClassification | 'unknown';
  confidence: 'high' | 'medium' | 'low';
  reason: 'hospital_and_shift' | 'assignment_hospital' | 'route_rule' | 'shift_window' | 'no_match';
  shiftId?: Id;
  assignmentId?: Id;
  requiresConfirmation: true;
};

export type SuggestionRecords = {
  shifts: readonly Shift[];
  assignments: readonly Assignment[];
  places: readonly DrivePlace[];
  /** Those that the user turned on. */
  rules: readonly RouteRule[];
};

export function suggestDriveClassification(
  drive: DetectedDrive,
  records: SuggestionRecords,
): DriveSuggestion {
  return { driveId: drive.id, ...proposal(drive, records), requiresConfirmation: true };
}

type Proposal = Omit<DriveSuggestion, 'driveId' | 'requiresConfirmation'>;

function proposal(drive: DetectedDrive, records: SuggestionRecords): Proposal {
  const assignment = assignmentDrivenTo(drive, records);
  if (assignment) {
    const { id: assignmentId, hospitalId } = assignment;
    const shift = nearestShift(
      drive,
      records.shifts,
      (each) => each.assignmentId === assignmentId || each.hospitalId === hospitalId,
    );
    return {
      classification: 'business',
      confidence: 'high',
      reason: shift ? 'hospital_and_shift' : 'assignment_hospital',
      ...(shift && { shiftId: shift.id }),
      assignmentId,
    };
  }

  const rule = routeRuleForDrive(drive, records.rules);
  if (rule) {
    return { classification: rule.classification, confidence: 'medium', reason: 'route_rule' };
  }

  const shift = nearestShift(drive, records.shifts);
  if (!shift) return { classification: 'unknown', confidence: 'low', reason: 'no_match' };
  const { id: shiftId, assignmentId } = shift;
  return {
    classification: 'business',
    confidence: 'medium',
    reason: 'shift_window',
    shiftId,
    ...(assignmentId && { assignmentId }),
  };
}

const assignmentsByHospital = remembered((assignments: readonly Assignment[]) => {
  const lists = new Map<Id, Assignment[]>();
  for (const assignment of assignments) {
    if (!assignment.deletedAt) appendTo(lists, assignment.hospitalId, assignment);
  }
  return lists;
});

/** Of the assignments of that day, the one whose hospital is nearest to where the drive ended. */
function assignmentDrivenTo(
  drive: DetectedDrive,
  { assignments, places }: SuggestionRecords,
): Assignment | undefined {
  const near = placesNear(drive.to, places);
  if (near.length === 0) return undefined;
  const day = timestampToDateKey(drive.end);
  let nearest: Assignment | undefined;
  let smallest = Infinity;
  for (const { place, distance } of near) {
    for (const assignment of assignmentsByHospital(assignments).get(place.hospitalId) ?? []) {
      if (distance > smallest || !isWithin(day, assignment.startDate, assignment.endDate)) continue;
      // Of two that are as near, the one with the smaller id: no order of the records decides.
      if (distance === smallest && nearest && nearest.id <= assignment.id) continue;
      nearest = assignment;
      smallest = distance;
    }
  }
  return nearest;
}

/** When a shift begins or ends. */
type ShiftEdge = { shift: Shift; time: number };

/**
 * The edges of all shifts, by the stretch of 90 minutes in which they lie: to compare thousands of
 * drives with thousands of shifts would take a phone many seconds. Midnights of an all-day shift
 * say nothing about when the user drove there.
 */
const shiftEdges = remembered((shifts: readonly Shift[]) => {
  const edges = new Map<number, ShiftEdge[]>();
  for (const shift of shifts) {
    if (shift.deletedAt || wholeDays(shift)) continue;
    for (const time of [Date.parse(shift.start), Date.parse(shift.end)]) {
      appendTo(edges, stretchOf(time), { shift, time });
    }
  }
  return edges;
});

function stretchOf(time: number): number {
  return Math.floor(time / SHIFT_WINDOW_MS);
}

/** The shift that begins or ends nearest to when the drive does, of those that are meant. */
function nearestShift(
  drive: DetectedDrive,
  shifts: readonly Shift[],
  isMeant: (shift: Shift) => boolean = () => true,
): Shift | undefined {
  const edges = shiftEdges(shifts);
  let nearest: Shift | undefined;
  let smallestGap = SHIFT_WINDOW_MS;
  for (const driven of [Date.parse(drive.start), Date.parse(drive.end)]) {
    const stretch = stretchOf(driven);
    for (const each of [stretch - 1, stretch, stretch + 1]) {
      for (const { shift, time } of edges.get(each) ?? []) {
        const gap = Math.abs(time - driven);
        if (gap > smallestGap || !isMeant(shift)) continue;
        if (gap === smallestGap && nearest && nearest.id <= shift.id) continue;
        nearest = shift;
        smallestGap = gap;
      }
    }
  }
  return nearest;
}
