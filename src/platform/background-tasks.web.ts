import type { BackgroundTasks } from './background-tasks.types';

/** A closed page does nothing, as a phone that allows no background work. */
export const backgroundTasks: BackgroundTasks = {
  define() {},
  isAvailable: async () => false,
  isRegistered: async () => false,
  async register() {},
  async unregister() {},
  async unregisterAll() {},
};
