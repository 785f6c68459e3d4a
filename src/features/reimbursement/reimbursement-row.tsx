import { View } from 'react-native';
import {
  REIMBURSEMENT_ROW_PRESENTATION,
  reimbursementRowLabel,
  reimbursementRowStatus,
  reimbursementRowValue,
  type ReimbursementRowInput,
  type StatusGlyph,
} from '@/domain/assignments/reimbursement-row';
import type { Cents } from '@/domain/values/cents';
import { Icon } from '@/ui/components/icon';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { LEADING_SIZE } from '@/ui/components/row-size';
import type { IconName } from '@/ui/theme/icon-name';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius } from '@/ui/theme/tokens';
import { tones } from '@/ui/theme/tones';
import { useHugeText } from '@/ui/theme/use-text-scale';

const GLYPHS: Readonly<Record<StatusGlyph, IconName>> = {
  done: 'checkmark-done-outline',
  attention: 'alert-circle-outline',
  empty: 'document-outline',
  sent: 'paper-plane-outline',
  awaiting: 'hourglass-outline',
  paid: 'cash-outline',
};

type Props = ReimbursementRowInput & {
  title: string;
  reimbursableCents?: Cents;
  onPress: () => void;
};

/** How far an assignment is on the way to its money. */
export const ReimbursementRow = registerListRow(function ReimbursementRow({
  title,
  reimbursableCents,
  onPress,
  ...input
}: Props) {
  const status = reimbursementRowStatus(input);
  const { glyph, tone } = REIMBURSEMENT_ROW_PRESENTATION[status];
  const { fg, bg } = tones[tone];
  // The subtitle says it too, and needs the room.
  const huge = useHugeText();
  return (
    <ListRow
      leading={
        huge ? undefined : (
          <View style={[styles.tile, { backgroundColor: bg }]}>
            <Icon name={GLYPHS[glyph]} size={20} color={fg} />
          </View>
        )
      }
      title={title}
      subtitle={reimbursementRowLabel(status, input.unmatchedCount)}
      value={
        reimbursableCents === undefined
          ? undefined
          : reimbursementRowValue(status, reimbursableCents)
      }
      // The names of assignments are long.
      valueBelow
      onPress={onPress}
    />
  );
});

const styles = themedStyles(() => ({
  tile: {
    width: LEADING_SIZE,
    height: LEADING_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
  },
}));
