export interface Splash {
  /** Keeps the splash screen up until `hide` is called. Call it before the first render. */
  keep(): void;
  hide(): void;
}
