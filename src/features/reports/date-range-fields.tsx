/*
 * Two date fields that edit one range. The range belongs to the parent: each field turns its day
 * key into a date for display, and on a change hands back a whole new range with the other end
 * untouched.
 */
import { StyleSheet, View } from 'react-native';
import { dateKeyToDate, toDateKey, type DateRange } from '@/domain/dates/local-dates';
import { DateField } from '@/ui/forms/date-field';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';

type Props = { value: DateRange; onChange: (range: DateRange) => void };

/** The first and the last day of a report. */
export function DateRangeFields({ value: { from, to }, onChange }: Props) {
  const large = useLargeText();
  // With large text the fields stand below each other, so neither gets the flex that shares out a
  // row. The two ends are not compared here: from may come after to, and periodOf in the period
  // picker swaps them.
  const fieldStyle = !large && styles.date;
  return (
    <View style={[styles.dates, large && styles.stacked]}>
      <View style={fieldStyle}>
        <DateField
          label="From"
          narrow={!large}
          value={dateKeyToDate(from)}
          onChange={(date) => onChange({ from: toDateKey(date), to })}
        />
      </View>
      <View style={fieldStyle}>
        <DateField
          label="To"
          narrow={!large}
          value={dateKeyToDate(to)}
          onChange={(date) => onChange({ from, to: toDateKey(date) })}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  dates: { flexDirection: 'row', gap: space.md },
  stacked: { flexDirection: 'column' },
  date: { flex: 1 },
});
