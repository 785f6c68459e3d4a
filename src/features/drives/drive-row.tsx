/*
 * Shows one drive of a review list, either waiting for a decision or already decided. `DriveRow`
 * picks the form by `row.decision`. A pending drive offers business and personal both as swipes
 * and as buttons, and each of these calls `classify` with the row; a decided one offers `undo`.
 * The row is memoized on its content, so a decision about one drive need not redraw the others.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { DRIVE_CLASSIFICATION_LABELS } from '@/domain/drives/drive-texts';
import type { DriveClassification } from '@/domain/records/drive';
import { keepDots } from '@/domain/text/phrases';
import { isSame } from '@/domain/values/is-same';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Callout } from '@/ui/components/callout';
import { HeardAsOne } from '@/ui/components/heard-as-one';
import { ListRow } from '@/ui/components/list-row';
import { SwipeableRow, type SwipeAction } from '@/ui/components/swipeable-row';
import { useThemeKey } from '@/ui/theme/follows-theme';
import type { IconName } from '@/ui/theme/icon-name';
import { surface } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import type { Tone } from '@/ui/theme/tones';
import { useTitleLines } from '@/ui/theme/use-text-scale';
import type { DriveReviewRow, useDriveReview } from './use-drive-review';

/**
 * The record type requires an icon for each classification, so a new one does not compile until it
 * is given an icon here.
 */
const ICONS: Readonly<Record<DriveClassification, IconName>> = {
  business: 'briefcase-outline',
  personal: 'person-outline',
};

/**
 * `satisfies` checks that each confidence level has a valid tone, while `as const` keeps the
 * literal values.
 */
const CONFIDENCE_TONES = {
  high: 'success',
  medium: 'info',
  low: 'neutral',
} as const satisfies Record<DriveReviewRow['suggestion']['confidence'], Tone>;

/**
 * The memo compares `row` alone. A new `classify` or `undo` passed with an equal row is not picked
 * up, so both have to keep working when called from an earlier render.
 */
type Props = { row: DriveReviewRow } & Pick<ReturnType<typeof useDriveReview>, 'classify' | 'undo'>;

/** A drive to decide about, by a button or a swipe, or one that was decided. */
export const DriveRow = memo(
  function DriveRow(props: Props) {
    // Called inside the memoized function because the comparison looks at the row alone: a change
    // of theme has to reach the component through a hook rather than through its props.
    useThemeKey();
    return props.row.decision ? <Decided {...props} /> : <Pending {...props} />;
  },
  // Each decision makes all rows anew.
  (before, after) => isSame(before.row, after.row),
);

function Decided({ row, undo }: Props) {
  // `DriveRow` renders this just when a decision is set. The default satisfies the type, in which
  // `decision` is optional, and is not a choice made for the user.
  const { route, detail, decision = 'personal' } = row;
  const label = DRIVE_CLASSIFICATION_LABELS[decision];
  return (
    <ListRow
      icon={ICONS[decision]}
      title={route}
      subtitle={`${label} · ${detail}`}
      action={
        <Button
          label="Undo"
          accessibilityLabel={`Undo ${label.toLowerCase()} for ${route}`}
          variant="secondary"
          size="sm"
          onPress={() => undo(row)}
        />
      }
    />
  );
}

function Pending({ row, classify }: Props) {
  const { id, route, detail, suggestion, suggestionLabel, reason } = row;
  const routeLines = useTitleLines(2);
  // Builds both swipe actions from the same labels and icons as the buttons, so the two ways of
  // deciding cannot drift apart.
  const swipe = (classification: DriveClassification, tone: Tone): SwipeAction => {
    const label = DRIVE_CLASSIFICATION_LABELS[classification];
    return {
      label,
      icon: ICONS[classification],
      tone,
      accessibilityLabel: `Mark as ${label.toLowerCase()}`,
      onPress: () => classify(row, classification),
    };
  };
  // A suggestion of `unknown` equals neither classification, so both buttons are then secondary
  // and the callout shows a question mark. With `business` suggested, the first button is the
  // primary one, in `ButtonRow` as well as in its variant.
  return (
    <SwipeableRow
      id={id}
      leading={swipe('business', 'success')}
      trailing={swipe('personal', 'neutral')}
    >
      {(accessibility) => (
        <View style={styles.pending}>
          <HeardAsOne label={`${route}, ${detail}`} {...accessibility}>
            <Text numberOfLines={routeLines} style={styles.route}>
              {route}
            </Text>
            <Text style={type.small}>{keepDots(detail)}</Text>
          </HeardAsOne>
          <Callout
            tone={CONFIDENCE_TONES[suggestion.confidence]}
            icon={suggestion.classification === 'unknown' ? 'help-circle' : 'sparkles'}
            title={suggestionLabel}
            body={reason}
          />
          <ButtonRow primary={suggestion.classification === 'business' ? 'first' : 'last'}>
            {(['business', 'personal'] as const).map((classification) => (
              <Button
                key={classification}
                label={DRIVE_CLASSIFICATION_LABELS[classification]}
                accessibilityLabel={`${DRIVE_CLASSIFICATION_LABELS[classification]}: ${route}`}
                icon={ICONS[classification]}
                variant={classification === suggestion.classification ? 'primary' : 'secondary'}
                size="md"
                width="fill"
                // The decision itself can be felt.
                haptic={null}
                onPress={() => classify(row, classification)}
              />
            ))}
          </ButtonRow>
        </View>
      )}
    </SwipeableRow>
  );
}

/**
 * The surface is spread first, so the gap and padding given here win over any that it may contain.
 */
const styles = themedStyles(() => ({
  pending: { ...surface, gap: space.md, padding: space.lg },
  route: type.h2,
}));
