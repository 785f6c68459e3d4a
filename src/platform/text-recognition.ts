/*
 * Passes photos to an optional native module: in a build without it, `supported` is false and
 * `read` rejects, being async, instead of throwing at the call.
 */
import { requireOptionalNativeModule } from 'expo';
import type { TextPiece, TextRecognition } from './text-recognition.types';

/** The app's own module for Android, in modules/velno-text-recognition. */
const native = requireOptionalNativeModule<{ read(imageUri: string): Promise<TextPiece[]> }>(
  'VelnoTextRecognition',
);

export const textRecognition: TextRecognition = {
  supported: native !== null,

  async read(imageUri) {
    if (!native) throw new Error('This build can’t read photos');
    return native.read(imageUri);
  },
};
