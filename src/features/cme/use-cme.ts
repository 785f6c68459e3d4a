/*
 * Reads CME activities and the progress per licence out of the store. The two selectors derive
 * their results from the store's records, and the hooks bind them to a component; the hook for a
 * single licence searches the list of all.
 */
import { cmeProgress, type LicenseCmeProgress } from '@/domain/cme/cme-progress';
import type { CmeActivity } from '@/domain/records/cme-activity';
import { compareText } from '@/domain/text/compare-text';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { useToday } from '@/ui/now';

/**
 * The copy is needed because sort works in place and would reorder the store's own array. Swapping
 * b and a puts the latest date first.
 */
const selectActivities = selector(['cmeActivities'], ({ cmeActivities }) =>
  [...cmeActivities].sort((a, b) => compareText(b.completedOn, a.completedOn)),
);

const selectProgress = selector(
  ['credentials', 'cmeActivities'],
  ({ credentials, cmeActivities }, today: DateKey) =>
    cmeProgress(credentials, cmeActivities, today),
);

/** All of them, newest first. */
export function useCmeActivities(): readonly CmeActivity[] {
  return useStore(selectActivities);
}

/** How far each state licence is, the one that renews first at the head. */
export function useCmeProgress(): readonly LicenseCmeProgress[] {
  const today = useToday();
  // The day is passed in beside the state, since progress depends on both.
  return useStore((state) => selectProgress(state, today));
}

export function useLicenseCmeProgress(licenseId: Id | undefined): LicenseCmeProgress | undefined {
  // An undefined id, or a credential that has no entry in the progress, gives undefined.
  return useCmeProgress().find(({ license }) => license.id === licenseId);
}
