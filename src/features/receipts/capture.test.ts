/*
 * Checks what becomes of a photo between the camera and a draft, with picking, storing and reading
 * all mocked. By default a photo is picked and stored but its reading fails, which is the case
 * where the photo could get lost. The tests wait for a state of the capture, close it as the
 * screen would, and then look at whether the photo was kept as an unread draft.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { err, ok } from '@/domain/values/result';
import { pickPhoto } from '@/services/photos/pick-photo';
import { persistPhoto } from '@/services/photos/store-photo';
import { draftFromPhotoOrQueue, keepUnreadPhoto } from '@/services/receipts/waiting-photos';
import { createCapture } from './capture';

vi.mock('@/services/photos/pick-photo', () => ({ pickPhoto: vi.fn() }));
vi.mock('@/services/photos/store-photo', () => ({ persistPhoto: vi.fn() }));
vi.mock('@/services/receipts/waiting-photos', () => ({
  draftFromPhotoOrQueue: vi.fn(),
  keepUnreadPhoto: vi.fn(),
}));

const PHOTO = 'photo.jpg';
const failed = { is: 'failed', photoUri: PHOTO, message: 'No receipt text recognized' };

// Clears the calls counted for keepUnreadPhoto and sets the defaults again, since a test may have
// replaced the reading for good with mockReturnValue or mockResolvedValue.
beforeEach(() => {
  vi.mocked(keepUnreadPhoto).mockClear();
  vi.mocked(pickPhoto).mockResolvedValue(ok('picked.jpg'));
  vi.mocked(persistPhoto).mockResolvedValue(PHOTO);
  vi.mocked(draftFromPhotoOrQueue).mockRejectedValue(new Error(failed.message));
});

/**
 * Opens before picking, as the screen does, and gives back the function that closes.
 */
function openCapture() {
  const capture = createCapture();
  const close = capture.open();
  capture.pick('camera');
  const reaches = (state: object) =>
    vi.waitFor(() => expect(capture.state.getState()).toEqual(state));
  return { capture, close, reaches };
}

/** Long enough for all that needs no time. */
const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

it('keeps a photo that can’t be read as a draft, once the user has left', async () => {
  const { close, reaches } = openCapture();
  await reaches(failed);
  // While the screen is open the user can still retry or enter the receipt by hand, so nothing is
  // kept yet.
  expect(keepUnreadPhoto).not.toHaveBeenCalled();
  close();
  await settled();
  expect(keepUnreadPhoto).toHaveBeenCalledExactlyOnceWith(PHOTO);
});

it('waits for a reading that is under way when the user leaves', async () => {
  // Filled in with the reject function at once, as a promise runs its executor synchronously. The
  // test can then end the reading whenever it likes.
  let fail = (_error: Error) => {};
  const reading = new Promise<never>((_resolve, reject) => {
    fail = reject;
  });
  vi.mocked(draftFromPhotoOrQueue).mockReturnValue(reading);
  const { close, reaches } = openCapture();
  await reaches({ is: 'reading', photoUri: PHOTO });
  close();
  await settled();
  // Closing waits for the work under way. Keeping the photo now could make a second record if the
  // reading still succeeded.
  expect(keepUnreadPhoto).not.toHaveBeenCalled();
  fail(new Error('Photo not found'));
  await settled();
  expect(keepUnreadPhoto).toHaveBeenCalledExactlyOnceWith(PHOTO);
});

it('makes no second record of a photo that became a draft or went into a form', async () => {
  const byHand = openCapture();
  await byHand.reaches(failed);
  // Takes the photo off the unread ones, so closing finds nothing to keep.
  byHand.capture.handOver(PHOTO);
  byHand.close();

  const draft = { id: 'draft_1' } as never;
  // The first reading fails and the retry gets the draft, because values set for one call are used
  // up before the lasting one.
  vi.mocked(draftFromPhotoOrQueue).mockRejectedValueOnce(new Error(failed.message));
  vi.mocked(draftFromPhotoOrQueue).mockResolvedValue(draft);
  const again = openCapture();
  await again.reaches(failed);
  again.capture.retry(PHOTO);
  await again.reaches({ is: 'read', photoUri: PHOTO, draft });
  again.close();
  await settled();
  expect(keepUnreadPhoto).not.toHaveBeenCalled();
});

it('says why there is no photo', async () => {
  vi.mocked(pickPhoto).mockResolvedValueOnce(err('cancelled'));
  await openCapture().reaches({ is: 'cancelled', notice: undefined });
  vi.mocked(persistPhoto).mockRejectedValueOnce(new Error('No space left'));
  await openCapture().reaches({
    is: 'cancelled',
    notice: 'Something went wrong saving it. Try again.',
  });
});
