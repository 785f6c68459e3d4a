import type { RestoreRefusal } from '@/domain/storage/set-aside';
import { nowIso } from '@/platform/clock';
import { storeReachable } from '../sealed-file/encrypted-file-storage';
import { restoreSetAsideStore } from '../sealed-file/set-aside';
import { rereadStoredState, useStore } from '../store';

/** "restored-unloaded" says that the app shows the data only when it starts again. */
export type RestoreOutcome = 'restored' | 'restored-unloaded' | RestoreRefusal | 'failed';

/** Switches the app to the data of a set-aside copy. The data in use becomes a copy in turn. */
export async function restoreCopy(name: string): Promise<RestoreOutcome> {
  const restored = await restoreSetAsideStore(name, nowIso());
  if (!restored.ok) return restored.error;
  const { cloudBackup: present } = useStore.getState();
  await rereadStoredState();
  if (!storeReachable()) return 'restored-unloaded';
  // Backup was perhaps set up only after the copy was made, and must not end unnoticed. What is
  // carried along for newer versions belongs to the copy's records.
  if (present.enabled) {
    useStore.setState(({ cloudBackup: { passthrough } }) => ({
      cloudBackup: { ...present, passthrough },
    }));
  }
  return 'restored';
}
