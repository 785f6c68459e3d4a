import type { ReactNode } from 'react';
import { View } from 'react-native';
import { addDays } from '@/domain/dates/calendar-days';
import type { Verification } from '@/domain/shifts/calendar-entries';
import type { CalendarSpan } from '@/domain/shifts/calendar-spans';
import type { DateKey } from '@/domain/values/date-key';
import { colors } from '@/ui/theme/colors';

const BORDER = 1.5;
const CORNER = 4;

/** How a bar ends at one side: with its end, between two shifts of a run, or not at all. */
type Edge = 'end' | 'break' | 'none';

/** What a day's piece of a span looks like at its left and right. */
export function barEdges(
  { from, to, entries }: CalendarSpan,
  day: DateKey,
): [left: Edge, right: Edge] {
  const beginsOn = (first: DateKey) => entries.some((entry) => entry.from === first);
  const edge = (isEnd: boolean, next: DateKey) =>
    isEnd ? 'end' : beginsOn(next) ? 'break' : 'none';
  return [edge(day === from, day), edge(day === to, addDays(day, 1))];
}

type BarColors = {
  readonly fill: string;
  readonly border: string;
  readonly content: string;
};

/** A shift is filled with the colour of its place, an event that may be one only outlined. */
export function barColors(verification: Verification, place: string): BarColors {
  switch (verification) {
    case 'verified':
      return { fill: place, border: place, content: colors.onPrimary };
    case 'detected':
      return { fill: colors.surface, border: place, content: place };
    case 'changed':
      return { fill: colors.warn, border: colors.warn, content: colors.onPrimary };
    case 'ignored':
      return { fill: colors.bg, border: colors.faint, content: colors.muted };
  }
}

/** In the days of the months around, whose shifts must not pass for this month's. */
export function outsideBarColors(): BarColors {
  return { fill: colors.bg, border: colors.border, content: colors.textTertiary };
}

/** How far a bar stays from the edge of its day. */
export const BAR_INSETS: Readonly<Record<Edge, number>> = { end: 3, break: 1, none: 0 };

type Props = {
  look: BarColors;
  height: number;
  left?: Edge;
  right?: Edge;
  children?: ReactNode;
};

/** The bar of a shift in the month grid, as far as one day goes. */
export function SpanBar({ look, left = 'end', right = 'end', ...bar }: Props) {
  const { fill, border } = look;
  return (
    <View
      style={{
        height: bar.height,
        alignItems: 'center',
        justifyContent: 'center',
        marginLeft: BAR_INSETS[left],
        marginRight: BAR_INSETS[right],
        borderColor: border,
        borderTopWidth: BORDER,
        borderBottomWidth: BORDER,
        borderLeftWidth: left === 'none' ? 0 : BORDER,
        borderRightWidth: right === 'none' ? 0 : BORDER,
        borderTopLeftRadius: left === 'end' ? CORNER : 0,
        borderBottomLeftRadius: left === 'end' ? CORNER : 0,
        borderTopRightRadius: right === 'end' ? CORNER : 0,
        borderBottomRightRadius: right === 'end' ? CORNER : 0,
        backgroundColor: fill,
      }}
    >
      {bar.children}
    </View>
  );
}
