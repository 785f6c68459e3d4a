import { createStore } from 'zustand/vanilla';
import {
  PHOTO_ATTACH_FAILED_NOTICE,
  photoPickNotice,
  type PhotoSource,
} from '@/domain/receipts/photo-pick';
import type { StoredDraft } from '@/domain/records/draft';
import { holdPhotoCleanup } from '@/services/photos/photo-cleanup';
import { pickPhoto } from '@/services/photos/pick-photo';
import { persistPhoto } from '@/services/photos/store-photo';
import { readingFailureText } from '@/services/receipts/read-receipt';
import { draftFromPhotoOrQueue, keepUnreadPhoto } from '@/services/receipts/waiting-photos';
import { reportHandled, reportHandledAs } from '@/services/reporting/reporter';
import { holdEntries } from '@/ui/forms/unsaved-entries';

export type CaptureState =
  /** The camera or the library covers the screen. */
  | { readonly is: 'picking' }
  | { readonly is: 'reading'; readonly photoUri: string }
  | { readonly is: 'read'; readonly photoUri: string; readonly draft: StoredDraft }
  | { readonly is: 'failed'; readonly photoUri: string; readonly message: string }
  | { readonly is: 'cancelled'; readonly notice?: string };

/**
 * The way of a photo from the camera to a draft. It goes on when the screen closes: whatever was
 * photographed ends as a draft, or in the hands of the user.
 */
export function createCapture() {
  const state = createStore<CaptureState>(() => ({ is: 'picking' }));
  const show = (next: CaptureState) => state.setState(next, true);
  /** The photos that are neither a draft yet nor attached to a form. */
  const unread = new Set<string>();
  let work: Promise<unknown> = Promise.resolve();

  async function read(photoUri: string): Promise<void> {
    show({ is: 'reading', photoUri });
    unread.add(photoUri);
    try {
      const draft = await draftFromPhotoOrQueue(photoUri);
      unread.delete(photoUri);
      show({ is: 'read', photoUri, draft });
    } catch (error) {
      const detail = { event: 'recognition', operation: 'capture' };
      reportHandled(error, { area: 'ocr', level: 'warning', detail });
      show({ is: 'failed', photoUri, message: readingFailureText(error) });
    }
  }

  async function pick(source: PhotoSource): Promise<void> {
    show({ is: 'picking' });
    const picked = await pickPhoto(source);
    if (!picked.ok) {
      show({ is: 'cancelled', notice: photoPickNotice(source, picked.error)?.body });
      return;
    }
    try {
      await read(await persistPhoto(picked.value));
    } catch (error) {
      reportHandled(error, { area: 'photos', detail: { operation: 'capture' } });
      show({ is: 'cancelled', notice: PHOTO_ATTACH_FAILED_NOTICE.body });
    }
  }

  /** Once the screen has closed, and all that it began has ended. */
  async function settle(): Promise<void> {
    await work;
    for (const photoUri of unread) await keepUnreadPhoto(photoUri);
  }

  return {
    state,
    pick(source: PhotoSource): void {
      work = Promise.all([work, pick(source)]);
    },
    /** Reads the same photo again. */
    retry(photoUri: string): void {
      work = Promise.all([work, read(photoUri)]);
    },
    /** The user enters the receipt by hand, and the form has the photo from now on. */
    handOver: (photoUri: string) => void unread.delete(photoUri),
    /** Begins with the screen; gives what to call when it closes. */
    open(): () => void {
      // No record names the photo yet, and the app must not start anew while the camera covers it.
      const holds = [holdPhotoCleanup(), holdEntries()];
      return () => {
        settle()
          .catch(reportHandledAs('photos', { detail: { operation: 'keepUnread' } }))
          .finally(() => holds.forEach((release) => release()));
      };
    },
  };
}
