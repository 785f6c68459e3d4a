/** Whether the phone was offline, or the server out of reach, rather than something being wrong. */
export function isNetworkFailure(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  return hasTimedOut(error) || (error instanceof TypeError && /network/i.test(error.message));
}

/** Whether a request was given up because nothing came for too long. */
export function hasTimedOut(error: unknown): boolean {
  return error instanceof Error && error.name === 'AbortError';
}
