export interface BackButton {
  /** Has the system's back button do this instead of leaving the screen, until that is ended. */
  take(onPress: () => void): () => void;
}
