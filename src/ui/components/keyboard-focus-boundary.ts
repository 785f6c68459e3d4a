type Bubbling = { stopPropagation(): void };

const stop = (event: Bubbling) => event.stopPropagation();

/**
 * Spread over a sheet's panel: a text field in it must not count as focus in the screen behind it,
 * which would make room for the keyboard there too.
 */
export const keyboardFocusBoundary = { onFocus: stop, onBlur: stop };
