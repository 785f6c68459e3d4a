import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { leftOutNotes } from '@/domain/billing/invoice-doubts';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import type { Cents } from '@/domain/values/cents';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { type } from '@/ui/theme/text-styles';
import { useAssignmentWork, useUninvoicedCents } from '../assignments/use-assignments';
import { openInvoice } from './open-invoice';

/** Nothing when all of it is invoiced. */
export function uninvoicedNote(cents: Cents): string | undefined {
  return cents > 0 ? `${money(cents)} of expected pay isn’t invoiced yet.` : undefined;
}

/** Reminds whoever closes out an assignment of the pay that was never asked for. */
export function UninvoicedPay({ assignment }: { assignment: Assignment }) {
  const router = useRouter();
  const uninvoiced = uninvoicedNote(useUninvoicedCents(assignment.id));
  const work = useAssignmentWork(assignment.id);
  const leftOut = useMemo(() => (work ? leftOutNotes(work) : []), [work]);
  if (!uninvoiced && leftOut.length === 0) return null;
  return (
    <Card title="Pay" mode="content">
      <Text style={type.small}>
        {[...(uninvoiced ? [uninvoiced] : []), ...leftOut.map((note) => `${note}.`)].join(' ')}
      </Text>
      {leftOut.length > 0 ? (
        <Button
          label="Check the shifts"
          variant="secondary"
          onPress={() => router.push(pathTo('assignment', assignment.id))}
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
    </Card>
  );
}
