export interface Appearance {
  /** Draws the system's own parts (pickers, keyboards) in this scheme, whatever the phone's is. */
  override(scheme: 'light' | 'dark' | 'unspecified'): void;
}
