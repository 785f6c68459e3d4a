/*
 * Shows suggested shifts as rows with a link button, or a placeholder when there are none. The
 * list names each shift with useShiftLabel, relative to the receipt's date, and binds its id to
 * onLink; the row itself knows only texts and a callback. Storing the link is left to the caller.
 */
import { View } from 'react-native';
import type { MatchSuggestion } from '@/domain/receipts/matching/match-suggestions';
import { keepDots } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { EmptyState } from '@/ui/components/empty-state';
import { ROW_LAYOUT } from '@/ui/components/row-size';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText, useSecondaryLines } from '@/ui/theme/use-text-scale';
import { useShiftLabel } from '../../shifts/use-shifts';
import { ShiftLine } from './shift-line';

type Props = {
  suggestions: readonly MatchSuggestion[];
  /** The date of the receipt. */
  date: DateKey;
  onLink: (shiftId: Id) => void;
  /**
   * Without it the placeholder has no button, and the user gets just the message.
   */
  onChoose?: () => void;
};

/** The shifts that a receipt was most likely spent for, each a tap away. */
export function SuggestionList({ suggestions, date, onLink, onChoose }: Props) {
  const shiftLabel = useShiftLabel();
  if (suggestions.length === 0) {
    return (
      <EmptyState
        size="inline"
        icon="calendar-outline"
        title="No nearby shifts"
        message="Link it to a shift so it counts toward that assignment."
        action={onChoose && { label: 'Choose a shift', onPress: onChoose }}
      />
    );
  }
  // Returns the rows without a container, in the order of the suggestions, so the parent sets the
  // space around them. The shift id is the key and must not occur twice.
  return suggestions.map(({ shiftId, reasons }) => (
    <Suggestion
      key={shiftId}
      label={shiftLabel(shiftId, date)}
      reasons={reasons}
      onLink={() => onLink(shiftId)}
    />
  ));
}

type SuggestionProps = { label: string; reasons: readonly string[]; onLink: () => void };

function Suggestion({ label, reasons, onLink }: SuggestionProps) {
  // With large text the button moves below the texts, as both would be too narrow side by side.
  // The texts then also lose their flex, which is there to fill the width that the button leaves
  // in a row.
  const large = useLargeText();
  const reasonLines = useSecondaryLines(1);
  return (
    <View style={[styles.row, large && styles.stacked]}>
      <View style={!large && styles.texts}>
        <ShiftLine label={label} />
        <Text
          accessibilityLabel={reasons.join(', ')}
          numberOfLines={reasonLines}
          style={type.small}
        >
          {keepDots(reasons.join(' · '))}
        </Text>
      </View>
      <Button
        label="Link"
        accessibilityLabel={`Link to ${label}`}
        icon="link"
        variant="secondary"
        size="sm"
        haptic={null}
        onPress={onLink}
      />
    </View>
  );
}

/**
 * The stacked style comes after the row style in the array, so its direction and alignment win
 * over those of the shared layout.
 */
const styles = themedStyles(() => ({
  row: { ...ROW_LAYOUT, paddingVertical: space.sm },
  stacked: { flexDirection: 'column', alignItems: 'flex-start', gap: space.sm },
  texts: { flex: 1 },
}));
