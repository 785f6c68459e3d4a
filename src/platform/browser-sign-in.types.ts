export type BrowserSignInRequest = {
  /** The page of the account service on which the user signs in. */
  readonly authorizationUrl: string;
  readonly clientId: string;
  readonly scopes: readonly string[];
};

export type BrowserSignInResult =
  | {
      readonly type: 'success';
      /** Exchanged for tokens together with the verifier, which has never left the device. */
      readonly code: string | undefined;
      readonly codeVerifier: string | undefined;
      readonly redirectUri: string;
    }
  | { readonly type: 'error'; readonly message: string | undefined }
  | { readonly type: 'cancelled' };

/** Signs in to an account on its own web page (OAuth 2.0 with PKCE). */
export interface BrowserSignIn {
  signIn(request: BrowserSignInRequest): Promise<BrowserSignInResult>;
}
