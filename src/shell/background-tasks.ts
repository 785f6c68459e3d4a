import { BACKGROUND_SYNC_TASK } from '@/domain/storage/storage-names';
import { backgroundTasks } from '@/platform/background-tasks';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { runBackgroundSync } from './background-sync';

const { current, legacy } = BACKGROUND_SYNC_TASK;

const MINIMUM_MINUTES = 180;

/** Belongs into the app's entry: the phone may start the app for a task and never draw anything. */
export function defineBackgroundTasks(): void {
  // Not the function itself, which would load all that it needs with every start of the app.
  backgroundTasks.define(current, () => runBackgroundSync());
  // An update may come before the task of the former version is unregistered.
  backgroundTasks.define(legacy, async () => true);
}

export async function registerBackgroundSync(): Promise<void> {
  if (!(await backgroundTasks.isAvailable())) return;
  // Registered anew, it would wait for hours again.
  if (!(await backgroundTasks.isRegistered(current))) {
    await backgroundTasks.register(current, MINIMUM_MINUTES);
  }
  await unregisterLegacy().catch(
    reportHandledAs('backgroundTask', { level: 'warning', detail: { task: 'unregisterLegacy' } }),
  );
}

async function unregisterLegacy(): Promise<void> {
  if (await backgroundTasks.isRegistered(legacy)) await backgroundTasks.unregister(legacy);
}
