/*
 * Shows two cards of deposits: those still to be judged and those marked as not income. Each card
 * reads its list from a store hook, caps it with `useCapped`, and renders nothing when the list is
 * empty. Rows of the first card look up their own best match, while rows of the second carry a
 * fixed note. Both use `DepositRow`, whose tap leads to the screen where a deposit is matched or
 * restored.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import type { Deposit } from '@/domain/records/deposit';
import { Text } from '@/platform/text';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { ROW_INSET } from '@/ui/components/row-size';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { DepositRow } from './deposit-row';
import { matchKindLabel, matchTitle } from './deposit-texts';
import {
  useDepositSuggestions,
  useDismissedDeposits,
  useOpenInvoices,
  usePossibleIncome,
} from './use-deposits';

/** The deposits of imported statements that the user has yet to judge. */
export function PossibleIncomeCard() {
  const router = useRouter();
  const deposits = usePossibleIncome();
  // The title counts the whole list, while `shown` may be just its beginning; `toggle` is rendered
  // below the rows.
  const { shown, toggle } = useCapped(deposits);
  // This return has to stay below the hooks, since React needs them to run in the same order on
  // each render, whether or not the list is empty.
  if (deposits.length === 0) return null;
  return (
    <Card
      title={`Possible income · ${deposits.length}`}
      action={{ label: 'Import', onPress: () => router.push(pathTo('transactions')) }}
      mode="list"
    >
      <Text style={styles.note}>
        Deposits from imported statements. Match each to its invoices, or mark it not income.
      </Text>
      {shown.map((deposit) => (
        <PossibleIncome key={deposit.id} deposit={deposit} />
      ))}
      {toggle}
    </Card>
  );
}

/** Looks for the likeliest match by itself, so that only those of the deposits shown are sought. */
function PossibleIncome({ deposit }: { deposit: Deposit }) {
  const today = useToday();
  // The limit of 1 asks for just the likeliest match. An empty result leaves `best` undefined,
  // which selects the question mark icon and "No matching invoice".
  const [best] = useDepositSuggestions(deposit, useOpenInvoices(), 1);
  return (
    <DepositRow
      deposit={deposit}
      icon={best ? 'sparkles-outline' : 'help-circle-outline'}
      note={
        best ? `Likely ${matchTitle(best, today)} · ${matchKindLabel(best)}` : 'No matching invoice'
      }
    />
  );
}

/** The deposits that the user took out of their income, to change their mind. */
export function NotIncomeCard() {
  const deposits = useDismissedDeposits();
  // Capping comes before the check for an empty list because `useCapped` is a hook and must not be
  // skipped when the last deposit leaves the card.
  const { shown, toggle } = useCapped(deposits);
  if (deposits.length === 0) return null;
  return (
    <Card title={`Not income · ${deposits.length}`} mode="list">
      {shown.map((deposit) => (
        <DepositRow
          key={deposit.id}
          deposit={deposit}
          icon="remove-circle-outline"
          note="Tap to restore or match"
        />
      ))}
      {toggle}
    </Card>
  );
}

const styles = themedStyles(() => ({
  note: { ...type.small, paddingHorizontal: ROW_INSET, paddingBottom: space.xs },
}));
