import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { plural } from '@/domain/text/phrases';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import type { IconName } from '@/ui/theme/icon-name';

type Props = { icon?: IconName; title: string; subtitle: string };

/** Leads to what the calendars found. */
export const ReviewRow = registerListRow(function ReviewRow({
  icon = 'help-circle-outline',
  ...texts
}: Props) {
  const router = useRouter();
  return <ListRow icon={icon} {...texts} onPress={() => router.push(pathTo('review'))} />;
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
