/*
 * Draws the comparison as two separate trees next to each other: a fixed column with the names of
 * the rows, and a horizontal scroller with one column per offer. Nothing but equal heights keeps a
 * name level with its figures, so both sides take them from the same helpers. The two are aligned
 * at the bottom, which lets the header on the right be taller without a counterpart on the left.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { HeardAsOne } from '@/ui/components/heard-as-one';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLayoutScale } from '@/ui/theme/use-text-scale';
import { AcceptButton, CompareValue, OfferHeading } from './compare-pieces';
import { cellLabel, COMPARE_ROWS, type CompareColumn, type CompareRow } from './compare-rows';

/**
 * The sizes at a layout scale of 1. At a scale of 1.5 an offer's column is 148 × 1.5 = 222 points
 * wide.
 */
const LABEL_WIDTH = 116;
const OFFER_WIDTH = 148;
/**
 * A minimum, unlike the heights of the rows: a long heading may push it up.
 */
const HEADER_HEIGHT = 76;
const ROW_HEIGHT = 48;
const TALL_ROW_HEIGHT = 60;

type Props = { columns: readonly CompareColumn[]; bestId?: Id };

/** The offers side by side. They scroll past the names of the rows, which stay in sight. */
export function CompareTable({ columns, bestId }: Props) {
  // Widths and heights grow by the same factor, so that larger text keeps its room in both
  // directions.
  const scale = useLayoutScale();
  const scaled = (points: number) => Math.round(points * scale);
  // Also the height of the last row, where an empty view on the left stands beside the accept
  // buttons on the right. Without that view all names would sit one row too low.
  const tall = { height: scaled(TALL_ROW_HEIGHT) };
  // Used on both sides. A height changed on one side alone would shift the names against the
  // figures in that row and those above it.
  const heightOf = ({ isTall }: CompareRow) => (isTall ? tall : { height: scaled(ROW_HEIGHT) });
  // The width is fixed because each row lays out its own cells; equal widths are what makes them
  // line up as columns.
  const cell = ({ offer }: CompareColumn) => [
    styles.cell,
    { width: scaled(OFFER_WIDTH) },
    offer.id === bestId && styles.best,
  ];

  return (
    <View style={styles.table}>
      <View aria-hidden style={{ width: scaled(LABEL_WIDTH) }}>
        {COMPARE_ROWS.map((row) => (
          <View key={row.label} style={[styles.row, styles.label, heightOf(row)]}>
            <Text numberOfLines={2} style={[type.small, row.kind && styles[row.kind]]}>
              {row.label}
            </Text>
          </View>
        ))}
        <View style={[styles.row, tall]} />
      </View>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.offers}
        contentContainerStyle={styles.rows}
      >
        <View style={styles.rows}>
          <View style={[styles.cells, { minHeight: scaled(HEADER_HEIGHT) }]}>
            {columns.map((column) => (
              <View key={column.offer.id} style={[cell(column), styles.heading]}>
                <OfferHeading offer={column.offer} isBest={column.offer.id === bestId} />
              </View>
            ))}
          </View>
          {COMPARE_ROWS.map((row) => (
            <View key={row.label} style={[styles.row, styles.cells, heightOf(row)]}>
              {columns.map((column) => (
                <HeardAsOne
                  key={column.offer.id}
                  label={cellLabel(row, column)}
                  style={cell(column)}
                >
                  <CompareValue row={row} column={column} />
                </HeardAsOne>
              ))}
            </View>
          ))}
          <View style={[styles.row, styles.cells, tall]}>
            {columns.map((column) => (
              <View key={column.offer.id} style={cell(column)}>
                <AcceptButton {...column} />
              </View>
            ))}
          </View>
        </View>
      </ScrollView>
    </View>
  );
}

/**
 * The styles key and sub are looked up by a row's kind, so their names must stay those of the
 * kinds in CompareRow.
 */
const styles = themedStyles(() => ({
  // Only the header grows with what it holds, so both sides are level from the last row upwards.
  table: { flexDirection: 'row', alignItems: 'flex-end' },
  offers: { flex: 1 },
  /** To the edge, also where the offers leave room. */
  rows: { flexGrow: 1 },
  row: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: colors.border },
  label: { justifyContent: 'center', paddingLeft: space.lg, paddingRight: space.xs },
  key: { fontWeight: '700', color: colors.ink },
  sub: { paddingLeft: space.md },
  cells: { flexDirection: 'row' },
  cell: { justifyContent: 'center', paddingHorizontal: space.sm },
  heading: { justifyContent: 'flex-end', paddingVertical: space.sm },
  best: { backgroundColor: colors.primarySoft },
}));
