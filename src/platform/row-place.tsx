import type { RowPlace as Place } from './row-place.types';

/** A phone knows the order by where the rows are. */
export const RowPlace: Place = ({ children }) => children;
