/*
 * Builds a default title from a hospital's name and an assignment's days, and tells by rebuilding
 * it whether a title is still that one.
 */
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import { findById } from '../values/find-by-id';

type Days = Pick<Assignment, 'startDate' | 'endDate'>;

/** The name of an assignment that the user gives none: "Alder · 03-02–03-08". */
export function assignmentTitle(hospitalName: string, { startDate, endDate }: Days): string {
  // Five characters go, so "2026-03-02" becomes "03-02".
  const [first, last] = [startDate, endDate].map((date) => date.slice('YYYY-'.length));
  return `${hospitalName.trim()} · ${first}–${last}`;
}

export function hasMadeTitle(assignment: Assignment, hospitals: readonly Hospital[]): boolean {
  const name = findById(hospitals, assignment.hospitalId)?.name ?? '';
  return assignment.title === assignmentTitle(name, assignment);
}
