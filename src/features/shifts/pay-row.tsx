/*
 * Shows what a shift should pay, or the one thing to fill in first. A priced estimate becomes a
 * read-only row with its amount; the other kinds take their texts from MISSING, and a press leads
 * to the assignment's rate or to onEdit. payNote stands apart and gives a sentence that PayRow
 * itself doesn't show.
 */
import { formatCents } from '@/domain/money/format-cents';
import type { ShiftPayEstimate } from '@/domain/shifts/shift-details';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { openRate } from '../assignments/open-assignment';

/**
 * The keys are the kinds of estimate other than 'priced'. PayRow looks them up without a fallback,
 * so a new kind needs an entry here.
 */
const MISSING = {
  unassigned: {
    icon: 'cash-outline',
    title: 'Add a pay rate',
    subtitle: 'Pick an assignment to see what this shift pays',
  },
  unpriced: {
    icon: 'cash-outline',
    title: 'Add a pay rate',
    subtitle: 'Set the assignment’s rate to see what this shift pays',
  },
  no_hours: {
    icon: 'time-outline',
    title: 'Add the hours',
    subtitle: 'Set when it starts and ends to see what this shift pays',
  },
} as const;

const CALL_AS_WORK = {
  no_rate: 'Paid as work: its assignment has no on-call rate.',
  rate_since: 'Paid as work: its assignment had no on-call rate yet.',
} as const;

/** Of a shift that its pay doesn't seem to fit; nothing to say of others. */
export function payNote(estimate: ShiftPayEstimate): string | undefined {
  // The approved timesheet comes first: where it decides the pay, a note on the on-call rate is
  // not given.
  if ('signedOtherwise' in estimate) {
    return 'Paid as its approved timesheet says. Reopen that to change it.';
  }
  const callAsWork = 'callAsWork' in estimate && estimate.callAsWork;
  return callAsWork ? CALL_AS_WORK[callAsWork] : undefined;
}

/**
 * For 2 days it ends in “add the other as a shift”, for 3 in “add the others as shifts”.
 */
function severalShiftsText(days: number): string {
  const others = days === 2 ? 'the other as a shift' : 'the others as shifts';
  return `It covers ${days} days: set the first one’s hours, and add ${others}`;
}

type Props = {
  estimate: ShiftPayEstimate;
  /** Opens the shift's editor, where the row isn't part of it. */
  onEdit?: () => void;
};

/** What a shift should pay, or what is missing to tell. */
export const PayRow = registerListRow(function PayRow({ estimate, onEdit }: Props) {
  if (estimate.kind === 'priced') {
    return (
      <ListRow
        icon="cash-outline"
        readOnly
        title="Expected pay"
        subtitle={estimate.basis}
        value={formatCents(estimate.cents)}
      />
    );
  }
  const openAssignment = () => {
    // The kind is tested again because only an unpriced estimate is sure to carry the assignment's
    // id.
    if (estimate.kind === 'unpriced') openRate(estimate.assignmentId);
  };
  const missing = MISSING[estimate.kind];
  // Without a number of days the row keeps the usual subtitle about start and end.
  const days = estimate.kind === 'no_hours' ? estimate.days : undefined;
  return (
    <ListRow
      {...missing}
      subtitle={days ? severalShiftsText(days) : missing.subtitle}
      onPress={estimate.kind === 'unpriced' ? openAssignment : onEdit}
    />
  );
});
