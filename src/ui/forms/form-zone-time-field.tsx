import type { FieldValues } from 'react-hook-form';
import { pickedInstant, pickerDate } from '@/domain/dates/zone-times';
import type { TimeZone } from '@/domain/places/time-zones';
import { toTimestamp, type Timestamp } from '@/domain/values/timestamp';
import { DateField } from './date-field';
import type { FieldBinding } from './field-binding';
import { useFormPick } from './use-form-pick';

type Props<Values extends FieldValues, Output> = FieldBinding<
  Values,
  Output,
  Timestamp | null,
  Timestamp
> & {
  label: string;
  /** Without it, the time goes by the phone's clock. */
  zone: TimeZone | undefined;
  /** What the picker starts from while the field is empty. */
  opensAt: Timestamp;
};

/** A date and time by the clock of a place, wherever the phone is. */
export function FormZoneTimeField<Values extends FieldValues, Output>({
  label,
  zone,
  opensAt,
  ...binding
}: Props<Values, Output>) {
  const { value, change, review, error } = useFormPick(binding);
  return (
    <DateField
      label={label}
      mode="datetime"
      value={value === null ? undefined : pickerDate(value, zone)}
      opensAt={pickerDate(opensAt, zone)}
      onChange={(date) => change(toTimestamp(new Date(pickedInstant(date, zone))))}
      review={review}
      error={error}
    />
  );
}
