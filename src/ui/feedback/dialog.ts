import { create } from 'zustand';
import { clock } from '@/platform/clock';
import { haptic } from './haptic';

export type DialogButton = {
  /** Also tells the buttons of one dialog apart, so no two may read the same. */
  readonly text: string;
  readonly style?: 'cancel' | 'destructive';
  readonly onPress?: () => void;
};

export type Dialog = {
  readonly title: string;
  readonly message?: string;
  readonly buttons: readonly DialogButton[];
  /** Makes way for no other dialog. */
  readonly isLasting?: boolean;
};

type Slot = { readonly dialog: Dialog | null };

export const useDialogSlot = create<Slot>(() => ({ dialog: null }));

const OK: readonly DialogButton[] = [{ text: 'OK' }];

function withHaptic(button: DialogButton): DialogButton {
  if (button.style !== 'destructive') return button;
  return {
    ...button,
    onPress() {
      haptic('destructive');
      button.onPress?.();
    },
  };
}

/**
 * Asks or tells the user something, from anywhere. The buttons carry the outcome. A dialog that
 * is still open makes way without running any of its own.
 */
export function showDialog(
  title: string,
  message?: string,
  buttons: readonly DialogButton[] = OK,
): void {
  open({ title, message, buttons });
}

function open(dialog: Dialog): void {
  if (useDialogSlot.getState().dialog?.isLasting) openLater(dialog);
  else useDialogSlot.setState({ dialog: { ...dialog, buttons: dialog.buttons.map(withHaptic) } });
}

/** Asks before something is deleted. The message says what goes with it. */
export function confirmDelete(
  title: string,
  message: string | undefined,
  remove: () => void,
): void {
  showDialog(title, message, [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Delete', style: 'destructive', onPress: remove },
  ]);
}

/** Asks what can wait, once no other dialog is open: none makes way for it. */
export function showDialogLater(
  title: string,
  message?: string,
  buttons: readonly DialogButton[] = OK,
): void {
  openLater({ title, message, buttons });
}

/** For what is gone once the dialog closes: it makes way for no other, and none for it. */
export function showLastingDialog(
  title: string,
  message: string,
  buttons: readonly DialogButton[],
): void {
  openLater({ title, message, buttons, isLasting: true });
}

function openLater(dialog: Dialog): void {
  // Not at once: what let the question fall due may be about to open a dialog of its own.
  clock.after(0, () => {
    if (!useDialogSlot.getState().dialog) {
      open(dialog);
      return;
    }
    const stop = useDialogSlot.subscribe((slot) => {
      if (slot.dialog) return;
      stop();
      openLater(dialog);
    });
  });
}

/** Closes the dialog and runs the button's action. A dialog that is no longer open does nothing. */
export function answerDialog(dialog: Dialog, button: DialogButton | undefined): void {
  if (useDialogSlot.getState().dialog !== dialog) return;
  // Closed first, so that the action can open the next dialog.
  useDialogSlot.setState({ dialog: null });
  button?.onPress?.();
}

/** What the system's back button does: it cancels, and never presses anything else. */
export function dismissDialog(dialog: Dialog): void {
  answerDialog(
    dialog,
    dialog.buttons.find((button) => button.style === 'cancel'),
  );
}
