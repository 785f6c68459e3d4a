import type { Accessibility, AccessibilitySetting } from './accessibility.types';

function mediaSetting(query: string): AccessibilitySetting {
  return {
    async current() {
      return window.matchMedia(query).matches;
    },
    subscribe(listener) {
      const media = window.matchMedia(query);
      const report = () => listener(media.matches);
      media.addEventListener('change', report);
      return () => media.removeEventListener('change', report);
    },
  };
}

let announcer: HTMLElement | undefined;

/** A part of the page that only screen readers notice; they read out what changes in it. */
function makeAnnouncer(): HTMLElement {
  const element = document.createElement('div');
  element.setAttribute('aria-live', 'polite');
  element.style.cssText =
    'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
  document.body.append(element);
  return element;
}

export const accessibility: Accessibility = {
  highContrast: mediaSetting('(prefers-contrast: more)'),
  reduceMotion: mediaSetting('(prefers-reduced-motion: reduce)'),
  // A page can't learn whether a screen reader runs.
  screenReader: {
    async current() {
      return false;
    },
    subscribe: () => () => undefined,
  },
  announce(text) {
    announcer ??= makeAnnouncer();
    announcer.textContent = text;
  },
};
