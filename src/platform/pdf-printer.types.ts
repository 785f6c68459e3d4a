export interface PdfPrinter {
  /** Whether it can write files by itself. Elsewhere only the user can, in the print dialog. */
  readonly writesFiles: boolean;
  /**
   * Prints a page, given as HTML, to a PDF at `uri`. Where it writes no files, it opens the print
   * dialog, which proposes that name, and resolves when the dialog has closed. A phone refuses a page
   * that is too large, in words for the user.
   */
  print(html: string, uri: string): Promise<void>;
}
