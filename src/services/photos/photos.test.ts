/*
 * Runs the photo services together on real file operations of the platform module: storing,
 * showing, lending, restoring, sweeping and deleting. Most tests write a file, call a service,
 * then look at the raw files as well as the result, since a right answer could hide a plain copy
 * left behind. Time is set by hand, because the sweep judges photos by the age of their files.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { files } from '@/platform/files';
import { encryptedFileStorage } from '@/store/sealed-file/encrypted-file-storage';
import { setAsideStoreCopy } from '@/store/sealed-file/set-aside';
import { inExportFolder } from '../exports/export-folder';
import {
  deleteAllPhotos,
  deletePhotoAndOriginal,
  deleteUnreferencedPhotos,
  holdPhotoCleanup,
} from './photo-cleanup';
import { photoUriForKey } from './photo-files';
import {
  clearDecryptedPhotos,
  readPhotoBase64,
  readPhotoBytesByKey,
  viewablePhotoUri,
  withDecryptedPhoto,
} from './read-photo';
import { securePhotosAtRest } from './seal-plain-photos';
import { persistPhoto, preserveOriginalPhoto, restorePhoto, storePickedPhoto } from './store-photo';

const PHOTO = new TextEncoder().encode('a photo');
const PICKED = `${files.cacheDirectory}picked.jpg`;
const VIEWS = `${files.cacheDirectory}receipts-view/`;
const MINUTE = 60_000;

/**
 * Writes past the sealing, as photos from before it lie there. The address has the key encoded, so
 * a space becomes %20.
 */
const plain = async (key: string) => {
  await files.writeBytes(photoUriForKey(key), PHOTO);
  return photoUriForKey(key);
};
const setMinute = (minute: number) =>
  vi.setSystemTime(new Date(Date.UTC(2026, 2, 1) + minute * MINUTE));

beforeEach(async () => {
  // Only Date is faked. Real timers keep running, and the function returned below restores the
  // clock after each test.
  vi.useFakeTimers({ toFake: ['Date'] });
  setMinute(0);
  await files.remove(files.documentDirectory);
  await files.remove(files.cacheDirectory);
  await files.writeBytes(PICKED, PHOTO);
  return () => vi.useRealTimers();
});

describe('a picked photo', () => {
  it('is stored sealed, with a copy as it was taken', async () => {
    const { imageUri, originalImageUri = '' } = await storePickedPhoto(PICKED);
    expect(imageUri).toMatch(/\/document\/receipts\/img_[0-9a-f-]{36}\.jpg$/);
    const sealed = await files.readBytes(imageUri);
    // The photo has 7 bytes, so 39 in all, of which the mark takes the first 4.
    expect(sealed).toHaveLength(PHOTO.length + 32);
    expect(new TextDecoder().decode(sealed.subarray(0, 4))).toBe('PLE1');
    // Compares the files as they lie: the original holds the same sealed bytes, not just the same
    // picture.
    expect(await files.readBytes(originalImageUri)).toEqual(sealed);

    // The plain file in the cache goes. One that lies elsewhere is the user's.
    expect(await files.info(PICKED)).toBeNull();
    const album = 'file:///album/photo.jpg';
    await files.writeBytes(album, PHOTO);
    await persistPhoto(album);
    expect(await files.readBytes(album)).toEqual(PHOTO);

    // Stands for an edit. Preserving again must give the first original and not overwrite it with
    // the edited picture.
    await files.writeBytes(imageUri, PHOTO);
    expect(await preserveOriginalPhoto(imageUri)).toBe(originalImageUri);
    expect(await files.readBytes(originalImageUri)).toEqual(sealed);
  });

  it('is shown from a plain copy that goes when the app locks', async () => {
    const uri = await persistPhoto(PICKED);
    const shown = await viewablePhotoUri(uri);
    expect(await viewablePhotoUri(uri)).toBe(shown);
    expect(await files.readBytes(shown ?? '')).toEqual(PHOTO);
    expect(await readPhotoBase64(uri)).toBe('YSBwaG90bw==');
    await clearDecryptedPhotos();
    expect(await files.list(VIEWS)).toEqual([]);

    // A plain photo is shown from where it lies, with no copy. Once the pass below has sealed it,
    // it needs one.
    const old = await plain('old scan.jpg');
    expect(await viewablePhotoUri(old)).toBe(old);
    expect(await viewablePhotoUri(`${old}x`)).toBeNull();
    await securePhotosAtRest();
    expect(await viewablePhotoUri(old)).not.toBe(old);
    await clearDecryptedPhotos();
    // The copy's address ends in `old%20scan.jpg`. Clearing has to encode each listed name before
    // removing it, or copies with a space would stay.
    expect(await files.list(VIEWS)).toEqual([]);
  });

  it('is lent as a plain copy that outlives a lock, but not its use', async () => {
    const uri = await persistPhoto(PICKED);
    const failing = withDecryptedPhoto(uri, async (copy) => {
      // The lent copy's name is marked as in use, so clearing passes over it. It goes when the
      // callback ends, even by an error.
      await clearDecryptedPhotos();
      expect(await files.readBytes(copy)).toEqual(PHOTO);
      throw new Error('Full');
    });
    await expect(failing).rejects.toThrow('Full');
    expect(await files.list(VIEWS)).toEqual([]);
    await expect(withDecryptedPhoto(`${uri}x`, async () => 1)).rejects.toThrow('Photo not found');
  });

  it('that no key opens stays where it is', async () => {
    const uri = await persistPhoto(PICKED);
    // Zeroes everything from byte 20 on and keeps the mark. The photo still counts as sealed, so
    // it fails to open instead of being shown as plain bytes.
    const damaged = (await files.readBytes(uri)).fill(0, 20);
    await files.writeBytes(uri, damaged);
    await expect(viewablePhotoUri(uri)).rejects.toThrow();
    // Opening comes before writing the copy, so a failure leaves nothing in the view folder.
    expect(await files.list(VIEWS)).toEqual([]);
    expect(await files.readBytes(uri)).toEqual(damaged);
  });
});

