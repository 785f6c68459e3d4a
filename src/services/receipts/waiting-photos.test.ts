import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { userFields } from '@/domain/receipts/reading/field-review';
import type { StoredDraft } from '@/domain/records/draft';
import { clock } from '@/platform/clock';
import { files } from '@/platform/files';
import { textRecognition } from '@/platform/text-recognition';
import { encryptedFileStorage } from '@/store/sealed-file/encrypted-file-storage';
import { ensureHydrated, useStore } from '@/store/store';
import { createStandInServer } from '../../../tests/stand-in-server';
import { photoUriForKey } from '../photos/photo-files';
import { createLocalSession } from '../session/session';
import { endPhoto } from './photos-being-taken';
import {
  draftFromPhotoOrQueue,
  keepPhoto,
  processOcrQueue,
  watchOcrReconnect,
} from './waiting-photos';

const PICKED = `${files.cacheDirectory}picked.jpg`;
const OCR = 'POST /v1/ocr';
const TEXT = 'SHELL OIL\nTOTAL 44.02\n03/05/2026';
const NOTHING_READ = 'No receipt text recognized';

const onDevice = vi.spyOn(textRecognition, 'read');
let server = createStandInServer();

const drafts = () => useStore.getState().drafts;
/**
 * Stops before the reading, so the draft still counts as being taken and processOcrQueue passes
 * over it.
 */
const keep = async () => {
  await files.writeBytes(PICKED, new TextEncoder().encode('a photo'));
  return keepPhoto(PICKED);
};
const capture = async () => draftFromPhotoOrQueue(await keep());
const ocrCalls = () => server.calls.filter((call) => call === OCR).length;
/** What the user sees of the drafts: whether they wait, and what was read of the amount. */
const seen = () =>
  drafts().map(({ pendingOcr, fields }) => (pendingOcr ? 'waits' : fields.amountCents.value));

// A save has timers of its own.
vi.spyOn(encryptedFileStorage, 'setItem').mockReturnValue();
/**
 * Only watched, not replaced: the last call holds the delay and the callback of a retry, which a
 * test can then run by hand.
 */
const after = vi.spyOn(clock, 'after');

beforeEach(async () => {
  await ensureHydrated();
  vi.useFakeTimers({
    now: new Date('2026-03-10T16:00:00Z'),
    toFake: ['Date', 'setTimeout', 'clearTimeout'],
  });
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  server.state.reading = { text: TEXT, fields: userFields() };
  useStore.setState({
    account: null,
    aiConsent: true,
    drafts: [],
    session: createLocalSession('2026-03-01T12:00:00.000Z'),
  });
  onDevice.mockReset().mockResolvedValue([]);
  after.mockClear();
  return async () => {
    // With no drafts the pass can't stop early, so it resets the retry and plans no new one. This
    // has to come before the real timers are back, because the pending timer is a fake one.
    useStore.setState({ drafts: [] });
    // Forgets the timer and its delay.
    await processOcrQueue();
    vi.useRealTimers();
  };
});

describe('a photographed receipt', () => {
  it('is read on the device, and sent nowhere', async () => {
    onDevice.mockResolvedValue([{ text: TEXT, corners: [] }]);
    const draft = await capture();
    expect(draft).toMatchObject({ source: 'camera', rawText: TEXT });
    expect(draft.fields.amountCents.value).toBe(4402);
    expect(draft.originalImageUri).toMatch(/originals/);
    expect(drafts()).toEqual([draft]);
    expect(server.calls).toEqual([]);
  });

  it('is read by the server when the device finds no text and the user agrees', async () => {
    onDevice.mockRejectedValue(new Error('Out of memory'));
    expect((await capture()).fields.amountCents.value).toBe(4402);

    useStore.setState({ aiConsent: false });
    await expect(capture()).rejects.toThrow(NOTHING_READ);
    expect(ocrCalls()).toBe(1);
    useStore.setState({ aiConsent: true });
    // Of the server's failures, recognizerWith turns only a 501 into the error that nothing was
    // read; others reach the caller as they are.
    server.state.reading = null;
    await expect(capture()).rejects.toThrow(NOTHING_READ);
    // What nobody could read is left to the user.
    expect(seen()).toEqual([4402, null, null]);
  });

  it('becomes a draft on a phone with no room for a second copy', async () => {
    onDevice.mockResolvedValue([{ text: TEXT, corners: [] }]);
    const writeBytes = files.writeBytes.bind(files);
    const write = vi.spyOn(files, 'writeBytes').mockImplementation(async (to, bytes) => {
      if (to.includes('original')) throw new Error('No space left');
      return writeBytes(to, bytes);
    });
    const draft = await capture();
    write.mockRestore();
    expect(drafts()).toEqual([draft]);
    expect(draft.originalImageUri).toBeUndefined();
  });

  it('is a draft before it is read: the app may end at any time', async () => {
    let before: StoredDraft[] = [];
    onDevice.mockImplementation(async () => {
      before = drafts();
      return [{ text: TEXT, corners: [] }];
    });
    const { id, imageUri } = await capture();
    expect(before).toMatchObject([{ id, imageUri, rawText: '' }]);

    // It is being saved by then, and no timer waits for a quiet moment first.
    await keep();
    expect(vi.getTimerCount()).toBe(0);
  });

  it('is read after a restart if the app ended meanwhile, but not for ever', async () => {
    const draft = await keep();
    // A new process starts with no photos being taken, so endPhoto stands for the restart, and the
    // count for what had been saved.
    const restart = (unfinishedReadings: number) => {
      endPhoto(draft.id);
      useStore.setState({ drafts: [{ ...draft, unfinishedReadings }] });
    };
    // Whoever takes the photo reads it.
    expect(await processOcrQueue()).toBe(0);
    expect(onDevice).not.toHaveBeenCalled();

    let during: StoredDraft[] = [];
    onDevice.mockImplementation(async () => {
      during = drafts();
      return [{ text: TEXT, corners: [] }];
    });
    // keepPhoto stored 1, which is below the limit of 2, so the photo is read. The count is 2
    // during that reading, and a restart with 2 ends the waiting unread.
    restart(draft.unfinishedReadings ?? 0);
    expect(await processOcrQueue()).toBe(1);
    expect(seen()).toEqual([4402]);

    // Had the app ended during that reading too, the photo might be the reason.
    restart(during[0]?.unfinishedReadings ?? 0);
    expect(await processOcrQueue()).toBe(0);
    expect(seen()).toEqual([null]);
    expect(onDevice).toHaveBeenCalledOnce();
  });

  it('waits where the device can’t read without a network', async () => {
    useStore.setState({ aiConsent: false });
    // Without consent the device's own error is what gets thrown, and a network failure, unlike
    // finding no text, can be retried.
    onDevice.mockRejectedValue(new TypeError('Network request failed'));
    await capture();
    expect(seen()).toEqual(['waits']);
    onDevice.mockResolvedValue([{ text: TEXT, corners: [] }]);
    expect(await processOcrQueue()).toBe(1);
  });
});

