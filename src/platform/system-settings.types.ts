export interface SystemSettings {
  /** False where the user has to find them alone. */
  readonly canOpen: boolean;
  /** Opens the page on which the user grants or takes back what the app may do. */
  openApp(): Promise<void>;
}
