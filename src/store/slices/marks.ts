import type { UpdateState } from './slice';

/** The lists that tell what the user was reminded of or shown, so that it happens once. */
type MarkList =
  | 'closeoutNoticeIds'
  | 'overdueNoticeIds'
  | 'retirementReminderKeys'
  | 'seenHints'
  | 'timesheetNoticeKeys';

/** Marks that are there already keep their place, and change nothing. */
export function addMarks(set: UpdateState, list: MarkList, added: readonly string[]): void {
  set((state) => {
    const marks = new Set([...state[list], ...added]);
    return marks.size === state[list].length ? state : { [list]: [...marks] };
  });
}
