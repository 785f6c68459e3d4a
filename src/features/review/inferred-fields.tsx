/*
 * Shows the type, hospital and assignment inferred for a candidate, and lets the user confirm
 * those in doubt. `InferredFields` turns each field into a readable value and drops those without
 * one; `Field` then draws the value by its status and writes a confirmation to the store.
 * `agreeWithoutDoubt` goes by the same status rule to tell whether one set of fields can speak for
 * several candidates.
 */
import { View } from 'react-native';
import {
  INFERRED_SHIFT_FIELDS,
  inferredFieldStatus,
  type InferredShiftField,
} from '@/domain/calendar/review-rules';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import { keepDots } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Icon } from '@/ui/components/icon';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { SHIFT_TYPE_META } from '../calendar/entry-looks';
import { ReviewBadge } from '../calendar/status-tag';

/**
 * Keyed by the field type, so a newly added field does not compile until it has a name here.
 */
const FIELD_NAMES: Readonly<Record<InferredShiftField, string>> = {
  type: 'Type',
  hospitalId: 'Hospital',
  assignmentId: 'Assignment',
};

type Props = {
  /** As a `placedCandidate`. */
  candidate: CandidateShift;
  /**
   * Called after the store has been told, with the field that was confirmed.
   */
  onConfirmed?: (field: InferredShiftField) => void;
};

/** What the app made of a calendar event, with a question where it isn't sure. */
export function InferredFields({ candidate, onConfirmed }: Props) {
  const hospitals = useStore((state) => state.hospitals);
  const assignments = useStore((state) => state.assignments);
  // A field without text takes no row. That covers a missing inference as well as a hospital or
  // assignment id that is not found in the store's lists.
  const fields = INFERRED_SHIFT_FIELDS.flatMap((field) => {
    const value = valueText(candidate, field, { hospitals, assignments });
    return value ? [{ field, value }] : [];
  });
  if (fields.length === 0) return null;
  return (
    <View style={styles.fields}>
      {fields.map(({ field, value }) => (
        <Field
          key={field}
          candidate={candidate}
          field={field}
          value={value}
          onConfirmed={onConfirmed}
        />
      ))}
    </View>
  );
}

/** Whether these say the same, and leave nothing to ask. */
export function agreeWithoutDoubt(candidates: readonly CandidateShift[]): boolean {
  // An empty list has no first candidate and gives false. A single one agrees with itself, so only
  // its own status counts.
  const [first, ...others] = candidates;
  // A confirmed field counts as open too, although it asks nothing more: confirmations are kept
  // per candidate, and a shared row could only show that of the first.
  const isOpen = ({ inference, confirmedInference }: CandidateShift) =>
    INFERRED_SHIFT_FIELDS.some((field) => {
      const status = inferredFieldStatus(inference, confirmedInference, field);
      return status === 'needsReview' || status === 'confirmed';
    });
  // Compares raw values, not the texts on screen. Two candidates that both lack a hospital agree
  // on it; one with a hospital and one without do not.
  return (
    first !== undefined &&
    !candidates.some(isOpen) &&
    others.every(({ inference }) =>
      INFERRED_SHIFT_FIELDS.every(
        (field) => inference?.[field]?.value === first.inference?.[field]?.value,
      ),
    )
  );
}

/**
 * The type's label comes from a fixed table, while the other two fields hold ids whose names are
 * looked up in the lists. Callers rely on undefined to mean that there is nothing to show.
 */
function valueText(
  { inference }: CandidateShift,
  field: InferredShiftField,
  { hospitals, assignments }: Pick<StoreState, 'hospitals' | 'assignments'>,
): string | undefined {
  if (field === 'type') return inference?.type && SHIFT_TYPE_META[inference.type.value].label;
  if (field === 'hospitalId') return findById(hospitals, inference?.hospitalId?.value)?.name;
  return findById(assignments, inference?.assignmentId?.value)?.title;
}

type FieldProps = Props & { field: InferredShiftField; value: string };

function Field({ candidate, field, value, onConfirmed }: FieldProps) {
  const { id, inference, confirmedInference } = candidate;
  // `needsReview` adds a badge, the reason and a button; `confirmed` adds a check mark; with any
  // other status the value stands alone.
  const status = inferredFieldStatus(inference, confirmedInference, field);
  const name = FIELD_NAMES[field];
  // Reads the store at the moment of the press. The confirmation is written first, so
  // `onConfirmed` can already count on it.
  const confirm = () => {
    useStore.getState().confirmCandidateField(id, field);
    onConfirmed?.(field);
  };
  return (
    <View style={styles.field}>
      <View style={styles.line}>
        {field === 'type' && inference?.type ? (
          <View style={styles.type}>
            <Icon
              name={SHIFT_TYPE_META[inference.type.value].icon}
              size={16}
              color={colors.primary}
            />
            <Text style={[styles.value, styles.strong]}>{value}</Text>
          </View>
        ) : (
          <Text style={styles.value}>
            <Text style={styles.strong}>{name}</Text>
            {` · ${keepDots(value)}`}
          </Text>
        )}
        {status === 'needsReview' ? <ReviewBadge /> : null}
        {status === 'confirmed' ? (
          <View style={styles.type}>
            <Icon name="checkmark-circle" size={16} color={colors.success} />
            <Text style={[styles.value, styles.confirmed]}>Confirmed</Text>
          </View>
        ) : null}
      </View>
      {status === 'needsReview' ? (
        <View style={styles.question}>
          <Text style={styles.reason}>{inference?.[field]?.reason}</Text>
          <Button
            label="Confirm"
            icon="checkmark"
            variant="secondary"
            size="sm"
            accessibilityLabel={`Confirm ${name.toLowerCase()}: ${value}`}
            onPress={confirm}
          />
        </View>
      ) : null}
    </View>
  );
}

/**
 * The reason starts at a width of 120 and grows from there, while its row may wrap: if the button
 * does not fit beside it, the button moves to the next line instead of squeezing the text.
 */
const styles = themedStyles(() => ({
  fields: { gap: space.sm },
  field: { gap: space.xs },
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: space.sm,
    rowGap: space.xs,
  },
  type: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  value: { flexShrink: 1, fontSize: 14, color: colors.ink },
  strong: { fontWeight: '600' },
  confirmed: { color: colors.success },
  question: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.sm },
  reason: { ...type.small, flexGrow: 1, flexShrink: 1, flexBasis: 120 },
}));
