import { z } from 'zod';
import { isNetworkPage, NetworkPageError } from '@/domain/server/network-failure';
import { createTurns } from '@/domain/values/turns';
import { browserSignIn } from '@/platform/browser-sign-in';
import { clock } from '@/platform/clock';
import { http } from '@/platform/http';
import { config } from '../config';
import { CALENDAR_REQUEST_LIMITS } from './authorized-fetch';
import {
  deleteOutlookSession,
  readOutlookSession,
  writeOutlookSession,
  type OutlookSession,
} from './outlook-session';

const AUTHORITY = 'https://login.microsoftonline.com/common/oauth2/v2.0';
const { clientId } = config.microsoft;

/** A token that ends within this time is renewed before it is used again. */
const RENEWAL_LEAD_MS = 5 * 60_000;

const TokenReplySchema = z.object({
  access_token: z.string().min(1),
  refresh_token: z.string().min(1).optional(),
  /** In seconds. Without it, the token counts until it is refused. */
  expires_in: z.coerce.number().optional(),
});
type TokenReply = z.infer<typeof TokenReplySchema>;

const TokenErrorSchema = z.object({
  error: z.string(),
  error_description: z.string().optional(),
});

class TokenError extends Error {
  constructor(
    readonly code: string | undefined,
    message: string,
  ) {
    super(message);
  }
}

async function requestTokens(fields: Readonly<Record<string, string>>): Promise<TokenReply> {
  const reply = await http.send(
    {
      url: `${AUTHORITY}/token`,
      method: 'POST',
      headers: { 'content-type': 'application/x-www-form-urlencoded' },
      body: new URLSearchParams({ client_id: clientId, ...fields }).toString(),
    },
    CALENDAR_REQUEST_LIMITS,
  );
  if (isNetworkPage(reply)) {
    reply.close();
    throw new NetworkPageError();
  }
  const text = await reply.text();
  let body: unknown;
  try {
    body = JSON.parse(text);
  } catch {
    // Some proxy's page: neither a token nor a refusal.
  }
  const tokens = TokenReplySchema.safeParse(body).data;
  if (tokens) return tokens;
  const refusal = TokenErrorSchema.safeParse(body).data;
  const message = refusal?.error_description ?? refusal?.error;
  throw new TokenError(refusal?.error, message ?? `Microsoft gave no token (HTTP ${reply.status})`);
}

type AccessToken = { readonly text: string; readonly renewAt: number };

let token: AccessToken | null = null;
let refreshing: Promise<string> | null = null;
/** Counts sign-ins and sign-outs: what was asked for before one must not be kept after it. */
let generation = 0;

function beginGeneration(first: AccessToken | null): void {
  generation += 1;
  token = first;
  refreshing = null;
}

/** The stored session is read and written by one at a time, in the order of the calls. */
const inTurn = createTurns();

/** Throws when no refresh token came, without which the next hour would end the connection. */
function readTokens(reply: TokenReply, scopes: readonly string[]) {
  const { access_token: text, refresh_token: refreshToken, expires_in: seconds } = reply;
  if (refreshToken === undefined) {
    throw new Error('Microsoft did not return a refresh token (is offline_access granted?)');
  }
  const lifetime = seconds === undefined ? Infinity : seconds * 1000 - RENEWAL_LEAD_MS;
  const access: AccessToken = { text, renewAt: clock.now().getTime() + lifetime };
  const session: OutlookSession = { refreshToken, scopes: [...scopes] };
  return { access, session };
}

async function signIn(scopes: readonly string[]): Promise<void> {
  const askedIn = generation;
  const result = await browserSignIn.signIn({
    authorizationUrl: `${AUTHORITY}/authorize`,
    clientId,
    scopes,
  });
  if (result.type === 'error') throw new Error(result.message || 'Microsoft sign-in failed');
  if (result.type !== 'success') throw new Error('Microsoft sign-in was cancelled');
  const { code, codeVerifier, redirectUri } = result;
  if (!code) throw new Error('Microsoft sign-in returned no code');
  if (!codeVerifier) throw new Error('Microsoft sign-in lost its PKCE verifier');

  const reply = await requestTokens({
    grant_type: 'authorization_code',
    code,
    code_verifier: codeVerifier,
    redirect_uri: redirectUri,
    scope: scopes.join(' '),
  });
  const { access, session } = readTokens(reply, scopes);
  await inTurn(async () => {
    if (generation !== askedIn) throw new Error('Microsoft sign-in was cancelled');
    await writeOutlookSession(session);
    if (generation === askedIn) beginGeneration(access);
  });
}

async function refresh(): Promise<string> {
  const askedIn = generation;
  try {
    const session = await inTurn(readOutlookSession);
    if (!session) throw new Error('Outlook is not connected');
    const { refreshToken, scopes } = session;
    const reply = await requestTokens({
      grant_type: 'refresh_token',
      refresh_token: refreshToken,
      scope: scopes.join(' '),
    });
    const next = readTokens(reply, scopes);
    await inTurn(async () => {
      if (generation !== askedIn) return;
      token = next.access;
      await writeOutlookSession(next.session);
    });
    if (generation === askedIn) return next.access.text;
  } catch (error) {
    if (generation === askedIn) throw error;
  }
  // The user has signed in or out meanwhile: only what holds now is of use.
  return getAccessToken();
}

async function getAccessToken(): Promise<string> {
  if (token && clock.now().getTime() < token.renewAt) return token.text;
  if (refreshing) return refreshing;
  const started = refresh().finally(() => {
    if (refreshing === started) refreshing = null;
  });
  refreshing = started;
  return started;
}

/** The Microsoft account whose calendars the app reads. */
export const microsoftAuth = {
  isReady: clientId !== '',
  signIn,
  getAccessToken,

  /** Forgets a token that was refused; a newer one stays. */
  invalidateAccessToken(refused: string): void {
    if (token?.text === refused) token = null;
  },

  async signOut(): Promise<void> {
    beginGeneration(null);
    await inTurn(deleteOutlookSession);
  },
};
