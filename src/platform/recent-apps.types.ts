export interface RecentApps {
  /** Keeps what the app shows out of the list of recent apps, until it is called with false. */
  setPictureHidden(hidden: boolean): Promise<void>;
}
