/*
 * Arranges Skeleton blocks in the shapes of the content they stand in for. Only SkeletonRows opens
 * a SkeletonGroup, which supplies the shared sweep and the label for the screen reader. The other
 * layouts draw still blocks unless a caller places them inside a group.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { colors } from '../theme/colors';
import { surface } from '../theme/surfaces';
import { themedStyles } from '../theme/themed-styles';
import { radius, space } from '../theme/tokens';
import { LEADING_SIZE, ROW_LAYOUT } from './row-size';
import { Skeleton, SkeletonGroup } from './skeleton';

const TEXT_HEIGHT = 12;

/** In the place of a list row. */
export function SkeletonRow() {
  return (
    <View style={styles.row}>
      <Skeleton width={LEADING_SIZE} height={LEADING_SIZE} radius={radius.md} />
      <View style={styles.rowTexts}>
        <Skeleton width="55%" height={14} />
        <Skeleton width="35%" height={TEXT_HEIGHT} />
      </View>
      <Skeleton width={56} height={14} />
    </View>
  );
}

/** In the place of a list. */
export function SkeletonRows({ count = 5, label }: { count?: number; label?: string }) {
  // An undefined label falls through to the group's own default, "Loading". The rows are alike and
  // hold no order, so the index will do as their key.
  return (
    <SkeletonGroup label={label} style={styles.rows}>
      {Array.from({ length: count }, (_, index) => (
        <SkeletonRow key={index} />
      ))}
    </SkeletonGroup>
  );
}

/** In the place of a card: its title, and either the children or some lines of text. */
export function SkeletonCard({ lines = 3, children }: { lines?: number; children?: ReactNode }) {
  // Only null or undefined children bring up the lines; false or 0 counts as content and
  // suppresses them.
  return (
    <View style={styles.card}>
      <Skeleton width="40%" height={16} />
      {children ?? (
        <View style={styles.lines}>
          {Array.from({ length: lines }, (_, index) => {
            // Of three lines, index 2 is drawn at 60%; a single line keeps the full width.
            const isShortLast = lines > 1 && index === lines - 1;
            return (
              <Skeleton key={index} width={isShortLast ? '60%' : '100%'} height={TEXT_HEIGHT} />
            );
          })}
        </View>
      )}
    </View>
  );
}

/** In the place of a form field with its label. */
export function SkeletonField() {
  // The lower block gives no width and so takes Skeleton's default of 100%.
  return (
    <View style={styles.field}>
      <Skeleton width={80} height={TEXT_HEIGHT} />
      <Skeleton height={48} radius={radius.md} />
    </View>
  );
}

const styles = themedStyles(() => ({
  row: { ...ROW_LAYOUT, borderRadius: radius.md, backgroundColor: colors.surface },
  rowTexts: { flex: 1, gap: space.sm },
  rows: { gap: space.sm },
  card: { ...surface, gap: space.md, padding: space.lg },
  lines: { gap: space.sm },
  field: { gap: space.xs },
}));
