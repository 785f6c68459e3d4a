import type { MergeRefusal } from '@/store/merges/merge-with-copy';
import { showDialog } from '@/ui/feedback/dialog';

/** Says why a merge wasn't made. `nothingChanged` is what the user reads of their data then. */
export function tellMergeRefusal(refusal: MergeRefusal, nothingChanged: string): void {
  switch (refusal) {
    case 'held':
      showDialog(
        "Couldn't merge yet",
        `Velno is still loading your data. ${nothingChanged} Try again in a moment.`,
      );
      return;
    case 'unsaved':
      showDialog(
        "Couldn't merge",
        `A copy of your current data couldn't be saved first, so nothing was merged. ${nothingChanged}`,
      );
      return;
    case 'signed-out':
      // Whoever is here now didn't ask for it.
      return;
  }
}
