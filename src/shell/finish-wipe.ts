import { setWipe } from '@/store/unfinished-wipe';

/** Belongs into the app's entry: the phone may start the app for a task and never draw anything. */
export function finishCutShortWipe(): void {
  setWipe(async () => {
    const { wipeDevice } = await import('@/services/deletion/wipe-device');
    await wipeDevice();
  });
}