describe('photos by key', () => {
  it('are restored once, and never outside the photo folder', async () => {
    const key = 'originals/original-img_1.jpg';
    expect(await restorePhoto(key, PHOTO)).toBe(true);
    // False means that a photo was there already; its bytes stay, as the next line shows.
    expect(await restorePhoto(key, new Uint8Array(3))).toBe(false);
    expect(await readPhotoBytesByKey(key)).toEqual(PHOTO);

    const outside = `${files.documentDirectory}velno-state.enc`;
    await files.writeText(outside, 'all data');
    expect(await restorePhoto('../img_2.jpg', PHOTO)).toBe(false);
    expect(await readPhotoBytesByKey('../velno-state.enc')).toBeNull();
    const root = photoUriForKey('');
    // Begins with the photo folder but leads out of it, so a check of the beginning alone would
    // let it through.
    const sideways = `${root}../velno-state.enc`;
    await deletePhotoAndOriginal({ imageUri: outside, originalImageUri: sideways });
    // Deletes a real photo by the same call, which shows that the file outside survived by being
    // refused and not because nothing gets deleted.
    await deletePhotoAndOriginal({ imageUri: photoUriForKey(key) });
    expect(await files.readText(outside)).toBe('all data');
    expect(await readPhotoBytesByKey(key)).toBeNull();
  });
});

it('an address names a photo of this phone, and never any other file', async () => {
  const key = 'img_1.jpg';
  await restorePhoto(key, PHOTO);
  const state = `${files.documentDirectory}velno-state.enc`;
  await files.writeText(state, 'all data');
  const old = await plain('old scan.jpg');
  // Each address with whether it names a photo. The state file and the picked file do exist, so
  // false means refused, not missing. A path from another phone counts when its key is safe, since
  // it is mapped to this phone's folder; `old scan.jpg` has no safe key and counts only under its
  // exact address here.
  const addresses = [
    [photoUriForKey(key), true],
    [`file:///another/phone/receipts/${key}`, true],
    [old, true],
    [state, false],
    [PICKED, false],
    [`${photoUriForKey('')}../velno-state.enc`, false],
    [`${photoUriForKey('')}%2e%2e/velno-state.enc`, false],
    [`${photoUriForKey('')}a b/../../velno-state.enc`, false],
    [`${photoUriForKey('')}../receipts/old scan.jpg`, false],
    [`${old}?/receipts/old scan.jpg`, false],
    [`${old}#`, false],
    [`file:///another/phone/receipts/old scan.jpg`, false],
    ['https://example.org/photo.jpg', false],
    ['', false],
  ] as const;
  for (const [uri, isPhoto] of addresses) {
    expect((await readPhotoBase64(uri)) !== null, uri).toBe(isPhoto);
    expect((await viewablePhotoUri(uri)) !== null, uri).toBe(isPhoto);
    // Lending rejects where reading and showing give null, so the rejection is turned into false.
    const lent = withDecryptedPhoto(uri, async () => true).catch(() => false);
    expect(await lent, uri).toBe(isPhoto);
  }
});

