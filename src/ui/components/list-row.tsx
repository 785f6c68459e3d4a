import { use, type ReactNode } from 'react';
import {
  Pressable,
  View,
  type AccessibilityActionEvent,
  type AccessibilityActionInfo,
  type TextStyle,
} from 'react-native';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useTap } from '../navigation/use-tap';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { surface } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { radius, space } from '../theme/tokens';
import {
  useHugeText,
  useLargeText,
  useSecondaryLines,
  useTitleLines,
} from '../theme/use-text-scale';
import { ContainedRows } from './contained-rows';
import { heardAsChosen } from './heard-as-chosen';
import { Icon } from './icon';
import { registerListRow } from './list-row-types';
import { LEADING_SIZE, ROW_INSET, ROW_LAYOUT } from './row-size';

/** What a screen reader can do with a row besides pressing it. */
export type RowAccessibility = {
  accessibilityActions?: readonly AccessibilityActionInfo[];
  onAccessibilityAction?: (event: AccessibilityActionEvent) => void;
};

type Props = RowAccessibility & {
  icon?: IconName;
  /** Stands in the place of the icon's tile. */
  leading?: ReactNode;
  title: string;
  subtitle?: string;
  /** Drawn as an amount. */
  value?: string;
  /** What the amount is, in small type: "spent". It stands below it, beside the second line. */
  valueNote?: string;
  /** Beside the second line, for titles that are too long to share theirs with an amount. */
  valueBelow?: boolean;
  right?: ReactNode;
  /** A button beside the row, which answers to a tap by itself. */
  action?: ReactNode;
  /** Below the texts. */
  footer?: ReactNode;
  onPress?: () => void;
  onLongPress?: () => void;
  /** It is the one that was chosen. */
  selected?: boolean;
  /** For a row that opens a block below it. */
  expanded?: boolean;
  /** Makes the row an option to tick, instead of a button that opens something. */
  ticked?: boolean;
  readOnly?: boolean;
  /** It deletes what it names. */
  destructive?: boolean;
  accessibilityLabel?: string;
};

const ONWARD_SIZE = 18;
/** In characters: what has more may not fit in one line. */
const SHORT_IN_HUGE_TITLE = 10;
const SHORT_IN_HUGE_SUBTITLE = 14;

export const ListRow = registerListRow(function ListRow(props: Props) {
  const { title, subtitle, value, action, onPress, onLongPress } = props;
  const { selected, ticked, expanded } = props;
  const isContained = use(ContainedRows);
  const press = useTap(() => onPress?.());
  const frame = [
    styles.frame,
    action !== undefined && styles.withAction,
    isContained ? styles.contained : styles.card,
    (selected || ticked || expanded) && styles.selected,
  ];

  if (!onPress && !onLongPress) {
    return (
      <View style={frame}>
        <View style={styles.row}>
          <RowContent {...props} />
        </View>
        {action}
      </View>
    );
  }

  const amount = [value, value && props.valueNote].filter(Boolean).join(' ');
  const spoken = [title, subtitle, amount].filter(Boolean).join(', ');
  return (
    // Around the control, since a phone doesn't clip a ripple to the corners of its own view.
    <View style={frame}>
      <Pressable
        accessibilityRole={ticked === undefined ? 'button' : 'checkbox'}
        accessibilityLabel={props.accessibilityLabel ?? spoken}
        accessibilityActions={props.accessibilityActions}
        onAccessibilityAction={props.onAccessibilityAction}
        android_ripple={{ color: colors.border }}
        {...heardAsChosen(selected)}
        aria-checked={ticked}
        aria-expanded={expanded}
        onPress={onPress && press}
        onLongPress={onLongPress}
        style={styles.row}
      >
        <RowContent {...props} />
      </Pressable>
      {action}
    </View>
  );
});

