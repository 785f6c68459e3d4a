/*
 * An image view gets the file's own address here, which leaves `release` nothing to do.
 */
import type { ImageSources } from './image-sources.types';

export const imageSources: ImageSources = {
  open: async (uri) => ({ uri, release() {} }),
};
