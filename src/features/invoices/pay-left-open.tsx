import { useRouter } from 'expo-router';
import { useMemo, type ReactNode } from 'react';
import { View } from 'react-native';
import { leftOutNotes } from '@/domain/billing/invoice-doubts';
import { hasRate } from '@/domain/billing/pay';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { Assignment, Invoice } from '@/domain/records/assignment';
import { plural } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { openRate } from '../assignments/open-assignment';
import {
  useAssignmentWork,
  usePayLeftOpen,
  useUnsentInvoice,
} from '../assignments/use-assignments';
import { useWorkNow } from '../reports/use-work-now';
import { openInvoice } from './open-invoice';
import { OVERDUE_STEPS, takeOverdueStep, useOverdueStep } from './overdue-steps';

/** Nothing when all of it is invoiced. */
export function uninvoicedNote(cents: Cents): string | undefined {
  // Zero and negative amounts both give undefined, so the result serves as a condition as well as
  // a text.
  return cents > 0 ? `${money(cents)} of expected pay isn’t invoiced yet.` : undefined;
}

/** Reminds whoever closes out an assignment of the pay that was never asked for. */
export function PayLeftOpenCard({ assignment }: { assignment: Assignment }) {
  const router = useRouter();
  const { id, status } = assignment;
  // One reading of the clock serves the open pay and, as a date, the left-out shifts, so both
  // judge from the same moment.
  const now = useWorkNow(useStore(({ shifts }) => shifts));
  const { openCents, unacceptedShifts, lacksRate } = usePayLeftOpen(id, now);
  const unsentInvoice = useUnsentInvoice(id);
  const leftOut = useLeftOut(id, timestampToDateKey(now));
  // Only a closed assignment shows this text, but the hook has to run before the early return
  // below: React needs the same hooks in the same order on each render.
  const nothingDueHint = useNothingDueHint(assignment);
  const uninvoiced = uninvoicedNote(openCents);
  const isClosed = status === 'closed';
  const isOpen = uninvoiced || unsentInvoice || lacksRate;
  // Shifts alone are enough for a card: with one unaccepted shift and nothing else open, the sum
  // is 1 and the card stays.
  if (!isOpen && leftOut.length + unacceptedShifts === 0) return null;

  // One button for two places: under the left-out notes if there are some, else beside "Add
  // invoice" on a closed assignment. The two conditions exclude each other, so it shows at most
  // once.
  const checkShifts = (
    <Button
      label="Check the shifts"
      variant="secondary"
      onPress={() => router.push(pathTo('assignment', id))}
    />
  );
  return (
    <Card title="Pay" mode="content">
      {unacceptedShifts > 0 ? (
        <ToDo text={`Not accepted yet: ${plural(unacceptedShifts, 'shift')} in your calendar.`}>
          <Button
            label="Review the calendar"
            // What is accepted first comes on the same invoice.
            variant={unsentInvoice ? 'secondary' : 'primary'}
            onPress={() =>
              router.push({ pathname: pathTo('review'), params: { assignmentId: id } })
            }
          />
        </ToDo>
      ) : null}
      {leftOut.length > 0 ? (
        <ToDo text={leftOut.map((note) => `${note}.`).join(' ')}>{checkShifts}</ToDo>
      ) : null}
      {lacksRate ? (
        <ToDo text="Without a rate, no pay is counted. If a W-2 reports this pay, it needs none.">
          <Button
            label="Set the rate"
            variant={unacceptedShifts > 0 ? 'secondary' : 'primary'}
            onPress={() => openRate(id)}
          />
        </ToDo>
      ) : null}
      {unsentInvoice ? <UnsentInvoice assignmentId={id} invoice={unsentInvoice} /> : null}
      {uninvoiced ? (
        <ToDo text={isClosed ? `${uninvoiced} ${nothingDueHint}` : uninvoiced}>
          <Button
            label="Add invoice"
            icon="add"
            variant={unsentInvoice || unacceptedShifts > 0 ? 'secondary' : 'primary'}
            onPress={() => openInvoice({ assignment, invoice: { id: 'new' } })}
          />
          {isClosed && leftOut.length === 0 ? checkShifts : null}
        </ToDo>
      ) : null}
    </Card>
  );
}

/** Whoever sent it by other means may have its payment already, and is to ask for nothing twice. */
function UnsentInvoice({ assignmentId, invoice }: { assignmentId: Id; invoice: Invoice }) {
  // Undefined at first. The button then has the look of 'send' but is disabled, so no tap can land
  // on a step that is still being found.
  const step = useOverdueStep(invoice);
  const note = `Your invoice of ${money(invoice.amountCents)} wasn’t sent from Velno.`;
  return (
    <ToDo text={step?.kind === 'match' ? `${note} A deposit looks like its payment.` : note}>
      <Button
        {...OVERDUE_STEPS[step?.kind ?? 'send']}
        disabled={!step}
        onPress={() => step && takeOverdueStep(step, assignmentId, invoice.id)}
      />
    </ToDo>
  );
}

/** Which shifts that are over an invoice of today would leave out. */
function useLeftOut(assignmentId: Id, today: DateKey): readonly string[] {
  const work = useAssignmentWork(assignmentId);
  // The memo is keyed by the day and not by the time, so a clock that moves on within a day
  // doesn't build the notes again. Without work there are no notes.
  return useMemo(() => (work ? leftOutNotes(work, { sentOn: today }) : []), [today, work]);
}

/** How to take back pay that nobody is to be asked for. */
function useNothingDueHint({ hospitalId }: Assignment): string {
  const hospital = useStore(({ hospitals }) => findById(hospitals, hospitalId));
  // Without a rate of its own, an assignment has that of its hospital.
  const rate = hasRate(hospital?.pay)
    ? 'the rates of the assignment and its hospital'
    : 'the assignment’s rate';
  // If the hospital has a rate, clearing only that of the assignment would let the hospital's take
  // its place, so the text then names both.
  return `If a shift fell through, delete it. If a W-2 reports this pay, clear ${rate}.`;
}

function ToDo({ text, children }: { text: string; children: ReactNode }) {
  return (
    <View style={styles.toDo}>
      <Text style={type.small}>{text}</Text>
      {children}
    </View>
  );
}

const styles = themedStyles(() => ({ toDo: { gap: space.sm } }));
