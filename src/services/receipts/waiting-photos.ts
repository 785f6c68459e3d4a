import type { NetworkKind } from '@/domain/network-kind';
import {
  decideOcrReconnect,
  INITIAL_OCR_RECONNECT_STATE,
} from '@/domain/receipts/reading/ocr-reconnect';
import type { StoredDraft } from '@/domain/records/draft';
import { isNetworkFailure } from '@/domain/server/network-failure';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { clock } from '@/platform/clock';
import { photoPicker } from '@/platform/photo-picker';
import type { StoreState } from '@/store/state';
import { saveNow, useStore } from '@/store/store';
import { reportHandled, reportHandledAs } from '../error-reports/reporter';
import { networkState } from '../network-kind';
import { holdPhotoCleanup } from '../photos/photo-cleanup';
import { photoExistsAt } from '../photos/photo-files';
import { storePickedPhoto } from '../photos/store-photo';
import { ApiError, InvalidResponseError, isAccountUnknown } from '../server/api-error';
import { isAccountCheckDue } from '../session/session';
import { beginPhoto, endPhoto, waitsToBeRead } from './photos-being-taken';
import { draftFromPhoto, photoDraft, recognizerWith } from './read-receipt';

/*
 * A photo that can't be read for now, without a network for instance, waits as a draft. It is read
 * as soon as that may work: after a while, when the phone is online again, and whenever the app
 * syncs.
 */

/** Whether reading a photo may work later. `asked` is the account before it was tried. */
function isRetryableOcrError(error: unknown, asked: StoreState['account']): boolean {
  if (error instanceof InvalidResponseError) return false;
  // After a sign-in, a phone that the server has lost gets a new account, maybe in this very moment.
  if (isAccountUnknown(error)) {
    return isAccountCheckDue() || asked?.token !== useStore.getState().account?.token;
  }
  if (!(error instanceof ApiError)) return isNetworkFailure(error);
  return error.status === 408 || error.status === 429 || error.status >= 500;
}

/**
 * Stores a picked photo, and with it a draft that waits to be read. The photo is not lost from then
 * on, whatever becomes of its reading, and whenever the app ends. The caller goes on to read it.
 */
export async function keepPhoto(pickedUri: string): Promise<StoredDraft> {
  const release = holdPhotoCleanup();
  try {
    const photo = await storePickedPhoto(pickedUri);
    const draft: StoredDraft = {
      ...photoDraft(photo.imageUri, ''),
      ...photo,
      pendingOcr: true,
      unfinishedReadings: 1,
    };
    beginPhoto(draft.id);
    useStore.getState().addDrafts([draft]);
    // Without a quiet moment first: reading takes memory, and phones end apps for want of it.
    void saveNow();
    return draft;
  } finally {
    release();
  }
}

/**
 * Reads the photo of a draft, and gives the draft as it is then: one that waits, where the photo
 * can't be read for now. Rejects when it never can, which leaves the draft to the user.
 */
export async function draftFromPhotoOrQueue(draft: StoredDraft): Promise<StoredDraft> {
  const settle = (change: Partial<StoredDraft>) => {
    // The user may have saved or discarded it meanwhile: then nothing is stored.
    const stored = findById(useStore.getState().drafts, draft.id);
    const settled = { ...(stored ?? draft), ...change, unfinishedReadings: undefined };
    useStore.getState().updateDraft(settled);
    return settled;
  };
  // The device has read the photo without ending the app. Who ends it from here on, while the server
  // doesn't answer, has not been kept from reading it.
  const recognizer = recognizerWith(() => {
    settle({});
    return saveNow();
  });
  const { account } = useStore.getState();
  try {
    const { fields, rawText } = await draftFromPhoto(draft.imageUri ?? '', recognizer);
    return settle({ fields, rawText, pendingOcr: false });
  } catch (error) {
    const pendingOcr = isRetryableOcrError(error, account);
    const settled = settle({ pendingOcr });
    if (!pendingOcr) throw error;
    scheduleRetry();
    return settled;
  } finally {
    endPhoto(draft.id);
  }
}

/** Files the photo that was taken as the phone ended the app, if there is one. */
export async function fileLeftBehindPhoto(): Promise<void> {
  const picked = await photoPicker.leftBehind();
  if (picked === null) return;
  const draft = await keepPhoto(picked);
  // Without its text, the user fills it in.
  await draftFromPhotoOrQueue(draft).catch(() => undefined);
}

