/*
 * Where the user of a keyboard is on the page. A browser forgets it with each row that goes and each
 * screen that is covered, and starts again at the top.
 */

/** What the Tab key stops at, with others that `isStop` leaves out. */
const STOPS = 'a[href], button, input, select, textarea, [tabindex]';
const TEXT_FIELD = 'input:not([type=checkbox], [type=radio]), textarea';

type Stop = { readonly element: HTMLElement; readonly row: string | undefined };

/** Where the user is or was, and the way back from there: what is left of it tells the place. */
type Place = readonly Stop[];

/** A screen that shows, or the tab in it. It keeps its place while it is covered. */
type Screen = { place: Place };

const screens = new Set<Screen>();
let place: Place = [];
let lastPress: 'keyboard' | 'pointer' | undefined;
/** Nothing has been pressed since the last press that came from the keyboard. */
let isFresh = false;
/** The button of a toast, and whether the next Tab leads there. No place to be: it goes by itself. */
let toast: { readonly button: HTMLElement; readonly isNext: boolean } | undefined;

export const isByKeyboard = () => lastPress === 'keyboard';

const rowOf = (element: Element) => element.closest<HTMLElement>('[data-row]');
const isShown = (element: Element) =>
  element.getClientRects().length > 0 && !element.closest('[inert]');
const isLost = () => {
  const at = document.activeElement;
  return !at || at === document.body || !isShown(at);
};
const isStop = (element: HTMLElement) =>
  element.tabIndex >= 0 && !element.matches(':disabled') && isShown(element);

/** A list that reuses its rows has them in any order. */
function asRead(one: HTMLElement, other: HTMLElement): number {
  const [a, b] = [rowOf(one)?.parentElement, rowOf(other)?.parentElement];
  return a && b && a.parentElement === b.parentElement ? a.offsetTop - b.offsetTop : 0;
}

const stopsIn = (part: ParentNode) =>
  [...part.querySelectorAll<HTMLElement>(STOPS)].filter(isStop).sort(asRead);

/** What stands there now: a row that shows another record is another row. */
function find({ element, row }: Stop): HTMLElement | undefined {
  if (isStop(element) && rowOf(element)?.dataset.row === row) return element;
  if (row === undefined) return undefined;
  return [...document.querySelectorAll(`[data-row="${CSS.escape(row)}"]`)].flatMap(stopsIn)[0];
}

function stopAfter(stop: HTMLElement): HTMLElement | undefined {
  const stops = stopsIn(document);
  return stops[stops.indexOf(stop) + 1];
}

/** Where to go on: what the user was at, or what has taken its place. */
function findPlace([here, ...before]: Place): HTMLElement | undefined {
  const same = here && find(here);
  // Enter ends the typing in a field, and leaves it.
  if (same) return same.matches(TEXT_FIELD) ? stopAfter(same) : same;
  for (const stop of before) {
    const left = find(stop);
    if (left) return stopAfter(left);
  }
  return undefined;
}

/** The place at each press: what it opens, or changes, may take the place away. */
function notePlace({ target }: Event): void {
  const stop = target instanceof Element && target.closest<HTMLElement>(STOPS);
  if (!stop || stop === toast?.button || stop.closest('[aria-modal=true]')) return;
  const stops = stopsIn(document);
  const way = stops.slice(0, stops.indexOf(stop) + 1).reverse();
  if (way.length === 0) return;
  place = way.map((element) => ({ element, row: rowOf(element)?.dataset.row }));
  for (const screen of screens) screen.place = place;
}

function endOffer(): void {
  isFresh = false;
  if (toast) toast = { ...toast, isNext: false };
}

function notePress(by: typeof lastPress): void {
  endOffer();
  lastPress = by;
  isFresh = by === 'keyboard';
}

/** Browsers also stop at a text that scrolls. A title has the focus only in place of what is gone. */
const isScrollStop = (at: Element | null) => !isLost() && !at?.matches('[tabindex]');

