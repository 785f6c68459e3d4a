import { z } from 'zod';
import { EventLevelSchema, type EventLevel } from './collector';
import { ERROR_REPORTING_POLICY, type ErrorReportingPolicy } from './policy';
import { ErrorReportSchema, scrubReport } from './scrub-error';

/** How the system says that a process of the app ended. */
export const NativeExitRecordSchema = z.object({
  reason: z.int(),
  /** Milliseconds since the epoch. */
  timestamp: z.number(),
  description: z.string().optional(),
  importance: z.int().optional(),
  status: z.int().optional(),
  /** The stacks of its threads, when the system kept them. */
  trace: z.string().optional(),
});
export type NativeExitRecord = Readonly<z.infer<typeof NativeExitRecordSchema>>;

/** A native exit, ready to be sent. */
export const NativeExitReportSchema = z.object({
  report: ErrorReportSchema,
  level: EventLevelSchema,
});
export type NativeExitReport = Readonly<z.infer<typeof NativeExitReportSchema>>;

/** Android's codes of the reasons that are worth a report. */
export const NATIVE_EXIT_REASONS = { crash: 4, crashNative: 5, anr: 6 } as const;

const MAX_NATIVE_EXIT_REPORTS = 3;

type ExitKind = {
  readonly errorType: string;
  readonly message: string;
  readonly level: EventLevel;
};

const EXIT_KINDS: ReadonlyMap<number, ExitKind> = new Map([
  [
    NATIVE_EXIT_REASONS.crash,
    {
      errorType: 'NativeCrash',
      message: 'The app crashed in native code (Java/Kotlin)',
      level: 'fatal',
    },
  ],
  [
    NATIVE_EXIT_REASONS.crashNative,
    {
      errorType: 'NativeCrashNative',
      message: 'The app crashed in native code (C/C++)',
      level: 'fatal',
    },
  ],
  [
    NATIVE_EXIT_REASONS.anr,
    { errorType: 'ANR', message: 'The app stopped responding (ANR)', level: 'error' },
  ],
]);

/** Leaves out entries that are no exit records. */
export function parseNativeExitRecords(value: unknown): readonly NativeExitRecord[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((entry) => NativeExitRecordSchema.safeParse(entry).data ?? []);
}

/** Reports of the exits not looked at before, newest first, and the time of the newest of all. */
export function nativeExitReports(
  records: readonly NativeExitRecord[],
  lastSeenAt: number | undefined,
  now: number,
  policy: ErrorReportingPolicy = ERROR_REPORTING_POLICY,
  maxReports: number = MAX_NATIVE_EXIT_REPORTS,
): { readonly reports: readonly NativeExitReport[]; readonly newestAt: number | undefined } {
  // Times after now are from a run with the date set wrong. Believed, they would hide every crash
  // until that date.
  const seenAt = lastSeenAt !== undefined && lastSeenAt <= now ? lastSeenAt : undefined;
  const past = records
    .filter((record) => record.timestamp <= now)
    .sort((a, b) => b.timestamp - a.timestamp);

  const threshold = seenAt ?? now - policy.maxQueuedAgeMs;
  const newest = past[0]?.timestamp;
  return {
    reports: past
      .filter((record) => record.timestamp > threshold)
      .flatMap((record) => exitReport(record, policy) ?? [])
      .slice(0, maxReports),
    newestAt: newest === undefined ? seenAt : Math.max(newest, seenAt ?? newest),
  };
}

function exitReport(
  record: NativeExitRecord,
  policy: ErrorReportingPolicy,
): NativeExitReport | undefined {
  const kind = EXIT_KINDS.get(record.reason);
  if (!kind) return undefined;
  const report = {
    errorType: kind.errorType,
    message: record.description?.trim() || kind.message,
    ...(record.trace && { stack: record.trace }),
  };
  return { report: scrubReport(report, policy), level: kind.level };
}
