import { ScrollView } from 'react-native';
import { SkeletonCard, SkeletonField, SkeletonGroup, SkeletonRows } from '@/ui/components';
import { space } from '@/ui/theme';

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
