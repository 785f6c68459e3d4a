/*
 * Checks that storing, restoring, sealing and showing a photo each leave something usable when the
 * device fails partway. Each case hands over a preparation, the operation to disturb, whose
 * rejection is swallowed, and a check. The checks use only `next` and its files, since the
 * disturbed call gives no result to rely on.
 */
import { describe, expect, it } from 'vitest';
import { FAULTS, interruptEverywhere } from '../../../tests/faulty-device';

/**
 * Imported inside the function, so that module state such as the set of staging files can start
 * afresh with a process. Static imports would bind one copy for all of them.
 */
async function startProcess() {
  const { files } = await import('@/platform/files');
  const { photoUriForKey } = await import('./photo-files');
  return {
    files,
    photoUriForKey,
    ...(await import('./read-photo')),
    ...(await import('./seal-plain-photos')),
    ...(await import('./store-photo')),
  };
}

type Process = Awaited<ReturnType<typeof startProcess>>;

/**
 * Doesn't begin with the mark of a sealed photo, so a file with just these bytes is read as a
 * plain one.
 */
const PHOTO = new Uint8Array(200).fill(7);
const KEY = 'originals/original-img_1.jpg';

const picked = ({ files }: Process) => `${files.cacheDirectory}picked.jpg`;
const legacy = ({ files }: Process) => `${files.documentDirectory}receipts/img_old.jpg`;

/** Whatever a photo's place holds must be the whole photo. */
async function expectWholePhotos({ files, readPhotoBytes }: Process, places: string[]) {
  for (const place of places) {
    // A missing file gives null and passes. A shortened photo fails the comparison, and a sealed
    // one that doesn't open rejects.
    const photo = (await files.info(place)) && (await readPhotoBytes(place));
    expect([null, PHOTO]).toContainEqual(photo);
  }
}

describe.each(FAULTS)('when the device %s', { timeout: 60_000 }, (fault) => {
  it('a photo and its first copy are stored whole or not at all', async () => {
    const steps = await interruptEverywhere(
      fault,
      startProcess,
      (process) => process.files.writeBytes(picked(process), PHOTO),
      (process) => process.storePickedPhoto(picked(process)).catch(() => undefined),
      async (next) => {
        const folder = `${next.files.documentDirectory}receipts/`;
        // Leaves out staging files, which end in `.sealing` and may well be cut short.
        const uris = async (place: string) =>
          (await next.files.list(place))
            .filter((name) => name.endsWith('.jpg'))
            .map((name) => place + name);
        await expectWholePhotos(next, await uris(folder));
        await expectWholePhotos(next, await uris(`${folder}originals/`));
      },
    );
    // Without a lower bound, a run that disturbed nothing would pass as well.
    expect(steps).toBeGreaterThanOrEqual(4);
  });

  it('a photo cut short by a restore is restored the next time', async () => {
    const steps = await interruptEverywhere(
      fault,
      startProcess,
      async () => undefined,
      (process) => process.restorePhoto(KEY, PHOTO).catch(() => undefined),
      async (next) => {
        // Restoring leaves a photo that is already there alone, so a partial file at this address
        // would survive the second call and fail the read below.
        await next.restorePhoto(KEY, PHOTO);
        expect(await next.readPhotoBytesByKey(KEY)).toEqual(PHOTO);
      },
    );
    expect(steps).toBeGreaterThanOrEqual(2);
  });

  it('sealing an old photo leaves it plain or sealed, and the next pass goes on', async () => {
    const steps = await interruptEverywhere(
      fault,
      startProcess,
      (process) => process.files.writeBytes(legacy(process), PHOTO),
      (process) => process.securePhotosAtRest().catch(() => undefined),
      async (next) => {
        expect(await next.readPhotoBytes(legacy(next))).toEqual(PHOTO);
        await next.securePhotosAtRest();
        expect(await next.readPhotoBytes(legacy(next))).toEqual(PHOTO);
        // The exact list also proves that the second pass cleared away any staging file.
        expect(await next.files.list(`${next.files.documentDirectory}receipts/`)).toEqual([
          'img_old.jpg',
        ]);
        // The plain photo has 200 bytes and the sealed one 232, so the size shows that the pass
        // did seal it.
        expect(await next.files.info(legacy(next))).toMatchObject({ size: PHOTO.length + 32 });
      },
    );
    expect(steps).toBeGreaterThanOrEqual(2);
  });

  it('a picture made to be shown is whole, or made anew', async () => {
    const steps = await interruptEverywhere(
      fault,
      startProcess,
      (process) => process.restorePhoto(KEY, PHOTO),
      (process) => process.viewablePhotoUri(process.photoUriForKey(KEY)).catch(() => undefined),
      async (next) => {
        // An existing copy is shown without a look at its content, so a partial one under the
        // final name would come back here.
        const shown = await next.viewablePhotoUri(next.photoUriForKey(KEY));
        expect(await next.files.readBytes(shown ?? '')).toEqual(PHOTO);
      },
    );
    expect(steps).toBeGreaterThanOrEqual(2);
  });
});
