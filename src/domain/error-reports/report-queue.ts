import { z } from 'zod';
import { OstrelEventSchema, type OstrelEvent } from './collector';
import { ERROR_REPORTING_POLICY, type ErrorReportingPolicy } from './policy';

/** The reports that couldn't be posted yet, and what the next start of the app must know. */
export const ReportQueueSchema = z.object({
  /** Oldest first. Known by identity: a copy of an event is another event. */
  events: z.array(OstrelEventSchema).readonly(),
  /** How many events were lost since that was last reported. */
  dropped: z.int().min(0),
  /** When the app last reported that it started, in milliseconds since the epoch. */
  lastStartReportAt: z.number().optional(),
  /** The newest exit of the app, as the system recorded it, that was looked at. */
  lastExitSeenAt: z.number().optional(),
});
export type ReportQueue = Readonly<z.infer<typeof ReportQueueSchema>>;

export const EMPTY_REPORT_QUEUE: ReportQueue = { events: [], dropped: 0 };

const MAX_SHOWN_COUNT = 999_999;

/** A text that can't be read is an empty queue. */
export function parseReportQueue(text: string | null | undefined): ReportQueue {
  if (!text) return EMPTY_REPORT_QUEUE;
  try {
    return ReportQueueSchema.parse(JSON.parse(text));
  } catch {
    return EMPTY_REPORT_QUEUE;
  }
}

/** A full queue loses its oldest event. */
export function enqueueReport(
  queue: ReportQueue,
  event: OstrelEvent,
  policy: ErrorReportingPolicy = ERROR_REPORTING_POLICY,
): ReportQueue {
  const events = [...queue.events, event];
  const surplus = Math.max(0, events.length - policy.maxQueuedEvents);
  return { ...queue, events: events.slice(surplus), dropped: queue.dropped + surplus };
}

export function expireReports(
  queue: ReportQueue,
  now: number,
  policy: ErrorReportingPolicy = ERROR_REPORTING_POLICY,
): ReportQueue {
  const { maxQueuedAgeMs } = policy;
  const events = queue.events.filter(({ timestamp }) => {
    const age = now - timestamp;
    return age < maxQueuedAgeMs && age >= -maxQueuedAgeMs;
  });
  const expired = queue.events.length - events.length;
  return expired === 0 ? queue : { ...queue, events, dropped: queue.dropped + expired };
}

export function takeReportBatch(
  queue: ReportQueue,
  policy: ErrorReportingPolicy = ERROR_REPORTING_POLICY,
): { readonly batch: readonly OstrelEvent[]; readonly rest: ReportQueue } {
  return {
    batch: queue.events.slice(0, policy.flushBatchSize),
    rest: { ...queue, events: queue.events.slice(policy.flushBatchSize) },
  };
}

/** Removes the very events given, and none that only look the same. */
export function acknowledgeReports(
  queue: ReportQueue,
  delivered: readonly OstrelEvent[],
): ReportQueue {
  const done = new Set(delivered);
  return { ...queue, events: queue.events.filter((event) => !done.has(event)) };
}

export function droppedReportsMessage(queue: ReportQueue): string | null {
  if (queue.dropped <= 0) return null;
  const count = Math.min(queue.dropped, MAX_SHOWN_COUNT);
  return `${count} error reports were dropped before they could be sent`;
}

/** Whether it is time to report again that the app starts. */
export function releaseHealthDue(
  queue: ReportQueue,
  now: number,
  policy: ErrorReportingPolicy = ERROR_REPORTING_POLICY,
): boolean {
  const last = queue.lastStartReportAt;
  return last === undefined || last > now || now - last >= policy.releaseHealthMinIntervalMs;
}
