import {
  photoPickNotice,
  type PhotoPickFailure,
  type PhotoSource,
} from '@/domain/receipts/photos/photo-pick';
import type { Result } from '@/domain/values/result';
import { unstoredPhotoNotice } from '@/services/photos/store-photo';
import { showDialog } from '@/ui/feedback/dialog';
import { holdEntries } from '@/ui/forms/unsaved-entries';

/** Picks a photo, stores it and attaches it to what is being edited. */
export type AttachPhoto = (source: PhotoSource) => Promise<Result<unknown, PhotoPickFailure>>;

/** Tells the user why no photo was attached, and offers the library when the camera failed. */
export async function attachPhotoWithNotice(
  source: PhotoSource,
  attach: AttachPhoto,
): Promise<void> {
  // The app must not start anew while the camera covers it.
  const release = holdEntries();
  const notice = await attach(source)
    .then(
      (attached) => (attached.ok ? null : photoPickNotice(source, attached.error)),
      unstoredPhotoNotice,
    )
    .finally(release);
  if (!notice) return;
  if (!notice.offerLibrary) {
    showDialog(notice.title, notice.body);
    return;
  }
  showDialog(notice.title, notice.body, [
    { text: 'Cancel', style: 'cancel' },
    {
      text: 'Choose from library',
      onPress: () => void attachPhotoWithNotice('library', attach),
    },
  ]);
}
