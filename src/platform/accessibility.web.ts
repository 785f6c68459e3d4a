import type { Accessibility, AccessibilitySetting } from './accessibility.types';
import { focusOn, isByKeyboard, leadToToast } from './keyboard-place';

const PRESSED_BY_SPACE = '[role=checkbox], [role=radio], [role=switch], [role=tab]';

/**
 * The space bar presses what has the focus, as on a phone with a keyboard. A browser does so with
 * buttons and inputs, and scrolls the page otherwise.
 */
function pressWithSpace(event: KeyboardEvent): void {
  const { key, repeat, target } = event;
  if (key !== ' ' || !(target instanceof HTMLElement) || !target.matches(PRESSED_BY_SPACE)) return;
  event.preventDefault();
  if (!repeat) target.click();
}

const STEPS: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowUp: -1,
  ArrowRight: 1,
  ArrowDown: 1,
};

/** Arrows lead from option to option, as screen readers announce. The space bar chooses one. */
function moveWithArrows(event: KeyboardEvent): void {
  const step = STEPS[event.key];
  const { target } = event;
  if (!step || !(target instanceof HTMLElement) || !target.matches('[role=tab], [role=radio]')) {
    return;
  }
  const options = target
    .closest('[role=tablist], [role=radiogroup], [role=toolbar]')
    ?.querySelectorAll<HTMLElement>('[role=tab], [role=radio]');
  const usable = [...(options ?? [])].filter((option) => option.tabIndex >= 0);
  if (usable.length === 0) return;
  event.preventDefault();
  const next = (usable.indexOf(target) + step + usable.length) % usable.length;
  usable[next]?.focus();
}

if (typeof window !== 'undefined') {
  window.addEventListener('keydown', pressWithSpace);
  window.addEventListener('keydown', moveWithArrows);
}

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
  focus(part) {
    if (!(part instanceof HTMLElement)) return;
    part.tabIndex = -1;
    focusOn(part);
  },
  isByKeyboard,
  leadToToast: (button) => (button instanceof HTMLElement ? leadToToast(button) : () => undefined),
};
