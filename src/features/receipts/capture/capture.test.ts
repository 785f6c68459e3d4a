import { beforeEach, expect, it, vi } from 'vitest';
import { err, ok } from '@/domain/values/result';
import { pickPhoto } from '@/services/photos/pick-photo';
import { draftFromPhotoOrQueue, keepPhoto } from '@/services/receipts/waiting-photos';
import { createCapture } from './capture';

vi.mock('@/services/photos/pick-photo', () => ({ pickPhoto: vi.fn() }));
vi.mock('@/services/receipts/waiting-photos', () => ({
  keepPhoto: vi.fn(),
  draftFromPhotoOrQueue: vi.fn(),
}));

const draft = { id: 'draft_1' } as never;
const read = { id: 'draft_1', rawText: 'TOTAL 5.00' } as never;

beforeEach(() => {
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
  expect(keepPhoto).toHaveBeenCalledOnce();
});

it('says why there is no photo', async () => {
  vi.mocked(pickPhoto).mockResolvedValueOnce(err('cancelled'));
  await startCapture().reaches({ is: 'cancelled', notice: undefined });
  vi.mocked(keepPhoto).mockRejectedValueOnce(new Error('No space left'));
  await startCapture().reaches({
    is: 'cancelled',
    notice: "Couldn't attach the photo. Something went wrong saving it. Try again.",
  });
});
