import { useMemo } from 'react';
import { movedLastDay } from '@/domain/dates/calendar-days';
import type { Offer, OfferInput } from '@/domain/records/offer';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useToday } from '@/ui/now';
import { offerFormDefaults, offerFormSchema, type OfferForm } from './offer-form';

export type OfferFormState = ReturnType<typeof useOfferForm>;

/** The form of a new offer, or of a stored one, and what it comes to at every moment. */
export function useOfferForm(offer: Offer | undefined) {
  const today = useToday();
  const form = useRecordForm(offerFormSchema, {
    stored: offer && offerFormDefaults(offer, today),
    initial: () => offerFormDefaults(undefined, today),
  });
  const { values, issues } = form;
  const input = useMemo(() => {
    const parsed = issues.length === 0 ? offerFormSchema.safeParse(values) : undefined;
    return parsed?.data && { ...parsed.data, id: offer?.id };
  }, [issues, offer?.id, values]);

  return {
    control: form.control,
    values,
    /** What is wrong with each field, said before the user has touched it. */
    errors: firstMessages(issues),
    /** The first of them. */
    blocker: issues[0]?.message,
    /** None until the offer can be saved. */
    input,
    /** Keeps the last day from coming first. */
    moveLastDay: (first: DateKey) => {
      if (values.endDate >= first) return;
      form.setValue('endDate', movedLastDay(first, values), { shouldDirty: true });
    },
    /** Gives what a button runs. Its action is handed what saves the offer and tells its id. */
    submit: (action: (save: () => Id) => void) =>
      form.saveChanges((changes, all) => action(() => saveOfferEdit(offer?.id, changes, all))),
  };
}

function firstMessages(
  issues: readonly { field: string; message: string }[],
): Readonly<Partial<Record<keyof OfferForm, string>>> {
  return Object.fromEntries(issues.map(({ field, message }) => [field, message]).reverse());
}

/** Lays the changes over the offer as it is stored now. Without any, nothing is saved. */
function saveOfferEdit(id: Id | undefined, changes: Partial<OfferInput>, all: OfferInput): Id {
  const { offers, saveOffer } = useStore.getState();
  const stored = findById(offers, id);
  if (!stored) return saveOffer(all);
  return Object.keys(changes).length > 0 ? saveOffer({ ...stored, ...changes }) : stored.id;
}
