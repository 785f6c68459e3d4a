import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';
import { engineTimeZone } from '@/platform/engine-time-zone';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { inDeliveryTurn } from '@/services/notifications/delivery-turns';
import { saveNow } from '@/store/store';
import { allEntriesSaved } from '@/ui/forms/unsaved-entries';

const SOON_MS = 1_000;

/**
 * The phone's script engine reckons dates in the time zone that it started in. After a flight, a
 * day that the user picks would be saved as the day before: the app has to start again, once that
 * loses nothing.
 */
export function followTimeZone(): void {
  let startedIn: string | undefined;
  let isWaiting = false;
  // The first question for a zone takes longer than drawing a card: the first screen goes first.
  clock.after(SOON_MS, () => {
    startedIn = clock.timeZone();
  });

  async function adoptNewZone(): Promise<void> {
    await allEntriesSaved();
    // A delivery that is cut short can't note what it told the phone, by which the next one knows
    // which reminders have come.
    await inDeliveryTurn(async () => {
      // When it can't save, the next return to the app tries again.
      if (clock.timeZone() !== startedIn && (await saveNow())) await engineTimeZone.adopt();
    });
  }

  appActivity.subscribe((state) => {
    if (state !== 'active' || isWaiting || !startedIn || clock.timeZone() === startedIn) return;
    isWaiting = true;
    adoptNewZone()
      .catch(reportHandledAs('ui', { detail: { operation: 'followTimeZone' } }))
      .finally(() => {
        isWaiting = false;
      });
  });
}
