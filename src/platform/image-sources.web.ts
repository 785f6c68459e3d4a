import { files } from './files';
import type { ImageSources } from './image-sources.types';

/** A browser can't load the app's files by their address: they lie in its database. */
export const imageSources: ImageSources = {
  async open(fileUri) {
    const uri = URL.createObjectURL(new Blob([await files.readBytes(fileUri)]));
    return { uri, release: () => URL.revokeObjectURL(uri) };
  },
};
