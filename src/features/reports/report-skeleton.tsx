import { StyleSheet } from 'react-native';
import { SkeletonGroup } from '@/ui/components/skeleton';
import { SkeletonCard } from '@/ui/components/skeleton-layouts';
import { space } from '@/ui/theme/tokens';

/** In the place of a report that is being built. */
export function ReportSkeleton({ label }: { label: string }) {
  return (
    <SkeletonGroup label={label} style={styles.cards}>
      <SkeletonCard lines={6} />
      <SkeletonCard lines={3} />
    </SkeletonGroup>
  );
}

const styles = StyleSheet.create({ cards: { gap: space.lg } });
