import { reportHandled } from '@/services/reporting/reporter';
import { api } from '@/services/server/api';
import { useStore } from '@/store/store';
import { messageOf } from '@/store/time-limits';
import { showDialog } from '@/ui/feedback/dialog';

/** What the user set last, and the server has not confirmed yet. */
let wish: boolean | null = null;

/**
 * Lets the server read receipts with AI, or forbids it. The switch shows the wish at once. The server
 * hears one at a time, so that the last one is what it keeps, and a wish that is no longer the newest
 * changes nothing here.
 */
export function saveAiConsent(enabled: boolean): void {
  const { aiConsent, setAiConsent } = useStore.getState();
  const isAsking = wish !== null;
  wish = enabled;
  setAiConsent(enabled);
  if (!isAsking) void askServer(aiConsent);
}

async function askServer(confirmed: boolean): Promise<void> {
  const { session } = useStore.getState();
  let failure: unknown;
  let asked: boolean | null = null;
  while (wish !== null && wish !== asked) {
    asked = wish;
    failure = undefined;
    try {
      confirmed = (await api.setAiConsent(asked)).aiConsent;
    } catch (error) {
      reportHandled(error, { area: 'settings', detail: { operation: 'setAiConsent' } });
      failure = error;
    }
  }
  wish = null;
  const state = useStore.getState();
  // The user may have left meanwhile, or deleted everything: the answer is for nobody then.
  if (state.session !== session) return;
  state.setAiConsent(confirmed);
  if (failure) showDialog('Could not save', messageOf(failure));
}
