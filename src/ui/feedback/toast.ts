import { create } from 'zustand';
import { accessibility } from '@/platform/accessibility';
import { afterShownFor, onceOverlaysShow, overlaysHidden } from './overlays';

export type ToastAction = { readonly label: string; readonly onPress: () => void };

export type Toast = {
  readonly id: number;
  readonly message: string;
  readonly action?: ToastAction;
};

type Slot = { readonly toast: Toast | null };

export const useToastSlot = create<Slot>(() => ({ toast: null }));

const PLAIN_MS = 5_000;
const WITH_ACTION_MS = 10_000;
/** Hearing a text and finding its button takes longer than seeing them, and so do keys than a finger. */
const SLOWER = 3;

let screenReader = false;
const adopt = (on: boolean) => {
  screenReader = on;
};
accessibility.screenReader.current().then(adopt, () => undefined);
accessibility.screenReader.subscribe(adopt);

/** How long to keep a toast that would otherwise show for this time. */
export function toastDuration(milliseconds: number): number {
  return screenReader || accessibility.isByKeyboard() ? milliseconds * SLOWER : milliseconds;
}

let lastId = 0;
let cancelEnd = () => {};

/** A screen reader says nothing of what the app lock covers. */
function announceOnceSeen(id: number, text: string): void {
  if (!overlaysHidden()) accessibility.announce(text);
  else {
    onceOverlaysShow(() => {
      if (useToastSlot.getState().toast?.id === id) accessibility.announce(text);
    });
  }
}

/**
 * Shows a line above the bottom edge in place of the one that shows, and gives its id. It goes by
 * itself; a caller may end it sooner with `hideToast`.
 */
export function showToast(message: string, action?: ToastAction): number {
  lastId += 1;
  useToastSlot.setState({ toast: { id: lastId, message, action } });
  const sentence = message.endsWith('.') ? message : `${message}.`;
  announceOnceSeen(lastId, action ? `${sentence} ${action.label} available.` : message);
  cancelEnd();
  cancelEnd = afterShownFor(toastDuration(action ? WITH_ACTION_MS : PLAIN_MS), hideToast);
  return lastId;
}

/** Hides the toast with this id if it still shows; without an id, whichever shows. */
export function hideToast(id?: number): void {
  const { toast } = useToastSlot.getState();
  if (!toast || (id !== undefined && id !== toast.id)) return;
  cancelEnd();
  useToastSlot.setState({ toast: null });
}
