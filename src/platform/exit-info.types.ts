/** What the system recorded of how earlier processes of the app ended. */
export interface ExitInfo {
  /** At most `limit` records, in any order; none where the system keeps no such records. */
  getExitReasons(limit: number): Promise<readonly unknown[]>;
}
