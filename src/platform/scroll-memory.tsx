import type { ScrollMemory as Memory } from './scroll-memory.types';

/** A phone keeps covered screens as they are. */
export const ScrollMemory: Memory = ({ children }) => children;
