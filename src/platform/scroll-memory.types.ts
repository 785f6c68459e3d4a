import type { ReactNode } from 'react';

/** Around a screen: has it scrolled where it was when the user comes back to it. */
export type ScrollMemory = (props: { children: ReactNode }) => ReactNode;
