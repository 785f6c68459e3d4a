/*
 * Signs in through a popup window, using OAuth with PKCE. `signIn` opens the window, sends it to
 * the account service and waits in `answerFrom` until the answer arrives over a broadcast channel
 * or the window is closed. The random `state` ties the answer to this sign-in.
 */
import type { BrowserSignIn, BrowserSignInRequest } from './browser-sign-in.types';
import { crypto } from './crypto';
import { SIGN_IN_CHANNEL, SIGN_IN_PATH } from './sign-in-return';

const CLOSED_CHECK_MS = 500;

function base64Url(bytes: Uint8Array): string {
  // Base64 uses three characters that have a meaning of their own in a query: the bytes 251 and
  // 255 give “+/8=”, which becomes “-_8”.
  const text = btoa(String.fromCharCode(...bytes));
  return text.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

/** What the window brings back, or null when the user closed it. */
function answerFrom(page: Window, state: string): Promise<URLSearchParams | null> {
  return new Promise((resolve) => {
    const channel = new BroadcastChannel(SIGN_IN_CHANNEL);
    // Both ways out pass through here, so neither the timer nor the channel outlives the wait.
    // `closedCheck` is set further down, but before any message can be delivered.
    const end = (answer: URLSearchParams | null) => {
      clearInterval(closedCheck);
      channel.close();
      resolve(answer);
    };
    channel.addEventListener('message', ({ data }) => {
      const answer = new URLSearchParams(String(data));
      // All tabs of the site share the channel. An answer with another state is passed over, and
      // the wait goes on.
      if (answer.get('state') === state) end(answer);
    });
    // The window closes right after it has answered: the answer may still be on its way.
    let wasClosed = false;
    const closedCheck = setInterval(() => {
      // Seen closed at one check, the window has until the next: closed at 500 ms, the sign-in
      // ends as cancelled at 1000 ms.
      if (wasClosed) end(null);
      wasClosed = page.closed;
    }, CLOSED_CHECK_MS);
  });
}

async function signIn({ authorizationUrl, clientId, scopes }: BrowserSignInRequest) {
  // First of all: browsers let a page open windows only right after a tap.
  const page = window.open('', '_blank', 'popup,width=500,height=650');
  if (!page) throw new Error('The browser blocked the sign-in window');

  const codeVerifier = base64Url(crypto.randomBytes(32));
  const state = base64Url(crypto.randomBytes(16));
  // The address carries just this hash. The verifier itself goes back to the caller, who needs it
  // to exchange the code.
  const challenge = await crypto.sha256(new TextEncoder().encode(codeVerifier));
  const redirectUri = `${window.location.origin}${SIGN_IN_PATH}`;
  const query = new URLSearchParams({
    client_id: clientId,
    response_type: 'code',
    redirect_uri: redirectUri,
    scope: scopes.join(' '),
    state,
    code_challenge: base64Url(challenge),
    code_challenge_method: 'S256',
    prompt: 'select_account',
  });
  page.location.href = `${authorizationUrl}?${query}`;

  const answer = await answerFrom(page, state);
  if (!answer) return { type: 'cancelled' } as const;
  if (answer.has('error')) {
    const message = answer.get('error_description') ?? answer.get('error') ?? undefined;
    return { type: 'error', message } as const;
  }
  return {
    type: 'success',
    code: answer.get('code') ?? undefined,
    codeVerifier,
    redirectUri,
  } as const;
}

export const browserSignIn: BrowserSignIn = { signIn };
