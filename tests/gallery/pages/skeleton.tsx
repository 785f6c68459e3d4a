/*
 * Shows the loading placeholders: rows and a one-line card on their own, and between them a card
 * with two fields gathered in one group under a single label.
 */
import { ScrollView } from 'react-native';
import { SkeletonGroup } from '@/ui/components/skeleton';
import { SkeletonCard, SkeletonField, SkeletonRows } from '@/ui/components/skeleton-layouts';
import { space } from '@/ui/theme/tokens';

export default function SkeletonPage() {
  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <SkeletonRows />
      <SkeletonGroup label="Loading the assignment" style={{ gap: space.lg }}>
        <SkeletonCard />
        <SkeletonField />
        <SkeletonField />
      </SkeletonGroup>
      <SkeletonCard lines={1} />
    </ScrollView>
  );
}
