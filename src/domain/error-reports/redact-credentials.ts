// The part after the first run is optional, so that a run that merely begins like a token is
// passed over at once. Otherwise a long text made of such beginnings would take minutes.
const WEB_TOKEN = /\beyJ[A-Za-z0-9_-]+(\.[A-Za-z0-9_-]+\.[A-Za-z0-9_-]*)?/g;
const AUTHORIZATION = /\b(bearer|basic)\s+[A-Za-z0-9_.~+/=-]+/gi;
const NAMED_SECRET =
  /\b((?:token|secret|password|passwd|authorization|signature|nonce|api[_-]?key)["']?\s*[:=]\s*["']?)[^\s"'&,;}]+/gi;
const OPAQUE_RUN = /[A-Za-z0-9_-]{24,}/g;
/** A UUID, or one with a prefix that names the kind of record. */
const RECORD_ID = /^([a-z_]*_)?[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** Masks what could open an account to whoever reads the text. Ids of records stay readable. */
export function redactCredentials(text: string): string {
  return text
    .replace(WEB_TOKEN, (run, rest: string | undefined) => (rest ? '[token]' : run))
    .replace(AUTHORIZATION, '$1 [redacted]')
    .replace(NAMED_SECRET, '$1[redacted]')
    .replace(OPAQUE_RUN, (run) => (isOpaque(run) ? '[token]' : run));
}

function isOpaque(run: string): boolean {
  return /[0-9]/.test(run) && /[A-Za-z]/.test(run) && !RECORD_ID.test(run);
}
