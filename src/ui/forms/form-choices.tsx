/*
 * Ties chips and segmented controls to a field of a form, for one choice or several. Each
 * component takes out its own props, gives the remaining binding to `useFormPick`, and draws the
 * options from the value that comes back. A pick goes through `change`, and no copy of it is kept
 * here.
 */
import type { FieldValues } from 'react-hook-form';
import { StyleSheet, View } from 'react-native';
import { Chip } from '../components/chip';
import { Segmented, type ChoiceOption } from '../components/segmented';
import { space } from '../theme/tokens';
import type { FieldBinding } from './field-binding';
import { FieldLabel } from './field-label';
import { PickerField } from './picker-field';
import { useFormPick } from './use-form-pick';

/**
 * Compared strictly with the options: a field that holds the number 1 selects no option whose
 * value is the text "1".
 */
type Code = string | number;

/** The field may hold more than the options, but each option must fit it. */
type OneOf<Values extends FieldValues, Output, Value extends Code> = FieldBinding<
  Values,
  Output,
  Code | null | undefined,
  Value
> & { options: readonly ChoiceOption<Value>[] };

/**
 * The field must accept a whole `Value[]`, since each toggle replaces the list. What it already
 * holds may include codes that are not among the options.
 */
type SomeOf<Values extends FieldValues, Output, Value extends Code> = FieldBinding<
  Values,
  Output,
  readonly Code[],
  Value[]
> & { options: readonly ChoiceOption<Value>[] };

export function FormChoiceChips<Values extends FieldValues, Output, Value extends Code>({
  label,
  options,
  ...binding
}: OneOf<Values, Output, Value> & { label: string }) {
  const { value, change, review } = useFormPick(binding);
  return (
    <PickerField label={label} review={review}>
      {options.map((option) => (
        <Chip
          key={option.value}
          label={option.label}
          selected={option.value === value}
          onPress={() => change(option.value)}
        />
      ))}
    </PickerField>
  );
}

/** Several options at once; the list keeps their order. */
export function FormMultiChips<Values extends FieldValues, Output, Value extends Code>({
  label,
  options,
  note,
  ...binding
}: SomeOf<Values, Output, Value> & { label: string; note?: string }) {
  const { value, change, review } = useFormPick(binding);
  // Builds the list anew from the options. An option is kept if it was in the value and is not the
  // toggled one, or if it was missing and is. With options a, b, c and a value of c, toggling a
  // gives a, c, and toggling c gives an empty list. Codes in the value that no option has are
  // dropped at the first toggle.
  const toggle = (toggled: Value) =>
    change(
      options
        .map((option) => option.value)
        .filter((option) => value.includes(option) !== (option === toggled)),
    );
  return (
    <PickerField label={label} review={review} note={note} multiple>
      {options.map((option) => (
        <Chip
          key={option.value}
          label={option.label}
          role="checkbox"
          selected={value.includes(option.value)}
          onPress={() => toggle(option.value)}
        />
      ))}
    </PickerField>
  );
}

/** Without a label there is no place for a mark. */
export function FormSegmented<Values extends FieldValues, Output, Value extends Code>({
  label,
  accessibilityLabel,
  options,
  ...binding
}: OneOf<Values, Output, Value> & { label?: string; accessibilityLabel: string }) {
  const { value, change, review } = useFormPick(binding);
  // Looking the value up among the options narrows it to their type. Null, or a code that none of
  // them has, gives undefined instead of a value the control does not know.
  const control = (
    <Segmented
      accessibilityLabel={accessibilityLabel}
      options={options}
      value={options.find((option) => option.value === value)?.value}
      onChange={change}
    />
  );
  if (!label) return control;
  return (
    <View style={styles.field}>
      <FieldLabel label={label} review={review} />
      {control}
    </View>
  );
}

const styles = StyleSheet.create({ field: { gap: space.sm } });
