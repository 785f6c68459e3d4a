import { beforeEach, expect, test, vi } from 'vitest';
import type { PhotoPickFailure } from '@/domain/receipts/photos/photo-pick';
import { err, ok } from '@/domain/values/result';
import { files } from '@/platform/files';
import { photoPicker } from '@/platform/photo-picker';
import type { DialogButton } from '@/ui/feedback/dialog';
import type { AttachPhoto } from './attach-photo';

const showDialog = vi.fn<(title: string, body: string, buttons?: DialogButton[]) => void>();
// `doMock` is not hoisted, so it may use `showDialog` from above, but it affects only later
// imports. That is why the two modules below are loaded with `await import` after it; a static
// import would bring in the real dialog.
vi.doMock('@/ui/feedback/dialog', () => ({ showDialog }));
const { attachPhotoWithNotice } = await import('./attach-photo');
const { addEvidencePhoto } = await import('../tax-home/evidence-photos');

beforeEach(() => void vi.resetAllMocks());

/**
 * Resolves with an error value, as a failed pick does. A rejected promise takes the other path,
 * meant for failures in storing.
 */
const failing = (failure: PhotoPickFailure) => vi.fn<AttachPhoto>(async () => err(failure));

test('nothing is said when the photo was attached or the user took none', async () => {
  await attachPhotoWithNotice('camera', async () => ok(undefined));
  await attachPhotoWithNotice('camera', failing('cancelled'));
  expect(showDialog).not.toHaveBeenCalled();
});

test('a camera that may not be used leaves the library', async () => {
  const attach = failing('permission_denied');
  await attachPhotoWithNotice('camera', attach);
  const [title, , buttons] = showDialog.mock.calls[0] ?? [];
  expect(title).toBe('Camera access is off');
  expect(buttons?.map(({ text }) => text)).toEqual(['Cancel', 'Choose from library']);

  // Pressing the button starts a second attempt that nobody can await, so the test waits for its
  // dialog.
  buttons?.[1]?.onPress?.();
  await vi.waitFor(() => expect(showDialog).toHaveBeenCalledTimes(2));
  // The second attempt reuses the same attach function, now with 'library'.
  expect(attach.mock.calls).toEqual([['camera'], ['library']]);
  // Two arguments and no buttons: a refused library has nothing further to offer.
  expect(showDialog.mock.calls[1]).toEqual([
    'Photo access is off',
    'Allow photo access for Velno in Settings to choose a photo.',
  ]);
});

test('storing a photo fails in other words than picking one', async () => {
  await attachPhotoWithNotice('camera', () => Promise.reject(new Error('Disk full')));
  expect(showDialog.mock.calls).toEqual([
    ["Couldn't attach the photo", 'Something went wrong saving it. Try again.'],
  ]);
});

test.each(['picker', 'storing'])(
  'on a full phone, %s says so, and offers no library',
  async (step) => {
    vi.spyOn(files, 'freeSpace').mockResolvedValue(9 * 1024 * 1024);
    vi.spyOn(photoPicker, 'allowed').mockResolvedValue(true);
    // In the 'storing' case the pick succeeds with this path and the failure comes afterwards. The
    // 'picker' case replaces this with a rejection.
    const pick = vi.spyOn(photoPicker, 'pick').mockResolvedValue('file:///missing.jpg');
    if (step === 'picker') pick.mockRejectedValue(new Error('Camera failed'));
    await attachPhotoWithNotice('camera', (source) => addEvidencePhoto('utilities', source));
    expect(showDialog.mock.calls).toEqual([
      ["Your phone's storage is full", 'Delete a few videos or apps, then try again.'],
    ]);
  },
);
