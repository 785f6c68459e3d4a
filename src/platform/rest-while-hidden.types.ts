import type { ReactNode } from 'react';

/**
 * Lets what measures itself rest while another screen covers it. A browser takes a covered screen
 * out of the layout, where every row is nothing high: a list would draw all of its thousands to
 * fill the page.
 */
export type RestWhileHidden = (props: { children: ReactNode }) => ReactNode;
