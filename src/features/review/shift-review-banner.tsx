import { View } from 'react-native';
import { connectedSource } from '@/domain/calendar/connection/source-connections';
import { providerLabel } from '@/domain/calendar/providers/calendar-kinds';
import type { Shift } from '@/domain/records/shift';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import { shiftProvenance } from '@/domain/shifts/shift-details';
import { useStore } from '@/store/store';
import { colors } from '@/ui/theme/colors';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';
import { EntryActions } from '../calendar/entry-actions';
import { shiftReviewActions } from '../calendar/shift-review-actions';
import { StatusTag } from '../calendar/status-tag';
import { AutoAddedReview } from './auto-added-review';

// What the screen of a shift shows of the calendar that it came from.

/** "From Locums · Google Calendar" */
export function useShiftSourceLabel(shift: Pick<Shift, 'source' | 'calendarId'>): string {
  const { source } = shift;
  // Two sources may each have a calendar of the same id.
  const calendars = useStore(({ calendar }) =>
    source === 'manual' ? undefined : connectedSource(calendar, source)?.calendars,
  );
  const provenance = shiftProvenance(shift, calendars ?? []);
  if (provenance.kind === 'manual') return 'Added by you';
  const { provider, calendarName } = provenance;
  const label = providerLabel(provider) ?? 'your calendar';
  // A feed that names no calendar of its own goes by the name of its kind.
  return `From ${[...new Set([calendarName ?? label, label])].join(' · ')}`;
}

type Props = {
  entry: CalendarEntry;
  /** The shift is gone, and its screen has nothing left to show. */
  onRemoved: () => void;
};

/** Asks what is to be settled between a shift and its calendar event, if anything is. */
export function ShiftReviewBanner({ entry, onRemoved }: Props) {
  const { shiftId, verification, autoAdded, confidenceDropped } = entry;
  if (autoAdded && shiftId && (verification === 'verified' || confidenceDropped)) {
    return (
      <View style={[styles.box, !confidenceDropped && styles.calm]}>
        <StatusTag entry={entry} />
        <AutoAddedReview entry={entry} shiftId={shiftId} onRemoved={onRemoved} />
      </View>
    );
  }
  if (verification !== 'changed') return null;
  return (
    <View style={styles.box}>
      <StatusTag entry={entry} />
      <EntryActions
        {...shiftReviewActions}
        {...NO_CANDIDATE}
        entry={entry}
        onRemoveShift={(id) => {
          shiftReviewActions.onRemoveShift(id);
          onRemoved();
        }}
      />
    </View>
  );
}

/** A shift is no event in review any more. */
const NO_CANDIDATE = {
  onAccept: () => undefined,
  onIgnore: () => undefined,
  onRestore: () => undefined,
};

const styles = themedStyles(() => ({
  box: {
    gap: space.md,
    padding: space.md,
    borderWidth: 1.5,
    borderRadius: radius.md,
    borderColor: colors.warn,
    backgroundColor: colors.surface,
  },
  calm: { borderColor: colors.primary },
}));