/** Where the Tab key leads, if the browser wouldn't find the way itself. */
function nextStop(from: Element | null, isBackwards: boolean): HTMLElement | undefined {
  if (toast?.isNext && isStop(toast.button) && !from?.matches(TEXT_FIELD)) return toast.button;
  if (from === toast?.button) return findPlace(place);
  if (from?.closest('[aria-modal=true]')) return undefined;
  const stops = stopsIn(document);
  const at = stops.findIndex((stop) => stop === from);
  if (at < 0) return isBackwards || isScrollStop(from) ? undefined : findPlace(place);
  const next = stops[at + (isBackwards ? -1 : 1)];
  // Beyond the last one, the browser leaves the page, and comes back at its other end.
  if (!next) place = [];
  return next && (rowOf(next) ?? rowOf(stops[at]!)) ? next : undefined;
}

const MODIFIERS: readonly string[] = ['Shift', 'Control', 'Alt', 'Meta'];

function followKey(event: KeyboardEvent): void {
  const { key, repeat, target } = event;
  if (MODIFIERS.includes(key)) return;
  if (key === 'Tab' || key === 'Enter') notePlace(event);
  if (key === 'Tab') {
    const next = nextStop(document.activeElement, event.shiftKey);
    if (next) event.preventDefault();
    next?.focus();
  }
  // Held down, it would also press what comes under it: the next row, or the same one for ever.
  const isWriting = target instanceof Element && target.matches('textarea');
  if (key === 'Enter' && repeat && !isWriting) event.preventDefault();
  if (repeat) return;
  if (key === 'Enter' || key === ' ') notePress('keyboard');
  else endOffer();
}

if (typeof window !== 'undefined') {
  window.addEventListener('keydown', followKey, { capture: true });
  const pointed = () => {
    notePress('pointer');
    place = [];
  };
  window.addEventListener('pointerdown', pointed, { capture: true });
  const clicked = (event: MouseEvent) => {
    // Screen readers press without a key that the page could hear.
    if (event.isTrusted && event.detail === 0) notePress('keyboard');
    notePlace(event);
  };
  window.addEventListener('click', clicked, { capture: true });
}

/** Without a frame after a click or a touch, which are where the user looks already. */
export function focusOn(element: HTMLElement): void {
  if (!isByKeyboard()) {
    const { outline } = element.style;
    element.style.outline = 'none';
    element.addEventListener('blur', () => (element.style.outline = outline), { once: true });
  }
  element.focus({ preventScroll: true });
}

/** Gives back a focus that was lost. A text field never gets it: a phone would open its keyboard. */
function returnToPlace(): boolean {
  const element = place[0] && find(place[0]);
  if (!element || element.matches(TEXT_FIELD)) return false;
  focusOn(element);
  return true;
}

/**
 * For a screen that shows. The focus that went with the last screen returns to where it was here, or
 * goes to the title. An app that has just opened has lost none.
 */
function arrive(): void {
  if (!lastPress || !isLost() || returnToPlace()) return;
  const title = [...document.querySelectorAll<HTMLElement>('h1')].find(isShown);
  if (!title) return;
  title.tabIndex = -1;
  focusOn(title);
}

/** Gives what to call once the screen is covered, or gone. */
export function enterScreen(screen: Screen): () => void {
  screens.add(screen);
  place = screen.place;
  // The last screen is out of sight by then, and a field that wants the focus has it.
  const arriving = setTimeout(arrive);
  return () => {
    clearTimeout(arriving);
    screens.delete(screen);
  };
}

/** The next Tab leads to the button of this toast, and the one after it back. Gives what ends it. */
export function leadToToast(button: HTMLElement): () => void {
  toast = { button, isNext: isFresh };
  return () => {
    if (toast?.button !== button) return;
    const wasThere = document.activeElement === button || isLost();
    toast = undefined;
    if (wasThere && isByKeyboard()) returnToPlace();
  };
}
