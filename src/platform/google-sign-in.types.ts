export type GoogleSignInOptions = {
  readonly scopes: readonly string[];
  /** An empty id is none, as the next. */
  readonly webClientId: string;
  readonly iosClientId: string;
};

/** The Google account that the user signed in with on this phone. */
export interface GoogleSignIn {
  /** False where the system has no Google accounts. All else then rejects. */
  readonly available: boolean;
  /** Comes before everything else, once in every process. */
  configure(options: GoogleSignInOptions): void;
  /**
   * Lets the user choose an account. Gives its e-mail address, or null when they changed their
   * mind.
   */
  signIn(): Promise<string | null>;
  /** Takes one call at a time: another one makes the first fail. */
  accessToken(): Promise<string>;
  forgetAccessToken(token: string): Promise<void>;
  revokeAccess(): Promise<void>;
  signOut(): Promise<void>;
}
