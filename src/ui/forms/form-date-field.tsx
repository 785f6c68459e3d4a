/*
 * Ties a date input to a form field that keeps its value as text. On the way in, `readDate` turns
 * the text into a `Date` for `DateField`; on the way out, the writer of the same mode turns the
 * picked `Date` back into text for `change`. `clearable` chooses between a field that can only be
 * set and one that can also be emptied to null.
 */
import type { FieldValues } from 'react-hook-form';
import { StyleSheet, View } from 'react-native';
import { dateKeyToDate, toDateKey } from '@/domain/dates/local-dates';
import { Button } from '../components/button';
import { space } from '../theme/tokens';
import { DateField, type DateFieldProps } from './date-field';
import type { FieldBinding } from './field-binding';
import { FieldError } from './field-error';
import { useFormPick } from './use-form-pick';

/** How a form keeps what the field shows: a date key, or a timestamp. */
const FORMATS = {
  date: { read: dateKeyToDate, write: toDateKey },
  datetime: { read: (at: string) => new Date(at), write: (date: Date) => date.toISOString() },
} as const;

type Mode = keyof typeof FORMATS;

/**
 * Null, empty text and text that does not parse all give undefined, which the input shows as not
 * set.
 */
function readDate(mode: Mode, text: string | null): Date | undefined {
  const date = text ? FORMATS[mode].read(text) : undefined;
  // `new Date` does not throw on bad text but gives a date whose time is NaN. Passed on, it would
  // make `toISOString` throw when `DateField` formats a date and time.
  return date && !Number.isNaN(date.getTime()) ? date : undefined;
}

type Look = Pick<DateFieldProps, 'label' | 'mode' | 'onOpen'>;

/**
 * The field may hold null but is only given strings, so a field that cannot be null fits as well.
 */
type SetProps<Values extends FieldValues, Output> = Look &
  FieldBinding<Values, Output, string | null, string>;

/**
 * Here the type of a pick falls back to `string | null`, so the compiler accepts only fields that
 * may be set to null, as the Clear button does.
 */
type ClearProps<Values extends FieldValues, Output> = Look &
  FieldBinding<Values, Output, string | null>;

type Props<Values extends FieldValues, Output> =
  | (SetProps<Values, Output> & { clearable?: false })
  | (ClearProps<Values, Output> & { clearable: true });

/**
 * The two are separate components, so a change of `clearable` mounts a new field, and a picker
 * that was open closes.
 */
export function FormDateField<Values extends FieldValues, Output>(props: Props<Values, Output>) {
  return props.clearable ? <ClearableDateField {...props} /> : <SetDateField {...props} />;
}

function SetDateField<Values extends FieldValues, Output>({
  label,
  mode = 'date',
  onOpen,
  ...binding
}: SetProps<Values, Output>) {
  const { value, change, review, error } = useFormPick(binding);
  return (
    <DateField
      label={label}
      mode={mode}
      onOpen={onOpen}
      value={readDate(mode, value)}
      onChange={(date) => change(FORMATS[mode].write(date))}
      review={review}
      error={error}
    />
  );
}

function ClearableDateField<Values extends FieldValues, Output>({
  label,
  mode = 'date',
  onOpen,
  ...binding
}: ClearProps<Values, Output>) {
  // The Clear button goes by the stored text, not by the date read from it: text that does not
  // parse shows as not set, yet can still be cleared.
  const { value, change, review, error } = useFormPick(binding);
  // The error stands below the whole row instead of going to `DateField`. Inside the row it would
  // add height under the date box, and the button, aligned to the row's end, would no longer be
  // level with that box.
  return (
    <View style={styles.field}>
      <View style={styles.row}>
        <View style={styles.date}>
          <DateField
            label={label}
            mode={mode}
            onOpen={onOpen}
            value={readDate(mode, value)}
            onChange={(date) => change(FORMATS[mode].write(date))}
            review={review}
          />
        </View>
        {value ? (
          <View style={styles.clear}>
            <Button
              label="Clear"
              accessibilityLabel={`Clear ${label}`}
              size="sm"
              variant="link"
              labelAt="end"
              onPress={() => change(null)}
            />
          </View>
        ) : null}
      </View>
      <FieldError error={error} />
    </View>
  );
}

const styles = StyleSheet.create({
  field: { gap: space.sm },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: space.sm },
  date: { flex: 1 },
  /** As high as the box of the date, so that both texts stand level. */
  clear: { minHeight: 48, justifyContent: 'center' },
});
