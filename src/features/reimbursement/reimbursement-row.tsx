/*
 * Draws one assignment as a list row whose icon, tone, subtitle and value all follow from a single
 * status. The status is worked out first from the row's input and what was left open, and the
 * domain functions then turn it into what is shown.
 */
import {
  reimbursementRowLabel,
  reimbursementRowPresentation,
  reimbursementRowStatus,
  reimbursementRowValue,
  type LeftOpen,
  type ReimbursementRowInput,
  type StatusGlyph,
} from '@/domain/assignments/reimbursement-row';
import type { Cents } from '@/domain/values/cents';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { ToneTile } from '@/ui/components/tone-tile';
import type { IconName } from '@/ui/theme/icon-name';

/**
 * The type asks for an icon for each glyph, so a glyph added to the domain fails type checking
 * until it has one here.
 */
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
  /**
   * Left out, the row shows no value; a 0 still goes through `reimbursementRowValue`.
   */
  reimbursableCents?: Cents;
  leftOpen?: LeftOpen;
  onPress: () => void;
};

/** How far an assignment is on the way to its money. */
export const ReimbursementRow = registerListRow(function ReimbursementRow({
  title,
  reimbursableCents,
  leftOpen,
  onPress,
  ...input
}: Props) {
  const status = reimbursementRowStatus(input, leftOpen);
  const { glyph, tone } = reimbursementRowPresentation(status, leftOpen);
  return (
    <ListRow
      leading={<ToneTile icon={GLYPHS[glyph]} tone={tone} />}
      title={title}
      subtitle={reimbursementRowLabel(status, input.unmatchedCount, leftOpen)}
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
