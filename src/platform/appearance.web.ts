/*
 * Sets the page's CSS `color-scheme`; 'unspecified' permits both, so the system's choice holds.
 */
import type { Appearance } from './appearance.types';

export const appearance: Appearance = {
  override(scheme) {
    document.documentElement.style.colorScheme = scheme === 'unspecified' ? 'light dark' : scheme;
  },
};
