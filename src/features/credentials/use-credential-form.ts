import { useEffect, useRef, useState } from 'react';
import type { FieldPath } from 'react-hook-form';
import type { CredentialSuggestion } from '@/domain/credentials/credential-text';
import type { Attachment } from '@/domain/records/attachment';
import type { Credential, CredentialInput } from '@/domain/records/credential';
import { credentialSuggestionFromPhoto } from '@/services/credentials/read-card';
import { reportHandled } from '@/services/error-reports/reporter';
import { useLatestCallback } from '@/ui/components/use-latest-callback';
import { useFormReview } from '@/ui/forms/use-form-review';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useFormPhotos } from '../photos/use-form-photos';
import {
  credentialFormDefaults,
  credentialFormSchema,
  saveBlocker,
  valuesFromPhoto,
  type CredentialForm,
} from './credential-form';

/** What became of the last photo: its text was read and filled fields, or there was nothing in it. */
type Scan = 'idle' | 'reading' | 'read' | 'nothing';

/** The form of a new credential, or of a stored one. */
export function useCredentialForm(credential: Credential | undefined) {
  const form = useRecordForm(credentialFormSchema, {
    stored: credential && credentialFormDefaults(credential),
    initial: credentialFormDefaults,
  });
  const { values, issues } = form;
  const photos = useFormPhotos();
  const review = useFormReview(() => ({}));
  /** The fields that the user changed: those that a photo filled are not among them. */
  const edited = useRef(new Set<string>());
  const { scan, read } = useCardScan((suggestion) => {
    const fields = Object.keys(suggestion);
    const filled = valuesFromPhoto(suggestion, {
      shown: form.getValues(),
      start: credentialFormDefaults(credential),
      edited: edited.current,
      confirmed: new Set(fields.filter((field) => review.flag(field)?.confirmed)),
      unconfirmed: new Set(review.pending),
    });
    for (const [field, value] of Object.entries(filled)) {
      form.setValue(field as FieldPath<CredentialForm>, value, { shouldDirty: true });
      review.flagField(field, { mustConfirm: true });
    }
    return Object.keys(filled).length;
  });

  // Without its expiry date, the card would never remind anybody. With that of the card before it, it
  // would remind of what is renewed.
  const hasOldDate = !values.expiresOn || values.expiresOn === credential?.expiresOn;
  const waitsForDate = scan === 'reading' && hasOldDate;
  const blocker =
    saveBlocker(values.type, issues, review.pending) ??
    (waitsForDate ? 'Reading when this card expires. You can also enter the date.' : undefined);
  const canSave = blocker === undefined && photos.storing === null;
  return {
    control: form.control,
    values,
    /** For the fields, whose changes by the user it notes. */
    review: {
      flag: review.flag,
      edited(field: string) {
        edited.current.add(field);
        review.edited(field);
      },
    },
    photos,
    scan,
    /** Fills the form from the photo of a card, or forgets the one that was removed. */
    readCard: read,
    /** The first thing that is wrong with a field. */
    errorOf: (field: keyof CredentialForm) =>
      issues.find((issue) => issue.field === field)?.message,
    blocker,
    canSave,
    /** Hands on what the user changed, and beside it all that the form says. */
    submit(save: (changes: Partial<CredentialInput>, all: CredentialInput) => void): void {
      if (canSave) form.saveChanges(save)();
    },
  };
}

/**
 * Reads photos of cards, for as long as the screen is open. `fill` takes in what one seems to say,
 * and gives the number of fields that it filled.
 */
function useCardScan(fill: (suggestion: CredentialSuggestion) => number) {
  const [scan, setScan] = useState<Scan>('idle');
  const [card, setCard] = useState<Attachment | null>(null);

  const finish = useLatestCallback((suggestion: CredentialSuggestion) => {
    const isEmpty = Object.keys(suggestion).length === 0;
    setScan(fill(suggestion) > 0 ? 'read' : isEmpty ? 'nothing' : 'idle');
  });

  useEffect(() => {
    if (!card) return undefined;
    let isOpen = true;
    credentialSuggestionFromPhoto(card.uri)
      .catch((error: unknown): CredentialSuggestion => {
        const detail = { operation: 'suggestFromPhoto' };
        if (isOpen) reportHandled(error, { area: 'credentials', level: 'warning', detail });
        return {};
      })
      .then((suggestion) => {
        if (isOpen) finish(suggestion);
      });
    return () => {
      isOpen = false;
    };
  }, [card, finish]);

  return {
    scan,
    read(photo: Attachment | null) {
      setScan((last) => (photo ? 'reading' : last === 'reading' ? 'idle' : last));
      setCard(photo);
    },
  };
}
