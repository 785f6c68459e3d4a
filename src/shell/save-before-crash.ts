import { chainErrorHandler } from '@/domain/error-reports/chain-error-handler';
import { clock } from '@/platform/clock';
import { uncaughtErrors } from '@/platform/uncaught-errors';
import { saveNow } from '@/store/store';

/**
 * An error that nothing caught ends the app at once, often right after the tap that changed
 * something: the change is saved first.
 */
export function saveBeforeCrash(): void {
  uncaughtErrors.replaceHandler((previous) =>
    chainErrorHandler({
      report: async (_error, isFatal) => {
        if (isFatal) await saveNow();
      },
      previous,
      after: clock.after,
    }),
  );
}
