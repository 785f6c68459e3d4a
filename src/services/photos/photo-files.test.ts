import { expect, it } from 'vitest';
import { files } from '@/platform/files';
import { secureItems } from '@/platform/secure-items';
import { photoUriForKey, readPhoto } from './photo-files';

it('opens a photo that the first version sealed', async () => {
  // By another program. No later version may change any of this, or all photos would be lost.
  const key = '000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f';
  const sealed = Buffer.from('UExFMQARIjNEVWZ3iJmqu9uE8wGa8DgXd78i4x4ZgK7ZPbk=', 'base64');
  await secureItems.set('velno.store.key.v1', key, 'afterFirstUnlock');
  const uri = photoUriForKey('img_1.jpg');
  expect(uri).toBe(`${files.documentDirectory}receipts/img_1.jpg`);
  await files.writeBytes(uri, Uint8Array.from(sealed));
  expect(await readPhoto(uri)).toMatchObject({ photo: Uint8Array.of(1, 2, 3), sealed: true });
});
