export interface Mouse {
  /**
   * For the end of a drag: a mouse that lets go clicks what it has dragged, where a finger on a
   * phone does not. That click then does nothing.
   */
  ignoreClickAfterDrag(): void;
}
