import { useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/**
 * What a screen draws of a record that it deletes or changes on its way out: the stored one, and
 * from then on the last one, or the screen would show "not found" while it closes.
 *
 * What was last is kept as a state of the store's kind, so that it changes in the same draw as the
 * records do. A form would otherwise follow them, and then go back.
 */
export function useClosingRecord<Value>(
  stored: Value | undefined,
  leave: () => void,
): {
  readonly record: Value | undefined;
  /** Makes the change, if there is one, and closes the screen. */
  readonly close: (change?: () => void) => void;
} {
  const [last] = useState(() => createStore<{ record?: Value }>(() => ({})));
  const record = useStore(last).record ?? stored;
  return {
    record,
    close(change) {
      last.setState({ record });
      change?.();
      leave();
    },
  };
}
