import { useMemo } from 'react';
import { View } from 'react-native';
import type { AssignmentWork } from '@/domain/billing/assignment-work';
import {
  approvedTimesheetAmount,
  approvedTimesheetSummary,
  type ApprovedTimesheetAmount,
} from '@/domain/billing/invoice-amount';
import { invoiceWork } from '@/domain/billing/invoice-work';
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
  const { work, invoiceId, sentOn } = props;
  const billed = useMemo(() => {
    const invoice = { id: invoiceId, sentOn };
    return {
      signed: approvedTimesheetAmount(work, invoice),
      items: invoiceWork(work, invoice).length,
    };
  }, [invoiceId, sentOn, work]);
  if (billed.signed) return <TimesheetAmountFill {...props} amount={billed.signed} />;
  if (billed.items === 0) return null;
  return <Text style={type.small}>{`Lists ${plural(billed.items, 'shift')}.`}</Text>;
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
