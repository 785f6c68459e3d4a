/*
 * Checks which recorded exits become reports and which time is remembered as the newest seen.
 * Records are placed around a fixed NOW, with offsets of a few milliseconds or exactly a week, so
 * that the boundaries themselves are tested.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '../dates/durations';
import { nativeExitReports, parseNativeExitRecords } from './native-exits';

const WEEK = 7 * DAY_MS;
const NOW = 100 * WEEK;

/**
 * Reason 5 is a crash in native code, so a plain exit is one worth a report.
 */
const exit = (timestamp: number, reason = 5, more = {}) => ({ reason, timestamp, ...more });

test('reports the three newest crashes once, and what they were', () => {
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
  // The exit at NOW has reason 10 and yields no report, yet it still moves the mark. The crash at
  // NOW - 4 was cut by the limit of three and, being older than the mark, isn't reported later.
  expect(newestAt).toBe(NOW);
  expect(nativeExitReports(records, newestAt, NOW + 5)).toEqual({ reports: [], newestAt });
});

test('looks back a week when no exit was seen, and takes 0 for a time', () => {
  // The first lies exactly on the threshold, which is exclusive, so only the second counts.
  const records = [exit(NOW - WEEK), exit(NOW - WEEK + 1)];
  expect(nativeExitReports(records, undefined, NOW).reports).toHaveLength(1);
  expect(nativeExitReports(records, 0, NOW).reports).toHaveLength(2);
  expect(nativeExitReports([], undefined, NOW).newestAt).toBeUndefined();
});

test('is not silenced by a run with the date in the future', () => {
  const records = [exit(NOW - 1), exit(NOW + WEEK)];
  const { reports, newestAt } = nativeExitReports(records, NOW + WEEK, NOW);
  expect(reports).toHaveLength(1);
  expect(newestAt).toBe(NOW - 1);
});
