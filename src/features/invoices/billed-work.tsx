import { useMemo } from 'react';
import { View } from 'react-native';
import type { AssignmentWork } from '@/domain/billing/assignment-work';
import { unansweredNotes } from '@/domain/billing/counted-shifts';
import {
  approvedTimesheetAmount,
  approvedTimesheetSummary,
  invoiceDoubts,
  shiftsWithoutHours,
  tickedAtFirst,
  unansweredWork,
  withBilledWork,
  type ApprovedTimesheetAmount,
} from '@/domain/billing/invoice-amount';
import { workNote } from '@/domain/billing/invoice-document';
import { unpricedNotes } from '@/domain/billing/priced-shifts';
import { formatCents as money } from '@/domain/money/format-cents';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { showDialog } from '@/ui/feedback/dialog';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';

type Props = {
  work: AssignmentWork;
  /** None for a new invoice. */
  invoiceId: Id | undefined;
  sentOn: DateKey;
  currentCents: Cents | null;
  onFill: (cents: Cents) => void;
};

/** What an invoice lists, and the amount that it comes to with the hours that were signed. */
export function BilledWork(props: Props) {
  const { work, invoiceId, sentOn, currentCents } = props;
  const invoice = useMemo(
    () => ({ id: invoiceId, sentOn, amountCents: currentCents ?? 0 }),
    [currentCents, invoiceId, sentOn],
  );
  const ticked = useMemo(() => tickedAtFirst(work, invoice), [invoice, work]);
  const signed = useMemo(
    () => approvedTimesheetAmount(work, invoice, ticked),
    [invoice, ticked, work],
  );
  const doubts = useMemo(() => invoiceDoubts(work, invoice, ticked), [invoice, ticked, work]);
  const withoutHours = useMemo(() => shiftsWithoutHours(work, invoice), [invoice, work]);
  const unanswered = useMemo(() => unansweredWork(work, invoice), [invoice, work]);
  const disagreement = useMemo(
    () =>
      invoice.amountCents > 0 ? workNote(work, withBilledWork(work, invoice, ticked)) : undefined,
    [invoice, ticked, work],
  );
  const notes = [
    ...(doubts.leavesPayOpen ? ['Lists no shifts, so their pay stays open'] : []),
    ...(doubts.shortCents > 0
      ? [`${money(doubts.shortCents)} stays open for the next invoice`]
      : []),
    ...unpricedNotes({ unpricedShifts: 0, shiftsWithoutHours: withoutHours }),
    ...unansweredNotes(unanswered),
    ...(disagreement ? [disagreement] : []),
    ...(doubts.beyondCents > 0
      ? ['If it asks for receipts, set them to “Tax-deductible”: what an invoice pays is income']
      : []),
  ];
  return (
    <>
      {signed ? <TimesheetAmountFill {...props} amount={signed} /> : null}
      {notes.length > 0 ? <Text style={type.small}>{`${notes.join('. ')}.`}</Text> : null}
    </>
  );
}

type FillProps = Pick<Props, 'currentCents' | 'onFill'> & { amount: ApprovedTimesheetAmount };

function TimesheetAmountFill({ amount, currentCents, onFill }: FillProps) {
  const { amountCents } = amount;
  const summary = approvedTimesheetSummary(amount);

  const fill = () => {
    if (amountCents === undefined) return;
    if (!currentCents) {
      onFill(amountCents);
      return;
    }
    showDialog(
      `Replace ${money(currentCents)} with ${money(amountCents)}?`,
      `From approved timesheets: ${summary}.`,
      [
        { text: 'Keep current', style: 'cancel' },
        { text: 'Replace', onPress: () => onFill(amountCents) },
      ],
    );
  };
  return (
    <View style={styles.fill}>
      <Button
        label="Fill amount from approved timesheets"
        icon="time-outline"
        variant="secondary"
        size="sm"
        disabled={amountCents === undefined || amountCents === currentCents}
        onPress={fill}
      />
      <Text style={type.small}>
        {amountCents === undefined
          ? `${summary}. Add a pay rate to the assignment to price these hours.`
          : `${money(amountCents)} for ${summary}.`}
      </Text>
    </View>
  );
}

const styles = themedStyles(() => ({ fill: { gap: space.sm } }));
