import { movedToShifts } from '@/domain/merging/moved-references';
import type { Id } from '@/domain/values/id';
import type { StoreState } from '../state';

/** What names a shift. What only tells of one, such as a notice, goes with it. */
const NAMING_SHIFTS = [
  'allocations',
  'assignments',
  'driveConfirmations',
  'timesheets',
  'trips',
] as const satisfies readonly (keyof StoreState)[];

/** The change that gives all that hangs on some shifts to others, by their ids. */
export function withMovedToShifts(
  state: StoreState,
  newIds: ReadonlyMap<Id, Id>,
): Partial<StoreState> {
  return movedToShifts({ ...state }, newIds, NAMING_SHIFTS);
}
