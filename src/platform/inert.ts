/*
 * Leaves every view as it is: the call has no effect here.
 */
import type { Inert } from './inert.types';

export const inert: Inert = { set: () => undefined };
