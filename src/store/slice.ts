import type { StoreState } from './state';

/** Replaces some top-level keys of the state; what the change leaves out stays as it is. */
export type UpdateState = (
  change: Partial<StoreState> | ((state: StoreState) => Partial<StoreState>),
) => void;

/** The whole state, with the actions of every slice. */
export type ReadState = () => StoreState;

/** Makes one slice of the store: its first values and its actions. */
export type CreateSlice<Slice> = (set: UpdateState, get: ReadState) => Slice;
