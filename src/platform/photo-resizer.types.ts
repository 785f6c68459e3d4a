export interface PhotoResizer {
  /** The photo at the address as a JPEG that is at most so many pixels high, in base64. */
  jpegBase64(uri: string, maxHeight: number): Promise<string>;
}