describe('the sweep of unreferenced photos', () => {
  const keys = async () => [
    ...(await files.list(photoUriForKey(''))),
    ...(await files.list(photoUriForKey('originals/'))),
  ];

  it('deletes what nothing names, once it is old enough and nobody holds it', async () => {
    const named = await plain('named.jpg');
    await plain('originals/loose.jpg');
    setMinute(9);
    await plain('young.jpg');
    // The loose photo is now 10 minutes old and the young one 1 minute; only the first is old
    // enough to go.
    setMinute(10);
    const release = holdPhotoCleanup();
    const other = holdPhotoCleanup();
    release();
    // A second call of the same release must not count. Two holds less two would be none, and the
    // sweep would run despite the other hold.
    release();
    expect(await deleteUnreferencedPhotos(() => [named])).toBeNull();
    other();
    // With no reference at all the sweep deletes nothing, though two of the three photos are 10
    // minutes old.
    expect(await deleteUnreferencedPhotos(() => [])).toBe(0);
    expect(await keys()).toHaveLength(3);
    expect(await deleteUnreferencedPhotos(() => [named])).toBe(1);
    expect(await keys()).toEqual(['named.jpg', 'young.jpg']);
  });

  const makeCopy = () => setAsideStoreCopy('{"state":{}}', new Date().toISOString());
  const loseKey = async () => {
    await files.writeText(`${files.documentDirectory}velno-state.enc`, 'damaged');
    setMinute(7);
    await encryptedFileStorage.getItem('velno-state');
  };

  it.each([
    ['a copy', makeCopy],
    ['a file that no key opens', loseKey],
  ])('spares the photos of data that was put aside as %s', async (_, putAside) => {
    const named = await plain('named.jpg');
    await restorePhoto('before.jpg', PHOTO);
    // Plain at minute 0 and sealed by the pass at minute 7, after the data was put aside at minute
    // 5 in the case of the copy. Going by the file's new time alone, the sweep would take it for a
    // later photo, so the time of the last sealing counts too.
    await plain('sealed-late.jpg');
    setMinute(5);
    await putAside();
    setMinute(7);
    await securePhotosAtRest();
    setMinute(8);
    await restorePhoto('after.jpg', PHOTO);
    setMinute(60);
    // Only `after.jpg`, written at minute 8, goes. The others date from before the data was put
    // aside, or are named.
    expect(await deleteUnreferencedPhotos(() => [named])).toBe(1);
    expect(await keys()).toEqual(['before.jpg', 'named.jpg', 'sealed-late.jpg']);
  });
});

test('a photo that two callers restore at once is whole', async () => {
  const other = PHOTO.slice().fill(1);
  const { writeBytes } = files;
  // Does nothing until the mocked write reaches its promise and puts the real resolver here.
  let pause = () => {};
  // Half of the first photo is written when the second caller comes.
  vi.spyOn(files, 'writeBytes').mockImplementationOnce(async (uri, bytes) => {
    await writeBytes(uri, bytes.slice(0, 20));
    await new Promise<void>((resolve) => (pause = resolve));
    // Reads back what lies there now instead of reusing its own half. If both callers shared one
    // staging file, the second one's bytes would get mixed in.
    const written = await files.readBytes(uri);
    await writeBytes(uri, new Uint8Array([...written, ...bytes.slice(20)]));
  });
  const first = restorePhoto('img_1.jpg', PHOTO);
  await vi.waitFor(async () => expect(files.writeBytes).toHaveBeenCalled());
  await restorePhoto('img_1.jpg', other);
  pause();
  await first;
  // The second photo was in place first; the first write then moves its own whole file over it, so
  // the last move wins.
  expect(await readPhotoBytesByKey('img_1.jpg')).toEqual(PHOTO);
});

test('deleting everything leaves no photo and no export, nor one that is still written', async () => {
  const write = async (folder: string) => {
    await files.writeText(`${folder}report.csv`, 'report');
    return `${folder}report.csv`;
  };
  const shared = await inExportFolder(write);
  let end = () => {};
  // Begins an export and stops it before its file is written, so that the file comes only after
  // everything was deleted.
  const running = inExportFolder(async (folder) => {
    await new Promise<void>((resolve) => (end = resolve));
    return write(folder);
  });

  await storePickedPhoto(PICKED);
  await plain('img_1.jpg.sealing');
  // Counts the photo and its original. The staging file is no photo and isn't counted, but it goes
  // with the folder.
  expect(await deleteAllPhotos()).toBe(2);
  end();
  // Awaiting the running export lets it finish its late write first; that file must be gone too.
  for (const uri of [shared, await running]) expect(await files.info(uri)).toBeNull();
  expect(await files.list(photoUriForKey(''))).toEqual([]);
});