function RowContent({ title, subtitle, value, valueNote, valueBelow, footer, ...props }: Props) {
  const isStacked = useLargeText();
  const isHuge = useHugeText();
  // Beside an amount it is narrow, and its end often tells one row from the next.
  const titleLines = useTitleLines(value ? 4 : 2);
  const subtitleLines = useSecondaryLines(valueBelow ? 3 : 2);
  // Only what opens something may be cut: the rest is nowhere else to be read.
  const isCut = props.onPress !== undefined;
  const amount = value ? (
    <Text style={[type.amount, !isStacked && styles.value]}>
      {value}
      {valueNote && isStacked ? <Text style={styles.valueNote}>{`\u00a0${valueNote}`}</Text> : null}
    </Text>
  ) : null;
  const amountBeside = valueBelow && !isStacked ? amount : null;
  const noteBeside =
    value && valueNote && !isStacked ? <Text style={type.small}>{valueNote}</Text> : null;
  const besideSubtitle = amountBeside ?? noteBeside;
  const details = subtitle ? (
    <Text
      style={[type.small, besideSubtitle && styles.besideValue]}
      numberOfLines={isCut ? subtitleLines : undefined}
    >
      {keepDots(subtitle, isHuge ? SHORT_IN_HUGE_SUBTITLE : undefined)}
    </Text>
  ) : null;
  return (
    <>
      <Leading {...props} />
      <View style={styles.texts}>
        <View
          style={[!isStacked && !valueBelow && styles.sideBySide, noteBeside && styles.aboveNote]}
        >
          <Text
            style={[
              styles.title,
              !isStacked && !valueBelow && styles.besideValue,
              props.destructive && styles.destructiveTitle,
            ]}
            numberOfLines={isCut ? titleLines : undefined}
          >
            {keepDots(title, isHuge ? SHORT_IN_HUGE_TITLE : undefined)}
          </Text>
          {amountBeside ? null : amount}
        </View>
        {besideSubtitle ? (
          <View style={[styles.sideBySide, styles.secondLine]}>
            {details}
            {besideSubtitle}
          </View>
        ) : (
          details
        )}
        {footer}
      </View>
      {props.right ?? (props.onPress && !props.action ? <Onward {...props} /> : null)}
    </>
  );
}

/** A row to tick leads nowhere. The room stays, or its texts would wrap anew. */
function Onward({ ticked, expanded }: Pick<Props, 'ticked' | 'expanded'>) {
  if (ticked !== undefined) return <View style={styles.onward} />;
  const below = expanded ? 'chevron-up' : 'chevron-down';
  return (
    <Icon
      name={expanded === undefined ? 'chevron-forward' : below}
      size={ONWARD_SIZE}
      color={colors.textTertiary}
    />
  );
}

type LeadingProps = Pick<Props, 'leading' | 'icon' | 'ticked' | 'readOnly' | 'destructive'>;

function Leading({ leading, icon, ticked, readOnly, destructive }: LeadingProps) {
  const huge = useHugeText();
  if (leading) return leading;
  // That of a row to tick says whether it is.
  if (!icon || (huge && ticked === undefined)) return null;
  return (
    <View
      style={[styles.tile, readOnly && styles.readOnlyTile, destructive && styles.destructiveTile]}
    >
      <Icon
        name={icon}
        size={20}
        color={destructive ? colors.danger : readOnly ? colors.muted : colors.primary}
      />
    </View>
  );
}

const styles = themedStyles(() => ({
  frame: { overflow: 'hidden' },
  withAction: { flexDirection: 'row', alignItems: 'center', paddingRight: ROW_INSET },
  row: { ...ROW_LAYOUT, flexGrow: 1, flexShrink: 1 },
  contained: { borderRadius: radius.md, backgroundColor: colors.surface },
  card: { ...surface },
  selected: { backgroundColor: colors.primarySoft },
  tile: {
    width: LEADING_SIZE,
    height: LEADING_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    backgroundColor: colors.primarySoft,
  },
  readOnlyTile: { backgroundColor: colors.bg },
  destructiveTile: { backgroundColor: colors.dangerSoft },
  onward: { width: ONWARD_SIZE },
  texts: { flex: 1, gap: 2 },
  sideBySide: { flexDirection: 'row', gap: space.md },
  // On the last line of a long title, so that the two stay together.
  aboveNote: { alignItems: 'flex-end' },
  secondLine: { alignItems: 'baseline', justifyContent: 'flex-end' },
  title: { fontSize: 16, fontWeight: '600', color: colors.ink },
  destructiveTitle: { color: colors.danger },
  // In a browser, a long word would else push the value out.
  besideValue: { flex: 1, minWidth: 0 },
  value: { textAlign: 'right' },
  valueNote: { ...type.small, fontWeight: '400' } satisfies TextStyle,
}));
