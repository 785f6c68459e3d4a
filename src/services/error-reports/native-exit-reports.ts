import { nativeExitReports, parseNativeExitRecords } from '@/domain/error-reports/native-exits';
import { exitInfo } from '@/platform/exit-info';
import { config } from '../config';

const MAX_RECORDS = 8;

/** The system's records of crashes that no script could report. Never rejects. */
export async function nativeExitReportsSince(
  lastSeenAt: number | undefined,
  now: number,
): Promise<ReturnType<typeof nativeExitReports>> {
  const nothing = { reports: [], newestAt: lastSeenAt };
  if (!config.errorReporting.nativeCrashReports) return nothing;
  try {
    const records = parseNativeExitRecords(await exitInfo.getExitReasons(MAX_RECORDS));
    return nativeExitReports(records, lastSeenAt, now);
  } catch {
    return nothing;
  }
}
