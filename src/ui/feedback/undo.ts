import { accessibility } from '@/platform/accessibility';
import { applyRevertibly } from '@/store/edits/revert';
import { haptic, type HapticKind } from './haptic';
import { afterShownFor } from './overlays';
import { hideToast, showToast, toastDuration } from './toast';

const UNDO_MS = 5_000;

type PendingUndo = {
  readonly toastId: number;
  readonly commit?: () => void;
  readonly stopTimer: () => void;
};

let pending: PendingUndo | null = null;

/**
 * Lets the last change stand: its "Undo" goes, and what waited for that runs. For whatever changes
 * a stored receipt at once, before it does: "Undo" would otherwise offer to take back the wrong
 * thing.
 */
export function settleUndo(): void {
  if (!pending) return;
  const { toastId, commit, stopTimer } = pending;
  pending = null;
  stopTimer();
  hideToast(toastId);
  commit?.();
}

export type UndoableChange = {
  readonly message: string;
  /** The change itself, made of store actions. */
  readonly apply: () => void;
  /** Runs once the change can no longer be undone. */
  readonly commit?: () => void;
  /** Runs after the change has been taken back. */
  readonly onUndo?: () => void;
  readonly haptic?: HapticKind;
};

/** Makes a change that the user may regret, and offers to undo it while they see that for a few seconds. */
export function runUndoable(change: UndoableChange): void {
  settleUndo();
  offerUndo(change, applyRevertibly(change.apply));
}

/** Offers the same for a change that was just made, and that `revert` takes back. */
export function offerUndo(change: Omit<UndoableChange, 'apply'>, revert: () => void): void {
  settleUndo();
  haptic(change.haptic ?? 'success');

  const undo = () => {
    if (pending?.toastId !== toastId) return;
    pending.stopTimer();
    pending = null;
    revert();
    change.onUndo?.();
    haptic('selection');
    accessibility.announce('Undone');
  };

  const toastId = showToast(change.message, { label: 'Undo', onPress: undo });
  const stopTimer = afterShownFor(toastDuration(UNDO_MS), settleUndo);
  pending = { toastId, commit: change.commit, stopTimer };
}

/** Deletes what the user was asked about. What depends on it follows then, and again after "Undo". */
export function deleteUndoably(what: string, remove: () => void, follow?: () => void): void {
  runUndoable({ message: `${what} deleted`, apply: remove, onUndo: follow });
  follow?.();
}
