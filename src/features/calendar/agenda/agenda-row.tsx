/*
 * Draws one entry of the agenda as a framed row that can be pressed and, if it is a detected
 * candidate, swiped to accept or ignore it. The verification of the entry steers nearly
 * everything: the frame, the strip, the chevron, the spoken hint and what a press does. A verified
 * entry leads to its shift and shows receipts, while the others unfold their actions below.
 * Whether a row is unfolded is held by the parent, which gets the entry back through onToggle.
 */
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { formatCents } from '@/domain/money/format-cents';
import { sharesTotal } from '@/domain/receipts/matching/shift-shares';
import { isCollision, type BookingConflict } from '@/domain/shifts/booking-conflicts';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import type { PlaceBadge } from '@/domain/shifts/place-badges';
import { plural } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Icon } from '@/ui/components/icon';
import type { RowAccessibility } from '@/ui/components/list-row';
import { SwipeableRow } from '@/ui/components/swipeable-row';
import { entrySpan, entrySpanUnder } from '@/ui/format/spans';
import { useTap } from '@/ui/navigation/use-tap';
import { colors } from '@/ui/theme/colors';
import { useThemeKey } from '@/ui/theme/follows-theme';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';
import { useLargeText, useSecondaryLines, useTitleLines } from '@/ui/theme/use-text-scale';
import { useShiftReceipts } from '../../shifts/use-shifts';
import { ConflictFlags } from '../../time-off/conflict-flags';
import { EntryActions, receiptSummary, type EntryDecisions } from '../entry-actions';
import { placeColor, statusLabel } from '../entry-looks';
import { StatusTag } from '../status-tag';

/**
 * Required makes each decision callback mandatory here, even one that is optional in
 * EntryDecisions.
 */
type Props = Required<EntryDecisions> & {
  entry: CalendarEntry;
  /** The day that it is listed under. */
  headerDay: DateKey;
  badge?: PlaceBadge;
  conflicts?: readonly BookingConflict[];
  /** Whether what can be done with it shows. */
  expanded: boolean;
  /**
   * Takes the entry as an argument, so one function can serve all rows. A new function for each
   * render would defeat the memo around the row.
   */
  onToggle: (entry: CalendarEntry) => void;
};

/** A line of the agenda. A tap opens a shift, and of all else shows what can be done with it. */
export const AgendaRow = memo(function AgendaRow(props: Props) {
  useThemeKey();
  const { entry, expanded, onAccept, onIgnore } = props;
  const { id, verification, candidateId, confidenceDropped } = entry;
  // Both swipes act on the candidate, so a detected entry without a candidateId can't be swiped.
  // The test also narrows the id to a defined value for the two handlers below.
  const canSwipe = verification === 'detected' && candidateId !== undefined;
  return (
    <SwipeableRow
      id={id}
      enabled={canSwipe}
      {...(canSwipe && {
        leading: {
          label: 'Accept',
          icon: 'checkmark',
          tone: 'primary',
          accessibilityLabel: 'Accept shift',
          onPress: () => onAccept(candidateId),
        },
        trailing: {
          label: 'Ignore',
          icon: 'eye-off-outline',
          tone: 'neutral',
          accessibilityLabel: 'Ignore and remember',
          onPress: () => onIgnore(candidateId),
        },
      })}
    >
      {(accessibility) => (
        <View
          style={[
            styles.frame,
            styles[verification],
            verification === 'detected' && { borderColor: placeColor(props.badge) },
            confidenceDropped && styles.dropped,
          ]}
        >
          <RowButton {...props} accessibility={accessibility} />
          {expanded && verification !== 'verified' ? (
            <View style={styles.actions}>
              <EntryActions {...props} />
            </View>
          ) : null}
        </View>
      )}
    </SwipeableRow>
  );
});

/**
 * The pressable part of the row. It takes the accessibility props of the swipeable row around it,
 * and reads the whole row as one label, so what is only drawn has to be put into words here.
 */
function RowButton({ accessibility, ...props }: Props & { accessibility: RowAccessibility }) {
  const { entry, expanded, onToggle, onOpenShift, conflicts = [] } = props;
  const isVerified = entry.verification === 'verified';
  // Opening needs both a verified entry and a shiftId. Anything else goes to onToggle.
  const press = useTap(() => {
    if (isVerified && entry.shiftId) onOpenShift(entry.shiftId);
    else onToggle(entry);
  });
  // Only collisions are counted for the spoken label, while all conflicts go on to the flags. The
  // empty default applies just in this function: props still holds undefined where no conflicts
  // were passed.
  const warnings = conflicts.filter(isCollision).length;
  const receipts = useShiftReceipts(entry.id).length;
  // Parts that don't apply are false and are filtered out before joining, so no stray commas are
  // read. With two collisions the label ends in a count of 2, and with none it says nothing of
  // them.
  const spoken = [
    entry.title,
    entrySpan(entry),
    statusLabel(entry),
    isVerified && receiptSummary(receipts),
    warnings > 0 && plural(warnings, 'booking warning'),
  ];
  const hint = isVerified ? 'Opens the shift' : expanded ? 'Hides actions' : 'Shows actions';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={spoken.filter(Boolean).join(', ')}
      accessibilityHint={hint}
      aria-expanded={isVerified ? undefined : expanded}
      {...accessibility}
      onPress={press}
      style={({ pressed }) => [styles.row, pressed && whilePressed.content]}
    >
      <RowContent {...props} />
    </Pressable>
  );
}