describe('photos that wait for the server', () => {
  it('are tried again after a while, and ever more rarely', async () => {
    server.breakRoute(OCR, 'drops');
    await capture();
    expect(seen()).toEqual(['waits']);
    const minutes: number[] = [];
    for (let tries = 0; tries < 8; tries += 1) {
      const [delayMs = 0, run] = after.mock.lastCall ?? [];
      minutes.push(delayMs / 60_000);
      // The callback starts a pass, and the call after it joins that pass instead of starting
      // another, so each round sends the photo once.
      run?.();
      await processOcrQueue();
    }
    // The delay doubles from 15 seconds; after 8 minutes it would be 16, which the limit cuts to
    // 15. The capture and the eight rounds make nine requests.
    expect(minutes).toEqual([0.25, 0.5, 1, 2, 4, 8, 15, 15]);
    expect(ocrCalls()).toBe(9);

    server.mendRoutes();
    expect(await processOcrQueue()).toBe(1);
    expect(seen()).toEqual([4402]);
  });

  it('don’t wait for one that always fails', async () => {
    server.breakRoute(OCR, 'drops');
    const photos = [await capture(), await capture(), await capture(), await capture()];
    server.mendRoutes();
    const names = photos.map(({ imageUri = '' }) => imageUri.slice(imageUri.lastIndexOf('/') + 1));
    // The device is asked just before the server, so this decides the server's answer for each
    // photo. It goes by the file name because the device gets a decrypted copy.
    onDevice.mockImplementation(async (uri) => {
      const isBad = names.findIndex((name) => uri.endsWith(name)) < 2;
      if (isBad) server.breakRoute(OCR, { status: 500 });
      else server.mendRoutes();
      return [];
    });
    // The first pass stops at photo 1. The second goes 2, 3, 4, 1 and stops at 2. The third goes
    // 3, 4, 1, 2, reads two and stops at 1.
    expect(await processOcrQueue()).toBe(0);
    expect(await processOcrQueue()).toBe(0);
    expect(await processOcrQueue()).toBe(2);
    expect(seen()).toEqual(['waits', 'waits', 4402, 4402]);
  });

  it('become drafts to fill in when they can never be read', async () => {
    server.breakRoute(OCR, { status: 503 });
    await capture();
    await capture();
    server.breakRoute(OCR, { status: 400 });
    // A photo that fails for good doesn't stop the pass, so one pass settles both, and neither
    // counts as read.
    expect(await processOcrQueue()).toBe(0);
    expect(seen()).toEqual([null, null]);
  });

  it('are left alone where they lie on another phone', async () => {
    server.breakRoute(OCR, 'drops');
    const here = await capture();
    const elsewhere: StoredDraft = { ...here, id: 'x', imageUri: photoUriForKey('img_else.jpg') };
    useStore.setState({ drafts: [elsewhere, here] });
    server.mendRoutes();
    expect(await processOcrQueue()).toBe(1);
    expect(seen()).toEqual(['waits', 4402]);
    // The capture had planned a retry. The pass cancels it and plans none for a photo that isn't
    // on this phone.
    expect(vi.getTimerCount()).toBe(0);
  });

  it('are read when the phone is online again, once for all who ask', async () => {
    const connect = (online: boolean) => {
      vi.stubGlobal('navigator', { onLine: online });
      events.dispatchEvent(new Event(online ? 'online' : 'offline'));
    };
    const events = new EventTarget();
    vi.stubGlobal('window', events);
    const stop = watchOcrReconnect();
    connect(false);
    server.breakRoute(OCR, 'drops');
    await capture();
    await capture();
    server.mendRoutes();
    const before = ocrCalls();
    connect(true);
    // A pass that the event has started is shared with this call, so two photos make two requests
    // and not four.
    expect(await processOcrQueue()).toBe(2);
    expect(ocrCalls()).toBe(before + 2);
    stop();
    vi.unstubAllGlobals();
  });

  test('one that the user has discarded meanwhile does not come back', async () => {
    server.breakRoute(OCR, 'drops');
    const { id } = await capture();
    server.mendRoutes();
    // The pass has listed the draft before it first waits, and the discard comes right after.
    // readPending looks the id up again, finds nothing and reads nothing.
    const reading = processOcrQueue();
    useStore.getState().consumeDraft(id);
    await reading;
    expect(drafts()).toEqual([]);
  });
});
