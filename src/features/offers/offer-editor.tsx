/*
 * Runs the screen on which an offer is added, edited, answered or deleted. The id in the path
 * picks the record; one form state feeds all cards, and its parsed input drives the evaluation,
 * the estimate and whether the offer can be saved or accepted. Saving, declining and deleting hand
 * their change to close, while accepting saves first and then passes on the stored offer. Answers
 * and deletion are offered once there is a stored offer to act on.
 */
import { Stack, useRouter } from 'expo-router';
import { formatCents } from '@/domain/money/format-cents';
import { offerConflicts } from '@/domain/offers/offer-conflicts';
import { OFFER_DISCLAIMER } from '@/domain/offers/offer-evaluation';
import { pathTo } from '@/domain/paths';
import type { Offer, OfferStatus } from '@/domain/records/offer';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { InfoNote } from '@/ui/components/info-note';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { confirmDelete } from '@/ui/feedback/dialog';
import { deleteUndoably } from '@/ui/feedback/undo';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useBookingContext } from '../time-off/use-booking-conflicts';
import { EstimateCard } from './estimate-card';
import { CostsCard, FacilityCard, PayCard, ScheduleCard } from './offer-cards';
import { useOfferForm } from './use-offer-form';
import { useAcceptOffer, useOffer, useOfferEvaluation } from './use-offers';

/** None for a new one. */
type Subject = { readonly offer?: Offer };

/** Enters a job offer, or changes, answers or deletes one. */
export function OfferEditorScreen() {
  // A missing id becomes an empty text. That is not 'new', so it doesn't open a blank form.
  const { id = '' } = usePathParams<{ id: string }>();
  const offer = useOffer(id);
  // The wrapping object tells two cases apart that both lack an offer. For 'new' it is { offer:
  // undefined }, which is truthy and opens a blank form; for an unknown id it is undefined and
  // leads to RecordNotFound.
  const { record: subject, close } = useClosingRecord<Subject>(
    offer || id === 'new' ? { offer } : undefined,
    useLeave(pathTo('offers')),
  );
  if (!subject) return <RecordNotFound kind="offer" />;
  return <OfferEditor {...subject} close={close} />;
}

function OfferEditor({ offer, close }: Subject & { close: (change: () => void) => void }) {
  const form = useOfferForm(offer);
  // Follows what is typed, not the stored offer. While there is no usable input, the estimate is
  // left out and the footer shows what blocks the form, which goes before the rate in any case.
  const evaluation = useOfferEvaluation(form.input);
  // What decides, in sight while the form is filled in.
  const rate = evaluation && `${formatCents(evaluation.netPerHourCents)} net per hour`;
  // The change passes through two callbacks: the dialog gets one that calls close, and close gets
  // the deletion. Deleting outside close would take the record away while this screen still looks
  // it up by its id.
  const askToDelete = (id: Id) =>
    confirmDelete('Delete offer?', 'Any assignment made from it is kept.', () =>
      close(() => deleteUndoably('Offer', () => useStore.getState().deleteOffer(id))),
    );

  return (
    <Screen
      footerNote={form.blocker ?? rate}
      footer={
        <Button
          label={offer ? 'Save' : 'Add offer'}
          disabled={!form.input}
          haptic="success"
          onPress={form.submit((save) => close(save))}
        />
      }
    >
      <Stack.Screen options={{ title: offer ? 'Offer' : 'New offer' }} />
      <FacilityCard form={form} />
      <PayCard form={form} />
      <ScheduleCard form={form} />
      <CostsCard form={form} />
      <FormTextField
        control={form.control}
        name="notes"
        label="Notes (optional)"
        multiline
        autoCapitalize="sentences"
      />
      {form.input && evaluation ? (
        <EstimateCard
          input={form.input}
          evaluation={evaluation}
          assignmentId={offer?.assignmentId}
        />
      ) : null}
      {offer ? (
        <>
          <Answers offer={offer} form={form} close={close} />
          <Button
            label="Delete offer"
            icon="trash-outline"
            variant="dangerGhost"
            onPress={() => askToDelete(offer.id)}
          />
        </>
      ) : null}
      <InfoNote text={OFFER_DISCLAIMER} />
    </Screen>
  );
}

/**
 * The form is the editor's own, not a second one, so accepting takes along edits that were not
 * saved yet.
 */
type AnswersProps = {
  offer: Offer;
  form: ReturnType<typeof useOfferForm>;
  close: (change: () => void) => void;
};

/** What the user can answer, or the assignment that came of the answer. */
function Answers({ offer, form, close }: AnswersProps) {
  const router = useRouter();
  const context = useBookingContext();
  const accept = useAcceptOffer();
  // Finds nothing if the offer has no assignment or if that was deleted since. This hook and those
  // above it must run before the early return below.
  const assignment = useStore(({ assignments }) => findById(assignments, offer.assignmentId));
  // Without its assignment, an accepted offer is as open as it was.
  if (offer.status === 'accepted' && assignment) {
    return (
      <Button
        label="Open assignment"
        icon="briefcase-outline"
        variant="secondary"
        onPress={() => router.push(pathTo('assignment', assignment.id))}
      />
    );
  }

  // A declined offer goes back to 'open'; one with another status becomes 'declined'. That
  // includes an accepted offer whose assignment is gone.
  const isDeclined = offer.status === 'declined';
  const answer = (status: OfferStatus) =>
    close(() => useStore.getState().setOfferStatus(offer.id, status));
  return (
    <ButtonRow primary="first">
      <Button
        label="Accept"
        icon="checkmark"
        variant="secondary"
        width="fill"
        disabled={!form.input}
        onPress={form.submit((save) => {
          // The order matters: save writes the edits and gives the id, and the offer is then read
          // afresh from the store. The offer in the props is from before the save, so accepting
          // that one would use the old terms. The conflicts are reckoned from the saved offer for
          // the same reason.
          const id = save();
          const saved = findById(useStore.getState().offers, id);
          if (saved) accept(saved, offerConflicts(saved, context));
        })}
      />
      <Button
        label={isDeclined ? 'Reopen' : 'Decline'}
        variant="secondary"
        width="fill"
        onPress={() => answer(isDeclined ? 'open' : 'declined')}
      />
    </ButtonRow>
  );
}
