import { View } from 'react-native';
import type { ShiftSourceField, SourceConflict } from '@/domain/records/shift';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import { plural } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { dayTimeThere } from '@/ui/format/spans';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { AutoAddedReview } from '../review/auto-added-review';
import { useShiftReceipts } from '../shifts/use-shifts';

/** What becomes of an entry that waits for the user, by the id of its candidate or its shift. */
export type EntryDecisions = {
  readonly onAccept: (candidateId: Id) => void;
  readonly onIgnore: (candidateId: Id) => void;
  readonly onRestore: (candidateId: Id) => void;
  readonly onConfirmChange: (shiftId: Id) => void;
  readonly onUseCalendarVersion: (shiftId: Id) => void;
  readonly onKeepShift: (shiftId: Id) => void;
  readonly onRemoveShift: (shiftId: Id) => void;
  /** Absent on the shift's own screen. */
  readonly onOpenShift?: (shiftId: Id) => void;
};

type Choice = {
  readonly label: string;
  readonly icon?: IconName;
  readonly act: (id: Id) => void;
};

type Question = { readonly text: string; readonly other?: Choice; readonly primary?: Choice };

type Props = EntryDecisions & { entry: CalendarEntry };

/** Says why an entry waits for the user, and offers what can be done. */
export function EntryActions({ entry, ...decisions }: Props) {
  if (entry.confidenceDropped && entry.shiftId) {
    return <AutoAddedReview entry={entry} shiftId={entry.shiftId} />;
  }
  return <OwnActions {...decisions} entry={entry} />;
}

function OwnActions({ entry, ...decisions }: Props) {
  const receipts = useShiftReceipts(entry.id).length;
  const { text, other, primary } = questionOf(entry, receipts, decisions);
  const id = entry.shiftId ?? entry.candidateId;
  const choose = (choice: Choice) => () => {
    if (id !== undefined) choice.act(id);
  };
  return (
    // A sync may change the question under a finger, which then must not answer the new one.
    <View key={text} style={styles.actions}>
      <Text style={type.small}>{text}</Text>
      <ConflictLines entry={entry} conflicts={entry.conflicts} />
      <ButtonRow>
        {other ? (
          <Button
            label={other.label}
            icon={other.icon}
            variant="secondary"
            size="md"
            width="fill"
            onPress={choose(other)}
          />
        ) : null}
        {primary ? (
          <Button
            label={primary.label}
            icon={primary.icon}
            size="md"
            width="fill"
            onPress={choose(primary)}
          />
        ) : null}
      </ButtonRow>
    </View>
  );
}

/** What becomes of the receipts of a shift that stands twice, when it is removed. */
export const RECEIPTS_STAY = 'Its receipts stay with the other one.';

function questionOf(entry: CalendarEntry, receipts: number, on: EntryDecisions): Question {
  const linked = receipts > 0 ? ` ${receiptSummary(receipts)} linked.` : '';
  if (entry.verification === 'ignored') {
    return {
      text: 'You ignored this calendar event. Restore it to review it again.',
      other: { label: 'Restore', icon: 'arrow-undo', act: on.onRestore },
    };
  }
  if (entry.verification === 'detected') {
    return {
      text: 'Found in your calendar. Nothing is added until you accept.',
      other: { label: 'Ignore…', act: on.onIgnore },
      primary: { label: 'Accept', icon: 'checkmark', act: on.onAccept },
    };
  }
  if (entry.listedTwice) {
    const kept = receipts > 0 ? ` ${RECEIPTS_STAY}` : '';
    return {
      text: `You have this shift twice. Remove this one?${kept}`,
      other: { label: 'Keep both', act: on.onKeepShift },
      primary: { label: 'Remove', icon: 'trash-outline', act: on.onRemoveShift },
    };
  }
  if (entry.cancelled) {
    return {
      text: `This event was cancelled in your calendar. Keep or remove?${linked}`,
      other: { label: 'Remove', icon: 'trash-outline', act: on.onRemoveShift },
      // Some schedules list only what is ahead: a shift that has just been worked is gone from them, too.
      primary: { label: 'Keep', icon: 'checkmark', act: on.onKeepShift },
    };
  }
  if (entry.conflicts?.length) {
    return {
      text: 'Your calendar changed this shift. Check its time and place; what you edited stays until you choose.',
      other: { label: 'Use calendar', act: on.onUseCalendarVersion },
      primary: { label: 'Keep mine', icon: 'checkmark', act: on.onConfirmChange },
    };
  }
  const change = entry.relisted
    ? 'Your calendar had called this shift off, and lists it again.'
    : 'This shift changed in your calendar.';
  return {
    // One that is back may have moved before it was called off.
    text: `${change} Check its time and place.${linked}`,
    ...(on.onOpenShift && { other: { label: 'View shift', act: on.onOpenShift } }),
    primary: { label: 'Confirm', icon: 'checkmark', act: on.onConfirmChange },
  };
}

/** "2 receipts" */
export function receiptSummary(count: number): string {
  return count === 0 ? 'No receipts' : plural(count, 'receipt');
}

const FIELD_LABELS: Readonly<Record<ShiftSourceField, string>> = {
  title: 'Title',
  start: 'Start',
  end: 'End',
  location: 'Location',
};

/** Sets the user's own details beside those that the calendar has now. */
export function ConflictLines({
  entry,
  conflicts = [],
}: {
  entry: CalendarEntry;
  conflicts?: readonly SourceConflict[];
}) {
  return conflicts.map(({ field, calendar }) => {
    const valueOf = (value: string | null | undefined) => {
      if (!value) return 'none';
      return field === 'start' || field === 'end' ? dayTimeThere(value, entry.zone) : value;
    };
    return (
      <Text key={field} style={type.small}>
        {`${FIELD_LABELS[field]}: yours ${valueOf(entry[field])} · calendar ${valueOf(calendar)}`}
      </Text>
    );
  });
}

const styles = themedStyles(() => ({ actions: { gap: space.sm } }));
