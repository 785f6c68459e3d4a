import { useCallback, useRef, useState } from 'react';
import { messageOf } from '@/domain/values/message-of';
import { reportHandled } from '@/services/error-reports/reporter';
import { saveTypedEntries } from '../forms/typed-entries';
import { showDialog } from './dialog';

/** What the user is told of a failure, above the failure's own words. */
const FAILURES = {
  ui: 'Something went wrong',
  dataExport: 'Export failed',
} as const;

/**
 * Runs what a button starts. `busy` names the operation that runs, so that its button can show a
 * spinner and the others wait; a failure is reported and told to the user, and never thrown. An
 * operation that runs already isn't started again. It finds stored what the user has just typed.
 */
export function useBusyAction(area: keyof typeof FAILURES = 'ui') {
  const running = useRef<readonly string[]>([]);
  const [busy, setBusy] = useState<string | null>(null);

  const run = useCallback(
    async (operation: string, action: () => Promise<unknown>) => {
      const show = (operations: readonly string[]) => {
        running.current = operations;
        setBusy(operations.at(-1) ?? null);
      };
      if (running.current.includes(operation)) return;
      show([...running.current, operation]);
      try {
        saveTypedEntries();
        await action();
      } catch (error) {
        reportHandled(error, { area, detail: { operation } });
        showDialog(FAILURES[area], messageOf(error));
      } finally {
        show(running.current.filter((other) => other !== operation));
      }
    },
    [area],
  );

  return { busy, run };
}
