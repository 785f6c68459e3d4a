import { getDocumentAsync } from 'expo-document-picker';
import { File, FileMode } from 'expo-file-system';
import type { FilePicker, PickedFile } from './file-picker.types';
import { files } from './files';
import { nativeStorage } from './native-storage';

const COPIES = `${files.cacheDirectory}picked-files/`;

export const filePicker: FilePicker = {
  async pickSingleFile(mimeTypes) {
    const picked = await getDocumentAsync({ type: [...mimeTypes], copyToCacheDirectory: false });
    const [file] = picked.assets ?? [];
    if (!file) return null;
    const { name, size = 0, uri } = file;
    return (await inPlace(uri, name, size)) ?? copied(uri, name);
  },
};

/** Null for a file that is only a stream, as some that lie in a cloud folder are. */
async function inPlace(uri: string, name: string, size: number): Promise<PickedFile | null> {
  // The handles of expo-file-system may close by themselves when the file lies outside the app.
  const storage = nativeStorage;
  const last = await storage?.readPart(uri, size - 1, 1).catch(() => null);
  if (!storage || last?.length !== 1) return null;
  return {
    name,
    size,
    read: (from, length) => storage.readPart(uri, from, length),
    release: async () => {},
  };
}

/** The names of the copies that somebody reads: an import goes on while the user picks another file. */
const inUse = new Set<string>();
let count = 0;

async function copied(uri: string, name: string): Promise<PickedFile> {
  // What an app that was ended has left.
  for (const left of await files.list(COPIES)) {
    if (!inUse.has(left)) await files.remove(COPIES + left);
  }
  count += 1;
  const copyName = `file-${count}`;
  const copy = COPIES + copyName;
  inUse.add(copyName);
  const release = async () => {
    inUse.delete(copyName);
    await files.remove(copy);
  };
  try {
    await files.copy(uri, copy);
  } catch (error) {
    await release();
    throw error;
  }
  return {
    name,
    size: (await files.info(copy))?.size ?? 0,
    async read(from, length) {
      const handle = new File(copy).open(FileMode.ReadOnly);
      try {
        handle.offset = from;
        return handle.readBytes(length);
      } finally {
        handle.close();
      }
    },
    release,
  };
}
