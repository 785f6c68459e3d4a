type Point = { readonly x: number; readonly y: number };

/**
 * A line as the recogniser finds it. What a receipt prints in one line is often several of these.
 */
export type TextPiece = {
  readonly text: string;
  /** Where it stands on the photo: from the start of its upper edge around, as one reads it. */
  readonly corners: readonly Point[];
};

export interface TextRecognition {
  readonly supported: boolean;
  /**
   * Reads a photo, in any order of its pieces. Nothing of it leaves the device. Rejects as a request
   * does, with the type error "Network request failed", where reading first needs a network.
   */
  read(imageUri: string): Promise<readonly TextPiece[]>;
}
