export type ShareFileOptions = {
  readonly mimeType: string;
  readonly dialogTitle: string;
};

export interface ShareSheet {
  available(): Promise<boolean>;
  /** Resolves when the sheet has closed, whether or not the file was sent. */
  shareFile(uri: string, options: ShareFileOptions): Promise<void>;
  /**
   * Android calls a text shared as soon as the sheet opens. Where texts can't be shared, it is
   * copied. Browsers do either only shortly after a press, and reject it otherwise.
   */
  shareText(text: string, title: string): Promise<'shared' | 'copied'>;
}
