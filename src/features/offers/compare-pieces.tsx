/*
 * Holds the parts from which a comparison of offers is put together: a heading per offer, a value
 * per row and offer, and a button to accept. A column carries the offer with its conflicts, and a
 * row knows how to get its cell from a column. The parts take these and keep no state of their
 * own, so the same ones serve different layouts.
 */
import { useRouter } from 'expo-router';
import { Pressable, View } from 'react-native';
import { pathTo } from '@/domain/paths';
import { Text } from '@/platform/text';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { useTap } from '@/ui/navigation/use-tap';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useTitleLines } from '@/ui/theme/use-text-scale';
import { isConflictWarning, offerDates, type CompareColumn, type CompareRow } from './compare-rows';
import { useAcceptOffer } from './use-offers';

// What the table and its stacked form are made of.

/** Names an offer, and opens it. */
export function OfferHeading({
  offer,
  isBest,
}: Pick<CompareColumn, 'offer'> & { isBest: boolean }) {
  const router = useRouter();
  const dates = offerDates(offer, useToday());
  // The facility and the dates share this limit, so a long name is cut instead of pushing the
  // heading ever taller.
  const lines = useTitleLines(2);
  const open = useTap(() => router.push(pathTo('offer', offer.id)));
  // The spoken label stands in for the texts inside, so it has to repeat the dates and the badge's
  // message.
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Edit offer, ${offer.facility}, ${dates}${isBest ? ', best net rate' : ''}`}
      onPress={open}
      style={({ pressed }) => [styles.heading, pressed && whilePressed.content]}
    >
      {isBest ? <Badge tone="success" label="Best net rate" style={styles.badge} /> : null}
      <Text numberOfLines={lines} style={styles.facility}>
        {offer.facility}
      </Text>
      <Text numberOfLines={lines} style={styles.note}>
        {dates}
      </Text>
    </Pressable>
  );
}

/**
 * A cell is found by its row and column together: the row has the function, the column its
 * argument.
 */
type ValueProps = { row: CompareRow; column: CompareColumn };

/**
 * Styles later in the list win, so a conflict's colour replaces the ink of the base style, while
 * the size set for a key row stays as it is.
 */
export function CompareValue({ row, column }: ValueProps) {
  const { value, note } = row.cell(column);
  // Value and note share the room of a cell. In an ordinary row a value alone may ask for two
  // lines, and with a note each asks for one; a tall row asks for two and two.
  const valueLines = useTitleLines(note && !row.isTall ? 1 : 2);
  // Worked out also when there is no note, because hooks have to run in the same order at each
  // render.
  const noteLines = useTitleLines(row.isTall ? 2 : 1);
  return (
    <>
      <Text
        numberOfLines={valueLines}
        style={[
          styles.value,
          row.kind === 'key' && styles.keyValue,
          row.kind === 'sub' && styles.subValue,
          isConflictWarning(row, column) && styles.warning,
        ]}
      >
        {value}
      </Text>
      {note ? (
        <Text numberOfLines={noteLines} style={styles.note}>
          {note}
        </Text>
      ) : null}
    </>
  );
}

/**
 * The visible label is the same for each offer, so the spoken one adds the facility to tell them
 * apart. The column's own conflicts go along with the offer, so they needn't be looked up again at
 * the press.
 */
export function AcceptButton({ offer, conflicts }: CompareColumn) {
  const accept = useAcceptOffer();
  return (
    <View style={styles.accept}>
      <Button
        label="Accept"
        accessibilityLabel={`Accept offer, ${offer.facility}`}
        variant="secondary"
        size="sm"
        onPress={() => accept(offer, conflicts)}
      />
    </View>
  );
}

/**
 * Values use digits of equal width, so that figures are easier to compare. The styles for key and
 * sub rows hold only what differs from the base value.
 */
const styles = themedStyles(() => ({
  heading: { gap: 2 },
  badge: { marginBottom: space.xs },
  facility: { fontSize: 15, lineHeight: 19, fontWeight: '700', color: colors.primary },
  value: {
    fontSize: 15,
    lineHeight: 19,
    fontWeight: '600',
    fontVariant: ['tabular-nums'],
    color: colors.ink,
  },
  keyValue: { fontSize: 20, lineHeight: 25, fontWeight: '700' },
  subValue: { fontWeight: '400' },
  warning: { color: colors.warn },
  note: { fontSize: 12, lineHeight: 16, color: colors.muted },
  accept: { alignSelf: 'flex-start' },
}));