const FIRST_DELAY_MS = 15_000;
const LONGEST_DELAY_MS = 900_000;

let pass: Promise<number> | null = null;
let cancelRetry: (() => void) | null = null;
let delay = FIRST_DELAY_MS;
/** The draft at which the last pass had to stop. */
let stoppedAt: Id | undefined;

/** Reads the photos that wait, and gives the number of those read. One pass runs at a time. */
export function processOcrQueue(): Promise<number> {
  pass ??= readQueued().finally(() => {
    pass = null;
  });
  return pass;
}

function scheduleRetry(): void {
  if (cancelRetry) return;
  cancelRetry = clock.after(delay, () => {
    cancelRetry = null;
    runPass('retry');
  });
  delay = Math.min(2 * delay, LONGEST_DELAY_MS);
}

function resetRetry(): void {
  cancelRetry?.();
  cancelRetry = null;
  delay = FIRST_DELAY_MS;
}

function runPass(operation: 'retry' | 'reconnect'): void {
  const detail = { event: 'recognition', operation };
  processOcrQueue().catch(reportHandledAs('ocr', { detail }));
}

/** Those that wait and whose photo is here. A draft that came from another phone is read there. */
async function waitingHere(): Promise<StoredDraft[]> {
  const here: StoredDraft[] = [];
  for (const draft of useStore.getState().drafts.filter((draft) => waitsToBeRead(draft))) {
    if (draft.imageUri && (await photoExistsAt(draft.imageUri))) here.push(draft);
  }
  return here;
}

async function readQueued(): Promise<number> {
  const release = holdPhotoCleanup();
  try {
    let read = 0;
    let isStopped = false;
    for (const { id } of fromBehind(stoppedAt, await waitingHere())) {
      const outcome = await readPending(id);
      if (outcome === 'read') read += 1;
      if (outcome !== 'later') continue;
      stoppedAt = id;
      isStopped = true;
      break;
    }
    if (!isStopped) resetRetry();
    if ((await waitingHere()).length > 0) scheduleRetry();
    return read;
  } finally {
    release();
  }
}

/** All drafts in turn, this one last: a photo that always fails must not hold up the others. */
function fromBehind(last: Id | undefined, drafts: readonly StoredDraft[]): StoredDraft[] {
  const next = drafts.findIndex(({ id }) => id === last) + 1;
  return [...drafts.slice(next), ...drafts.slice(0, next)];
}

/** A photo during whose reading here the app has ended so often may be what ends it. */
const MOST_UNFINISHED_READINGS = 2;

async function readPending(id: Id): Promise<'read' | 'failed' | 'later' | 'gone'> {
  const draft = findById(useStore.getState().drafts, id);
  if (!draft || !waitsToBeRead(draft)) return 'gone';
  const { updateDraft } = useStore.getState();
  const { unfinishedReadings = 0 } = draft;
  if (unfinishedReadings >= MOST_UNFINISHED_READINGS) {
    updateDraft({ ...draft, pendingOcr: false, unfinishedReadings: undefined });
    return 'failed';
  }
  updateDraft({ ...draft, unfinishedReadings: unfinishedReadings + 1 });
  await saveNow();
  try {
    return waitsToBeRead(await draftFromPhotoOrQueue(draft)) ? 'later' : 'read';
  } catch (error) {
    const detail = { event: 'retriesExhausted' };
    reportHandled(error, { area: 'ocr', level: 'warning', detail });
    return 'failed';
  }
}

/**
 * Reads the waiting photos when the phone is online again, until the returned function is called.
 */
export function watchOcrReconnect(): () => void {
  let state = INITIAL_OCR_RECONNECT_STATE;
  const observe = (kind: NetworkKind) => {
    const decision = decideOcrReconnect(state, {
      kind,
      nowMs: clock.now().getTime(),
      inFlight: pass !== null,
      hasPending: useStore.getState().drafts.some((draft) => waitsToBeRead(draft)),
    });
    state = decision.state;
    if (decision.fire) runPass('reconnect');
  };

  let isWatching = true;
  const unsubscribe = networkState.subscribe(observe);
  void networkState.kind().then((kind) => {
    if (isWatching && state.lastKind === null) observe(kind);
  });
  return () => {
    isWatching = false;
    unsubscribe();
  };
}
