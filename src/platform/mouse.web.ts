import type { Mouse } from './mouse.types';

const ignore = (click: MouseEvent) => click.stopPropagation();

export const mouse: Mouse = {
  ignoreClickAfterDrag() {
    window.addEventListener('click', ignore, { capture: true });
    // The click belongs to the same event as the release, so the next task no longer means it.
    setTimeout(() => window.removeEventListener('click', ignore, { capture: true }));
  },
};
