export interface EngineTimeZone {
  /**
   * Has all dates reckoned in the time zone that the phone is in by now. Where that takes a restart
   * of the app, nothing after this call runs.
   */
  adopt(): Promise<void>;
}
