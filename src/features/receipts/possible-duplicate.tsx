import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents } from '@/domain/money/format-cents';
import type { Receipt } from '@/domain/records/receipt';
import type { DateKey } from '@/domain/values/date-key';
import { Callout } from '@/ui/components/callout';
import { showDialog } from '@/ui/feedback/dialog';

type Props = {
  /** The stored receipts that may be the one being entered. */
  receipts: readonly Receipt[];
  /** The date that the user is entering. */
  beside: DateKey | null;
};

/** Warns, in a form, of a receipt that is there already. */
export function PossibleDuplicate({ receipts: [receipt], beside }: Props) {
  if (!receipt) return null;
  const { merchant, amountCents, currency, date } = receipt;
  return (
    <Callout
      tone="danger"
      title="Possible duplicate"
      body={`${merchant} · ${formatCents(amountCents, currency)} on ${formatDateBeside(date, beside ?? date)}.`}
    />
  );
}

/** Asks before a receipt is saved that may be there already. */
export function askAboutDuplicate(message: string, save: () => void): void {
  showDialog('Looks like a duplicate', message, [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Save anyway', onPress: save },
  ]);
}
