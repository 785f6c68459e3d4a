/*
 * Puts Expo's background tasks behind the app's own interface. The name ties the calls together:
 * what `define` stores under it is what runs once `register` has been called with the same name.
 */
import * as BackgroundTask from 'expo-background-task';
import * as TaskManager from 'expo-task-manager';
import type { BackgroundTasks } from './background-tasks.types';

const { BackgroundTaskResult, BackgroundTaskStatus } = BackgroundTask;

export const backgroundTasks: BackgroundTasks = {
  define: (name, run) =>
    TaskManager.defineTask(name, async () =>
      (await run()) ? BackgroundTaskResult.Success : BackgroundTaskResult.Failed,
    ),
  isAvailable: async () =>
    (await BackgroundTask.getStatusAsync()) === BackgroundTaskStatus.Available,
  isRegistered: (name) => TaskManager.isTaskRegisteredAsync(name),
  register: (name, minimumInterval) => BackgroundTask.registerTaskAsync(name, { minimumInterval }),
  unregister: (name) => BackgroundTask.unregisterTaskAsync(name),
  // Goes through the task manager, and so ends every task registered there.
  unregisterAll: () => TaskManager.unregisterAllTasksAsync(),
};
