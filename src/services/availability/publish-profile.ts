import { DAY_MS, MINUTE_MS } from '@/domain/dates/durations';
import { AvailabilityProfileRequestSchema } from '@/domain/server/published-profile';
import { clock } from '@/platform/clock';
import { whenQuiet } from '@/platform/when-quiet';
import type { StoreState } from '@/store/state';
import { sessionTest } from '@/store/still-wanted';
import { saveNow, useStore } from '@/store/store';
import { hiringEnabled } from '../config';
import { api } from '../server/api';
import { publicProfileOf, SOURCE_KEYS } from './profile-sources';
import {
  requestInTurn,
  unpublishProfile,
  withdrawInTurn,
  type PublishResult,
} from './withdraw-profile';

const QUIET_MS = MINUTE_MS / 2;
const PAUSE_AFTER_FAILURE_MS = MINUTE_MS;

/** The text of what the server is known to hold since the app was started. */
let lastPublished: string | undefined;

const isShared = () =>
  hiringEnabled && useStore.getState().availabilityProfile.visibility === 'anonymous';

function currentProjection() {
  const state = useStore.getState();
  return publicProfileOf(state.availabilityProfile, state);
}

const currentProjectionKey = () => JSON.stringify(currentProjection());

const isLastPublished = () => currentProjectionKey() === lastPublished;

async function upload(isWanted: () => boolean): Promise<void> {
  if (!isShared()) return;
  const { profile } = AvailabilityProfileRequestSchema.parse({ profile: currentProjection() });
  // Should the reply get lost, nobody knows what the server holds.
  lastPublished = undefined;
  const { updatedAt } = await api.putAvailabilityProfile(profile);
  if (!isWanted()) return;
  if (!isShared()) {
    await withdrawInTurn(isWanted);
    return;
  }
  lastPublished = JSON.stringify(profile);
  useStore.getState().setAvailabilityProfile({ publishedAt: updatedAt });
}

/** Shows recruiters the profile as it is when the request's turn comes, if it is still shared then. */
export async function publishProfile(): Promise<PublishResult> {
  return isShared() ? requestInTurn('publishProfile', upload) : { ok: true };
}

const UNSAVED: PublishResult = {
  ok: false,
  remedy: "Velno can't save anything on this phone right now. Try again later.",
};

/**
 * Shares the profile, or leaves it hidden when recruiters can't have it now. That is no failure for
 * a user who has turned sharing off in the meantime.
 */
export async function shareProfile(): Promise<PublishResult> {
  // A withdrawal may have got through although its reply got lost.
  lastPublished = undefined;
  useStore.getState().setAvailabilityProfile({
    visibility: 'anonymous',
    deletePending: false,
    endedElsewhere: false,
  });
  const isWanted = sessionTest();
  // Were the app to end before, recruiters would see what this phone calls hidden.
  const isSaved = await saveNow();
  if (!isWanted()) return { ok: true };
  const shared = isSaved ? await publishProfile() : UNSAVED;
  if (shared.ok || !isShared()) return { ok: true };
  // Its reply may be all that got lost.
  await unpublishProfile();
  return shared;
}

let refreshing: Promise<void> | undefined;
/** The last upload, if it failed. What the server refused to an account says nothing of the next. */
let failed: { readonly at: number; readonly account: StoreState['account'] } | undefined;

// The phone's date may have lain in the future at the time: only the distance counts.
const isWithin = (milliseconds: number, now: number, then: number) =>
  Math.abs(now - then) < milliseconds;

function needsRefresh(now: number): boolean {
  if (!isShared()) return false;
  const { account, availabilityProfile } = useStore.getState();
  const isSameAccount = failed?.account === account;
  if (failed && isSameAccount && isWithin(PAUSE_AFTER_FAILURE_MS, now, failed.at)) return false;
  const { publishedAt } = availabilityProfile;
  const isRecent = publishedAt !== undefined && isWithin(DAY_MS, now, Date.parse(publishedAt));
  return !isRecent || !isLastPublished();
}

async function refresh(): Promise<void> {
  const isWanted = sessionTest();
  const now = clock.now().getTime();
  if (!needsRefresh(now)) return;
  do {
    const { account } = useStore.getState();
    const { ok } = await publishProfile();
    failed = ok ? undefined : { at: now, account };
    // What changed on the way would otherwise wait for the next change.
  } while (!failed && isWanted() && isShared() && !isLastPublished());
}

/** Uploads a shared profile again when it reads differently now, and once a day. */
export function refreshPublishedProfile(): Promise<void> {
  refreshing ??= refresh().finally(() => {
    refreshing = undefined;
  });
  return refreshing;
}

/** Keeps a shared profile in step with the user's records until the returned function is called. */
export function watchProfileSources(): () => void {
  const refreshSoon = whenQuiet(QUIET_MS, () => void refreshPublishedProfile());
  const stopWatching = useStore.subscribe((state, previous) => {
    if (state.availabilityProfile.visibility !== 'anonymous') return;
    if (SOURCE_KEYS.some((key) => state[key] !== previous[key])) refreshSoon.ask();
  });
  return () => {
    stopWatching();
    refreshSoon.stop();
  };
}
