import type { OstrelTarget } from '@/domain/error-reports/collector';
import {
  droppedReportsMessage,
  releaseHealthDue,
  takeReportBatch,
} from '@/domain/error-reports/report-queue';
import { clock } from '@/platform/clock';
import { nativeExitReportsSince } from './native-exit-reports';
import { postEvents } from './post-events';
import { gate, reportMessage } from './reporter';
import {
  acknowledgeEvents,
  countDropped,
  discardQueuedEvents,
  patchQueue,
  readQueue,
} from './stored-queue';

const now = () => clock.now().getTime();

/** Posts what waited, oldest first. What the collector can't take now waits for the next start. */
async function flushQueue(target: OstrelTarget): Promise<void> {
  let queue = await readQueue(now());
  for (;;) {
    const { batch } = takeReportBatch(queue);
    if (batch.length === 0 || gate() !== 'send') break;
    const result = await postEvents(target, batch);
    if (result === 'retry') return;
    queue = await acknowledgeEvents(batch);
    if (result === 'rejected') queue = await countDropped(batch.length);
  }

  const message = droppedReportsMessage(queue);
  if (!message || gate() !== 'send') return;
  const { dropped } = queue;
  await countDropped(-dropped);
  const report = { errorType: 'ReportsDropped', message };
  const delivery = reportMessage(report, 'warning', 'reportQueue');
  // After many failures at this start, the notice itself is refused. The next start gives it.
  if (delivery) await delivery;
  else await countDropped(dropped);
}

/** Tells that the app started, so that failures can be set against starts. */
async function reportAppStart(): Promise<void> {
  const startedAt = now();
  if (!releaseHealthDue(await readQueue(startedAt), startedAt)) return;
  await patchQueue({ lastStartReportAt: startedAt });
  const report = { errorType: 'ReleaseHealth', message: 'App started' };
  await reportMessage(report, 'info', 'releaseHealth');
}

async function reportNativeExits(): Promise<void> {
  const { lastExitSeenAt } = await readQueue(now());
  const { reports, newestAt } = await nativeExitReportsSince(lastExitSeenAt, now());
  // Before anything is sent: a report that fails must not come again at every start.
  if (newestAt !== undefined) await patchQueue({ lastExitSeenAt: newestAt });
  for (const { report, level } of reports) await reportMessage(report, level, 'nativeExit');
}

/** What is due once the stored data tells whether the user agreed to reports. */
export async function onReady(target: OstrelTarget): Promise<void> {
  const allowed = gate();
  if (allowed === 'off') await discardQueuedEvents();
  if (allowed !== 'send') return;
  await flushQueue(target);
  await reportAppStart();
  await reportNativeExits();
}
