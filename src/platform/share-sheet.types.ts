export type ShareFileOptions = {
  readonly mimeType: string;
  readonly dialogTitle: string;
};

export interface ShareSheet {
  available(): Promise<boolean>;
  /** Resolves when the sheet has closed, whether or not the file was sent. */
  shareFile(uri: string, options: ShareFileOptions): Promise<void>;
}
