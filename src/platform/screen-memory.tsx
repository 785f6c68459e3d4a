import type { ScreenMemory as Memory } from './screen-memory.types';

/** A phone keeps covered screens as they are. */
export const ScreenMemory: Memory = ({ children }) => children;
