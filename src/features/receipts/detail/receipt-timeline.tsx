/*
 * Renders the edit history of one receipt as a card, with an optional closing row for older
 * changes that are kept just as a count and a time span. The card decides which edits to list and
 * hands them to rows that turn the raw values, the actor and the time into text. One local flag,
 * set by the button at the bottom, governs both the edits beyond the cap and the closing row. The
 * rows share a rail of dots joined by lines, so a row has to be told whether another one follows
 * it.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { formatDateRange } from '@/domain/dates/format-dates';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import type { CollapsedHistory, EditActor, Receipt, ReceiptEdit } from '@/domain/records/receipt';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { MoreButton } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { HeardAsOne } from '@/ui/components/heard-as-one';
import { Icon } from '@/ui/components/icon';
import { relative } from '@/ui/format/dates';
import { useNow } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';
import { tones, type Tone } from '@/ui/theme/tones';
import { useLargeText, useTitleLines } from '@/ui/theme/use-text-scale';
import { compareStyles } from './field-compare';
import { FIELD_LABEL, formatValue } from './field-values';

/**
 * Rows listed before the user asks for more. Exactly 8 edits count as whole and bring no button; 9
 * edits list 8 and bring it.
 */
const SHOWN = 8;

/**
 * Keyed by the full `EditActor` type, so a new actor doesn't compile until it has a label, tone
 * and icon here. The label is both shown and spoken.
 */
const ACTORS: Readonly<Record<EditActor, { label: string; tone: Tone; icon: IconName }>> = {
  user: { label: 'You', tone: 'primary', icon: 'person' },
  rule: { label: 'Rule', tone: 'info', icon: 'git-branch' },
  ai: { label: 'AI', tone: 'warn', icon: 'sparkles' },
  sync: { label: 'Sync', tone: 'neutral', icon: 'sync' },
};

/**
 * Stands in when a receipt has no `history`, so the length and the spread below need no check.
 */
const NO_EDITS: readonly ReceiptEdit[] = [];

/** Who changed what in a receipt, the newest change first. */
export function ReceiptTimeline({ receipt }: { receipt: Receipt }) {
  const { history = NO_EDITS, collapsedHistory, currency } = receipt;
  const [showsAll, setShowsAll] = useState(false);
  // The times are told as "5m ago".
  useNow();

  // True from the start for a short history, so its condensed row shows at once. With more than 8
  // edits, that row waits until all are listed.
  const isWhole = showsAll || history.length <= SHOWN;
  // Edits are stored oldest first. The copy matters, as `reverse` works in place and would turn
  // round the receipt's own array. An end of `undefined` keeps the whole list; with 10 edits and
  // the cap on, indexes 9 down to 2 remain.
  const listed = [...history].reverse().slice(0, isWhole ? undefined : SHOWN);
  // Left out while edits are hidden, as it would otherwise sit right under a recent edit and pass
  // over those in between.
  const collapsed = isWhole ? collapsedHistory : undefined;
  // Condensed changes count too: 5 edits and a condensed count of 12 give "History · 17".
  const total = history.length + (collapsedHistory?.count ?? 0);
  return (
    <Card title={total > 0 ? `History · ${total}` : 'History'} mode="content">
      {total === 0 ? (
        <Text style={type.small}>No changes since this receipt was captured.</Text>
      ) : (
        <View>
          {listed.map((edit, position) => (
            <TimelineEntry
              key={history.length - position}
              edit={edit}
              currency={currency}
              isLast={position === listed.length - 1 && !collapsed}
            />
          ))}
          {collapsed ? <CollapsedEntry {...collapsed} /> : null}
        </View>
      )}
      {history.length > SHOWN ? (
        <MoreButton
          label={showsAll ? 'Show recent' : `Show all ${history.length} changes`}
          onPress={() => setShowsAll(!showsAll)}
        />
      ) : null}
    </Card>
  );
}

