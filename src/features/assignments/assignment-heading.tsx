/*
 * Draws the top of a stored assignment's screen from figures that its caller has already worked
 * out. It builds one line of dates and shifts and one of money, leaving out the pieces that would
 * say nothing.
 */
import { StyleSheet, View } from 'react-native';
import { formatDateRangeBeside } from '@/domain/dates/format-dates';
import { formatCents } from '@/domain/money/format-cents';
import type { Assignment } from '@/domain/records/assignment';
import { keepDots, keepTogether, plural } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import { Text } from '@/platform/text';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { tellsSpending } from './assignment-row';

type Props = {
  assignment: Assignment;
  shifts: number;
  expectedCents: Cents;
  spentCents: Cents;
};

/** Which assignment this is: its name, its days, and what it brings. */
export function AssignmentHeading({ assignment, shifts, expectedCents, spentCents }: Props) {
  const today = useToday();
  const dates = formatDateRangeBeside(assignment.startDate, assignment.endDate, today);
  // Each piece is kept together before joining, so the separators remain the places to break. With
  // 0 shifts only the dates are left.
  const days = [dates, ...(shifts > 0 ? [plural(shifts, 'shift')] : [])].map(keepTogether);
  // Nothing expected adds no piece, and `tellsSpending` decides about the spending. If both are
  // missing, the whole line is left out.
  const money = [
    ...(expectedCents > 0 ? [`${formatCents(expectedCents)} expected`] : []),
    ...(tellsSpending(assignment, spentCents, today) ? [`${formatCents(spentCents)} spent`] : []),
  ].map(keepTogether);
  return (
    <View style={styles.heading}>
      <Text accessibilityRole="header" style={type.h2}>
        {keepDots(assignment.title)}
      </Text>
      <Text style={type.small}>{keepDots(days.join(' · '))}</Text>
      {money.length > 0 ? <Text style={type.small}>{keepDots(money.join(' · '))}</Text> : null}
    </View>
  );
}

const styles = StyleSheet.create({ heading: { gap: 2 } });
