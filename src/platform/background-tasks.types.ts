/** The phone's scheduler, which now and then starts the app for a task without drawing anything. */
export interface BackgroundTasks {
  /**
   * Says what a task does; `run` tells whether it succeeded. To be called while the app's entry
   * loads, since nothing else runs before the phone delivers the task.
   */
  define(name: string, run: () => Promise<boolean>): void;
  /** False where the user or the system allows no background work. */
  isAvailable(): Promise<boolean>;
  isRegistered(name: string): Promise<boolean>;
  /** The phone decides when the task runs, and never more often than this. */
  register(name: string, minimumMinutes: number): Promise<void>;
  unregister(name: string): Promise<void>;
  unregisterAll(): Promise<void>;
}
