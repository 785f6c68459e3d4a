/*
 * Draws the reimbursement progress of one assignment as a ring and a list of stages. The status is
 * turned into a count of stages reached, and that count drives the fill of the ring, the fraction
 * inside it and the colour of each stage beside it. Names and icons come from the shared status
 * table, so the wording follows whatever that table says. It keeps no state and changes nothing.
 */
import { View } from 'react-native';
import type { AssignmentStatus } from '@/domain/records/assignment';
import { Text } from '@/platform/text';
import { Icon } from '@/ui/components/icon';
import { ProgressRing } from '@/ui/components/progress-ring';
import { ASSIGNMENT_STATUS_META } from '@/ui/format/badges';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';

/**
 * The order carries meaning, as a stage counts as reached by its position here. The status
 * 'active' is left out on purpose of the count: it comes before the first stage.
 */
const STAGES = ['submitted', 'approved', 'closed'] as const satisfies readonly AssignmentStatus[];

/** How far a report is on the way to its money. */
export function ReimbursementStages({ status }: { status: AssignmentStatus }) {
  // A status outside the list gives -1 + 1 = 0, so 'active' shows an empty ring and 0/3. With
  // 'approved' the index is 1, reached is 2 and the ring is filled to 2/3.
  const reached = STAGES.findIndex((stage) => stage === status) + 1;
  const { label } = ASSIGNMENT_STATUS_META[status];
  const large = useLargeText();
  return (
    <View style={large ? styles.stacked : styles.row}>
      <ProgressRing
        progress={reached / STAGES.length}
        accessibilityLabel={`Reimbursement status: ${label}, ${reached} of ${STAGES.length} stages`}
        size={72}
      >
        <Text aria-hidden style={type.amount}>
          {reached}/{STAGES.length}
        </Text>
      </ProgressRing>
      {/* The ring says it all to a screen reader. */}
      <View
        aria-hidden
        importantForAccessibility="no-hide-descendants"
        style={[styles.stages, !large && styles.besideRing]}
      >
        {STAGES.map((stage, index) => {
          // Reached is a count and index starts at 0, so the comparison is strict: with reached at
          // 2, stages 0 and 1 are marked and stage 2 is still ahead.
          const isReached = index < reached;
          const { icon, label: name } = ASSIGNMENT_STATUS_META[stage];
          return (
            <View key={stage} style={styles.stage}>
              {icon ? (
                <Icon name={icon} size={20} color={isReached ? colors.success : colors.faint} />
              ) : null}
              <Text style={isReached ? styles.reached : styles.ahead}>{name}</Text>
            </View>
          );
        })}
      </View>
    </View>
  );
}

const styles = themedStyles(() => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.xl },
  stacked: { alignItems: 'center', gap: space.md },
  stages: { gap: space.sm },
  besideRing: { flex: 1 },
  stage: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  reached: { ...type.body, fontWeight: '600' },
  ahead: { ...type.body, color: colors.muted },
}));
