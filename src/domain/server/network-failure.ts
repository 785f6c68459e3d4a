/** Whether the phone was offline, or the server out of reach, rather than something being wrong. */
export function isNetworkFailure(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  return hasTimedOut(error) || (error instanceof TypeError && /network/i.test(error.message));
}

/** Whether a request was given up because nothing came for too long. */
export function hasTimedOut(error: unknown): boolean {
  return error instanceof Error && error.name === 'AbortError';
}

export const NETWORK_PAGE_MESSAGE =
  'This network answered in place of the server. On guest Wi-Fi, sign in there first, then try again.';

/** The network has answered by itself. One of `isNetworkFailure`, whose message is for the user. */
export class NetworkPageError extends TypeError {
  constructor() {
    super(NETWORK_PAGE_MESSAGE);
  }
}

/**
 * Whether a reply is the page of a guest Wi-Fi or a web filter. What the app asks never answers with
 * one. A proxy's page about a request that is too large, or a server that is down, tells the truth.
 */
export function isNetworkPage({
  status,
  header,
}: {
  readonly status: number;
  header(name: string): string | null;
}): boolean {
  // It means that the network asks for a sign-in, and no server says so.
  if (status === 511) return true;
  const isPage = /^\s*text\/html\b/i.test(header('content-type') ?? '');
  return isPage && (status < 400 || status === 401 || status === 403);
}
