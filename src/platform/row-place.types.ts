import type { ReactNode } from 'react';

/**
 * Around what stands in a row of a list that reuses its rows, with the id of its record: the Tab key
 * takes them in the order in which they stand, and finds a record again.
 */
export type RowPlace = (props: { id: string; children: ReactNode }) => ReactNode;
