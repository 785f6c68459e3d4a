/*
 * Checks the states a capture goes through when the photo is kept as a draft before it is read.
 * Picking, keeping and reading are mocked, and each test waits until the store of the capture
 * equals the expected state.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { err, ok } from '@/domain/values/result';
import { files } from '@/platform/files';
import { pickPhoto } from '@/services/photos/pick-photo';
import { draftFromPhotoOrQueue, keepPhoto } from '@/services/receipts/waiting-photos';
import { createCapture } from './capture';

vi.mock('@/services/photos/pick-photo', () => ({ pickPhoto: vi.fn() }));
vi.mock('@/services/receipts/waiting-photos', () => ({
  keepPhoto: vi.fn(),
  draftFromPhotoOrQueue: vi.fn(),
}));

/**
 * The same draft before and after reading: the id stays, and the text is added.
 */
const draft = { id: 'draft_1' } as never;
const read = { id: 'draft_1', rawText: 'TOTAL 5.00' } as never;

beforeEach(() => {
  // Also drops values queued for a single call, so the defaults below have to be set anew for each
  // test.
  vi.resetAllMocks();
  vi.mocked(pickPhoto).mockResolvedValue(ok('picked.jpg'));
  vi.mocked(keepPhoto).mockResolvedValue(draft);
});

function startCapture() {
  const capture = createCapture();
  capture.pick('camera');
  const reaches = (state: object) =>
    vi.waitFor(() => expect(capture.state.getState()).toEqual(state));
  return { capture, reaches };
}

it('reads the same photo again when the user asks for it', async () => {
  vi.mocked(draftFromPhotoOrQueue).mockRejectedValueOnce(new Error('No receipt text recognized'));
  vi.mocked(draftFromPhotoOrQueue).mockResolvedValue(read);
  const { capture, reaches } = startCapture();
  await reaches({ is: 'failed', draft, message: 'No receipt text recognized' });
  capture.retry(draft);
  await reaches({ is: 'read', draft: read });
  // The retry reads the draft that exists already. A second call would mean a second draft of the
  // same photo.
  expect(keepPhoto).toHaveBeenCalledOnce();
});

it('says why there is no photo', async () => {
  vi.mocked(pickPhoto).mockResolvedValueOnce(err('cancelled'));
  const reachesNotice = (notice?: string, isPhoneFull = false) =>
    startCapture().reaches({ is: 'cancelled', notice, isPhoneFull });
  await reachesNotice();
  vi.mocked(keepPhoto).mockRejectedValueOnce(new Error('No space left'));
  await reachesNotice("Couldn't attach the photo. Something went wrong saving it. Try again.");

  // With 9 × 1024 × 1024 = 9,437,184 reported as free, the same error now counts as a full phone.
  vi.spyOn(files, 'freeSpace').mockResolvedValue(9 * 1024 * 1024);
  vi.mocked(keepPhoto).mockRejectedValueOnce(new Error('No space left'));
  const full = "Your phone's storage is full. Delete a few videos or apps, then try again.";
  await reachesNotice(full, true);
});
