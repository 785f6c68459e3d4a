/*
 * Puts the shift list of an invoice form together with the advice that the user should read before
 * saving. The form state arrives as the editor: its draft and ticks are checked against the work
 * of the assignment, and changes go back through its own callbacks. Ticking a shift therefore
 * recomputes the doubts, the disagreement and the amount from approved timesheets. Nothing here
 * blocks saving; the notes only inform, and filling in an amount takes a tap.
 */
import { useMemo } from 'react';
import { View } from 'react-native';
import type { AssignmentWork } from '@/domain/billing/assignment-work';
import {
  approvedTimesheetAmount,
  approvedTimesheetSummary,
  withBilledWork,
  type ApprovedTimesheetAmount,
} from '@/domain/billing/invoice-amount';
import { workNote } from '@/domain/billing/invoice-document';
import { invoiceDoubts, leftOutNotes } from '@/domain/billing/invoice-doubts';
import { formatCents as money } from '@/domain/money/format-cents';
import { plural } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { showDialog } from '@/ui/feedback/dialog';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { usePayLeftOpen } from '../assignments/use-assignments';
import { useWorkNow } from '../reports/use-work-now';
import { BilledShifts } from './billed-shifts';
import type { InvoiceFormState } from './use-invoice-form';

const PAY_AHEAD = 'No shifts yet; pay ahead counts toward the first ones that you add';
const NONE_OPEN = 'No open shifts. If it pays for later ones, tick them here once they are added';

type Props = { work: AssignmentWork; editor: InvoiceFormState };

/** What an invoice bills, and what the user is to know of that before it is saved. */
export function BilledWork({ work, editor }: Props) {
  const { asked, shifts, ticked } = editor;
  const { id, sentOn, amountCents } = asked;
  // Narrows the draft to the two fields that the next two computations need. The draft changes
  // with the amount too, and without this step each typed digit would run them again.
  const invoice = useMemo(() => ({ id, sentOn }), [id, sentOn]);
  const signed = useMemo(
    () => approvedTimesheetAmount(work, invoice, ticked),
    [invoice, ticked, work],
  );
  const leftOut = useMemo(() => leftOutNotes(work, invoice), [invoice, work]);
  // Takes the whole draft, unlike the two above, because how far the amount falls short or goes
  // beyond depends on what is typed.
  const doubts = useMemo(() => invoiceDoubts(work, asked, ticked), [asked, ticked, work]);
  // Compares the work with the draft as it would stand with the ticked shifts billed. Until an
  // amount is entered there is nothing to compare, so a new form doesn't open with a complaint.
  const disagreement = useMemo(
    () => (amountCents > 0 ? workNote(work, withBilledWork(work, asked, ticked)) : undefined),
    [amountCents, asked, ticked, work],
  );
  const { unacceptedShifts } = usePayLeftOpen(work.assignment.id, useWorkNow(work.shifts));
  // Each entry spreads either its texts or an empty array, so the order here is the order of
  // reading. The texts are joined with ". " and closed with one full stop, so none may end in one.
  // With 50000 cents short and two shifts ticked, two sentences follow each other: "$500.00 stays
  // open for the next invoice. Untick what this one isn’t for."
  const notes = [
    ...(shifts.length > 0 ? [] : [doubts.isAdvance ? PAY_AHEAD : NONE_OPEN]),
    ...(doubts.listsNoShifts
      ? ['Lists no shifts, so their pay stays open', 'If it is for some, tick them']
      : []),
    ...(doubts.shortCents > 0
      ? [`${money(doubts.shortCents)} stays open for the next invoice`]
      : []),
    ...(doubts.shortCents > 0 && ticked.length > 1 ? ['Untick what this one isn’t for'] : []),
    ...(doubts.isBilledTwice ? ['Its shifts are on another invoice, too'] : []),
    ...(doubts.draftShifts > 0
      ? [`Includes ${plural(doubts.draftShifts, 'draft shift')} from the offer: check the dates`]
      : []),
    // Once a draft is billed, as on a stored invoice, it makes way for no other day: both would be paid.
    ...(id === undefined && doubts.draftShifts > 0 && unacceptedShifts > 0
      ? ['First accept the shifts found in your calendar']
      : []),
    ...(doubts.laterShifts > 0
      ? [
          `Includes ${plural(doubts.laterShifts, 'shift')} after the assignment’s last day: check the dates`,
        ]
      : []),
    ...(doubts.billedOnce
      ? [
          `“${doubts.billedOnce}” covers several days, and is billed as one shift`,
          'If it was more, add the others',
        ]
      : []),
    ...leftOut,
    // How the payer reads that a part stays open is told before it is sent.
    ...(disagreement && doubts.shortCents === 0 ? [disagreement] : []),
    ...(doubts.beyondCents > 0
      ? ['If it asks for receipts, set them to “Tax-deductible”: what an invoice pays is income']
      : []),
  ];
  // The offer to fill in an amount appears only if approved timesheets yield a result for this
  // invoice and its ticks.
  return (
    <>
      <BilledShifts shifts={shifts} ticked={ticked} sentOn={sentOn} onTick={editor.tick} />
      {signed ? (
        <TimesheetAmountFill
          amount={signed}
          currentCents={editor.values.amountCents}
          onFill={editor.setAmount}
        />
      ) : null}
      {notes.length > 0 ? <Text style={type.small}>{`${notes.join('. ')}.`}</Text> : null}
    </>
  );
}

type FillProps = {
  amount: ApprovedTimesheetAmount;
  currentCents: Cents | null;
  onFill: (cents: Cents) => void;
};

/**
 * Offers the amount of the approved timesheets and says what it is made of. Without a rate the
 * hours are still summed up, but the button is disabled and the text asks for a rate instead.
 */
function TimesheetAmountFill({ amount, currentCents, onFill }: FillProps) {
  const { amountCents } = amount;
  const summary = approvedTimesheetSummary(amount);

  const fill = () => {
    // Narrows the type for the calls below. The button is disabled in this case as well, so a tap
    // doesn't get here without an amount.
    if (amountCents === undefined) return;
    // Both null and zero count as an empty field, which is filled without asking.
    if (!currentCents) {
      onFill(amountCents);
      return;
    }
    // An amount that is already there is replaced only after a question. The button is disabled
    // when both amounts are equal, so the dialog never offers to replace a sum with itself.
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
