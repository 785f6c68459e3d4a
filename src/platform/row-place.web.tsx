import { useLayoutEffect, useRef } from 'react';
import type { RowPlace as Place } from './row-place.types';

/** What it tells is read in keyboard-place.ts. */
export const RowPlace: Place = function RowPlace({ id, children }) {
  const row = useRef<HTMLDivElement>(null);
  const shown = useRef(id);

  useLayoutEffect(() => {
    if (shown.current === id) return;
    shown.current = id;
    // It was on the record that stood here, and Enter would now press another one.
    const focused = document.activeElement;
    if (focused instanceof HTMLElement && row.current?.contains(focused)) focused.blur();
  }, [id]);

  return (
    <div ref={row} data-row={id} style={{ display: 'contents' }}>
      {children}
    </div>
  );
};
