/*
 * Draws a shift as a list row in two layers. The outer one reads the store and other hooks and
 * turns what it finds into finished strings. The inner one is memoized and draws them, so a new
 * shift object with the same texts doesn't draw the row again.
 */
import { memo } from 'react';
import type { Shift } from '@/domain/records/shift';
import { calendarOwnedDays, shiftDay } from '@/domain/shifts/shift-days';
import { keepTogether } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { selectCalendarEntries } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Badge } from '@/ui/components/badge';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { useLatestCallback } from '@/ui/components/use-latest-callback';
import { entrySpan, entrySpanUnder } from '@/ui/format/spans';
import { useThemeKey } from '@/ui/theme/follows-theme';
import { type } from '@/ui/theme/text-styles';
import { useSecondaryLines } from '@/ui/theme/use-text-scale';
import { statusLabel, VERIFICATION_META } from '../calendar/entry-looks';
import { useZoneThere } from '../calendar/use-calendar-entries';
import { DateTile } from './date-tile';
import { useShiftRunLabel } from './use-shifts';

type Props = {
  shift: Shift;
  /** In place of the shift's location. */
  subtitle?: string;
  onPress?: () => void;
};

/** What the calendar has changed about a shift, until the user has looked at it. */
function useCalendarChange(shiftId: Id): string | undefined {
  // The selector gives a string and not the entry, so a new entry with the same label doesn't
  // count as a change.
  return useStore((state) => {
    const entry = findById(selectCalendarEntries(state), shiftId);
    return entry?.verification === 'changed' ? statusLabel(entry) : undefined;
  });
}

/** A shift in a list: its day, its hours, its place in a run and where it is. */
export const ShiftRow = registerListRow(function ShiftRow({ shift, subtitle, onPress }: Props) {
  const run = keepTogether(useShiftRunLabel(shift.id) ?? '');
  const change = useCalendarChange(shift.id);
  // A list may pass a new function on every render, which would defeat the memo below. This relies
  // on the hook giving back the same function each time.
  const press = useLatestCallback(() => onPress?.());
  const zone = useZoneThere(shift.id);
  const { title, start, end, location } = shift;
  const days = calendarOwnedDays(shift);
  const day = days?.from ?? shiftDay(start);
  // A shift of whole days takes its first and last day from calendarOwnedDays. One with hours has
  // no such days, so both ends fall on the day of its start, even for a night that ends on the
  // next.
  const entry = { start, end, from: day, to: days?.to ?? day, allDay: days !== undefined, zone };
  const place = subtitle ?? location;
  return (
    <ShiftTexts
      day={day}
      title={title}
      when={joined(' · ', entrySpanUnder(entry, day), run)}
      place={place}
      change={change}
      spoken={joined(', ', title, entrySpan(entry), run, place, change)}
      onPress={onPress && press}
    />
  );
});

function joined(separator: string, ...texts: readonly (string | undefined)[]): string {
  // Drops what is undefined or empty, so no separator is left over: 'ED', '', undefined and
  // 'Alder' joined by ', ' give "ED, Alder".
  return texts.filter(Boolean).join(separator);
}

/**
 * Strings and one function, because memo compares the props one by one by identity. An object
 * built on each render would make every comparison fail.
 */
type ShiftTextsProps = {
  day: DateKey;
  title: string;
  when: string;
  place?: string;
  change?: string;
  spoken: string;
  onPress?: () => void;
};

/** Every sync makes the list of shifts anew. Only a row that reads differently is drawn again. */
const ShiftTexts = memo(function ShiftTexts(props: ShiftTextsProps) {
  const { day, title, when, place, change, spoken, onPress } = props;
  const placeLines = useSecondaryLines(1);
  useThemeKey();
  return (
    <ListRow
      leading={<DateTile day={day} />}
      title={title}
      subtitle={when}
      footer={
        <>
          {place ? (
            <Text numberOfLines={placeLines} style={type.small}>
              {place}
            </Text>
          ) : null}
          {change ? (
            <Badge label={change} icon={VERIFICATION_META.changed.icon} tone="warn" />
          ) : null}
        </>
      }
      onPress={onPress}
      accessibilityLabel={spoken}
    />
  );
});
