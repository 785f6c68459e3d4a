/*
 * Draws the "Pay" card of an assignment: what is still open on it, each part a sentence with the
 * buttons that deal with it. Everything comes from `usePayLeftOpen`, which gets the assignment and
 * the time from `useWorkNow`; the card keeps no state of its own. The parts are calendar shifts
 * not yet accepted, pay not yet invoiced or left out, and an invoice not yet sent. The sentence on
 * uninvoiced pay is exported, so that it reads the same elsewhere.
 */
import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import { plural } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { usePayLeftOpen } from '../assignments/use-assignments';
import { useWorkNow } from '../reports/use-work-now';
import { openInvoice, openSendInvoice } from './open-invoice';

/** Nothing when all of it is invoiced. */
export function uninvoicedNote(cents: Cents): string | undefined {
  // Zero and negative amounts give undefined rather than an empty text, so callers can use the
  // result both as the sentence and as the test for it.
  return cents > 0 ? `${money(cents)} of expected pay isn’t invoiced yet.` : undefined;
}

/** Reminds whoever closes out an assignment of the pay that was never asked for. */
export function UninvoicedPay({ assignment }: { assignment: Assignment }) {
  const router = useRouter();
  const { id } = assignment;
  const now = useWorkNow(useStore(({ shifts }) => shifts));
  const { leftOut, unacceptedShifts, unsentInvoice, ...pay } = usePayLeftOpen(id, now);
  const uninvoiced = uninvoicedNote(pay.openCents);
  // A closed assignment with uninvoiced pay also gets `MAY_BE_DONE` and "Check the shifts", even
  // when `leftOut` is empty. With notes in `leftOut` but no open cents, that button stands without
  // "Add invoice".
  const isClosed = assignment.status === 'closed';
  // Joins the conditions of the three parts below, so that no card is drawn with only its title. A
  // part that is added there needs its condition here too.
  if (!uninvoiced && !unsentInvoice && leftOut.length + unacceptedShifts === 0) return null;
  return (
    <Card title="Pay" mode="content">
      {unacceptedShifts > 0 ? (
        <ToDo text={`Not accepted yet: ${plural(unacceptedShifts, 'shift')} in your calendar.`}>
          <Button
            label="Review the calendar"
            variant="secondary"
            onPress={() => router.push({ pathname: pathTo('review'), params: { past: 'open' } })}
          />
        </ToDo>
      ) : null}
      {uninvoiced || leftOut.length > 0 ? (
        <ToDo
          text={[
            ...(uninvoiced ? [uninvoiced] : []),
            ...(uninvoiced && isClosed ? [MAY_BE_DONE] : []),
            ...leftOut.map((note) => `${note}.`),
          ].join(' ')}
        >
          {leftOut.length > 0 || isClosed ? (
            <Button
              label="Check the shifts"
              variant="secondary"
              onPress={() => router.push(pathTo('assignment', id))}
            />
          ) : null}
          {uninvoiced ? (
            <Button
              label="Add invoice"
              icon="add"
              variant="secondary"
              onPress={() => openInvoice({ assignment, invoice: { id: 'new' } })}
            />
          ) : null}
        </ToDo>
      ) : null}
      {unsentInvoice ? (
        <ToDo text={`Your invoice of ${money(unsentInvoice.amountCents)} wasn’t sent from Velno.`}>
          <Button
            label="Send invoice"
            icon="document-attach-outline"
            onPress={() => openSendInvoice(id, unsentInvoice.id, 'invoice')}
          />
        </ToDo>
      ) : null}
    </Card>
  );
}

/**
 * Said only next to an uninvoiced amount on a closed assignment, as the two ways to settle pay
 * that will never be invoiced.
 */
const MAY_BE_DONE =
  'If a shift fell through, delete it. If a W-2 reports this pay, clear the assignment’s rate.';

function ToDo({ text, children }: { text: string; children: ReactNode }) {
  return (
    <View style={styles.toDo}>
      <Text style={type.small}>{text}</Text>
      {children}
    </View>
  );
}

const styles = themedStyles(() => ({ toDo: { gap: space.sm } }));
