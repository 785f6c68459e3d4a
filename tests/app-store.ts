// The store as one module, for tests that load it as a new process does.
export * from '@/store/hydration';
export * from '@/store/report-store-error';
export * from '@/store/sealed-file/encrypted-file-storage';
export * from '@/store/sealed-file/set-aside';
export * from '@/store/sealed-file/stored-files';
export * from '@/store/store';
