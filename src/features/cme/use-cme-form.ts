import { useMemo } from 'react';
import { cmeFeeReceipt } from '@/domain/receipts/cme-fee-receipt';
import { findPossibleDuplicates } from '@/domain/receipts/possible-duplicates';
import type { CmeActivity } from '@/domain/records/cme-activity';
import type { Receipt } from '@/domain/records/receipt';
import { findById } from '@/domain/values/find-by-id';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useToday } from '@/ui/now';
import { useFormPhotos } from '../photos/use-form-photos';
import { cmeFormDefaults, cmeFormSchema, type CmeFormOutput } from './cme-form';

/** The form of a new activity, or of a stored one. */
export function useCmeForm(activity: CmeActivity | undefined, receipts: readonly Receipt[]) {
  const today = useToday();
  const form = useRecordForm(cmeFormSchema, {
    stored: activity && cmeFormDefaults(activity, today),
    initial: () => cmeFormDefaults(undefined, today),
  });
  const { values, issues } = form;
  const photos = useFormPhotos();

  const { title, provider, completedOn, feeCents, addFeeReceipt } = values;
  const hasFeeReceipt = findById(receipts, activity?.receiptId) !== undefined;
  const offersFeeReceipt = !hasFeeReceipt && (feeCents ?? 0) > 0;
  const duplicates = useMemo(() => {
    if (!offersFeeReceipt || !addFeeReceipt || !feeCents || !completedOn) return [];
    const receipt = cmeFeeReceipt({ title, completedOn, feeCents });
    // It may be stored under the name of the course, or under that of who gave it.
    const found = [provider, title]
      .filter((name) => name.trim())
      .flatMap((merchant) =>
        findPossibleDuplicates({ ...receipt, merchant }, receipts, { isCourseFee: () => true }),
      );
    return [...new Set(found)];
  }, [addFeeReceipt, completedOn, feeCents, offersFeeReceipt, provider, receipts, title]);

  const blocker = issues[0]?.message;
  const canSave = blocker === undefined && photos.storing === null;
  return {
    control: form.control,
    values,
    photos,
    /** The receipt of the fee is there. */
    hasFeeReceipt,
    /** There is a fee, and no receipt for it. */
    offersFeeReceipt,
    /** Receipts that may be the one that saving makes. */
    duplicates,
    blocker,
    canSave,
    /** Hands on what the user changed, and beside it all that the form says. */
    submit(save: (changes: Partial<CmeFormOutput>, all: CmeFormOutput) => void): void {
      if (canSave) form.saveChanges(save)();
    },
  };
}
