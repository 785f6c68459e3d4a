import { create } from 'zustand';
import { hydrationEscapeOffered } from '@/domain/storage/hydration';
import { mergePersistedSnapshot } from '@/domain/storage/merge-persisted-snapshot';
import { migratePersistedStore, PERSISTED_STORE_VERSION } from '@/domain/storage/migrations';
import { MAX_QUARANTINED_RECORDS } from '@/domain/storage/quarantine';
import { isSnapshotRecord } from '@/domain/values/snapshot';
import { clock, nowIso } from '@/platform/clock';
import { createState } from './create-state';
import { hydrationState, onRehydrateStorage, recordHydration } from './hydration';
import { reportStoreError } from './report-store-error';
import {
  encryptedFileStorage,
  endRestore,
  flushWrite,
  setStorePrecondition,
} from './sealed-file/encrypted-file-storage';
import { listSetAsideStores, readSetAsideStore, setAsideStoreCopy } from './sealed-file/set-aside';
import { STORE_NAME } from './sealed-file/stored-files';
import { reconcileDriveTrips } from './slices/drives';
import type { StoreState } from './state';
import { storedTextInSteps } from './stored-text';
import { finishWipe } from './unfinished-wipe';
import { gatedStorage } from './write-gate';

// How the user's data comes and goes:
// - Load: `load` reads the text of the store file and lays it over the state. Only then does
//   write-gate.ts let saves through: what is in the state before would replace what is stored. What
//   fails is tried again, until the user is offered a way out.
// - Save: every change of the state asks for one. sealed-file/encrypted-file-storage.ts waits for a
//   quiet moment, has the text made and sealed, and puts it in the file's place in one step. What
//   fails is tried again, and unsaved-changes.ts holds what the user has to know meanwhile.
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

/** Saves what isn't saved yet, without waiting for a quiet moment. Whether all of it is saved now. */
export function saveNow(): Promise<boolean> {
  return flushWrite(STORE_NAME);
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

function quarantinedIn(stored: unknown): number {
  if (!isSnapshotRecord(stored) || !Array.isArray(stored.quarantinedRecords)) return 0;
  return stored.quarantinedRecords.length;
}

/**
 * Lays a stored state over another one. Tells whether the quarantine is too full for its values
 * that can't be read: a save would drop some for good.
 */
function mergePersisted(stored: unknown, base: StoreState): { isQuarantineFull: boolean } {
  const { state, issues } = mergePersistedSnapshot(stored, base, nowIso());
  if (issues.length > 0) {
    reportStoreError(new Error('Stored values were quarantined'), {
      area: 'hydration',
      level: 'warning',
      detail: { event: 'quarantined', count: issues.length },
    });
  }
  unchanged = stored === null ? initialState : state;
  useStore.setState(state, true);
  return { isQuarantineFull: quarantinedIn(stored) + issues.length > MAX_QUARANTINED_RECORDS };
}

async function keepCopyOf(text: string): Promise<void> {
  // An earlier start may have made the copy, and then saved nothing.
  const [newest] = await listSetAsideStores();
  const kept = newest && (await readSetAsideStore(newest.name));
  if (kept?.ok && kept.value === text) return;
  const copy = await setAsideStoreCopy(text, nowIso());
  if (!copy.ok) throw new Error(copy.error);
}

/**
 * One attempt to load. Attempts may overlap, and a slow one may end long after another: what it
 * read must then no longer be laid over what the user has entered since.
 */
async function load(isWanted: () => boolean, base = useStore.getState): Promise<void> {
  const end = onRehydrateStorage();
  try {
    const reading = storage.getItem(STORE_NAME);
    const text = (await finishWipe(reading)) ? null : await reading;
    if (isWanted()) {
      const stored = text === null ? null : storedStateOf(text);
      const current = text === null ? useStore.getState() : base();
      const { isQuarantineFull } = mergePersisted(stored, current);
      isLoaded = true;
      endRestore();
      if (text !== null && isQuarantineFull) {
        setStorePrecondition(() => keepCopyOf(text));
        // Saved at once, or every start would find the same and make another copy.
        unchanged = undefined;
      }
      recordHydration({ type: 'merged' });
      // What changed before this moment was not let through.
      save();
      if (isQuarantineFull) await flushWrite(STORE_NAME);
    }
    end(useStore.getState());
  } catch (error) {
    end(undefined, error);
    retryLater();
  }
}

const RETRY_MS = 5_000;

/** The user reads that the data is still being opened, and may wait for it without a tap. */
function retryLater(): void {
  const failed = hydrationState();
  if (failed.status !== 'failed' || hydrationEscapeOffered(failed)) return;
  clock.after(RETRY_MS, () => {
    // Unless the user has tried meanwhile.
    if (hydrationState() === failed) void load(isFirst);
  });
}

const isFirst = () => !isLoaded;

/** Whether the stored data is loaded; when it is not, tries once to load it. */
export async function ensureHydrated(): Promise<boolean> {
  if (hydrationState().status !== 'ready') await load(isFirst);
  return hydrationState().status === 'ready';
}

/**
 * Puts the stored data in the place of the state, after another file took the store file's place.
 * What an older version didn't store yet starts anew: records of the former data would remain among
 * the restored.
 */
export async function rereadStoredState(): Promise<void> {
  await load(() => true, useStore.getInitialState);
}

useStore.subscribe((state, previous) => {
  const change = reconcileDriveTrips(state, previous);
  if (change) useStore.setState(change);
});

useStore.subscribe(save);

void load(isFirst);
