import type { ReceiptImages } from '@/domain/reports/expense-report-page';
import type { Id } from '@/domain/values/id';
import { photoResizer } from '@/platform/photo-resizer';
import { reportHandled } from '../error-reports/reporter';
import { photoExistsAt } from '../photos/photo-files';
import { withDecryptedPhoto } from '../photos/read-photo';

/** Twice the height that a photo has on the page, which is sharp on paper too. */
const PHOTO_HEIGHT = 1800;

/** One photo after the other: together they would not fit into the memory of a phone. */
export async function embedImages(photos: readonly [Id, string | undefined][]): Promise<ReceiptImages> {
  const images = new Map<Id, string>();
  for (const [receiptId, uri] of photos) {
    if (!uri || images.has(receiptId)) continue;
    const base64 = await photoBase64(uri);
    if (base64) images.set(receiptId, `data:image/jpeg;base64,${base64}`);
  }
  return images;
}

/** Null when there is none. A photo that doesn't open must not keep the report from being sent. */
async function photoBase64(uri: string): Promise<string | null> {
  try {
    if (!(await photoExistsAt(uri))) return null;
    return await withDecryptedPhoto(uri, (plain) => photoResizer.jpegBase64(plain, PHOTO_HEIGHT));
  } catch (error) {
    const detail = { operation: 'embedPhoto' };
    reportHandled(error, { area: 'dataExport', level: 'warning', detail });
    return null;
  }
}
