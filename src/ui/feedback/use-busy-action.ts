import { useCallback, useState } from 'react';
import { reportHandled } from '@/services/reporting/reporter';
import { showDialog } from './dialog';

/**
 * Runs what a button starts. `busy` names the operation that runs, so that its button can show a
 * spinner and the others wait; a failure is reported and told to the user, and never thrown.
 */
export function useBusyAction() {
  const [busy, setBusy] = useState<string | null>(null);

  const run = useCallback(async (operation: string, action: () => Promise<unknown>) => {
    setBusy(operation);
    try {
      await action();
    } catch (error) {
      reportHandled(error, { area: 'ui', detail: { operation } });
      showDialog('Something went wrong', error instanceof Error ? error.message : String(error));
    } finally {
      setBusy(null);
    }
  }, []);

  return { busy, run };
}
