/*
 * Checks the queue of unsent reports: its size limit, expiry, removal after delivery, reading back
 * from text, and the two questions asked of it. The functions return new queues but keep the event
 * objects, and several tests depend on that identity.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '../dates/durations';
import type { OstrelEvent } from './collector';
import {
  acknowledgeReports,
  droppedReportsMessage,
  EMPTY_REPORT_QUEUE,
  enqueueReport,
  expireReports,
  parseReportQueue,
  releaseHealthDue,
  takeReportBatch,
} from './report-queue';

const WEEK = 7 * DAY_MS;
const NOW = 100 * WEEK;

const event = (timestamp = NOW, message = 'x'): OstrelEvent => ({
  message,
  level: 'error',
  timestamp,
});

/**
 * Makes a new object for each place, so the events look alike but are all different ones.
 */
const queueOf = (count: number) =>
  Array.from({ length: count }, () => event()).reduce(
    (queue, next) => enqueueReport(queue, next),
    EMPTY_REPORT_QUEUE,
  );

test('loses the oldest event of a full queue, and counts it', () => {
  const full = queueOf(50);
  const next = enqueueReport(full, event());
  expect(next.events).toHaveLength(50);
  expect(next.events[0]).toBe(full.events[1]);
  expect(next.dropped).toBe(1);
});

// Of 25 events, 20 are taken. Two doubles and one expired event join them; expiry removes the
// latter, and acknowledging the batch by identity leaves the two doubles. Comparing by content
// would leave none.
test('removes the delivered events themselves, not their doubles, after other changes too', () => {
  const { batch } = takeReportBatch(queueOf(25));
  expect(batch).toHaveLength(20);
  const queue = { ...EMPTY_REPORT_QUEUE, events: [...batch, event(), event()] };
  const changed = expireReports(enqueueReport(queue, event(NOW - WEEK)), NOW);
  expect(acknowledgeReports(changed, batch).events).toHaveLength(2);
});

test('expires events after a week, also such as come from the future', () => {
  // An age of exactly a week is too old, while exactly a week ahead is still kept; one millisecond
  // further is not.
  const times = [NOW - WEEK, NOW - WEEK + 1, NOW + WEEK, NOW + WEEK + 1];
  const queue = { ...EMPTY_REPORT_QUEUE, events: times.map((time) => event(time)) };
  const live = expireReports(queue, NOW);
  expect(live.events.map(({ timestamp }) => timestamp)).toEqual([times[1], times[2]]);
  expect(live.dropped).toBe(2);
});

test('reads a damaged queue as an empty one', () => {
  const stored = { events: [event()], dropped: 3, lastStartReportAt: 0 };
  expect(parseReportQueue(JSON.stringify(stored))).toEqual(stored);
  // The last text is valid JSON, but its event lacks a timestamp, and one bad event empties the
  // whole queue.
  for (const text of [null, '', '{', '{"events":[{"message":"x","level":"error"}],"dropped":0}']) {
    expect(parseReportQueue(text)).toEqual(EMPTY_REPORT_QUEUE);
  }
});

test('tells how many reports were dropped', () => {
  expect(droppedReportsMessage(EMPTY_REPORT_QUEUE)).toBeNull();
  expect(droppedReportsMessage({ events: [], dropped: 1_234_567 })).toBe(
    '999999 error reports were dropped before they could be sent',
  );
});

// The interval is 15 minutes, or 900,000 ms, and counts as over when exactly reached. A last start
// in the future is due as well, or a clock set back would hold the report up.
test.each([
  [undefined, true],
  [0, true],
  [NOW - 900_000, true],
  [NOW - 899_999, false],
  [NOW + 60_000, true],
])('after a start reported at %s, reporting this one is due: %s', (lastStartReportAt, due) => {
  expect(releaseHealthDue({ ...EMPTY_REPORT_QUEUE, lastStartReportAt }, NOW)).toBe(due);
});
