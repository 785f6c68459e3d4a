import { lastById } from '@/domain/values/merge-by-id';
import { sessionTest } from '@/store/still-wanted';
import { saveNow, useStore } from '@/store/store';
import { reportHandledAs } from './error-reports/reporter';
import { notifyNewDrafts } from './notifications/delivery';
import { api } from './server/api';

let pulling: Promise<number> | undefined;

/**
 * Fetches the drafts that the server made from forwarded e-mails, and gives the number of new ones.
 * All who ask during a pull share it.
 */
export function syncEmailDrafts(): Promise<number> {
  pulling ??= pullDrafts().finally(() => {
    pulling = undefined;
  });
  return pulling;
}

async function pullDrafts(): Promise<number> {
  const account = useStore.getState().account?.token;
  const isWanted = sessionTest();
  const { drafts, malformed } = await api.drafts();

  // Everything may have been deleted since, and the drafts belong to the account of then.
  const { account: owner, drafts: stored, consumedDraftIds, addDrafts } = useStore.getState();
  const isOwner = () => useStore.getState().account?.token === owner?.token;
  if (!owner || !isWanted() || (account !== undefined && account !== owner.token)) return 0;
  const known = new Set([...consumedDraftIds, ...stored.map(({ id }) => id)]);
  addDrafts(drafts);

  // The server forgets what is acknowledged: by then the phone must have it for good.
  const isSaved = drafts.length > 0 && (await saveNow());
  if (!isOwner()) return 0;
  await Promise.allSettled([
    ...(isSaved ? drafts.map(({ id }) => api.ackDraft(id)) : []),
    ...malformed.map(({ id, reason }) => api.rejectDraft(id, reason)),
  ]);
  const added = lastById(drafts).filter(({ id }) => !known.has(id));
  if (added.length > 0) {
    notifyNewDrafts(added).catch(
      reportHandledAs('notifications', { detail: { operation: 'newDrafts' } }),
    );
  }
  return added.length;
}
