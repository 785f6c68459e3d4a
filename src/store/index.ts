// What services and screens import of the store.
export { hydrationState, subscribeHydration } from './hydration';
export {
  reportStoreError,
  setStoreErrorReporter,
  type StoreErrorContext,
  type StoreErrorReporter,
} from './report-store-error';
export {
  encryptedFileStorage,
  flushWrite,
  storeReachable,
} from './sealed-file/encrypted-file-storage';
export { openBytes, sealBytes } from './sealed-file/sealing';
export {
  listSetAsideStores,
  newestSetAsideTime,
  openSealedText,
  readSetAsideStore,
  restoreSetAsideStore,
  sealedStoreFile,
  setAsideSealedStore,
  setAsideStoreCopy,
} from './sealed-file/set-aside';
export { destroyEncryptionKey, ensureEncryptionKey } from './sealed-file/store-key';
export { STORE_NAME } from './sealed-file/stored-files';
export { deleteSecureKey, secureKeyName } from './sealed-file/stored-names';
export { EMPTY_CONNECTION } from './slices/calendar';
export type { CmeActivityFields } from './slices/cme';
export { detectionContextOf } from './slices/detection-lessons';
export { classificationRuleSource, type RuleSource } from './slices/receipt-rules';
export type { ReceiptInput } from './slices/receipts';
export { createId, type RecordInput } from './slices/records';
export type { StoreState } from './state';
export { ensureHydrated, initialState, rereadStoredState, useStore } from './store';
export { storedText } from './stored-text';
