/*
 * Lists the pay weeks of the assignment named in the path, and opens the timesheet of the week
 * that is tapped. A hook supplies the weeks and the callbacks that reach earlier and later ones,
 * and each week becomes a row with its dates, shifts, hours and status. A tap goes through
 * startTimesheet, which finds or makes the timesheet, before the router moves on, so a week can
 * stand here as not started until then.
 */
import { useRouter } from 'expo-router';
import { hoursOnCall } from '@/domain/billing/pay';
import { formatDateRange } from '@/domain/dates/format-dates';
import { pathTo } from '@/domain/paths';
import type { Timesheet, TimesheetStatus } from '@/domain/records/timesheet';
import { formatHours, plural } from '@/domain/text/phrases';
import { TIMESHEET_STATUS_LABELS } from '@/domain/timesheets/sign-off';
import { Text } from '@/platform/text';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import type { BadgeMeta } from '@/ui/format/badges';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { type } from '@/ui/theme/text-styles';
import { startTimesheet } from './timesheet-actions';
import { useAssignmentTimesheets, type TimesheetWeek } from './use-assignment-timesheets';

const NOT_STARTED: BadgeMeta = { label: 'Not started', tone: 'neutral', icon: 'ellipse-outline' };

/**
 * The label is left out because it comes from TIMESHEET_STATUS_LABELS. As a Record over
 * TimesheetStatus, this stops compiling when a status is added without a look.
 */
const STATUS_LOOKS: Readonly<Record<TimesheetStatus, Omit<BadgeMeta, 'label'>>> = {
  draft: { tone: 'neutral', icon: 'create-outline' },
  submitted: { tone: 'info', icon: 'paper-plane-outline' },
  approved: { tone: 'success', icon: 'checkmark-circle-outline' },
};

function statusMeta(timesheet: Timesheet | undefined): BadgeMeta {
  if (!timesheet) return NOT_STARTED;
  const { status } = timesheet;
  return { label: TIMESHEET_STATUS_LABELS[status], ...STATUS_LOOKS[status] };
}

/** The pay weeks of an assignment, each with its timesheet. */
export function AssignmentTimesheets() {
  const { assignmentId } = usePathParams<{ assignmentId: string }>();
  const router = useRouter();
  const { assignment, weeks, showEarlier, forgottenEarlier, showLater } =
    useAssignmentTimesheets(assignmentId);
  // Must stay below the hooks above, which have to run on each render, whether or not the
  // assignment is found.
  if (!assignment) return <RecordNotFound kind="assignment" />;

  const open = ({ period }: TimesheetWeek) => {
    // Gives the id of the week's existing timesheet or of a new one. It is undefined once the
    // assignment is deleted, and then the screen stays where it is.
    const id = startTimesheet(assignmentId, period);
    if (id) router.push(pathTo('timesheet', id));
  };
  return (
    <Screen>
      <Text style={type.small}>
        One timesheet per pay week (Sunday–Saturday), prefilled from your shifts. Adjust the actual
        times, then get the approver’s sign-off on this phone.
      </Text>
      <MoreButton
        label={
          forgottenEarlier > 0 ? `Earlier weeks · ${forgottenEarlier} not signed` : 'Earlier weeks'
        }
        onPress={showEarlier}
      />
      <Card title={assignment.title} mode="list">
        {weeks.map((week) => (
          <WeekRow key={week.period.from} week={week} onPress={() => open(week)} />
        ))}
        {weeks.length === 0 ? (
          <EmptyState
            size="inline"
            icon="calendar-clear-outline"
            title="No pay weeks"
            message="Set the assignment’s dates to build timesheets."
          />
        ) : null}
      </Card>
      <MoreButton label="Later weeks" onPress={showLater} />
    </Screen>
  );
}

function MoreButton({ label, onPress }: { label: string; onPress: (() => void) | undefined }) {
  // Without a callback there is nothing more to show in that direction, so the button goes away
  // instead of being disabled.
  if (!onPress) return null;
  return <Button label={label} variant="ghost" size="sm" onPress={onPress} />;
}

function WeekRow({ week, onPress }: { week: TimesheetWeek; onPress: () => void }) {
  const { period, timesheet, workedHours, callHours, shifts } = week;
  // Call hours stand in the row only when nothing was worked: 0 worked and 24 on call shows the 24
  // as call, 10 worked and 14 on call shows just the 10, and 0 of both shows zero worked hours.
  const isCallAlone = workedHours === 0 && callHours > 0;
  const length = isCallAlone ? hoursOnCall(callHours) : formatHours(workedHours);
  // Until there is a timesheet, the hours are those of the planned shifts, hence the added word.
  const hours = `${length}${timesheet ? '' : ' scheduled'}`;
  const status = statusMeta(timesheet);
  const title = formatDateRange(period.from, period.to);
  const subtitle = `${plural(shifts, 'shift')} · ${hours}`;
  return (
    <ListRow
      icon="time-outline"
      title={title}
      subtitle={subtitle}
      footer={<Badge {...status} />}
      accessibilityLabel={[title, subtitle, status.label].join(', ')}
      onPress={onPress}
    />
  );
}
