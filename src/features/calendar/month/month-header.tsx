/*
 * The head of the calendar: the month's title, the controls for paging and options, and below them
 * a summary with a link to the entries that need a look. It holds no state of its own. The filter
 * and the month come in as props, and each tap goes out through a callback, so the header changes
 * only when the caller passes new values. An active filter shows in two places, the link and the
 * options button, which both test it against 'all'.
 */
import { Pressable, View } from 'react-native';
import { monthTitle } from '@/domain/dates/format-dates';
import type { CalendarFilter } from '@/domain/shifts/calendar-entries';
import { monthSummaryParts, type MonthSummary } from '@/domain/shifts/month-summary';
import { keepDots, keepTogether } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Icon } from '@/ui/components/icon';
import { colors } from '@/ui/theme/colors';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { hit, radius, space } from '@/ui/theme/tokens';
import { useStackedHeader } from '@/ui/theme/use-text-scale';
import { FILTER_LABELS } from '../entry-looks';

/**
 * Changes only what the arrows are called aloud. How far a step goes is up to `onPage`.
 */
type PageUnit = 'week' | 'month';

type Props = {
  month: DateKey;
  summary: MonthSummary;
  /**
   * Any value but 'all' counts as narrowed.
   */
  filter: CalendarFilter;
  /** Absent while today is selected. */
  onToday?: () => void;
  pageUnit: PageUnit;
  /**
   * Gets -1 for back and 1 for forward, once for each tap.
   */
  onPage: (step: 1 | -1) => void;
  onOpenOptions: () => void;
  onFilter: (filter: CalendarFilter) => void;
};

/**
 * `on` gathers the callbacks, and `pageUnit` with them.
 */
export function MonthHeader({ month, summary, filter, onToday, ...on }: Props) {
  // When stacked, the title gives up its `flex: 1` along with the row: it would otherwise share
  // out height instead of width.
  const isStacked = useStackedHeader();
  // Joined twice from the same parts: with commas for the screen reader, with dots for the eye.
  const parts = monthSummaryParts(summary);
  return (
    <View>
      <View style={isStacked ? undefined : styles.row}>
        <Text accessibilityRole="header" style={[type.h2, !isStacked && styles.title]}>
          {monthTitle(month)}
        </Text>
        <View style={[styles.controls, styles.atEdge]}>
          {onToday ? (
            <Button
              label="Today"
              accessibilityLabel="Go to today"
              variant="link"
              size="sm"
              onPress={onToday}
            />
          ) : null}
          <PageNav unit={on.pageUnit} onPage={on.onPage} />
          <OptionsButton filter={filter} onPress={on.onOpenOptions} />
        </View>
      </View>
      <View style={styles.summary}>
        <Text accessibilityLabel={parts.join(', ')} style={type.small}>
          {keepDots(parts.map(keepTogether).join(' · '))}
        </Text>
        <FilterLink filter={filter} review={summary.review} onFilter={on.onFilter} />
      </View>
    </View>
  );
}

type FilterLinkProps = {
  filter: CalendarFilter;
  /** How many entries of the month wait for the user. */
  review: number;
  onFilter: (filter: CalendarFilter) => void;
};

/** One tap to what waits for the user, and one tap back. */
function FilterLink({ filter, review, onFilter }: FilterLinkProps) {
  // Gone only when there is nothing to review and nothing to undo. Under a filter it stays even at
  // a count of 0, or this way back to all shifts would vanish with the last reviewed entry.
  if (filter === 'all' && review === 0) return null;
  // Decides both the label and the tap. With 'all' and 3 waiting, "3 to review" sets 'review';
  // under any filter, 'review' or another, the tap goes straight back to 'all'.
  const isNarrowed = filter !== 'all';
  // Names the active filter as well as the way out of it.
  const showAll = `${FILTER_LABELS[filter]} only · ${keepTogether('Show all')}`;
  return (
    <View style={styles.link}>
      <Button
        label={isNarrowed ? showAll : `${review} to review`}
        variant="link"
        size="sm"
        onPress={() => onFilter(isNarrowed ? 'all' : 'review')}
      />
    </View>
  );
}

/**
 * The order of the steps is the order on screen, back before forward. Icon and spoken label both
 * follow from the sign of the step.
 */
function PageNav({ unit, onPage }: { unit: PageUnit; onPage: (step: 1 | -1) => void }) {
  return (
    <View style={styles.controls}>
      {([-1, 1] as const).map((step) => (
        <Pressable
          key={step}
          accessibilityRole="button"
          accessibilityLabel={`${step < 0 ? 'Previous' : 'Next'} ${unit}`}
          // Not through `useTap`: whoever taps twice wants to go two pages on.
          onPress={() => onPage(step)}
          style={({ pressed }) => [styles.button, pressed && whilePressed.content]}
        >
          <Icon
            name={step < 0 ? 'chevron-back' : 'chevron-forward'}
            size={22}
            color={colors.primary}
          />
        </Pressable>
      ))}
    </View>
  );
}

/**
 * The filter shows by more than colour: the icon changes from outline to filled, and the spoken
 * label names what is shown.
 */
function OptionsButton({ filter, onPress }: { filter: CalendarFilter; onPress: () => void }) {
  // The background and the icon colour must switch together, as a narrowed button is filled with
  // the very colour that the icon has otherwise.
  const isNarrowed = filter !== 'all';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={
        isNarrowed ? `View options, showing ${FILTER_LABELS[filter].toLowerCase()}` : 'View options'
      }
      accessibilityHint="Filter shifts, change the list and show the key"
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        isNarrowed && styles.narrowed,
        pressed && whilePressed.content,
      ]}
    >
      <Icon
        name={isNarrowed ? 'options' : 'options-outline'}
        size={22}
        color={isNarrowed ? colors.onPrimary : colors.primary}
      />
    </Pressable>
  );
}

/**
 * The negative margins take back space that the touch areas add around small glyphs and text, so
 * the buttons keep their size for the finger without pushing the layout apart.
 */
const styles = themedStyles(() => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  title: { flex: 1 },
  controls: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end' },
  // The last glyph stands as close to the edge as the text below it.
  atEdge: { marginRight: -space.sm },
  button: {
    width: hit.min,
    height: hit.min,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
  narrowed: { backgroundColor: colors.primary },
  summary: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.sm },
  // Taller than its text.
  link: { flexShrink: 1, marginVertical: -space.xs },
}));
