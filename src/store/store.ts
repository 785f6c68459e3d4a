import { create } from 'zustand';
import { mergePersistedSnapshot } from '@/domain/storage/merge-persisted-snapshot';
import { migratePersistedStore, PERSISTED_STORE_VERSION } from '@/domain/storage/migrations';
import { MAX_QUARANTINED_RECORDS } from '@/domain/storage/quarantine';
import { isSnapshotRecord } from '@/domain/storage/snapshot';
import { nowIso } from '@/platform/clock';
import { createState } from './create-state';
import { hydrationState, onRehydrateStorage, recordHydration } from './hydration';
import { reportStoreError } from './report-store-error';
import { encryptedFileStorage, endRestore } from './sealed-file/encrypted-file-storage';
import { setAsideStoreCopy } from './sealed-file/set-aside';
import { STORE_NAME } from './sealed-file/stored-files';
import { reconcileDriveTrips } from './slices/drives';
import type { StoreState } from './state';
import { storedTextInSteps } from './stored-text';
import { gatedStorage } from './write-gate';

// How the user's data comes and goes:
// - Load: `load` reads the text of the store file and lays it over the state. Only then does
//   write-gate.ts let saves through: what is in the state before would replace what is stored.
// - Save: every change of the state asks for one. sealed-file/encrypted-file-storage.ts waits for a
//   quiet moment, has the text made and sealed, and puts it in the file's place in one step.
// - Restore: sealed-file/set-aside.ts puts an earlier copy in the file's place and keeps the data in
//   use as a copy in turn. Nothing is saved until `rereadStoredState` has loaded the file.

export const useStore = create<StoreState>()(createState);

/** The state before anything was loaded: what deleting all data goes back to. */
export const initialState = useStore.getInitialState();

const storage = gatedStorage(encryptedFileStorage);

let isLoaded = false;

/** The state as the file holds it, until it changes: it needs no saving. */
let unchanged: StoreState | undefined;

function save(): void {
  if (useStore.getState() === unchanged) return;
  unchanged = undefined;
  // The text is made when it is written, from the state of that moment: the last change counts.
  storage.setItem(STORE_NAME, () => storedTextInSteps(useStore.getState()));
}

/** Throws when the text is not what the store writes: the file then stays as it is. */
function storedStateOf(text: string): unknown {
  const envelope: unknown = JSON.parse(text);
  if (!isSnapshotRecord(envelope) || envelope.state === undefined) {
    throw new Error('The stored text holds no state');
  }
  const { state, version } = envelope;
  if (version === PERSISTED_STORE_VERSION) return state;
  return migratePersistedStore(state, typeof version === 'number' ? version : 0);
}

/** Lays a stored state over the current one. Gives how many of its values could not be read. */
function layOver(stored: unknown): number {
  const { state, issues } = mergePersistedSnapshot(stored, useStore.getState(), nowIso());
  if (issues.length > 0) {
    reportStoreError(new Error('Stored values were quarantined'), {
      area: 'hydration',
      level: 'warning',
      detail: { event: 'quarantined', count: issues.length },
    });
  }
  unchanged = stored === null ? initialState : state;
  useStore.setState(state, true);
  return issues.length;
}

/**
 * One attempt to load. Attempts may overlap, and a slow one may end long after another: what it
 * read must then no longer be laid over what the user has entered since.
 */
async function load(isWanted: () => boolean): Promise<void> {
  const end = onRehydrateStorage();
  try {
    const text = await storage.getItem(STORE_NAME);
    if (isWanted()) {
      const unreadable = layOver(text === null ? null : storedStateOf(text));
      isLoaded = true;
      // The quarantine can't hold so many, and the first save would drop the others for good.
      if (text !== null && unreadable > MAX_QUARANTINED_RECORDS) {
        await setAsideStoreCopy(text, nowIso());
      }
      endRestore();
      recordHydration({ type: 'merged' });
      // What changed before this moment was not let through.
      save();
    }
    end(useStore.getState());
  } catch (error) {
    end(undefined, error);
  }
}

const isFirst = () => !isLoaded;

/** Whether the stored data is loaded; when it is not, tries once to load it. */
export async function ensureHydrated(): Promise<boolean> {
  if (hydrationState().status !== 'ready') await load(isFirst);
  return hydrationState().status === 'ready';
}

/** Lays the stored data over the state, after another file took the store file's place. */
export async function rereadStoredState(): Promise<void> {
  await load(() => true);
}

useStore.subscribe((state, previous) => {
  const change = reconcileDriveTrips(state, previous);
  if (change) useStore.setState(change);
});

useStore.subscribe(save);

void load(isFirst);
