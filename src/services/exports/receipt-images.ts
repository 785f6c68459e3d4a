import type { ReceiptImages } from '@/domain/reports/expense-report-page';
import type { Id } from '@/domain/values/id';
import { LARGEST_PAGE, pageSize } from '@/platform/page-size';
import { photoResizer } from '@/platform/photo-resizer';
import { reportHandled } from '../error-reports/reporter';
import { photoExistsAt } from '../photos/photo-files';
import { withDecryptedPhoto } from '../photos/read-photo';

/** Twice the height that a photo has on the page, which is sharp on paper too. */
const PHOTO_HEIGHT = 1800;

/**
 * What a photo takes for each pixel of its height times its height: a little more than most, which
 * so fit at the first try.
 */
const CHARACTERS_PER_SQUARE = 0.15;

const JPEG = 'data:image/jpeg;base64,';

/** Stands for a photo. It is longer than what a page says instead of one that is missing. */
const EMPTY_PICTURE = JPEG.padEnd(64);

type Photos = readonly (readonly [Id, string | undefined])[];

/** The page that `pageOf` makes, with its photos as large as the rest of it allows. */
export async function pageWithPhotos(
  photos: Photos,
  pageOf: (images: ReceiptImages) => string,
): Promise<string> {
  const empty = photos.flatMap(([id, uri]) => (uri ? [[id, EMPTY_PICTURE] as const] : []));
  return pageOf(await embedImages(photos, pageSize(pageOf(new Map(empty)))));
}

/**
 * The photos as a page holds them whose rest has so many bytes: the more there are, the smaller each
 * is. One is read after the other, since together they would not fit into the memory of a phone.
 */
export async function embedImages(photos: Photos, rest: number): Promise<ReceiptImages> {
  const images = new Map<Id, string>();
  const uris = [...new Map(photos)].flatMap(([receiptId, uri]) =>
    uri ? [{ receiptId, uri }] : [],
  );
  let room = LARGEST_PAGE - rest;
  for (const [i, { receiptId, uri }] of uris.entries()) {
    if (room <= 0) {
      // The page is too long. Without this photo it might be printed, and pass for complete.
      images.set(receiptId, EMPTY_PICTURE);
      continue;
    }
    // What a simple photo leaves is for those after it.
    const base64 = await photoBase64(uri, room / (uris.length - i));
    if (!base64) continue;
    images.set(receiptId, JPEG + base64);
    room -= base64.length;
  }
  return images;
}

/** Null when there is none. A photo that doesn't open must not keep the report from being sent. */
async function photoBase64(uri: string, room: number): Promise<string | null> {
  try {
    if (!(await photoExistsAt(uri))) return null;
    return await withDecryptedPhoto(uri, (plain) => fittingJpeg(plain, room));
  } catch (error) {
    const detail = { operation: 'embedPhoto' };
    reportHandled(error, { area: 'dataExport', level: 'warning', detail });
    return null;
  }
}

async function fittingJpeg(uri: string, room: number): Promise<string> {
  let height = Math.min(PHOTO_HEIGHT, Math.sqrt(room / CHARACTERS_PER_SQUARE));
  for (;;) {
    const base64 = await photoResizer.jpegBase64(uri, Math.ceil(height));
    if (base64.length <= room || height <= 1) return base64;
    // A photo full of detail, of which a smaller one loses less than its size.
    height *= 0.95 * Math.sqrt(room / base64.length);
  }
}
