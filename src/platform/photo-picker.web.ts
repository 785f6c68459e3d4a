import { files } from './files';
import type { PhotoPicker } from './photo-picker.types';

const QUALITY = 0.6;

function chooseFile(fromCamera: boolean): Promise<File | null> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = 'image/*';
    if (fromCamera) input.setAttribute('capture', 'environment');
    input.addEventListener('change', () => resolve(input.files?.[0] ?? null));
    input.addEventListener('cancel', () => resolve(null));
    input.click();
  });
}

async function compressed(image: Blob): Promise<Blob> {
  const bitmap = await createImageBitmap(image);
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
    // Only right after a tap does a browser open the chooser, and otherwise it says nothing.
    if (navigator.userActivation?.isActive === false) return null;
    const chosen = await chooseFile(source === 'camera');
    if (!chosen) return null;
    const photo = await compressed(chosen);
    const uri = `${files.cacheDirectory}picked/${globalThis.crypto.randomUUID()}.jpg`;
    await files.writeBytes(uri, new Uint8Array(await photo.arrayBuffer()));
    return uri;
  },

  leftBehind: async () => null,
};
