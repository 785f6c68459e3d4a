import { useEffect } from 'react';
import { createStore } from 'zustand/vanilla';

/** Who holds something that the user has entered, and that a restart of the app would lose. */
const holders = createStore<ReadonlySet<object>>(() => new Set());

/** Keeps the app from restarting by itself until the returned function is called. */
export function holdEntries(): () => void {
  const holder = {};
  holders.setState((held) => new Set([...held, holder]), true);
  return () => holders.setState((held) => new Set([...held].filter((one) => one !== holder)), true);
}

/** For forms and fields: whether there is anything in them that isn't saved. */
export function useUnsavedEntries(hasUnsaved: boolean): void {
  useEffect(() => (hasUnsaved ? holdEntries() : undefined), [hasUnsaved]);
}

export function hasUnsavedEntries(): boolean {
  return holders.getState().size > 0;
}

/** Resolves as soon as nobody holds anything unsaved. */
export async function allEntriesSaved(): Promise<void> {
  if (!hasUnsavedEntries()) return;
  await new Promise<void>((resolve) => {
    const stop = holders.subscribe((held) => {
      if (held.size > 0) return;
      stop();
      resolve();
    });
  });
}
