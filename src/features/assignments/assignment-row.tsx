/*
 * Draws one assignment as a list row. The record comes in as a prop, while the hospital's name and
 * the spending are looked up in the store by id on render. A separate exported predicate decides
 * whether the amount is shown.
 */
import { formatDateRangeBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import type { Assignment } from '@/domain/records/assignment';
import { keepTogether } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import { selectAssignmentSpending } from '@/store/selectors';
import { useStore } from '@/store/store';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { useToday } from '@/ui/now';

type Props = { assignment: Assignment; onPress: () => void };

/** Before the first day, "$0.00 spent" says nothing. */
export function tellsSpending({ startDate }: Assignment, cents: Cents, today: DateKey): boolean {
  // The first day itself counts as begun. For a start on 2026-03-10 seen on 2026-03-09, 0 cents
  // gives false and 500 cents gives true; from the 10th on, 0 gives true as well.
  return cents !== 0 || startDate <= today;
}

/** An assignment in a list: where and when it is, and what was spent for its shifts. */
export const AssignmentRow = registerListRow(function AssignmentRow({
  assignment,
  onPress,
}: Props) {
  const { id, title, hospitalId, startDate, endDate } = assignment;
  // An id that matches no hospital gives undefined, which the filter below drops, so the subtitle
  // is then the dates alone.
  const hospital = useStore(({ hospitals }) => findById(hospitals, hospitalId)?.name);
  const cents = useStore((state) => selectAssignmentSpending(state).get(id) ?? 0);
  const today = useToday();
  const dates = keepTogether(formatDateRangeBeside(startDate, endDate, today));
  return (
    <ListRow
      icon="briefcase-outline"
      title={title}
      subtitle={[hospital, dates].filter(Boolean).join(' · ')}
      value={tellsSpending(assignment, cents, today) ? money(cents) : undefined}
      valueNote="spent"
      onPress={onPress}
    />
  );
});