type EntryProps = { edit: ReceiptEdit; currency: string; isLast: boolean };

/**
 * The label is one full sentence, because the arrow and the struck look of the old value say
 * nothing to someone who listens. `isLast` drops both the connecting line and the padding that it
 * would run through.
 */
function TimelineEntry({ edit, currency, isLast }: EntryProps) {
  const { field, at, by } = edit;
  const { label, tone, icon } = ACTORS[by];
  const large = useLargeText();
  const lines = useTitleLines(2);
  const [from, to] = [edit.from, edit.to].map((value) => formatValue(field, value, currency));
  // Worked out while rendering. It stays fresh because the card calls `useNow` and its rows, which
  // aren't memoized, render again with it.
  const when = relative(at);
  return (
    <HeardAsOne
      label={`${FIELD_LABEL[field]} changed from ${from} to ${to} by ${label}, ${when}`}
      style={styles.entry}
    >
      <Dot icon={icon} tone={tone} isLast={isLast} />
      <View style={[styles.texts, !isLast && styles.spaced]}>
        <View style={[styles.head, large && styles.wrapping]}>
          <Text style={styles.title}>{FIELD_LABEL[field]}</Text>
          <Text style={type.small}>
            {label} · {when}
          </Text>
        </View>
        <View style={[styles.change, styles.wrapping]}>
          <Text numberOfLines={lines} style={[styles.value, compareStyles.replaced]}>
            {from}
          </Text>
          <Icon name="arrow-forward" size={14} color={colors.muted} />
          <Text numberOfLines={lines} style={styles.value}>
            {to}
          </Text>
        </View>
      </View>
    </HeardAsOne>
  );
}

/**
 * Here `from` and `to` are the timestamps that bound the condensed span, not the old and new value
 * as in an edit. This row ends the rail; when it is present, the last listed edit keeps its line
 * so that the two connect.
 */
function CollapsedEntry({ count, from, to }: CollapsedHistory) {
  const days = formatDateRange(timestampToDateKey(from), timestampToDateKey(to));
  const [title, detail] = [
    plural(count, 'earlier change'),
    `${days} · condensed to keep history compact`,
  ];
  return (
    <HeardAsOne label={`${title}, ${detail}`} style={styles.entry}>
      <Dot icon="layers-outline" tone="neutral" isLast />
      <View style={styles.texts}>
        <Text style={styles.title}>{title}</Text>
        <Text style={type.small}>{detail}</Text>
      </View>
    </HeardAsOne>
  );
}

/** Who it was, and the line down to the change before. */
function Dot({ icon, tone, isLast }: { icon: IconName; tone: Tone; isLast: boolean }) {
  const { fg, bg } = tones[tone];
  // The line takes the height that the dot leaves over, so it grows with the text beside it. The
  // gap between entries is padding inside the row, not a margin, which lets the line reach across
  // it.
  return (
    <View style={styles.rail}>
      <View style={[styles.dot, { backgroundColor: bg }]}>
        <Icon name={icon} size={14} color={fg} />
      </View>
      {isLast ? null : <View style={styles.line} />}
    </View>
  );
}

/**
 * Sets both the dot and the rail around it, so the texts of all rows start at the same edge.
 */
const DOT = 28;

const styles = themedStyles(() => ({
  entry: { flexDirection: 'row', gap: space.md },
  rail: { width: DOT, alignItems: 'center' },
  dot: {
    width: DOT,
    height: DOT,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
  line: { flex: 1, width: 2, marginVertical: space.xs, backgroundColor: colors.border },
  texts: { flex: 1, gap: 2, paddingTop: space.xs },
  spaced: { paddingBottom: space.lg },
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: space.sm },
  wrapping: { flexWrap: 'wrap' },
  title: { fontSize: 15, fontWeight: '600', color: colors.ink },
  change: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  value: { flexShrink: 1, fontSize: 14, color: colors.ink },
}));
