/*
 * Renders one deposit as a list row with merchant, date, note and amount, and opens the deposit's
 * own screen on a tap. The caller supplies the icon and note, so the same row serves lists with
 * different meanings.
 */
import { useRouter } from 'expo-router';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { Deposit } from '@/domain/records/deposit';
import { merchantFromDescription } from '@/domain/statements/merchant-name';
import type { Cents } from '@/domain/values/cents';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { useToday } from '@/ui/now';
import type { IconName } from '@/ui/theme/icon-name';

type Props = {
  deposit: Deposit;
  icon: IconName;
  /** Where it stands. */
  note: string;
  /** What of it is meant, if not all. */
  cents?: Cents;
};

/** A deposit in a list, which opens what it was for. */
export const DepositRow = registerListRow(function DepositRow(props: Props) {
  // Without `cents` the row shows the full deposit. A caller that means 20000 of a 50000 deposit
  // passes 20000; a passed 0 is shown as 0, since the default replaces just undefined.
  const { deposit, icon, note, cents = deposit.amountCents } = props;
  const { id, date, description } = deposit;
  const router = useRouter();
  const today = useToday();
  return (
    <ListRow
      icon={icon}
      title={merchantFromDescription(description)}
      subtitle={`${formatDateBeside(date, today)} · ${note}`}
      value={money(cents)}
      onPress={() => router.push(pathTo('deposit', id))}
    />
  );
});
