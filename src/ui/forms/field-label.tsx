/*
 * Draws the label of a field, with a mark beside it when the review asks for one. The mark is a
 * button that calls `onConfirm` or, once confirmed, a plain text that cannot be pressed. No state
 * is kept here, so the mark changes when the parent passes a new review.
 */
import { Pressable, View } from 'react-native';
import { Text } from '@/platform/text';
import { Icon } from '../components/icon';
import { colors } from '../theme/colors';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { hitSlopFor, space } from '../theme/tokens';
import type { FieldReview } from './field-review';

/**
 * Stands for the height of the mark when its touch area is worked out. A hit slop widens that area
 * without taking room in the row.
 */
const LINE = 16;

type Props = { label: string; review?: FieldReview };

/** A field's label and, for a value that the app filled in, the mark that asks for a look. */
export function FieldLabel({ label, review }: Props) {
  return (
    <View style={styles.row}>
      <Text style={styles.label}>{label}</Text>
      {review?.needsReview ? <Marker label={label} review={review} /> : null}
    </View>
  );
}

/**
 * The button's visible text is the same for every field, so its spoken label names the field that
 * it confirms.
 */
function Marker({ label, review }: Required<Props>) {
  if (review.confirmed) {
    return (
      <View style={styles.marker}>
        <Icon name="checkmark-circle" size={16} color={colors.success} />
        <Text style={styles.confirmed}>Confirmed</Text>
      </View>
    );
  }
  // A quiet mark can be confirmed just the same; it only goes without the icon, the heavier type
  // and the warning colour.
  const { quiet } = review;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Confirm ${label}`}
      hitSlop={{ ...hitSlopFor(LINE), left: 10, right: 10 }}
      onPress={review.onConfirm}
      style={styles.marker}
    >
      {quiet ? null : <Icon name="alert-circle" size={16} color={colors.warn} />}
      <Text style={quiet ? styles.quiet : styles.unconfirmed}>Check · tap to confirm</Text>
    </Pressable>
  );
}

const styles = themedStyles(() => {
  // Spread first in each of the three text styles, so that what follows wins: `quiet` turns the
  // weight of 600 into 400.
  const marker = { flexShrink: 1, fontSize: 13, fontWeight: '600' } as const;
  return {
    row: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      justifyContent: 'space-between',
      columnGap: space.sm,
    },
    label: { ...type.label, flexShrink: 1 },
    marker: { flexDirection: 'row', alignItems: 'center', gap: space.xs, maxWidth: '100%' },
    unconfirmed: { ...marker, color: colors.warn },
    quiet: { ...marker, fontWeight: '400', color: colors.muted },
    confirmed: { ...marker, color: colors.success },
  };
});
