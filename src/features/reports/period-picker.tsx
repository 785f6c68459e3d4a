import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { earlierDay, yearOf } from '@/domain/dates/calendar-days';
import { rangePeriod, yearPeriod, type Period } from '@/domain/dates/periods';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { Segmented } from '@/ui/components/segmented';
import { todayKey } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { DateRangeFields } from './date-range-fields';

/** What a report covers. Each kind keeps what was chosen of it while the other one is shown. */
type PeriodSelection = {
  kind: 'year' | 'range';
  year: number;
  from: DateKey;
  to: DateKey;
};

/** Begins with the given year, or else with the current one. */
export function usePeriodSelection(firstYear?: number) {
  const [selection, setSelection] = useState((): PeriodSelection => {
    const today = todayKey();
    const year = firstYear ?? yearOf(today);
    const { from, to } = yearPeriod(year);
    return { kind: 'year', year, from, to: earlierDay(to, today) };
  });
  const period = useMemo(() => periodOf(selection), [selection]);
  return { selection, setSelection, period };
}

function periodOf({ kind, year, from, to }: PeriodSelection): Period {
  if (kind === 'year') return yearPeriod(year);
  return from <= to ? rangePeriod(from, to) : rangePeriod(to, from);
}

const KINDS = [
  { value: 'year', label: 'Tax year' },
  { value: 'range', label: 'Custom dates' },
] as const;

type PeriodPickerProps = {
  /** Those to choose from, newest first. */
  years: readonly number[];
  value: PeriodSelection;
  onChange: (selection: PeriodSelection) => void;
};

export function PeriodPicker({ years, value, onChange }: PeriodPickerProps) {
  return (
    <View style={styles.picker}>
      <Segmented
        accessibilityLabel="Period"
        options={KINDS}
        value={value.kind}
        onChange={(kind) => onChange({ ...value, kind })}
      />
      {value.kind === 'year' ? (
        <YearPicker
          years={years}
          value={value.year}
          onChange={(year) => onChange({ ...value, year })}
        />
      ) : (
        <DateRangeFields value={value} onChange={(range) => onChange({ ...value, ...range })} />
      )}
    </View>
  );
}

/** More of them don't fit beside each other. */
const FEW_YEARS = 4;

type YearPickerProps = {
  years: readonly number[];
  value: number;
  onChange: (year: number) => void;
};

export function YearPicker({ years, value, onChange }: YearPickerProps) {
  // The one that is shown stays: its last record may go meanwhile, and so may the year itself. And
  // there is a way back to the one that a reminder opened, also when nothing is known of it.
  const [first] = useState(value);
  const offered = [...new Set([...years, first, value])].sort((a, b) => b - a);
  const options = offered.map((year) => ({ value: year, label: String(year) }));
  if (options.length === 1) return <Text style={type.h2}>{value}</Text>;
  if (options.length <= FEW_YEARS) {
    return (
      <Segmented accessibilityLabel="Year" options={options} value={value} onChange={onChange} />
    );
  }
  return (
    <ChipRow role="radiogroup" accessibilityLabel="Year" scroll>
      {options.map((option) => (
        <Chip
          key={option.value}
          label={option.label}
          selected={option.value === value}
          onPress={() => onChange(option.value)}
        />
      ))}
    </ChipRow>
  );
}

const styles = StyleSheet.create({
  picker: { gap: space.md },
});
