import { createStore } from 'zustand/vanilla';
import {
  PHONE_FULL_NOTICE,
  photoPickNotice,
  type PhotoPickNotice,
  type PhotoSource,
} from '@/domain/receipts/photos/photo-pick';
import type { StoredDraft } from '@/domain/records/draft';
import { reportHandled } from '@/services/error-reports/reporter';
import { pickPhoto } from '@/services/photos/pick-photo';
import { unstoredPhotoNotice } from '@/services/photos/store-photo';
import { readingFailureText } from '@/services/receipts/read-receipt';
import { draftFromPhotoOrQueue, keepPhoto } from '@/services/receipts/waiting-photos';

export type CaptureState =
  /** The camera or the library covers the screen. */
  | { readonly is: 'picking' }
  | { readonly is: 'reading'; readonly draft: StoredDraft }
  | { readonly is: 'read'; readonly draft: StoredDraft }
  | { readonly is: 'failed'; readonly draft: StoredDraft; readonly message: string }
  | {
      readonly is: 'cancelled';
      readonly notice?: string;
      /** Then a photo from the library would fail as well. */
      readonly isPhoneFull?: boolean;
    };

/** The title belongs to it: "Try again in a moment." alone doesn't say that no photo was kept. */
const withoutPhoto = (notice: PhotoPickNotice | null): CaptureState => ({
  is: 'cancelled',
  notice: notice ? `${notice.title}. ${notice.body}` : undefined,
  isPhoneFull: notice === PHONE_FULL_NOTICE,
});

/**
 * The way of a photo from the camera to a draft that was read. It goes on when the screen closes.
 */
export function createCapture() {
  const state = createStore<CaptureState>(() => ({ is: 'picking' }));
  const show = (next: CaptureState) => state.setState(next, true);

  async function read(draft: StoredDraft): Promise<void> {
    show({ is: 'reading', draft });
    try {
      show({ is: 'read', draft: await draftFromPhotoOrQueue(draft) });
    } catch (error) {
      const detail = { event: 'recognition', operation: 'capture' };
      reportHandled(error, { area: 'ocr', level: 'warning', detail });
      show({ is: 'failed', draft, message: readingFailureText(error) });
    }
  }

  async function pick(source: PhotoSource): Promise<void> {
    show({ is: 'picking' });
    const picked = await pickPhoto(source);
    if (!picked.ok) {
      show(withoutPhoto(photoPickNotice(source, picked.error)));
      return;
    }
    try {
      await read(await keepPhoto(picked.value));
    } catch (error) {
      reportHandled(error, { area: 'photos', detail: { operation: 'capture' } });
      show(withoutPhoto(await unstoredPhotoNotice()));
    }
  }

  return {
    state,
    pick: (source: PhotoSource): void => void pick(source),
    /** Reads the same photo again. */
    retry: (draft: StoredDraft): void => void read(draft),
  };
}
