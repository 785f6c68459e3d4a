export type Mail = {
  readonly to?: string;
  readonly subject: string;
  readonly body: string;
  /** The address of a file to attach, where the mail app takes one. */
  readonly attachment?: string;
  /** The same e-mail as a "mailto:" address. */
  readonly url: string;
};

export interface MailApp {
  /** Whether an e-mail can bring a file along. */
  readonly takesFiles: boolean;
  /**
   * Opens the user's mail app with the e-mail filled in, and resolves when they are back. Whether it
   * was sent is not to be learned. False when there is no mail app.
   */
  open(mail: Mail): Promise<boolean>;
}
