import { expect, it, vi } from 'vitest';
import { files } from '@/platform/files';
import { photoUriForKey } from '@/services/photos/photo-files';
import { saveNow } from '@/store/store';
import { LATER, setClock, startFresh, state } from '@/store/test-store';
import { deleteUnnamedPhotos } from './photo-sweep';

startFresh();

it('deletes no photo that the records name as they are stored', async () => {
  let id: string | undefined;
  const attach = (name: string) => {
    const about = { merchant: 'Deli', amountCents: 900, date: '2026-03-02' };
    const imageUri = photoUriForKey(name);
    id = state().saveReceipt({ id, ...about, category: 'meals', source: 'manual', imageUri });
  };
  const names = ['1-as-taken.jpg', '2-as-stored.jpg', '3-as-changed.jpg'];
  for (const name of names) await files.writeText(photoUriForKey(name), 'a photo');
  attach('1-as-taken.jpg');
  attach('2-as-stored.jpg');
  await saveNow();

  setClock(LATER);
  const writing = vi.spyOn(files, 'writeBytes').mockRejectedValue(new Error('No space left'));
  attach('3-as-changed.jpg');
  expect(await deleteUnnamedPhotos()).toBeNull();
  writing.mockRestore();
  expect(await deleteUnnamedPhotos()).toBe(1);
  expect(await files.list(photoUriForKey(''))).toEqual(['1-as-taken.jpg', '3-as-changed.jpg']);
});
