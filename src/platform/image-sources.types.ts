/** A file of the app as an image view takes it. */
export type ImageSource = {
  readonly uri: string;
  /** To be called when nothing shows the image any more. */
  release(): void;
};

export interface ImageSources {
  open(fileUri: string): Promise<ImageSource>;
}
