import { parseReceiptText } from '@/domain/receipts/reading/parse-receipt-text';
import { printedLines } from '@/domain/receipts/reading/printed-lines';
import type { ReceiptDraft } from '@/domain/records/draft';
import { isNetworkFailure } from '@/domain/server/network-failure';
import { clock, nowIso } from '@/platform/clock';
import { textRecognition } from '@/platform/text-recognition';
import { createId } from '@/store/edits/records';
import { useStore } from '@/store/store';
import { inTime } from '@/store/time-limits';
import { reportHandled } from '../error-reports/reporter';
import { photoExistsAt } from '../photos/photo-files';
import { readPhotoBase64, withDecryptedPhoto } from '../photos/read-photo';
import { api } from '../server/api';
import { ApiError } from '../server/api-error';

/** Gives the text on a stored photo. */
export type TextRecognizer = { recognize(photoUri: string): Promise<{ text: string }> };

const NO_TEXT = 'No receipt text recognized';
const NO_PHOTO = 'Photo not found';

/** Many times what a phone takes. A browser loads the recogniser first. */
const DEVICE_LIMIT_MS = 40_000;

export const deviceRecognizer: TextRecognizer = {
  async recognize(photoUri) {
    if (!textRecognition.supported) {
      throw new Error('On-device text recognition is not supported');
    }
    return withDecryptedPhoto(photoUri, async (plainUri) => {
      const pieces = await inTime(
        textRecognition.read(plainUri),
        DEVICE_LIMIT_MS,
        clock,
        new Error('Text recognition took too long'),
      );
      return { text: printedLines(pieces).join('\n') };
    });
  },
};

export const serverRecognizer: TextRecognizer = {
  async recognize(photoUri) {
    const photo = await readPhotoBase64(photoUri);
    if (photo === null) throw new Error(NO_PHOTO);
    // What the server makes of the text is not used: the same rules read every receipt.
    const { text } = await api.ocr(photo);
    return { text };
  },
};

/**
 * The device reads first. A photo leaves it only when that finds nothing and the user allows it, and
 * after `beforeSending`.
 */
export const recognizerWith = (beforeSending: () => Promise<unknown>): TextRecognizer => ({
  async recognize(photoUri) {
    if (!(await photoExistsAt(photoUri))) throw new Error(NO_PHOTO);
    let unread: unknown = new Error(NO_TEXT);
    const onDevice = await deviceRecognizer.recognize(photoUri).catch((error: unknown) => {
      // A browser loads its recogniser from the network, and can read the photo once it has one.
      if (isNetworkFailure(error)) unread = error;
      const event = textRecognition.supported ? 'recognition' : 'modelUnavailable';
      reportHandled(error, {
        area: 'ocr',
        level: 'warning',
        detail: { event, operation: 'device' },
      });
      return { text: '' };
    });
    if (onDevice.text.trim() !== '') return onDevice;
    if (!useStore.getState().aiConsent) throw unread;
    await beforeSending();
    try {
      return await serverRecognizer.recognize(photoUri);
    } catch (error) {
      if (!(error instanceof ApiError) || error.status !== 501) throw error;
      const detail = { event: 'cloudFallback', status: 501 };
      reportHandled(error, { area: 'ocr', level: 'info', detail });
      throw unread;
    }
  },
});

export const defaultRecognizer = recognizerWith(async () => undefined);

/**
 * Why a reading failed, in words for the user. What the server says is for programs, or a whole
 * page of some proxy.
 */
export function readingFailureText(error: unknown): string {
  const isOurs = error instanceof Error && !(error instanceof ApiError);
  return (isOurs && error.message) || 'Could not read the receipt';
}

/** Reads a stored photo. The draft is the caller's, and not stored yet. */
export async function draftFromPhoto(
  photoUri: string,
  recognizer: TextRecognizer = defaultRecognizer,
): Promise<ReceiptDraft> {
  const { text } = await recognizer.recognize(photoUri);
  return photoDraft(photoUri, text);
}

/** The draft of a photo with this text; without any, the user fills it in. */
export function photoDraft(photoUri: string, text: string): ReceiptDraft {
  return {
    id: createId('draft'),
    source: 'camera',
    fields: parseReceiptText(text, { referenceDate: clock.now() }),
    rawText: text,
    imageUri: photoUri,
    receivedAt: nowIso(),
  };
}
