import { chainErrorHandler } from '@/domain/error-reports/chain-error-handler';
import type { EventLevel } from '@/domain/error-reports/collector';
import { handledErrorContext } from '@/domain/error-reports/report-context';
import type { ErrorReport } from '@/domain/error-reports/scrub-error';
import { hydrationEscapeOffered } from '@/domain/storage/hydration';
import { clock } from '@/platform/clock';
import { uncaughtErrors } from '@/platform/uncaught-errors';
import { hydrationState, subscribeHydration } from '@/store/hydration';
import { setStoreErrorReporter } from '@/store/report-store-error';
import { settleConsent } from './consent';
import { reportError, reportHandled, reportHandledAs, reportMessage, target } from './reporter';
import { onReady } from './start-reports';

let installed = false;
let started = false;

function startOnce(): void {
  if (started || !target || hydrationState().status !== 'ready') return;
  started = true;
  const to = target;
  settleConsent()
    .then(() => onReady(to))
    .catch(reportHandledAs('storage', { level: 'warning' }));
}

function reportHydration(
  event: 'readFailed' | 'escapeHatch',
  report: ErrorReport,
  level: EventLevel,
): void {
  const { failures, errorClass } = hydrationState();
  const context = handledErrorContext('hydration', { event, attempts: failures, errorClass });
  void reportMessage(report, level, 'handled', context);
}

function watchHydration(): void {
  let failures = 0;
  let escapeReported = false;
  const look = () => {
    const state = hydrationState();
    if (state.failures > failures) {
      const message = `Stored data could not be read (${state.errorClass ?? 'unknown'})`;
      reportHydration('readFailed', { errorType: 'HydrationFailed', message }, 'error');
    }
    failures = state.failures;
    if (!escapeReported && hydrationEscapeOffered(state)) {
      escapeReported = true;
      const message = 'Export and start fresh were offered';
      reportHydration('escapeHatch', { errorType: 'HydrationEscapeHatch', message }, 'warning');
    }
    startOnce();
  };
  subscribeHydration(look);
  // The first attempt may have failed before this code ran.
  look();
}

function trackUnhandledRejections(): void {
  uncaughtErrors.watchRejections((reason) => {
    void reportError(reason, 'unhandledRejection', false);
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
  ignoringFailure(trackUnhandledRejections);
  setStoreErrorReporter(reportHandled);
  watchHydration();
}
