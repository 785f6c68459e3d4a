import { useMemo } from 'react';
import { View } from 'react-native';
import type { AssignmentWork } from '@/domain/billing/assignment-work';
import { unansweredNotes } from '@/domain/billing/counted-shifts';
import {
  approvedTimesheetAmount,
  approvedTimesheetSummary,
  asksBeyondWork,
  leavesPayOpen,
  listedWork,
  olderThanLastInvoice,
  openBesideCents,
  proposedInvoiceCents,
  shiftsWithoutHours,
  unansweredWork,
  type ApprovedTimesheetAmount,
} from '@/domain/billing/invoice-amount';
import { workNote } from '@/domain/billing/invoice-document';
import { unpricedNotes } from '@/domain/billing/priced-shifts';
import { formatCents as money } from '@/domain/money/format-cents';
import { plural } from '@/domain/text/phrases';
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
  const invoice = useMemo(() => ({ id: invoiceId, sentOn }), [invoiceId, sentOn]);
  const signed = useMemo(() => approvedTimesheetAmount(work, invoice), [invoice, work]);
  const withoutHours = useMemo(() => shiftsWithoutHours(work, invoice), [invoice, work]);
  const unanswered = useMemo(() => unansweredWork(work, invoice), [invoice, work]);
  const asked = useMemo(
    () => ({ ...invoice, amountCents: currentCents ?? 0 }),
    [currentCents, invoice],
  );
  const listed = useMemo(() => listedWork(work, asked), [asked, work]);
  const isPayLeftOpen = useMemo(() => leavesPayOpen(work, asked), [asked, work]);
  const isForMore = useMemo(() => asksBeyondWork(work, asked), [asked, work]);
  const disagreement = useMemo(
    () => (asked.amountCents > 0 ? workNote(work, asked) : undefined),
    [asked, work],
  );
  const openCents = useMemo(
    () =>
      invoiceId === undefined
        ? openBesideCents(work, { sentOn, amountCents: currentCents ?? 0 })
        : 0,
    [currentCents, invoiceId, sentOn, work],
  );
  const isForEarlier =
    invoiceId === undefined &&
    listed.length === 0 &&
    currentCents === proposedInvoiceCents(work, sentOn);
  const older = olderThanLastInvoice(work, invoice, listed);
  const ahead = listed.filter(({ lastDay }) => lastDay > sentOn).length;
  // Signed work is told of beside the button that fills in its amount.
  const isListTold = listed.length > 0 && (!signed || older > 0 || ahead > 0);
  const notes = [
    ...(isPayLeftOpen ? ['Lists no shifts, so their pay stays open'] : []),
    ...(isListTold ? [listText(listed.length, { older, ahead })] : []),
    ...unpricedNotes({ unpricedShifts: 0, shiftsWithoutHours: withoutHours }),
    ...unansweredNotes(unanswered),
    ...(isForEarlier ? ['Open for earlier shifts'] : []),
    ...(openCents > 0 ? [`${money(openCents)} more is open for earlier shifts`] : []),
    ...(disagreement ? [disagreement] : []),
    ...(isForMore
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

type Unexpected = Readonly<Record<'older' | 'ahead', number>>;

/** "Lists 3 shifts, 1 of them ahead", since the user may not expect that one on the invoice. */
function listText(shifts: number, { older, ahead }: Unexpected): string {
  const isOne = shifts === 1;
  const among = (count: number) => (isOne ? '' : `${count === shifts ? 'all' : count} of them `);
  const contents = [
    older > 0 && `${among(older)}from before the last invoice`,
    ahead > 0 && `${among(ahead)}ahead`,
  ].filter(Boolean);
  const list = [plural(shifts, 'shift'), contents.join(', ')].filter(Boolean);
  return `Lists ${list.join(isOne ? ' ' : ', ')}`;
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
