/*
 * List rows that lead from elsewhere in the app to calendar findings that wait for the user. Most
 * of them open the review, while the row for changed shifts goes straight to a shift. Counts and
 * entries come from the caller; the rows read no review data of their own.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import { plural } from '@/domain/text/phrases';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import type { IconName } from '@/ui/theme/icon-name';
import { useShiftLabel } from '../shifts/use-shifts';

type Props = { icon?: IconName; title: string; subtitle: string };

/** Leads to what the calendars found. */
export const ReviewRow = registerListRow(function ReviewRow({
  icon = 'help-circle-outline',
  ...texts
}: Props) {
  const router = useRouter();
  // The rest holds just the title and subtitle, so the target of the row can't be changed by its
  // caller.
  return <ListRow icon={icon} {...texts} onPress={() => router.push(pathTo('review'))} />;
});

/** Leads to what is over, which the review keeps folded otherwise. */
export const PastSuggestions = registerListRow(function PastSuggestions({
  count,
}: {
  count: number;
}) {
  const router = useRouter();
  // The review screen checks only that the past parameter is present, not what it says.
  return (
    <ListRow
      icon="help-circle-outline"
      title={plural(count, 'past suggestion')}
      subtitle="Add any shift you worked"
      onPress={() => router.push({ pathname: pathTo('review'), params: { past: 'open' } })}
    />
  );
});

/** Leads to the first shift that changed in the calendar, whose page asks about it, until none is left. */
export const ChangedShifts = registerListRow(function ChangedShifts({
  entries: [first, ...others],
}: {
  entries: readonly CalendarEntry[];
}) {
  const router = useRouter();
  const nameShift = useShiftLabel();
  // An empty list leaves the first entry undefined, and then the row doesn't show at all.
  const shiftId = first?.shiftId;
  if (!shiftId) return null;
  // The first entry was split off, so it is added back: with two others the title counts 3 shifts.
  // A shift is named only when it stands alone.
  return (
    <ListRow
      icon="alert-circle-outline"
      title={`${plural(others.length + 1, 'shift')} changed in your calendar`}
      subtitle={others.length === 0 ? nameShift(shiftId) : 'Check what moved or was called off'}
      onPress={() => router.push(pathTo('shift', shiftId))}
    />
  );
});

export const AssignmentsToConfirm = registerListRow(function AssignmentsToConfirm({
  count,
}: {
  count: number;
}) {
  return (
    <ReviewRow
      icon="briefcase-outline"
      title={`${plural(count, 'assignment')} to confirm`}
      subtitle="Dates found in your calendar"
    />
  );
});
