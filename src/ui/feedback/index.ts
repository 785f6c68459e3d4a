export { showDialog, type DialogButton } from './dialog';
export { DialogHost } from './dialog-host';
export { haptic, type HapticKind } from './haptic';
export { setOverlaysHidden, useOverlaysHidden } from './overlays';
export { applyRevertibly } from './revert';
export { hideToast, showToast, toastDuration, type ToastAction } from './toast';
export { ToastHost } from './toast-host';
export { runUndoable } from './undo';
export { useBusyAction } from './use-busy-action';
