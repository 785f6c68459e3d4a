/*
 * Draws one pressable card for the next shift, or for an entry that still waits for review. The
 * hero comes from the caller or from the upcoming glance, and its entry then decides the badge,
 * the texts, the look of the tile and where a press leads. Sighted users get three lines of text
 * beside the tile, while a screen reader gets one label built from the same values.
 */
import { router } from 'expo-router';
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { pathTo } from '@/domain/paths';
import { needsReview, type CalendarEntry } from '@/domain/shifts/calendar-entries';
import {
  glanceHeroTitle,
  nextRunLabel,
  startsInLabel,
  type GlanceHero,
} from '@/domain/shifts/next-shift';
import type { PlaceBadge } from '@/domain/shifts/place-badges';
import { keepDots, keepTogether } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { Icon } from '@/ui/components/icon';
import { entrySpan } from '@/ui/format/spans';
import { useTap } from '@/ui/navigation/use-tap';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import { useThemeKey } from '@/ui/theme/follows-theme';
import { pressed as whilePressed, surface } from '@/ui/theme/surfaces';
import { GLYPH_MAX_SCALE } from '@/ui/theme/text-scale';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';
import { useHugeText, useLayoutScale, useSecondaryLines } from '@/ui/theme/use-text-scale';
import { placeColor, SHIFT_TYPE_META, statusLabel } from './entry-looks';
import { ReviewBadge } from './status-tag';
import { useCalendarEntries, usePlaceBadges, useUpcomingGlance } from './use-calendar-entries';

type Props = {
  /** What to show in place of what comes next; null shows nothing. */
  hero?: GlanceHero | null;
  /** In place of opening the shift, or the review of what may be one. */
  onOpen?: (entry: CalendarEntry) => void;
};

/** Where the user works next, or what may be a shift when there is none. */
export const NextShiftCard = memo(function NextShiftCard({ hero: given, onOpen = open }: Props) {
  useThemeKey();
  const next = useUpcomingGlance(1).hero;
  const today = useToday();
  const badges = usePlaceBadges(useCalendarEntries());
  // Only undefined falls back to the upcoming glance. A null from the caller has to stay null,
  // which `??` would not allow. The glance is read in either case, because a hook cannot be called
  // conditionally.
  const hero = given === undefined ? next : given;
  // The hooks have to run before the early return below, so the handler is made while `hero` may
  // still be null and checks for it itself.
  const press = useTap(() => hero && onOpen(hero.entry));
  // A calendar may give a long link to a meeting for the place.
  const placeLines = useSecondaryLines(2);
  const huge = useHugeText();
  if (!hero) return null;

  const { entry } = hero;
  const badge = badges.get(entry.id);
  const isOpen = needsReview(entry.verification);
  const title = glanceHeroTitle(hero);
  const when = keepTogether(startsInLabel(hero));
  const span = entrySpan(entry, today);
  // `||` lets an empty name or location fall through to the next choice, down to the entry's
  // title. A hero without a run label adds an empty string, which the filter drops so that no dot
  // is left dangling.
  const place = [
    badge?.name || entry.location || entry.title,
    keepTogether(nextRunLabel(hero) ?? ''),
  ]
    .filter(Boolean)
    .join(' · ');
  // The label replaces the card's texts, which are hidden from screen readers below. It also
  // carries the shift type and the review status, which are otherwise shown by the icon and the
  // badge. Missing parts are false or empty and drop out before joining.
  const spoken = [
    title,
    when,
    span,
    entry.shiftType && SHIFT_TYPE_META[entry.shiftType].label,
    place,
    isOpen && statusLabel(entry),
  ];
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={spoken.filter(Boolean).join('. ')}
      onPress={press}
      style={({ pressed }) => [styles.card, pressed && whilePressed.surface]}
    >
      {huge ? null : <PlaceTile entry={entry} badge={badge} />}
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.texts}>
        <Text style={type.label}>
          {`${title} · `}
          <Text style={styles.when}>{when}</Text>
        </Text>
        <Text style={type.amount}>{timesBelowDay(span)}</Text>
        <Text numberOfLines={placeLines} style={type.small}>
          {keepDots(place)}
        </Text>
        {isOpen ? <ReviewBadge /> : null}
      </View>
      <Icon name="chevron-forward" size={20} color={colors.textTertiary} />
    </Pressable>
  );
});

/**
 * An entry with a shift id opens that shift. Without one it leads to the review page as a whole,
 * as no id of the entry is passed on.
 */
function open({ shiftId }: CalendarEntry): void {
  router.push(shiftId ? pathTo('shift', shiftId) : pathTo('review'));
}

/** One line has no room for both, and would break between the two times. */
function timesBelowDay(span: string): string {
  // Breaks after the first comma that is followed by a time: "Mon, 3 Mar, 8:00–16:00" becomes
  // "Mon, 3 Mar," above "8:00–16:00". The comma after "Mon" stays, since "3 Mar" has no colon
  // after its digit. A span without such a comma is returned unchanged.
  return span.replace(/, (?=\d+:)/, ',\n');
}

/** In the colour of the place: filled for a shift, outlined while something waits for the user. */
function PlaceTile({ entry, badge }: { entry: CalendarEntry; badge?: PlaceBadge }) {
  // Grows with the layout scale up to the same cap as the code's font. It is used as a minimum, so
  // longer content can still widen the tile.
  const size = 52 * Math.min(useLayoutScale(), GLYPH_MAX_SCALE);
  const place = placeColor(badge);
  const isOpen = needsReview(entry.verification);
  // The content must contrast with the background chosen below: the place's colour on the plain
  // surface, onPrimary on the filled tile.
  const content = isOpen ? place : colors.onPrimary;
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[
        styles.tile,
        { minWidth: size, minHeight: size, borderColor: place },
        { backgroundColor: isOpen ? colors.surface : place },
      ]}
    >
      {entry.shiftType ? (
        <Icon name={SHIFT_TYPE_META[entry.shiftType].icon} size={16} color={content} />
      ) : null}
      <Text maxFontSizeMultiplier={GLYPH_MAX_SCALE} style={[styles.code, { color: content }]}>
        {badge?.code ?? '?'}
      </Text>
    </View>
  );
}

const styles = themedStyles(() => ({
  card: {
    ...surface,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    padding: space.md,
  },
  texts: { flex: 1, gap: 2 },
  when: { color: colors.primary },
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    padding: space.xs,
    borderWidth: 1.5,
    borderRadius: radius.md,
  },
  code: { fontSize: 13, fontWeight: '700', letterSpacing: 0.3 },
}));
