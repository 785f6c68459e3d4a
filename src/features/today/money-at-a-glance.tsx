/*
 * Gives the dashboard two summaries: what is owed for expenses, and what this month's driving
 * comes to. MoneyAtAGlance shows figures or an introduction depending on whether there are
 * receipts, and MileageThisMonth likewise turns into an invitation while there are no trips. The
 * sums come from hooks and domain functions; here they are put into words and rows.
 */
import { useRouter } from 'expo-router';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import { debtsTogether } from '@/domain/receipts/reimbursement/owed-balances';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { SmallNotes } from '@/ui/components/small-notes';
import { StatRow } from '@/ui/components/stat-row';
import { type } from '@/ui/theme/text-styles';
import { useMileageThisMonth } from '../mileage/use-trips';
import { useOwedBalances, useSubmittedCents } from '../receipts/use-receipts';

/**
 * The choice is between two components, so that the hooks in Owed run only while there are
 * receipts.
 */
export function MoneyAtAGlance() {
  const hasReceipts = useStore(({ receipts }) => receipts.length > 0);
  return hasReceipts ? <Owed /> : <WhatIsTracked />;
}

function Owed() {
  // Each balance is reduced to its cents before debtsTogether makes one figure of them.
  const owed = debtsTogether(useOwedBalances().map(({ owedCents }) => owedCents));
  const submitted = useSubmittedCents();
  return (
    <StatRow
      stats={[
        { label: 'Expenses owed', value: owed, format: 'money' },
        { label: 'Submitted', value: submitted, format: 'money', emphasis: 'secondary' },
      ]}
    />
  );
}

function WhatIsTracked() {
  return (
    <Card>
      <Text accessibilityRole="header" style={type.h2}>
        Track what you’re owed
      </Text>
      <Text style={type.small}>
        Scan a receipt after a shift. Velno matches it to the shift and totals what each hospital or
        agency owes you.
      </Text>
    </Card>
  );
}

/** The drives of this month and what they save in taxes. */
export function MileageThisMonth() {
  const router = useRouter();
  const { trips, miles, deductionCents, rateNotes } = useMileageThisMonth();
  const open = () => router.push(pathTo('mileage'));
  // Spread into both rows below, so that icon, title and target stay the same with and without
  // trips.
  const row = { icon: 'car-outline', title: 'Mileage this month', onPress: open } as const;
  if (trips === 0) {
    return <ListRow {...row} subtitle="Log drives to shifts for the tax deduction" />;
  }
  // With 3 trips and 42 miles this reads "3 trips · 42 mi". The same text goes into the
  // accessibility label, followed by the value and any rate notes.
  const subtitle = `${plural(trips, 'trip')} · ${miles} mi`;
  const value = money(deductionCents);
  return (
    <ListRow
      {...row}
      subtitle={subtitle}
      value={value}
      // Below the subtitle, which is cut where it gets long.
      footer={<SmallNotes notes={rateNotes} />}
      accessibilityLabel={[row.title, subtitle, value, ...rateNotes].join(', ')}
    />
  );
}
