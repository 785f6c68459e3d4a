/*
 * Stores photos of tax-home documents and links them to the tax-home record: adding writes the
 * file and then the attachment, while removing goes the other way round.
 */
import type { PhotoPickFailure, PhotoSource } from '@/domain/receipts/photos/photo-pick';
import type { EvidenceAttachment, TaxHomeEvidenceKind } from '@/domain/records/tax-home-record';
import { ok, type Result } from '@/domain/values/result';
import { nowIso } from '@/platform/clock';
import { deletePhotoAndOriginal, holdPhotoCleanup } from '@/services/photos/photo-cleanup';
import { pickPhoto } from '@/services/photos/pick-photo';
import { persistPhoto } from '@/services/photos/store-photo';
import { createId } from '@/store/edits/records';
import { useStore } from '@/store/store';

/** Has the user take or choose a photo of a document, and keeps it as evidence. */
export async function addEvidencePhoto(
  kind: TaxHomeEvidenceKind,
  source: PhotoSource,
): Promise<Result<undefined, PhotoPickFailure>> {
  // No record names the photo before it is attached.
  const release = holdPhotoCleanup();
  try {
    const picked = await pickPhoto(source);
    if (!picked.ok) return picked;
    const imageUri = await persistPhoto(picked.value);
    const attachment = { id: createId('evd'), imageUri, addedAt: nowIso() };
    // Attaching has to happen before the finally block releases the hold, and that block also runs
    // when the pick fails or a step throws.
    useStore.getState().addEvidenceAttachment(kind, attachment);
    return ok(undefined);
  } finally {
    release();
  }
}

export async function removeEvidencePhoto(
  kind: TaxHomeEvidenceKind,
  { id, imageUri }: EvidenceAttachment,
): Promise<void> {
  // The attachment goes first, so the record doesn't name a photo whose file is already deleted.
  // If the deletion fails, the promise rejects with the attachment already gone.
  useStore.getState().removeEvidenceAttachment(kind, id);
  await deletePhotoAndOriginal({ imageUri });
}
