import type { RestWhileHidden as Rest } from './rest-while-hidden.types';

/** A phone keeps the layout of covered screens. */
export const RestWhileHidden: Rest = ({ children }) => children;
