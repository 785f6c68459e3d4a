import type { OstrelEvent } from '@/domain/error-reports/collector';
import {
  acknowledgeReports,
  EMPTY_REPORT_QUEUE,
  enqueueReport,
  expireReports,
  parseReportQueue,
  type ReportQueue,
} from '@/domain/error-reports/report-queue';
import { clock } from '@/platform/clock';
import { keyValue } from '@/platform/key-value';

const QUEUE_NAME = 'velno.errorReportQueue.v1';

/** The queue as it is; the stored text only follows it. */
let queue = EMPTY_REPORT_QUEUE;
let loading: Promise<void> | undefined;
let lastWrite: Promise<void> = Promise.resolve();
let clearedAt = Number.NEGATIVE_INFINITY;

function load(): Promise<void> {
  loading ??= keyValue.get(QUEUE_NAME).then(
    (text) => {
      queue = parseReportQueue(text);
    },
    // The next write replaces a text that can't be read.
    () => undefined,
  );
  return loading;
}

/** Writes one after another, so that an older queue never replaces a newer one. */
function write(run: () => Promise<void>): Promise<void> {
  lastWrite = lastWrite.then(run).catch(() => undefined);
  return lastWrite;
}

/** Never rejects: what can't be written is still in the queue of this run of the app. */
async function change(next: (queue: ReportQueue) => ReportQueue): Promise<ReportQueue> {
  await load();
  queue = next(queue);
  const text = JSON.stringify(queue);
  await write(() => keyValue.set(QUEUE_NAME, text));
  return queue;
}

export function readQueue(now: number): Promise<ReportQueue> {
  return change((held) => expireReports(held, now));
}

export function queueEvent(event: OstrelEvent): Promise<ReportQueue> {
  return change((held) => (event.timestamp < clearedAt ? held : enqueueReport(held, event)));
}

export function acknowledgeEvents(events: readonly OstrelEvent[]): Promise<ReportQueue> {
  return change((held) => acknowledgeReports(held, events));
}

export function countDropped(count: number): Promise<ReportQueue> {
  return change((held) => ({ ...held, dropped: Math.max(0, held.dropped + count) }));
}

export function patchQueue(fields: Partial<ReportQueue>): Promise<ReportQueue> {
  return change((held) => ({ ...held, ...fields }));
}

export function discardQueuedEvents(): Promise<ReportQueue> {
  return patchQueue({ events: [], dropped: 0 });
}

/**
 * Empties the queue for good, when all data is deleted. Removing the stored text alone would not
 * do: the next report would write the old events back, and an event that is being posted would come
 * back when that fails. Resolves behind all earlier writes.
 */
export async function clearReportQueue(): Promise<void> {
  clearedAt = clock.now().getTime();
  await load();
  queue = EMPTY_REPORT_QUEUE;
  await write(() => keyValue.remove(QUEUE_NAME));
}
