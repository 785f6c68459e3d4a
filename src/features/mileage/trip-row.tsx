/*
 * Draws one trip as a list row that opens the trip when pressed, with its distance and deduction
 * worked out from the record at each render.
 */
import { useRouter } from 'expo-router';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { Trip } from '@/domain/records/trip';
import { tripDeductionCents, tripMiles } from '@/domain/tax/mileage';
import { ListRow } from '@/ui/components/list-row';
import { useToday } from '@/ui/now';

export function TripRow({ trip }: { trip: Trip }) {
  const router = useRouter();
  const today = useToday();
  // The field miles is not taken out here: it holds one way only, so the row shows what tripMiles
  // makes of the whole trip.
  const { id, date, from, to, roundTrip, purpose } = trip;
  return (
    <ListRow
      icon={roundTrip ? 'repeat' : 'car-outline'}
      title={`${from} → ${to}`}
      subtitle={`${formatDateBeside(date, today)} · ${tripMiles(trip)} mi · ${purpose}`}
      value={money(tripDeductionCents(trip))}
      onPress={() => router.push(pathTo('trip', id))}
    />
  );
}
