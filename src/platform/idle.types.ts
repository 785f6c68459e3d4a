export interface Idle {
  /**
   * Resolves when all that waits has had its turn, touches first. Long work that awaits this now
   * and then doesn't freeze the screen.
   */
  next(): Promise<void>;
}
