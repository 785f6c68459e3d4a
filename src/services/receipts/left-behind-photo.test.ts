import { getPendingResultAsync } from 'expo-image-picker';
import { beforeEach, expect, test, vi } from 'vitest';
import { files } from '@/platform/files';
import { photoPicker } from '@/platform/photo-picker';
import { useStore } from '@/store/store';
import { readPhotoBytes } from '../photos/read-photo';
import { fileLeftBehindPhoto } from './waiting-photos';

const CACHE = files.cacheDirectory;
const PICKED = `${CACHE}ImagePicker/`;

/**
 * Vitest lifts mock factories above the constants of a file, so the factory below can use this
 * only because it is hoisted too.
 */
const STARTED_AT = vi.hoisted(() => Date.parse('2026-03-02T16:00:00.700Z'));

// What a phone's picker and camera leave when the phone ends the app between them.
vi.mock('@/platform/photo-picker', async () => {
  // Date is faked only while the real module loads, so that a time it takes while loading is
  // STARTED_AT.
  vi.useFakeTimers({ toFake: ['Date'], now: STARTED_AT });
  const started = await vi.importActual('../../platform/photo-picker.ts');
  vi.useRealTimers();
  return started;
});
vi.mock('expo-image-picker', () => ({ getPendingResultAsync: vi.fn() }));
vi.mock('expo-image-manipulator', () => ({
  SaveFormat: { JPEG: 'jpeg' },
  ImageManipulator: {
    manipulate: (uri: string) => ({
      async renderAsync() {
        const content = await files.readText(uri);
        if (content === 'broken') throw new Error('Not an image');
        return {
          async saveAsync() {
            const saved = `${CACHE}ImageManipulator/upright.jpg`;
            await files.writeText(saved, `upright ${content}`);
            return { uri: saved };
          },
        };
      },
    }),
  },
}));

const pending = vi.mocked(getPendingResultAsync);
const MINUTE = 60_000;

/** Puts files into the picker's folder, each so many minutes before or after the app's start. */
async function leave(left: readonly (readonly [name: string, content: string, minute: number])[]) {
  for (const [name, content, minute] of left) {
    // Rounded down to whole seconds: minute 0 gives 16:00:00.000, which is 700 ms before
    // STARTED_AT although it stands for a file of this start.
    const second = Math.floor((STARTED_AT + minute * MINUTE) / 1000);
    vi.spyOn(Date, 'now').mockReturnValueOnce(second * 1000);
    await files.writeText(PICKED + name, content);
  }
}

/** What the photos of the drafts show, after two starts. */
async function drafts(): Promise<string[]> {
  // A photo that the first start left in the folder would become another draft at the second.
  for (let start = 0; start < 2; start += 1) await fileLeftBehindPhoto();
  const photos = useStore.getState().drafts.map(({ imageUri = '' }) => readPhotoBytes(imageUri));
  return (await Promise.all(photos)).map((photo) => new TextDecoder().decode(photo ?? undefined));
}

beforeEach(async () => {
  await files.remove(PICKED);
  pending.mockReset().mockResolvedValue(null);
  useStore.setState({ drafts: [] });
});

test('the photo that a camera had just written becomes one draft', async () => {
  await leave([
    ['older.jpeg', 'older', -3],
    ['slip.jpeg', 'slip', -2],
    ['cancelled.jpeg', '', -1],
    ['open-now.jpeg', '', 0],
  ]);
  expect(await drafts()).toEqual(['upright slip']);
  expect(await files.list(PICKED)).toEqual(['open-now.jpeg']);
});

test('the photo stays where the next start finds it until it is stored', async () => {
  await leave([['slip.jpeg', 'slip', -2]]);
  expect(await photoPicker.leftBehind()).toBe(`${PICKED}slip.jpeg`);
  expect(await files.readText(`${PICKED}slip.jpeg`)).toBe('upright slip');
});

test('a photo that the picker hands over itself is not taken twice', async () => {
  await leave([['slip.jpeg', 'slip', -2]]);
  pending.mockImplementationOnce(async () => {
    const uri = `${PICKED}answer.jpeg`;
    await files.writeBytes(uri, new Uint8Array([0xff, 0xd8, 0xff, 0xda]));
    return { canceled: false, assets: [{ uri, width: 1, height: 1 }] };
  });
  // The picker gives its answer once, so slip.jpeg would be filed at the second start if it were
  // still there.
  expect(await drafts()).toHaveLength(1);
  expect(await files.list(PICKED)).toEqual([]);
});

test('a file that doesn’t open fails at one start only', async () => {
  await leave([['half.jpeg', 'broken', -2]]);
  // This start meets the broken file. drafts() then makes two more, and would itself reject if
  // either failed on it again.
  await expect(fileLeftBehindPhoto()).rejects.toThrow('Not an image');
  expect(await drafts()).toEqual([]);
});
