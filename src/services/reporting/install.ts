/*
 * Hooks uncaught errors, unhandled rejections, errors of the store and failed loads of stored data
 * up to the reporter, at most once. Without a `target`, nothing is hooked up. `startReports` waits
 * until hydration is ready, so `startOnce` is tried at installation and again on each hydration
 * change. Two module flags keep the hooks and the start from being repeated.
 */
import { chainErrorHandler, handledErrorContext, hydrationEscapeOffered } from '@/domain';
import { clock } from '@/platform/clock';
import { uncaughtErrors } from '@/platform/uncaught-errors';
import { hydrationState, setStoreErrorReporter, subscribeHydration } from '@/store';
import { reportError, reportHandled, reportHandledAs, reportMessage, target } from './reporter';
import { startReports } from './start-reports';

let installed = false;
let started = false;

function startOnce(): void {
  if (started || !target || hydrationState().status !== 'ready') return;
  // Set before the asynchronous start, so a start that fails is reported but not tried again.
  started = true;
  startReports(target).catch(reportHandledAs('storage', { level: 'warning' }));
}

function reportFailedLoad(): void {
  const { failures, errorClass } = hydrationState();
  const message = `Stored data could not be read (${errorClass ?? 'unknown'})`;
  const detail = { event: 'readFailed', attempts: failures, errorClass };
  const context = handledErrorContext('hydration', detail);
  void reportMessage({ errorType: 'HydrationFailed', message }, 'error', 'handled', context);
}

function reportEscapeOffered(): void {
  const { failures, errorClass } = hydrationState();
  const message = 'Export and start fresh were offered';
  const detail = { event: 'escapeHatch', attempts: failures, errorClass };
  const context = handledErrorContext('hydration', detail);
  void reportMessage({ errorType: 'HydrationEscapeHatch', message }, 'warning', 'handled', context);
}

function watchHydration(): void {
  // Starts from the present count, so that only later failures are reported: a step from 1 to 2
  // is, another change at 2 isn't.
  let { failures } = hydrationState();
  let escapeReported = false;
  subscribeHydration(() => {
    const state = hydrationState();
    if (state.failures > failures) reportFailedLoad();
    // Taken over even when the count falls: after a drop from 3 to 0, the next failure is reported
    // again.
    failures = state.failures;
    if (!escapeReported && hydrationEscapeOffered(state)) {
      escapeReported = true;
      reportEscapeOffered();
    }
    startOnce();
  });
}

function ignoringFailure(step: () => void): void {
  try {
    step();
  } catch {
    // An app that can't watch one kind of failure still reports the others.
  }
}

/** Called when the app starts. Changes nothing in a build without a collector. */
export function installErrorReporting(): void {
  if (!target || installed) return;
  installed = true;

  ignoringFailure(() =>
    uncaughtErrors.replaceHandler((previous) =>
      chainErrorHandler({
        report: (error, fatal) => reportError(error, 'global', fatal),
        previous,
        after: clock.after,
      }),
    ),
  );
  ignoringFailure(() =>
    uncaughtErrors.watchRejections((reason) => {
      void reportError(reason, 'unhandledRejection', false);
    }),
  );
  setStoreErrorReporter(reportHandled);
  watchHydration();
  // Hydration may be ready already, and then the subscription alone might never start the reports.
  startOnce();
}
