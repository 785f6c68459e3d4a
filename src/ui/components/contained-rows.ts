import { createContext } from 'react';

/**
 * True inside a card, a sheet or a block that already frames its rows: a list row then lies flat on
 * it instead of being a card of its own.
 */
export const ContainedRows = createContext(false);
