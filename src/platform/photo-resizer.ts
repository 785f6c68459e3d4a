/*
 * Shrinks a photo to a height limit and returns it as base64 JPEG, by way of a saved file that is
 * removed again.
 */
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { files } from './files';
import type { PhotoResizer } from './photo-resizer.types';

const QUALITY = 0.7;

export const photoResizer: PhotoResizer = {
  async jpegBase64(uri, maxHeight) {
    // An open photo takes some 50 MB: each is given back before the next one is read.
    const photo = await ImageManipulator.manipulate(uri).renderAsync();
    try {
      // A lower photo keeps its height: 800 with a limit of 1200 stays 800. The width isn't given,
      // so it follows in proportion.
      const height = Math.min(photo.height, maxHeight);
      const resized = await ImageManipulator.manipulate(photo).resize({ height }).renderAsync();
      try {
        const options = { base64: true, compress: QUALITY, format: SaveFormat.JPEG };
        const saved = await resized.saveAsync(options);
        await files.remove(saved.uri);
        return saved.base64 ?? '';
      } finally {
        resized.release();
      }
    } finally {
      photo.release();
    }
  },
};
