import { clamp } from '../../values/clamp';
import { CALENDAR_POLICY, type ConnectionBackoffPolicy } from '../policy';

/** More doublings than this change nothing: every cap lies far below. */
const MAX_DOUBLINGS = 40;

/**
 * How long a failing source waits before its next run: doubled with each attempt up to the cap,
 * then placed by `jitter` (0 to 1) between half and all of it, so that phones that failed
 * together don't come back together.
 */
export function backoffDelayMs(
  attempt: number,
  jitter: number,
  policy: ConnectionBackoffPolicy = CALENDAR_POLICY.sync.backoff,
): number {
  const doublings = clamp(Math.floor(attempt) - 1, 0, MAX_DOUBLINGS);
  const full = Math.min(policy.capMs, policy.baseMs * 2 ** doublings);
  return Math.round(full / 2 + clamp(jitter, 0, 1) * (full / 2));
}
