import { offerNotificationKey } from '@/domain/notifications/notification-categories';
import { offerAcceptance } from '@/domain/offers/offer-acceptance';
import type { Offer, OfferStatus } from '@/domain/records/offer';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { stamp, upsert, without, type RecordInput } from '../../edits/records';
import type { CreateSlice } from '../../slice';

/** An offer as a screen saves it. Its status and its assignment have actions of their own. */
export type OfferFields = Omit<RecordInput<Offer>, 'status' | 'assignmentId'>;

export type OffersSlice = {
  offers: Offer[];
  saveOffer(input: OfferFields): Id;
  deleteOffer(offerId: Id): void;
  setOfferStatus(offerId: Id, status: OfferStatus): void;
  /** Makes the offer's assignment and draft shifts; gives the assignment's id. */
  acceptOffer(offerId: Id): Id | undefined;
};

/**
 * Names the records that come of an offer. Two phones may accept it before they sync: with the same
 * ids on both, it is one assignment all the same. One that was deleted since is not to come back.
 */
function acceptedIds({ id: offerId, assignmentId }: Offer, records: readonly { id: Id }[]) {
  const taken = new Set(records.map(({ id }) => id));
  return (part: string | number): Id | undefined => {
    const id = `${assignmentId ?? offerId}-${part}`;
    return taken.has(id) ? undefined : id;
  };
}

export const createOffersSlice: CreateSlice<OffersSlice> = (set, get) => {
  function changeOffer(offerId: Id, change: Partial<Offer>): void {
    const { offers } = get();
    const offer = offers.find(({ id }) => id === offerId);
    if (offer) set({ offers: upsert(offers, stamp({ ...offer, ...change }, offer)) });
  }

  return {
    offers: [],

    saveOffer(input) {
      const { offers, suppressNotifications } = get();
      const stored = offers.find(({ id }) => id === input.id);
      const offer = stamp(
        {
          ...input,
          status: stored?.status ?? 'open',
          assignmentId: stored?.assignmentId,
        },
        stored,
        'offer',
      );
      set({ offers: upsert(offers, offer) });
      // The user needs no notice of an offer that they entered.
      if (!input.id) suppressNotifications([offerNotificationKey(offer.id)]);
      return offer.id;
    },

    deleteOffer: (offerId) => set(({ offers }) => ({ offers: without(offers, offerId) })),

    setOfferStatus: (offerId, status) => changeOffer(offerId, { status }),

    acceptOffer(offerId) {
      const { offers, hospitals, assignments, shifts } = get();
      const { saveHospital, saveAssignment, saveShift } = get();
      const offer = offers.find(({ id }) => id === offerId);
      if (!offer) return undefined;
      // However it came to be open again: another one would count the same work twice.
      const earlier = findById(assignments, offer.assignmentId);
      if (earlier) {
        if (offer.status !== 'accepted') changeOffer(offerId, { status: 'accepted' });
        return earlier.id;
      }

      const accepted = offerAcceptance(offer, get());
      const newId = acceptedIds(offer, [...hospitals, ...assignments, ...shifts]);
      const { hospital } = accepted;
      const stored = findById(hospitals, accepted.hospitalId);
      const hospitalId =
        stored && stored === hospital
          ? stored.id
          : saveHospital({ id: newId('hospital'), ...hospital });
      const assignmentId = saveAssignment(
        { ...accepted.assignment, id: newId('assignment'), hospitalId },
        accepted.joiningShifts.map(({ id }) => id),
      );
      for (const shift of accepted.shifts) {
        const id = newId(Date.parse(shift.start));
        saveShift({ ...shift, id, assignmentId, hospitalId });
      }
      changeOffer(offerId, { status: 'accepted', assignmentId });
      return assignmentId;
    },
  };
};
