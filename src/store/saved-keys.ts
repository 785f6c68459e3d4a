import { STORED_KEYS, type StoredKey } from '@/domain/storage/stored-data';
import type { StoreState } from './state';

/** What is saved of the state, in the order in which it is written. */
export const SAVED_KEYS: readonly (keyof SavedState)[] = STORED_KEYS;

export type SavedState = Pick<StoreState, StoredKey>;
