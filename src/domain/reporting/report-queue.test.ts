/*
 * Tests a bounded queue of error events, and the reading of native exit records into reports. The
 * queue functions hand on a queue value from step to step: events are added, expired, taken as a
 * batch and, once delivered, acknowledged, while `dropped` counts those lost to overflow or age.
 * The time is passed in as `NOW`, so limits can be checked to the millisecond.
 */
import { expect, test } from 'vitest';
import type { OstrelEvent } from './collector';
import { nativeExitReports, parseNativeExitRecords } from './native-exits';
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

const WEEK = 7 * 24 * 3_600_000;
const NOW = 100 * WEEK;

/**
 * Each call gives a new object with equal content, which lets the tests tell identity from
 * equality.
 */
const event = (timestamp = NOW, message = 'x'): OstrelEvent => ({
  message,
  level: 'error',
  timestamp,
});

const queueOf = (count: number) =>
  Array.from({ length: count }, () => event()).reduce(
    (queue, next) => enqueueReport(queue, next),
    EMPTY_REPORT_QUEUE,
  );

test('loses the oldest event of a full queue, and counts it', () => {
  // Fifty events just fit. The next one pushes out the first, so the former second event leads the
  // queue.
  const full = queueOf(50);
  const next = enqueueReport(full, event());
  expect(next.events).toHaveLength(50);
  expect(next.events[0]).toBe(full.events[1]);
  expect(next.dropped).toBe(1);
});

test('removes the delivered events themselves, not their doubles, after other changes too', () => {
  const { batch } = takeReportBatch(queueOf(25));
  expect(batch).toHaveLength(20);
  // Twenty delivered events and two equal doubles are queued. The event added next is a week old
  // and expires at once, leaving 22, of which acknowledging takes 20. Comparing by content would
  // remove the doubles as well.
  const queue = { ...EMPTY_REPORT_QUEUE, events: [...batch, event(), event()] };
  const changed = expireReports(enqueueReport(queue, event(NOW - WEEK)), NOW);
  expect(acknowledgeReports(changed, batch).events).toHaveLength(2);
});

test('expires events after a week, also such as come from the future', () => {
  // The limits differ by a millisecond: an event exactly a week old is gone, one exactly a week
  // ahead still stays.
  const times = [NOW - WEEK, NOW - WEEK + 1, NOW + WEEK, NOW + WEEK + 1];
  const queue = { ...EMPTY_REPORT_QUEUE, events: times.map((time) => event(time)) };
  const live = expireReports(queue, NOW);
  expect(live.events.map(({ timestamp }) => timestamp)).toEqual([times[1], times[2]]);
  expect(live.dropped).toBe(2);
});

test('reads a damaged queue as an empty one', () => {
  const stored = { events: [event()], dropped: 3, lastStartReportAt: 0 };
  expect(parseReportQueue(JSON.stringify(stored))).toEqual(stored);
  // The last text holds an event without a `timestamp`; one bad event discards the whole queue.
  for (const text of [null, '', '{', '{"events":[{"message":"x","level":"error"}],"dropped":0}']) {
    expect(parseReportQueue(text)).toEqual(EMPTY_REPORT_QUEUE);
  }
});

test('tells how many reports were dropped', () => {
  expect(droppedReportsMessage(EMPTY_REPORT_QUEUE)).toBeNull();
  // The number in the message stops at 999999, however many were dropped.
  expect(droppedReportsMessage({ events: [], dropped: 1_234_567 })).toBe(
    '999999 error reports were dropped before they could be sent',
  );
});

// The pause is 15 minutes, or 900,000 ms: due at exactly that age, not a millisecond earlier. A
// start in the future, as after the clock was set back, does not hold reporting up.
test.each([
  [undefined, true],
  [0, true],
  [NOW - 900_000, true],
  [NOW - 899_999, false],
  [NOW + 60_000, true],
])('after a start reported at %s, reporting this one is due: %s', (lastStartReportAt, due) => {
  expect(releaseHealthDue({ ...EMPTY_REPORT_QUEUE, lastStartReportAt }, NOW)).toBe(due);
});

const exit = (timestamp: number, reason = 5, more = {}) => ({ reason, timestamp, ...more });

test('reports the three newest crashes once, and what they were', () => {
  // The records come unsorted and the reports newest first. `NOW - 4` is the fourth crash and
  // falls out, and the text entry is skipped. The exit with reason 10 gives no report, yet it
  // moves `newestAt` to `NOW`. A blank description gives way to a standard message.
  const records = parseNativeExitRecords([
    exit(NOW - 4),
    'no record',
    exit(NOW - 1, 6, { description: '  ', trace: 'main\nat ann@clinic.org' }),
    exit(NOW - 3, 4, { description: ' Out of memory ' }),
    exit(NOW - 2),
    exit(NOW, 10),
  ]);
  const { reports, newestAt } = nativeExitReports(records, undefined, NOW);
  expect(reports).toEqual([
    {
      level: 'error',
      report: {
        errorType: 'ANR',
        message: 'The app stopped responding (ANR)',
        stack: 'main\nat [email]',
      },
    },
    {
      level: 'fatal',
      report: {
        errorType: 'NativeCrashNative',
        message: 'The app crashed in native code (C/C++)',
      },
    },
    { level: 'fatal', report: { errorType: 'NativeCrash', message: 'Out of memory' } },
  ]);
  expect(newestAt).toBe(NOW);
  expect(nativeExitReports(records, newestAt, NOW + 5)).toEqual({ reports: [], newestAt });
});

test('looks back a week when no exit was seen, and takes 0 for a time', () => {
  const records = [exit(NOW - WEEK), exit(NOW - WEEK + 1)];
  expect(nativeExitReports(records, undefined, NOW).reports).toHaveLength(1);
  // 0 is a real time before both exits, so only `undefined` may start the look back of a week.
  expect(nativeExitReports(records, 0, NOW).reports).toHaveLength(2);
  expect(nativeExitReports([], undefined, NOW).newestAt).toBeUndefined();
});

test('is not silenced by a run with the date in the future', () => {
  const records = [exit(NOW - 1), exit(NOW + WEEK)];
  // Taken as it stands, the last seen time would hide every exit for a week. The exit dated ahead
  // is not reported either, and `newestAt` falls back to `NOW - 1`.
  const { reports, newestAt } = nativeExitReports(records, NOW + WEEK, NOW);
  expect(reports).toHaveLength(1);
  expect(newestAt).toBe(NOW - 1);
});
