import type { ReactNode } from 'react';

/** Around a screen: who comes back to it finds it scrolled where it was, and the focus too. */
export type ScreenMemory = (props: { children: ReactNode }) => ReactNode;
