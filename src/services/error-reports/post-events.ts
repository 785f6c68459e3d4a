import {
  buildEnvelopeBody,
  redactEvent,
  truncateEvent,
  type OstrelEvent,
  type OstrelTarget,
} from '@/domain/error-reports/collector';
import { isNetworkPage } from '@/domain/server/network-failure';
import { http } from '@/platform/http';

const INGEST_PATH = '/api/ingest';
const POST_TIMEOUT_MS = 10_000;

/** "retry" when the collector may take the same events later; "rejected" when it never will. */
export type PostResult = 'sent' | 'retry' | 'rejected';

function resultOf(status: number): PostResult {
  if (status >= 200 && status < 300) return 'sent';
  return status === 429 || status >= 500 ? 'retry' : 'rejected';
}

/**
 * Posts to the collector, and not through the client of the app's server: that one reports its own
 * failures, and would report this one's for ever.
 */
export async function postEvents(
  target: OstrelTarget,
  events: readonly OstrelEvent[],
): Promise<PostResult> {
  try {
    const safe = events.map((event) => truncateEvent(redactEvent(event)));
    const reply = await http.send(
      {
        method: 'POST',
        url: `${target.endpoint}${INGEST_PATH}`,
        // Browsers ask the collector first before they post anything but plain text.
        headers: { 'content-type': 'text/plain;charset=UTF-8' },
        body: buildEnvelopeBody(target.key, safe),
      },
      { silence: POST_TIMEOUT_MS },
    );
    reply.close();
    return isNetworkPage(reply) ? 'retry' : resultOf(reply.status);
  } catch {
    return 'retry';
  }
}
