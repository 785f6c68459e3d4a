/*
 * Shows the result of an evaluation that the caller has already made, and works out the conflicts
 * itself from the same input. The hourly figure comes first, then the sum behind it, the notes on
 * the rate and the conflicts.
 */
import { useMemo } from 'react';
import { View } from 'react-native';
import { formatCents as money } from '@/domain/money/format-cents';
import { offerConflicts } from '@/domain/offers/offer-conflicts';
import type { OfferEvaluation } from '@/domain/offers/offer-evaluation';
import type { OfferInput } from '@/domain/records/offer';
import { formatHours, keepTogether } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { Card } from '@/ui/components/card';
import { SmallNotes } from '@/ui/components/small-notes';
import { type } from '@/ui/theme/text-styles';
import { useBookingContext } from '../time-off/use-booking-conflicts';
import { OfferConflicts } from './offer-conflicts';

type Props = { input: OfferInput; evaluation: OfferEvaluation; assignmentId?: Id };

/** What an offer pays as it is entered, and what it collides with. */
export function EstimateCard({ input, evaluation, assignmentId }: Props) {
  const context = useBookingContext();
  const { netPerHourCents, grossCents, expensesCents, netCents, workedHours, rateNotes } =
    evaluation;
  // Reckoned again when the input, the assignment or the bookings change, not on each render. The
  // assignment's id travels separately because it belongs to the stored offer, not to what the
  // form yields.
  const conflicts = useMemo(
    () => offerConflicts({ ...input, assignmentId }, context),
    [assignmentId, context, input],
  );
  // Reads as a sum: gross less out of pocket is net. Each part goes through keepTogether by
  // itself, before plain spaces join them.
  const reckoning = [
    `${money(grossCents)} gross`,
    '−',
    `${money(expensesCents)} out of pocket`,
    '=',
    `${money(netCents)} over ${formatHours(workedHours)}`,
  ];
  return (
    <Card title="Estimate">
      <View>
        <Text style={type.label}>Net per hour</Text>
        <Text style={type.display}>{money(netPerHourCents)}</Text>
      </View>
      <Text style={type.small}>{reckoning.map(keepTogether).join(' ')}</Text>
      <SmallNotes notes={rateNotes} />
      <OfferConflicts conflicts={conflicts} />
    </Card>
  );
}
