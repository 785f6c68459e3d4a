/*
 * Turns a thrown value or a ready report into an event and hands it to the given send function.
 * Both entry points share one path: check the target and permission, scrub, throttle, reduce the
 * context to its schema, then send. The only state is the throttle's memory, which belongs to one
 * sender, so separate senders don't share limits.
 */
import type { z } from 'zod';
import type { EventLevel, OstrelEvent, OstrelTarget } from './collector';
import { ERROR_REPORTING_POLICY, type ErrorReportingPolicy } from './policy';
import { allowlistedContext } from './report-context';
import { createReportThrottle } from './report-throttle';
import { scrubError, scrubReport, type ErrorReport } from './scrub-error';
import { scrubVersionText } from './scrub-text';

export type ErrorReportSenderOptions<Context> = {
  /** Null when there is no collector: nothing is then captured. */
  readonly target: OstrelTarget | null;
  /** What of the context may leave the phone. */
  readonly contextSchema: z.ZodType<Context>;
  readonly environment: string;
  readonly release: () => string;
  /** Asked at every capture. */
  readonly canSend: () => boolean;
  readonly now: () => number;
  readonly send: (target: OstrelTarget, event: OstrelEvent) => Promise<void>;
  readonly policy?: ErrorReportingPolicy;
};

/** Turns failures into scrubbed events. Nothing it does fails or throws. */
export interface ErrorReportSender {
  /** The event's delivery, or nothing when no event came of it. */
  capture(thrown: unknown, level: EventLevel, context: unknown): Promise<void> | undefined;
  captureReport(
    report: ErrorReport,
    level: EventLevel,
    context: unknown,
  ): Promise<void> | undefined;
}

export function createErrorReportSender<Context>(
  options: ErrorReportSenderOptions<Context>,
): ErrorReportSender {
  const { target, policy = ERROR_REPORTING_POLICY } = options;
  const accepts = createReportThrottle(policy);

  function captureScrubbed(
    scrub: () => ErrorReport,
    level: EventLevel,
    given: unknown,
  ): Promise<void> | undefined {
    if (!target) return undefined;
    try {
      if (!options.canSend()) return undefined;
      const report = scrub();
      const now = options.now();
      // Compares scrubbed texts, so failures that differ only in what was scrubbed away count as
      // repeats. An accepted report uses up its place even if sending fails: the same one is
      // refused for the next 30 seconds under the default policy.
      if (!accepts(report, now)) return undefined;

      // A context that doesn't fit is left out, and the event goes without it.
      const context = allowlistedContext(options.contextSchema, given);
      const event = {
        ...report,
        level,
        timestamp: now,
        environment: options.environment,
        release: scrubVersionText(options.release(), policy.maxLabelLength),
        ...(context !== undefined && { context }),
      };
      // A rejected delivery resolves like a successful one, so callers learn when it ended but not
      // how. The catch below takes what is thrown before there is a promise.
      return options.send(target, event).catch(() => undefined);
    } catch {
      return undefined;
    }
  }

  return {
    capture: (thrown, level, context) =>
      captureScrubbed(() => scrubError(thrown, policy), level, context),
    captureReport: (report, level, context) =>
      captureScrubbed(() => scrubReport(report, policy), level, context),
  };
}
