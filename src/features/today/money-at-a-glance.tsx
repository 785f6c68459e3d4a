import { addDays } from '@/domain/dates/calendar-days';
import { addMonths, monthOf } from '@/domain/dates/weeks-and-months';
import { formatCents as money } from '@/domain/money/format-cents';
import { sumCents } from '@/domain/money/sums';
import { mileageTotals } from '@/domain/tax/mileage';
import { plural } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { StatRow } from '@/ui/components/stat-row';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { useOwedBalances, useSubmittedCents } from '../receipts/use-receipts';

export function MoneyAtAGlance() {
  const hasReceipts = useStore(({ receipts }) => receipts.length > 0);
  return hasReceipts ? <Owed /> : <WhatIsTracked />;
}

function Owed() {
  const owed = sumCents(useOwedBalances().map(({ owedCents }) => owedCents));
  const submitted = useSubmittedCents();
  return (
    <StatRow
      stats={[
        { label: 'Owed to you', value: owed, format: 'money' },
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

const selectMileage = selector(['trips'], ({ trips }, today: DateKey) => {
  const stored = trips.filter(({ deletedAt }) => !deletedAt);
  const to = addDays(addMonths(today, 1), -1);
  return mileageTotals(stored, { from: monthOf(today), to });
});

/** The drives of this month and what they save in taxes. */
export function MileageThisMonth() {
  const today = useToday();
  const { trips, miles, deductionCents } = useStore((state) => selectMileage(state, today));
  if (trips === 0) return null;
  return (
    <ListRow
      icon="car-outline"
      title="Mileage this month"
      subtitle={`${plural(trips, 'trip')} · ${miles} mi`}
      value={money(deductionCents)}
    />
  );
}
