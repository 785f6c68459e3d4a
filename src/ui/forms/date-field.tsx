import { useRef, useState } from 'react';
import { Pressable, View } from 'react-native';
import { formatDateKey } from '@/domain/dates/format-dates';
import { toDateKey } from '@/domain/dates/local-dates';
import { keepDots } from '@/domain/text/phrases';
import { clock } from '@/platform/clock';
import { DateTimePicker } from '@/platform/date-time-picker';
import { Text } from '@/platform/text';
import { Icon } from '../components/icon';
import { useOverlaysHidden } from '../feedback/overlays';
import { dayTime, weekdayDate } from '../format/dates';
import { colors } from '../theme/colors';
import { themedStyles } from '../theme/themed-styles';
import { radius, space } from '../theme/tokens';
import { FieldError } from './field-error';
import { FieldLabel } from './field-label';
import type { FieldReview } from './field-review';
import { emptyTextColor, fieldMarks, fieldStyles } from './field-styles';

const FORMATS = {
  date: (date: Date) => weekdayDate(toDateKey(date)),
  datetime: (date: Date) => dayTime(date.toISOString()),
} as const;

export type DateFieldProps = {
  label: string;
  value: Date | undefined;
  /** Of a date and time it hears twice: first of the date, then of the time. */
  onChange: (value: Date) => void;
  /** The user begins to pick. */
  onOpen?: () => void;
  mode?: keyof typeof FORMATS;
  /** What the picker starts from while there is no value. Without it, that is now. */
  opensAt?: Date;
  /** Shares its line with another one: its date shows without the weekday, which is still heard. */
  narrow?: boolean;
  review?: FieldReview;
  error?: string;
};

export function DateField({
  label,
  value,
  onChange,
  onOpen,
  mode = 'date',
  opensAt,
  narrow = false,
  review,
  error,
}: DateFieldProps) {
  /** What the open picker asks for. */
  const [step, setStep] = useState<'date' | 'time' | null>(null);
  const box = useRef<View>(null);
  // A phone opens its picker above everything, the app lock included.
  const hidden = useOverlaysHidden();
  const text = value && FORMATS[mode](value);
  const shown = value && narrow ? formatDateKey(toDateKey(value)) : text;

  const pick = (date: Date) => {
    // A date and time is asked for in two steps; leaving the second one keeps the new date.
    setStep(mode === 'datetime' && step === 'date' ? 'time' : null);
    onChange(date);
  };

  return (
    <View style={styles.field}>
      <FieldLabel label={label} review={review} />
      <Pressable
        ref={box}
        accessibilityRole="button"
        accessibilityLabel={[label, text ?? 'not set', error].filter(Boolean).join(', ')}
        accessibilityHint={step ? 'Closes the picker' : 'Opens the picker'}
        aria-expanded={step !== null}
        onPress={() => {
          if (!step) onOpen?.();
          setStep(step ? null : 'date');
        }}
        style={({ pressed }) => [
          fieldStyles.box,
          styles.box,
          fieldMarks(review, error),
          pressed && fieldStyles.pressed,
          step !== null && fieldStyles.focused,
        ]}
      >
        <Text style={[styles.text, !text && { color: emptyTextColor(review) }]}>
          {keepDots(shown ?? 'Select')}
        </Text>
        <Icon
          name="calendar-outline"
          size={20}
          color={step ? colors.primary : emptyTextColor(review)}
        />
      </Pressable>
      {step && !hidden ? (
        <DateTimePicker
          key={step}
          mode={step}
          value={value ?? opensAt ?? clock.now()}
          onPick={pick}
          onDismiss={() => setStep(null)}
          field={box}
          look={{ ...colors, corner: radius.md }}
        />
      ) : null}
      <FieldError error={error} />
    </View>
  );
}

const styles = themedStyles(() => ({
  field: { gap: space.sm },
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.sm,
    paddingVertical: space.xs,
  },
  text: { flex: 1, fontSize: 16, color: colors.ink },
}));
