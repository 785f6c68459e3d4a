/*
 * Hands the address back unchanged; nothing is made for it, so `release` frees nothing.
 */
import type { ImageSources } from './image-source.types';

export const imageSources: ImageSources = {
  open: async (uri) => ({ uri, release() {} }),
};
