import { endOfPublishedCopy } from '@/domain/server/published-profile';
import { createTurns } from '@/domain/values/turns';
import { nowIso } from '@/platform/clock';
import { keptDataTest, sessionTest } from '@/store/still-wanted';
import { saveNow, useStore } from '@/store/store';
import { reportHandled } from '../error-reports/reporter';
import { api } from '../server/api';
import { ApiError, isAccountUnknown, remedyOf } from '../server/api-error';

// What the user wants is noted at once, in the stored profile. The requests follow one after the
// other, and each looks there when its turn comes: on a weak line an upload could otherwise arrive
// after the withdrawal that was to end it, and stay public for good.

export type PublishResult =
  | { readonly ok: true }
  | { readonly ok: false; readonly remedy: string | undefined };

/** For every request that changes what recruiters see. */
export const inProfileTurn = createTurns();

/** Runs a request in its turn. Once everything was deleted it isn't sent: that would sign the phone up anew. */
export function requestInTurn(
  operation: string,
  request: (isWanted: () => boolean) => Promise<void>,
  isWanted = sessionTest(),
): Promise<PublishResult> {
  return inProfileTurn(async () => {
    try {
      if (isWanted()) await request(isWanted);
      return { ok: true };
    } catch (error) {
      reportHandled(error, { area: 'profile', level: 'warning', detail: { operation } });
      return { ok: false, remedy: remedyOf(error) };
    }
  });
}

/** Where the server has lost the account, it keeps the copy until nobody has uploaded it for long. */
function unlessGone(error: unknown): void {
  if (error instanceof ApiError && error.status === 404 && error.code === 'not_found') return;
  const { publishedAt } = useStore.getState().availabilityProfile;
  const isOver = publishedAt === undefined || endOfPublishedCopy(publishedAt) <= nowIso();
  if (!(isAccountUnknown(error) && isOver)) throw error;
}

const isWithdrawalPending = () => {
  const { visibility, deletePending } = useStore.getState().availabilityProfile;
  return visibility === 'off' && deletePending === true;
};

/** For who has the turn. */
export async function withdrawInTurn(isWanted: () => boolean): Promise<void> {
  if (!isWithdrawalPending()) return;
  await api.deleteAvailabilityProfile().catch(unlessGone);
  // Also when the user shares again by now: that upload is still to come.
  if (isWanted()) noteWithdrawn();
}

/** The withdrawal goes on while a copy of a lost account may still show. */
export function noteWithdrawn(): void {
  const { availabilityProfile, markProfileUnpublished } = useStore.getState();
  const { lostCopyUntil } = availabilityProfile;
  if (lostCopyUntil === undefined || lostCopyUntil <= nowIso()) markProfileUnpublished();
}

/** Also for a user who signs out meanwhile: after that, nothing would try it again. */
const withdraw = () => requestInTurn('unpublishProfile', withdrawInTurn, keptDataTest());

/** Ends the sharing at once. The server's copy is still to be deleted. */
export function endSharing(): void {
  useStore.getState().setAvailabilityProfile({ visibility: 'off', deletePending: true });
  // Were the app to end before, its next start would share the profile again.
  void saveNow();
}

/** Ends the sharing, and has the server delete its copy. Some may show for a while yet. */
export function unpublishProfile(): Promise<PublishResult> {
  endSharing();
  return withdraw();
}

/** Goes on with a withdrawal that has failed before. */
export async function retryPendingUnpublish(): Promise<void> {
  if (isWithdrawalPending()) await withdraw();
}