/**
 * Lays out the strip, the texts, the marks and the chevron. Receipts stand beside the texts, or
 * below them when text is large. The two conditions exclude each other, so they are drawn once at
 * most.
 */
function RowContent({ entry, headerDay, badge, conflicts, expanded }: Props) {
  const isLarge = useLargeText();
  const titleLines = useTitleLines(1);
  const locationLines = useSecondaryLines(2);
  const isVerified = entry.verification === 'verified';
  // A plain verified shift needs no tag. One that was added automatically keeps it, so the user
  // can tell it from the rest.
  const hasTag = !isVerified || entry.autoAdded;
  // Follows the same order of cases as the spoken hint: forward for what opens, up or down for
  // what folds.
  const chevron = isVerified ? 'chevron-forward' : expanded ? 'chevron-up' : 'chevron-down';
  return (
    <>
      <View style={[styles.strip, stripOf(entry, badge)]} />
      <View style={styles.body}>
        <View style={styles.facts}>
          <View style={styles.texts}>
            <Text
              numberOfLines={titleLines}
              style={[styles.title, entry.cancelled && styles.cancelled]}
            >
              {entry.title}
            </Text>
            {/* Never cut: what would be missing is when the shift ends. */}
            <Text style={type.small}>{entrySpanUnder(entry, headerDay)}</Text>
            {entry.location ? (
              <Text numberOfLines={locationLines} style={type.small}>
                {entry.location}
              </Text>
            ) : null}
            {isVerified && isLarge ? <Receipts entry={entry} /> : null}
          </View>
          {isVerified && !isLarge ? <Receipts entry={entry} /> : null}
        </View>
        {hasTag || conflicts ? (
          <View style={styles.marks}>
            {hasTag ? <StatusTag entry={entry} /> : null}
            <ConflictFlags conflicts={conflicts} />
          </View>
        ) : null}
      </View>
      <Icon name={chevron} size={18} color={colors.textTertiary} />
    </>
  );
}

/**
 * Sums up the receipts of a shift, using the tax options from the store.
 */
function Receipts({ entry }: { entry: CalendarEntry }) {
  const isLarge = useLargeText();
  const shares = useShiftReceipts(entry.id);
  const rates = useStore((state) => state.taxOptions);
  // The amount shows only if at least one share is not among the unrated. Of three shares with one
  // unrated, the sum stands above the count. With two of two unrated, or no shares at all, 0 cents
  // would mislead, so only the summary is left.
  const { cents, unrated } = sharesTotal(shares, rates);
  return (
    <View style={isLarge ? styles.receiptLine : styles.receipts}>
      {shares.length > unrated.length ? (
        <Text style={type.amount}>{formatCents(cents)}</Text>
      ) : null}
      <Text style={type.small}>{receiptSummary(shares.length)}</Text>
    </View>
  );
}

/**
 * A shift has the colour of its bar in the month grid, and what may be one has that as its frame.
 */
function stripOf({ verification, confidenceDropped }: CalendarEntry, badge?: PlaceBadge) {
  // Tested first, so an ignored entry keeps its dashed strip even when its confidence has dropped.
  if (verification === 'ignored') return styles.ignoredStrip;
  // No colour, but the strip still takes its width, which keeps the texts of all rows in line.
  if (verification === 'detected' || confidenceDropped) return undefined;
  // What is left is changed or verified. A change outranks the colour of the place.
  return { backgroundColor: verification === 'changed' ? colors.warn : placeColor(badge) };
}

/**
 * Shared by the frame and the strip of an ignored entry. Of that strip's width of 5, the two
 * borders take 3 and leave 2 between them.
 */
const BORDER = 1.5;

/**
 * The frame adds these in order, later ones winning. The detected style has no border colour,
 * since that depends on the badge and is added in the row. The dropped style comes last and
 * changes only the stroke, so the colour beneath it stays.
 */
const styles = themedStyles(() => ({
  // As round as the row that clips it when it is swiped.
  frame: { borderWidth: BORDER, borderRadius: radius.lg, overflow: 'hidden' },
  verified: { borderColor: colors.surface, backgroundColor: colors.surface },
  detected: { borderStyle: 'dashed', backgroundColor: colors.bg },
  changed: { borderColor: colors.warn, backgroundColor: colors.surface },
  ignored: { borderStyle: 'dashed', borderColor: colors.border, backgroundColor: colors.bg },
  dropped: { borderStyle: 'dashed' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: 64,
    padding: space.md,
  },
  strip: { alignSelf: 'stretch', width: 5, borderRadius: 3 },
  ignoredStrip: { borderWidth: BORDER, borderStyle: 'dashed', borderColor: colors.faint },
  body: { flex: 1 },
  facts: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 16, fontWeight: '600', color: colors.ink },
  cancelled: { textDecorationLine: 'line-through', color: colors.muted },
  marks: { gap: space.xs, paddingTop: space.xs },
  receipts: { alignItems: 'flex-end' },
  receiptLine: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    columnGap: space.sm,
  },
  actions: { paddingHorizontal: space.md, paddingBottom: space.md },
}));
