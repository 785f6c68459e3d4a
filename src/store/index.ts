// What services and screens import of the store.
export { hydrationState, subscribeHydration } from './hydration';
export {
  reportStoreError,
  setStoreErrorReporter,
  type StoreErrorContext,
  type StoreErrorReporter,
} from './report-store-error';
export { createId } from './slices/records';
export type { StoreState } from './state';
export { ensureHydrated, initialState, rereadStoredState, STORE_NAME, useStore } from './store';
