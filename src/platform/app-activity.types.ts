export type AppActivityState = 'active' | 'background';

/** Whether the app is in front of the user. */
export interface AppActivity {
  current(): AppActivityState;
  /** Calls the listener on every change; gives the function that ends it. */
  subscribe(listener: (state: AppActivityState) => void): () => void;
}
