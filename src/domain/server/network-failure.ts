/** Whether the phone was offline, or the server out of reach, rather than something being wrong. */
export function isNetworkFailure(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  return (
    error.name === 'AbortError' || (error instanceof TypeError && /network/i.test(error.message))
  );
}
