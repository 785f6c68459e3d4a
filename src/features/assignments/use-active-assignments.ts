import type { Assignment } from '@/domain/records/assignment';
import type { Id } from '@/domain/values/id';
import { findById } from '@/domain/values/find-by-id';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';

const selectActiveAssignments = selector(
  ['assignments'],
  ({ assignments }): readonly Assignment[] =>
    assignments.filter(({ status }) => status === 'active'),
);

/** The assignments that new shifts can go to. */
export function useActiveAssignments(): readonly Assignment[] {
  return useStore(selectActiveAssignments);
}

/** Those to choose from; what is chosen already is among them, also when it is closed. */
export function useAssignmentChoices(chosenId: Id | undefined): readonly Assignment[] {
  const active = useActiveAssignments();
  const chosen = useStore(({ assignments }) => findById(assignments, chosenId));
  return !chosen || active.includes(chosen) ? active : [...active, chosen];
}
