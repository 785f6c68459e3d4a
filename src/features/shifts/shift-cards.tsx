/*
 * Two cards for the screen of a shift: what was spent for it and what was driven for it. Both take
 * just the shift's id and read the records from the store, so a change there shows up without the
 * screen passing it on. The receipts card stays when it is empty and offers to add one, while the
 * mileage card disappears. A tap on a row opens the record behind it.
 */
import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { currencyConversion, currencyNotes } from '@/domain/money/currency-conversion';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo, toParam } from '@/domain/paths';
import { sharesTotal } from '@/domain/receipts/matching/shift-shares';
import { shiftMileage } from '@/domain/shifts/shift-details';
import { tripMiles } from '@/domain/tax/mileage';
import { plural } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { shortDate } from '@/ui/format/dates';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { useShiftReceipts } from './use-shifts';

// What was spent and driven for a shift.

export function ShiftReceiptsCard({ shiftId }: { shiftId: Id }) {
  const router = useRouter();
  const shares = useShiftReceipts(shiftId);
  const rates = useStore((state) => state.taxOptions);
  // The total goes into the title without a currency, while each row shows its amount in the
  // receipt's own. So with foreign receipts the rows needn't add up to the title, and the footer
  // has the notes on what is `unrated`.
  const { cents, unrated } = sharesTotal(shares, rates);
  // Shared by the "Add" of the card and the button of the empty state, of which just one shows at
  // a time.
  const add = () =>
    router.push({
      pathname: pathTo('receipt', 'new'),
      params: { mode: 'quick', shiftId: toParam(shiftId) },
    });
  return (
    <Card
      title={`Receipts · ${money(cents)}`}
      mode="list"
      action={shares.length > 0 ? { label: 'Add', onPress: add } : undefined}
      footer={currencyNotes(currencyConversion(unrated)).join(' ')}
    >
      {shares.map(({ allocation, receipt }) => (
        <ListRow
          key={allocation.id}
          icon={CATEGORY_META[receipt.category].icon}
          title={receipt.merchant}
          subtitle={shortDate(receipt.date)}
          value={money(allocation.amountCents, receipt.currency)}
          onPress={() => router.push(pathTo('receipt', receipt.id))}
        />
      ))}
      {shares.length === 0 ? (
        <EmptyState
          size="inline"
          icon="receipt-outline"
          title="No receipts linked yet"
          message="Linked receipts count toward this shift’s reimbursement."
          action={{ label: 'Add receipt', icon: 'add', onPress: add }}
        />
      ) : null}
    </Card>
  );
}

export function ShiftMileageCard({ shiftId }: { shiftId: Id }) {
  const router = useRouter();
  const all = useStore((state) => state.trips);
  const { trips, totals } = useMemo(() => shiftMileage(all, shiftId), [all, shiftId]);
  // Has to stay below the hooks, which must run in the same order on every render.
  if (trips.length === 0) return null;
  return (
    <Card
      title={`Mileage · ${miles(totals.miles)}`}
      footer={[
        `${plural(totals.trips, 'trip')} · ${money(totals.deductionCents)} at the IRS rate`,
        ...totals.rateNotes,
      ].join('. ')}
    >
      {trips.map((trip) => (
        <ListRow
          key={trip.id}
          icon="car-outline"
          title={`${trip.from} → ${trip.to}`}
          subtitle={`${shortDate(trip.date)}${trip.roundTrip ? ' · Round trip' : ''}`}
          value={miles(tripMiles(trip))}
          onPress={() => router.push(pathTo('trip', trip.id))}
        />
      ))}
    </Card>
  );
}

/**
 * Rounds for display alone: two trips of 1.04 miles read "1.0 mi" each, though 2.08 reads "2.1
 * mi".
 */
function miles(count: number): string {
  return `${count.toFixed(1)} mi`;
}
