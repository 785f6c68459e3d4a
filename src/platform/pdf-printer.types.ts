export interface PdfPrinter {
  /**
   * Prints a page, given as HTML, and gives the address of its PDF. Null where only the user can
   * save one, in the print dialog: the name is what the dialog proposes, and it has closed then.
   */
  print(html: string, name: string): Promise<string | null>;
}
