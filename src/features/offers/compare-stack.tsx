/*
 * Lays the comparison out from top to bottom: first a group with the heading and accept button of
 * each offer, then one group for each row of COMPARE_ROWS. Within a group the offers keep the
 * order of the columns. As a figure stands far from its offer's heading, each entry repeats the
 * facility, and its spoken label names both row and facility.
 */
import { View } from 'react-native';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { Divided } from '@/ui/components/divided';
import { HeardAsOne } from '@/ui/components/heard-as-one';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';
import { AcceptButton, CompareValue, OfferHeading } from './compare-pieces';
import { cellLabel, COMPARE_ROWS, type CompareColumn } from './compare-rows';

/**
 * Without a bestId no offer is marked, as no offer's id equals undefined.
 */
type Props = { columns: readonly CompareColumn[]; bestId?: Id };

/** The comparison for large text: one figure after the other, each of all offers. */
export function CompareStack({ columns, bestId }: Props) {
  // Shared by the headings and the figures, so the best offer has the same background in all
  // groups. A false in a style list is ignored by React Native.
  const entry = ({ offer }: CompareColumn) => [styles.entry, offer.id === bestId && styles.best];
  return (
    <Divided>
      <View style={styles.group}>
        {columns.map((column) => (
          <View key={column.offer.id} style={[entry(column), styles.offer]}>
            <OfferHeading offer={column.offer} isBest={column.offer.id === bestId} />
            <AcceptButton {...column} />
          </View>
        ))}
      </View>
      {COMPARE_ROWS.map((row) => (
        <View key={row.label} style={styles.group}>
          <Text accessibilityRole="header" style={row.kind === 'sub' ? type.label : styles.title}>
            {row.label}
          </Text>
          {columns.map((column) => (
            <HeardAsOne key={column.offer.id} label={cellLabel(row, column)} style={entry(column)}>
              <Text style={type.small}>{column.offer.facility}</Text>
              <CompareValue row={row} column={column} />
            </HeardAsOne>
          ))}
        </View>
      ))}
    </Divided>
  );
}

const styles = themedStyles(() => ({
  group: { gap: space.xs },
  title: { ...type.section, color: colors.ink },
  entry: { padding: space.sm, borderRadius: radius.sm },
  offer: { gap: space.sm },
  best: { backgroundColor: colors.primarySoft },
}));
