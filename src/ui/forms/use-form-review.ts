import { useState } from 'react';
import type { FieldReview, FieldReviewSource } from './field-review';
import {
  confirmField,
  editField,
  flagField,
  pendingFields,
  resetFlags,
  startFlags,
  type ReviewEntries,
  type ReviewEntry,
} from './review-flags';

export interface ReviewFlags extends FieldReviewSource {
  flagField(field: string, entry: ReviewEntry): void;
  /** Replaces all flags but those of the fields to keep. */
  reset(entries: ReviewEntries, keep?: readonly string[]): void;
  /** The fields that the user must confirm before the form can be saved. */
  readonly pending: readonly string[];
}

/** The flags of one form, for as long as its screen is open. */
export function useFormReview(initial: () => ReviewEntries): ReviewFlags {
  const [state, setState] = useState(() => startFlags(initial()));
  // Each change starts from the newest state: one handler may reset the flags and then set one.
  return {
    flag(field): FieldReview | undefined {
      const entry = state.entries.get(field);
      if (!entry) return undefined;
      return {
        needsReview: true,
        quiet: entry.quiet,
        confirmed: state.confirmed.has(field),
        onConfirm: () => setState((newest) => confirmField(newest, field)),
      };
    },
    edited: (field) => setState((newest) => editField(newest, field)),
    flagField: (field, entry) => setState((newest) => flagField(newest, field, entry)),
    reset: (entries, keep = []) => setState((newest) => resetFlags(newest, entries, keep)),
    pending: pendingFields(state),
  };
}
