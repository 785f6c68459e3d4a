/*
 * Splits the stored offers into those still open and those past, and turns each open one into a
 * column that holds the offer, its evaluation and its conflicts. The same columns feed the
 * comparison, the conflicts card and the notes on rates, so these can't disagree. Past offers skip
 * the evaluation and are listed with their status and dates. The list of open offers has to keep
 * its identity between renders, since the evaluations and conflicts are memoized on it.
 */
import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { View } from 'react-native';
import { bestOfferId, OFFER_DISCLAIMER } from '@/domain/offers/offer-evaluation';
import { pathTo } from '@/domain/paths';
import type { Offer, OfferStatus } from '@/domain/records/offer';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { InfoNote } from '@/ui/components/info-note';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';
import { offerDates, type CompareColumn } from './compare-rows';
import { CompareStack } from './compare-stack';
import { CompareTable } from './compare-table';
import { OfferConflicts } from './offer-conflicts';
import { useOfferConflicts, useOfferEvaluations, useOffers } from './use-offers';

/** What each open offer pays once its costs are paid, side by side. */
export function OffersScreen() {
  const router = useRouter();
  const offers = useOffers();
  // Date keys such as 2026-05-24 sort as text in calendar order. The last day itself still counts
  // as open: an offer that ends on May 24 is listed as past from May 25.
  const today = useToday();
  // One that was never answered is over with its last day.
  const open = useMemo(
    () => offers.filter(({ status, endDate }) => status === 'open' && endDate >= today),
    [offers, today],
  );
  const columns = useCompareColumns(open);
  // Whatever isn't open, compared by object identity, so an unanswered offer whose dates are over
  // ends up here too and no offer is lost between the two lists.
  const past = offers.filter((offer) => !open.includes(offer));
  // Several offers may carry the same note; the set keeps one of each, which also makes the text
  // usable as a key below.
  const rateNotes = [...new Set(columns.flatMap(({ evaluation }) => evaluation.rateNotes))];
  const add = () => router.push(pathTo('offer', 'new'));

  // Comes after the hooks, which React needs to run in the same order on every render.
  if (offers.length === 0) {
    return (
      <Screen>
        <EmptyState
          icon="git-compare-outline"
          title="Compare locum offers"
          message="Enter two or three offers to see what each pays per hour after travel, housing and malpractice."
          action={{ label: 'Add offer', icon: 'add', onPress: add }}
        />
        <InfoNote text={OFFER_DISCLAIMER} />
      </Screen>
    );
  }
  return (
    <Screen footer={<Button label="Add offer" icon="add" variant="secondary" onPress={add} />}>
      {columns.length > 0 ? (
        <Comparison columns={columns} />
      ) : (
        <EmptyState
          size="inline"
          icon="git-compare-outline"
          title="No open offers"
          message="Add an offer to compare it with the others."
        />
      )}
      {columns.length === 1 ? (
        <Text style={type.small}>Add another offer to compare side by side.</Text>
      ) : null}
      <ConflictsCard columns={columns} />
      {past.length > 0 ? <PastOffers offers={past} /> : null}
      {rateNotes.map((note) => (
        <InfoNote key={note} text={note} />
      ))}
      <InfoNote text={OFFER_DISCLAIMER} />
    </Screen>
  );
}

/** Pass the same list until it changes. */
function useCompareColumns(open: readonly Offer[]): readonly CompareColumn[] {
  const evaluations = useOfferEvaluations(open);
  const conflicts = useOfferConflicts(open);
  // An offer without an evaluation is dropped from the columns, while one without conflicts gets
  // an empty list.
  return open.flatMap((offer) => {
    const evaluation = evaluations.get(offer.id);
    return evaluation ? [{ offer, evaluation, conflicts: conflicts.get(offer.id) ?? [] }] : [];
  });
}

function Comparison({ columns }: { columns: readonly CompareColumn[] }) {
  const bestId = bestOfferId(columns.map(({ evaluation }) => evaluation));
  // Large text gets the stacked layout, otherwise the table; the hook in the condition still runs
  // on every render.
  return useLargeText() ? (
    <Card>
      <CompareStack columns={columns} bestId={bestId} />
    </Card>
  ) : (
    <Card style={styles.table}>
      <CompareTable columns={columns} bestId={bestId} />
    </Card>
  );
}

function ConflictsCard({ columns }: { columns: readonly CompareColumn[] }) {
  const colliding = columns.filter(({ conflicts }) => conflicts.length > 0);
  if (colliding.length === 0) return null;
  return (
    <Card title="Conflicts with your calendar">
      {colliding.map(({ offer, conflicts }) => (
        <View key={offer.id} style={styles.conflicts}>
          <Text style={styles.facility}>{offer.facility}</Text>
          <OfferConflicts conflicts={conflicts} />
        </View>
      ))}
    </Card>
  );
}

/**
 * The past list needs 'Open' too, for an offer that was never answered before its last day went
 * by.
 */
const STATUS_LABELS: Readonly<Record<OfferStatus, string>> = {
  open: 'Open',
  accepted: 'Accepted',
  declined: 'Declined',
};

function PastOffers({ offers }: { offers: readonly Offer[] }) {
  const router = useRouter();
  const today = useToday();
  const assignments = useStore((state) => state.assignments);
  return (
    <Card title="Past offers" mode="list">
      {offers.map((offer) => {
        const { id, facility, status, assignmentId } = offer;
        const isAccepted = status === 'accepted';
        // An accepted offer leads to its assignment, but if that can't be found any more the row
        // opens the offer itself, so a tap still leads somewhere.
        const assignment = isAccepted ? findById(assignments, assignmentId) : undefined;
        return (
          <ListRow
            key={id}
            icon={isAccepted ? 'checkmark-circle-outline' : 'close-circle-outline'}
            title={facility}
            subtitle={`${STATUS_LABELS[status]} · ${offerDates(offer, today)}`}
            onPress={() =>
              router.push(assignment ? pathTo('assignment', assignment.id) : pathTo('offer', id))
            }
          />
        );
      })}
    </Card>
  );
}

const styles = themedStyles(() => ({
  // From edge to edge: on most phones, two offers then stand side by side.
  table: {
    marginHorizontal: -space.lg,
    padding: 0,
    borderRadius: 0,
    borderLeftWidth: 0,
    borderRightWidth: 0,
  },
  conflicts: { gap: space.xs },
  facility: { ...type.body, fontWeight: '600' },
}));
