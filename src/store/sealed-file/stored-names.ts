import type { KeyRename } from '@/domain/storage/storage-names';
import { files } from '@/platform/files';
import { secureItems } from '@/platform/secure-items';
import type { SecureItemAccessibility } from '@/platform/secure-items.types';
import { boundedRead } from './bounded-read';
import { runKeyMigration, type ValueStore } from './key-migration';
import { encryptedFileFor, removeEncryptedFile, replaceEncryptedFile } from './stored-files';

function secureValues(accessibility: SecureItemAccessibility): ValueStore {
  return {
    read: (name) => boundedRead(`read ${name}`, () => secureItems.get(name)),
    write: (name, value) => secureItems.set(name, value, accessibility),
    remove: (name) => secureItems.remove(name),
  };
}

const fileValues: ValueStore = {
  read: (name) =>
    boundedRead(`read ${name}`, async () => {
      const uri = encryptedFileFor(name);
      return (await files.info(uri)) ? files.readText(uri) : null;
    }),
  write: (name, text) => replaceEncryptedFile(name, (uri) => files.writeText(uri, text)),
  remove: (name) => files.remove(encryptedFileFor(name)),
};

/** The name in use for each renamed thing, by its current name: found once for the process. */
const resolved = new Map<string, Promise<string>>();

function resolveName(rename: KeyRename, find: () => Promise<string>): Promise<string> {
  const known = resolved.get(rename.current);
  if (known) return known;

  const finding = find();
  resolved.set(rename.current, finding);
  // A name that can't be found now is looked for again on the next use.
  finding.catch(() => {
    if (resolved.get(rename.current) === finding) resolved.delete(rename.current);
  });
  return finding;
}

async function migrate(store: ValueStore, rename: KeyRename): Promise<string> {
  const result = await runKeyMigration(store, rename);
  if (result.status === 'unavailable') {
    throw new Error(`${rename.current} is unavailable: ${result.error}`);
  }
  return result.name;
}

/** The secure item's name to use. A value that is still under the former name moves with it. */
export function secureKeyName(
  rename: KeyRename,
  accessibility: SecureItemAccessibility,
): Promise<string> {
  return resolveName(rename, () => migrate(secureValues(accessibility), rename));
}

/** The stored file's name to use. A file that still has the former name is carried over. */
export function encryptedFileName(rename: KeyRename): Promise<string> {
  return resolveName(rename, async () => {
    // Hardly ever is there anything to carry over; a large file is not read to find that out.
    const legacy = await boundedRead(`read ${rename.legacy}`, () =>
      files.info(encryptedFileFor(rename.legacy)),
    );
    return legacy ? migrate(fileValues, rename) : rename.current;
  });
}

export function otherKeyName(rename: KeyRename, name: string): string {
  return name === rename.current ? rename.legacy : rename.current;
}

export async function deleteSecureKey(rename: KeyRename): Promise<void> {
  resolved.delete(rename.current);
  await Promise.all([secureItems.remove(rename.current), secureItems.remove(rename.legacy)]);
}

export async function deleteEncryptedFile(rename: KeyRename): Promise<void> {
  resolved.delete(rename.current);
  // The file in use goes last: were the process to end before, a former one would take its place.
  await removeEncryptedFile(rename.legacy);
  await removeEncryptedFile(rename.current);
}
