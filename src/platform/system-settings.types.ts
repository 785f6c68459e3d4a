export interface SystemSettings {
  /** Opens the page on which the user grants or takes back what the app may do. */
  openApp(): Promise<void>;
}
