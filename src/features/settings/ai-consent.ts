import { messageOf } from '@/domain/values/message-of';
import { reportHandled } from '@/services/error-reports/reporter';
import { api } from '@/services/server/api';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';

/** What the user set last, and the server has not confirmed yet. */
let wish: boolean | null = null;
/** How often the user has set it. */
let changes = 0;

/**
 * Lets the server read receipts with AI, or forbids it. The switch shows the wish at once. The
 * server hears one at a time, so that the last one is what it keeps, and a wish that is no longer
 * the newest changes nothing here.
 */
export function saveAiConsent(enabled: boolean): void {
  const { aiConsent, setAiConsent } = useStore.getState();
  const isAsking = wish !== null;
  wish = enabled;
  changes += 1;
  setAiConsent(enabled);
  if (!isAsking) void askServer(aiConsent);
}

// Only the user can give the consent, and on this phone. A reply can take it away.

/**
 * For who asks the server for all settings: called before, it gives what hears of the consent in the
 * answer. That is older than what the user has said meanwhile, or was just saying.
 */
export function expectAiConsent(): (answered: boolean) => void {
  const before = wish === null ? changes : null;
  return (answered) => {
    if (changes === before && !answered) useStore.getState().setAiConsent(false);
  };
}

async function askServer(confirmed: boolean): Promise<void> {
  const isWanted = sessionTest();
  let failure: unknown;
  let asked: boolean | null = null;
  while (wish !== null && wish !== asked) {
    asked = wish;
    failure = undefined;
    try {
      const answer = await api.setAiConsent(asked);
      confirmed = asked && answer.aiConsent;
    } catch (error) {
      reportHandled(error, { area: 'settings', detail: { operation: 'setAiConsent' } });
      failure = error;
    }
  }
  wish = null;
  // The user may have left meanwhile, or deleted everything: the answer is for nobody then.
  if (!isWanted()) return;
  useStore.getState().setAiConsent(confirmed);
  if (failure) showDialog('Could not save', messageOf(failure));
}
