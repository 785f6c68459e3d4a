import {
  resolveOstrelTarget,
  type EventLevel,
  type OstrelEvent,
  type OstrelTarget,
} from '@/domain/error-reports/collector';
import {
  handledErrorContext,
  MobileErrorContextSchema,
  type HandledErrorContext,
  type HandledReportOptions,
  type MobileErrorArea,
  type MobileErrorSource,
} from '@/domain/error-reports/report-context';
import { createErrorReportSender } from '@/domain/error-reports/report-sender';
import type { ErrorReport } from '@/domain/error-reports/scrub-error';
import { clock } from '@/platform/clock';
import { hydrationState } from '@/store/hydration';
import { useStore } from '@/store/store';
import { config } from '../config';
import { assertNetworkAllowed } from '../session/demo-guard';
import { isConsentSettled } from './consent';
import { deviceContext } from './device-context';
import { postEvents } from './post-events';
import { countDropped, queueEvent } from './stored-queue';

export const target = resolveOstrelTarget(
  config.errorReporting.endpoint,
  config.errorReporting.key,
);

/** Whether this build has a collector, and so a setting to send it reports. */
export const errorReportingConfigured = target !== null;

/** "hold" until the stored data tells whether the user agreed to reports. */
export function gate(): 'hold' | 'off' | 'send' {
  if (hydrationState().status !== 'ready' || !isConsentSettled()) return 'hold';
  try {
    assertNetworkAllowed();
  } catch {
    return 'off';
  }
  return useStore.getState().crashReportsEnabled ? 'send' : 'off';
}

/** Never rejects: an event that can't be posted waits in the queue, or is counted as dropped. */
async function deliver(to: OstrelTarget, event: OstrelEvent): Promise<void> {
  const allowed = gate();
  if (allowed === 'off') return;
  const result = allowed === 'hold' ? 'retry' : await postEvents(to, [event]);
  if (result === 'retry') await queueEvent(event);
  if (result === 'rejected') await countDropped(1);
}

const sender = createErrorReportSender({
  target,
  contextSchema: MobileErrorContextSchema,
  environment: 'mobile',
  release: () => deviceContext().appVersion,
  canSend: () => gate() !== 'off',
  now: () => clock.now().getTime(),
  send: deliver,
});

let currentScreen: string | undefined;

/** Every later report names this screen. */
export function setErrorReportingScreen(screen: string): void {
  currentScreen = screen;
}

function contextFor(
  source: MobileErrorSource,
  fatal: boolean,
  about: { readonly screen?: string; readonly handled?: HandledErrorContext } = {},
) {
  return { source, fatal, screen: currentScreen, ...about, ...deviceContext() };
}

/** Reports what nothing caught. Gives the report's delivery, when there is one. */
export function reportError(
  error: unknown,
  source: MobileErrorSource,
  fatal: boolean,
): Promise<void> | undefined {
  return sender.capture(error, fatal ? 'fatal' : 'error', contextFor(source, fatal));
}

/** Reports what was not thrown. Gives the report's delivery, when there is one. */
export function reportMessage(
  report: ErrorReport,
  level: EventLevel,
  source: MobileErrorSource,
  handled?: HandledErrorContext,
): Promise<void> | undefined {
  const context = contextFor(source, level === 'fatal', handled && { handled });
  return sender.captureReport(report, level, context);
}

/** Reports an error that a screen's error boundary caught. Never throws. */
export function reportBoundaryError(error: unknown, screen: string): void {
  try {
    void sender.capture(error, 'error', contextFor('errorBoundary', false, { screen }));
  } catch {
    // A failing report must not add to the failure that it tells about.
  }
}

/** Reports a failure that the app dealt with. Never throws, so that any code may call it. */
export function reportHandled(error: unknown, options: HandledReportOptions): void {
  try {
    const { area, level = 'error', detail } = options;
    const handled = handledErrorContext(area, detail);
    void sender.capture(error, level, contextFor('handled', false, { handled }));
  } catch {
    // As above.
  }
}

/** For the failure of something that nobody waits for: `.catch(reportHandledAs('ui'))`. */
export function reportHandledAs(
  area: MobileErrorArea,
  options: Omit<HandledReportOptions, 'area'> = {},
): (error: unknown) => void {
  return (error) => reportHandled(error, { area, ...options });
}
