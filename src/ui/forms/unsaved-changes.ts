import { useEffect } from 'react';
import { createStore } from 'zustand/vanilla';

/** Who holds something that the user entered and that a restart of the app would lose. */
const holders = createStore<ReadonlySet<object>>(() => new Set());

/** For forms and fields: says for as long as it is true that there is something to lose. */
export function useUnsavedChanges(hasUnsaved: boolean): void {
  useEffect(() => {
    if (!hasUnsaved) return;
    const holder = {};
    holders.setState((held) => new Set([...held, holder]), true);
    return () => holders.setState((held) => new Set([...held].filter((one) => one !== holder)), true);
  }, [hasUnsaved]);
}

/** Resolves when no open form holds anything unsaved, at once if none does. */
export function nothingUnsaved(): Promise<void> {
  if (holders.getState().size === 0) return Promise.resolve();
  return new Promise((resolve) => {
    const stop = holders.subscribe((held) => {
      if (held.size > 0) return;
      stop();
      resolve();
    });
  });
}
