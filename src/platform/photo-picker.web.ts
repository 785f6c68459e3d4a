/*
 * Lets the user choose an image, draws it anew as a JPEG and stores that under a random name in
 * the cache folder, whose address it returns.
 */
import { chooseFile } from './choose-file';
import { files } from './files';
import type { PhotoPicker } from './photo-picker.types';

const QUALITY = 0.6;

async function compressed(image: Blob): Promise<Blob> {
  const bitmap = await createImageBitmap(image);
  // Only pixels reach the canvas, so what the chosen file says of place or camera isn't in the new
  // one.
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext('2d')?.drawImage(bitmap, 0, 0);
  bitmap.close();
  return canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY });
}

export const photoPicker: PhotoPicker = {
  async allowed() {
    return true;
  },

  async pick(source) {
    const chosen = await chooseFile({ accept: 'image/*', fromCamera: source === 'camera' });
    if (!chosen) return null;
    const photo = await compressed(chosen);
    const uri = `${files.cacheDirectory}picked/${globalThis.crypto.randomUUID()}.jpg`;
    await files.writeBytes(uri, new Uint8Array(await photo.arrayBuffer()));
    return uri;
  },

  leftBehind: async () => null,
};
