import type { DetectedDrive, DrivePlace } from '../records/drive';
import { checkedList } from '../storage/checked-values';
import type { PersistedStateIssue } from '../storage/quarantine';
import { DRIVE_STATE_SCHEMAS } from '../storage/stored-data';
import { notAmong } from '../values/merge-by-id';

/** Takes out of a stored state whatever of its drives could not be read. */
export function parseStoredDriveState(stored: { readonly [key: string]: unknown }): {
  state: { [key: string]: unknown };
  issues: PersistedStateIssue[];
} {
  const state = { ...stored };
  const issues: PersistedStateIssue[] = [];
  for (const [key, schema] of Object.entries(DRIVE_STATE_SCHEMAS)) {
    if (stored[key] === undefined) continue;
    const elements = checkedList(key, stored[key], [schema], issues);
    if (elements) state[key] = elements;
    else delete state[key];
  }
  return { state, issues };
}

/** Adds drives that the phone noticed. One that it noticed before is replaced. */
export function mergeDetectedDrives(
  stored: readonly DetectedDrive[],
  arriving: readonly DetectedDrive[],
): DetectedDrive[] {
  return [...notAmong(stored, arriving), ...arriving];
}

/** Adds the places of hospitals. A hospital has one place: the newest. */
export function upsertDrivePlaces(
  stored: readonly DrivePlace[],
  arriving: readonly DrivePlace[],
): DrivePlace[] {
  const hospitalIds = new Set(arriving.map(({ hospitalId }) => hospitalId));
  return [...stored.filter(({ hospitalId }) => !hospitalIds.has(hospitalId)), ...arriving];
}
