import { useEffect } from 'react';
import { clock } from '@/platform/clock';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { openScreen } from '@/ui/navigation/open-screen';

/** The first screen has the phone to itself until it is drawn. */
const START_DELAY_MS = 200;

/** `isOn` while the user's own screens are open. */
export function useAppLifecycle(isOn: boolean): void {
  useEffect(() => {
    if (!isOn) return;
    let isOver = false;
    let stop = () => {};
    const start = async () => {
      const { startAppCycle } = await import('@/shell/app-cycle');
      // By now the tabs stand, so that there is a way back from what is opened.
      if (!isOver) stop = startAppCycle(openScreen);
    };
    // Effects run before the screen shows when it was the stored data that they waited for.
    const cancel = clock.after(START_DELAY_MS, () => {
      start().catch(reportHandledAs('backgroundTask', { detail: { task: 'start' } }));
    });
    return () => {
      isOver = true;
      cancel();
      stop();
    };
  }, [isOn]);
}
