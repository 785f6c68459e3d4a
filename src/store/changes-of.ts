import type { StoreState } from './state';

/**
 * What an action really changes. Most actions build their lists anew, and a new list that holds
 * just what the old one held would draw screens again, save the state for nothing, and count as
 * changed for an undo. Gives the very same state when nothing is left.
 */
export function changesOf(state: StoreState, change: Partial<StoreState>): Partial<StoreState> {
  const before: { readonly [key: string]: unknown } = state;
  const changes = { ...change };
  for (const [key, after] of Object.entries(change)) {
    if (isUnchanged(before[key], after)) Reflect.deleteProperty(changes, key);
  }
  return Object.keys(changes).length > 0 ? changes : state;
}

function isUnchanged(before: unknown, after: unknown): boolean {
  if (before === after) return true;
  if (!Array.isArray(before) || !Array.isArray(after)) return false;
  return before.length === after.length && before.every((entry, at) => entry === after[at]);
}
