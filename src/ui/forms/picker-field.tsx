import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from '@/platform/text';
import { ChipRow } from '../components/chip-row';
import { type } from '../theme/text-styles';
import { space } from '../theme/tokens';
import { FieldLabel } from './field-label';
import type { FieldReview } from './field-review';

export type PickerFieldProps = {
  label: string;
  review?: FieldReview;
  /** More than one chip can be chosen. */
  multiple?: boolean;
  note?: string;
  /** One line that scrolls, instead of several lines. */
  scroll?: boolean;
  children?: ReactNode;
};

/** A labelled group of chips to choose from. */
export function PickerField({ label, review, multiple, note, scroll, children }: PickerFieldProps) {
  return (
    <View role={multiple ? 'group' : 'radiogroup'} accessibilityLabel={label} style={styles.field}>
      <FieldLabel label={label} review={review} />
      <ChipRow scroll={scroll}>{children}</ChipRow>
      {note ? <Text style={type.small}>{note}</Text> : null}
    </View>
  );
}

const styles = StyleSheet.create({ field: { gap: space.sm } });
