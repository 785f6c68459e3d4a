import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { buildExpenseHistory, type ExpenseHistory } from '@/domain/offers/expense-history';
import { offerAcceptance } from '@/domain/offers/offer-acceptance';
import { offerConflicts } from '@/domain/offers/offer-conflicts';
import { evaluateOffer, type OfferEvaluation } from '@/domain/offers/offer-evaluation';
import { pathTo } from '@/domain/paths';
import type { Offer, OfferInput } from '@/domain/records/offer';
import type { BookingConflict } from '@/domain/shifts/booking-conflicts';
import { compareText } from '@/domain/text/compare-text';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';
import { showToast } from '@/ui/feedback/toast';
import { useToday } from '@/ui/now';
import { useBookingContext } from '../time-off/use-booking-conflicts';
import { acceptQuestion } from './accept-question';

const selectOffers = selector(['offers'], ({ offers }): readonly Offer[] => {
  const isPast = ({ status }: Offer) => Number(status !== 'open');
  return [...offers].sort((a, b) => isPast(a) - isPast(b) || compareText(a.startDate, b.startDate));
});

/** All offers, the open ones first, in order of their first days. */
export function useOffers(): readonly Offer[] {
  return useStore(selectOffers);
}

export function useOffer(offerId: Id): Offer | undefined {
  return useStore(({ offers }) => findById(offers, offerId));
}

const selectExpenseHistory = selector(
  ['receipts', 'allocations', 'shifts', 'assignments', 'taxOptions'],
  ({ taxOptions, ...records }, today: DateKey) =>
    buildExpenseHistory({ ...records, rates: taxOptions }, today),
);

/** What being away has cost the user so far. */
function useExpenseHistory(): ExpenseHistory {
  const today = useToday();
  return useStore((state) => selectExpenseHistory(state, today));
}

/** What an offer pays as it is entered. */
export function useOfferEvaluation(input: OfferInput | undefined): OfferEvaluation | undefined {
  const history = useExpenseHistory();
  return useMemo(
    () => input && evaluateOffer({ ...input, id: input.id ?? 'draft' }, history),
    [history, input],
  );
}

/** What each offer pays, by its id. Pass the same list until it changes. */
export function useOfferEvaluations(offers: readonly Offer[]): ReadonlyMap<Id, OfferEvaluation> {
  const history = useExpenseHistory();
  return useMemo(
    () => new Map(offers.map((offer) => [offer.id, evaluateOffer(offer, history)])),
    [history, offers],
  );
}

/** What each offer collides with, by its id. Pass the same list until it changes. */
export function useOfferConflicts(
  offers: readonly Offer[],
): ReadonlyMap<Id, readonly BookingConflict[]> {
  const context = useBookingContext();
  return useMemo(
    () => new Map(offers.map((offer) => [offer.id, offerConflicts(offer, context)])),
    [context, offers],
  );
}

/** Asks whether to accept an offer, and opens the assignment that comes of it. */
export function useAcceptOffer(): (offer: Offer, conflicts: readonly BookingConflict[]) => void {
  const router = useRouter();
  const accept = (offerId: Id) => {
    const assignmentId = useStore.getState().acceptOffer(offerId);
    if (!assignmentId) return;
    showToast('Assignment created');
    router.push(pathTo('assignment', assignmentId));
  };
  return (offer, conflicts) => {
    const { shifts, joiningShifts } = offerAcceptance(offer, useStore.getState());
    const counts = { drafts: shifts.length, planned: joiningShifts.length };
    const question = acceptQuestion(offer, counts, conflicts);
    showDialog('Accept this offer?', question, [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Accept', onPress: () => accept(offer.id) },
    ]);
  };
}
