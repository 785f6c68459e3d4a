/*
 * Draws the photo on a canvas at its reduced size and returns that as base64 JPEG.
 */
import { files } from './files';
import type { PhotoResizer } from './photo-resizer.types';

const QUALITY = 0.7;

export const photoResizer: PhotoResizer = {
  async jpegBase64(uri, maxHeight) {
    const photo = await createImageBitmap(new Blob([await files.readBytes(uri)]));
    // At most 1, so a small photo isn't enlarged. With a limit of 1200, 4000 by 3000 gives 0.4 and
    // becomes 1600 by 1200.
    const scale = Math.min(1, maxHeight / photo.height);
    const canvas = document.createElement('canvas');
    canvas.width = Math.round(photo.width * scale);
    canvas.height = Math.round(photo.height * scale);
    canvas.getContext('2d')?.drawImage(photo, 0, 0, canvas.width, canvas.height);
    photo.close();
    const [, base64 = ''] = canvas.toDataURL('image/jpeg', QUALITY).split(',');
    return base64;
  },
};
