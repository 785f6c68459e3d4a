import { BACKUP_BLOB_CONTEXT, type BlobId } from '@/domain/backup/backup-photos';
import { BACKUP_MAX_BYTES } from '@/domain/server/backup-vault';
import {
  BACKUP_ASSOCIATED_DATA,
  BACKUP_KEY_CONTEXT,
  BACKUP_VAULT_CONTEXT,
} from '@/domain/storage/storage-names';
import { toHex } from '@/domain/values/hex';
import { joinBytes, type Bytes } from '@/platform/bytes';
import { compression } from '@/platform/compression';
import { crypto } from '@/platform/crypto';
import { encodings } from '@/platform/encodings';

const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;

/** Records are much alike, so a backup may hold many times its size. */
const MAX_TEXT_BYTES = 64 * BACKUP_MAX_BYTES;

const encoder = new TextEncoder();

/** What a recovery secret opens: the backups, and the vault in which the server keeps them. */
export type BackupKeys = { readonly key: Bytes; readonly vaultToken: string };

const hashOf = (context: string, ...parts: readonly Bytes[]) =>
  crypto.sha256(joinBytes([encoder.encode(context), ...parts]));

export async function deriveBackupKeys(secret: Bytes): Promise<BackupKeys> {
  const [key, token] = await Promise.all([
    hashOf(BACKUP_KEY_CONTEXT, secret),
    hashOf(BACKUP_VAULT_CONTEXT, secret),
  ]);
  return { key, vaultToken: toHex(token) };
}

async function seal(key: Bytes, bytes: Bytes, associatedData: string): Promise<Bytes> {
  const nonce = crypto.randomBytes(NONCE_LENGTH);
  return joinBytes([nonce, await crypto.seal(key, nonce, bytes, encoder.encode(associatedData))]);
}

async function open(key: Bytes, sealed: Bytes, associatedData: string): Promise<Bytes> {
  if (sealed.length < NONCE_LENGTH + TAG_LENGTH) throw new Error('Too short to be sealed');
  const nonce = sealed.slice(0, NONCE_LENGTH);
  return crypto.open(key, nonce, sealed.slice(NONCE_LENGTH), encoder.encode(associatedData));
}

/** Seals the text of a backup, which is given in UTF-8. */
export async function sealBackup(key: Bytes, text: Bytes): Promise<Bytes> {
  return seal(key, await compression.deflate(text, 'zlib'), BACKUP_ASSOCIATED_DATA);
}

/** Null when the bytes are damaged, or sealed under another code. */
export async function openBackup(key: Bytes, sealed: Bytes): Promise<string | null> {
  try {
    const deflated = await open(key, sealed, BACKUP_ASSOCIATED_DATA);
    return await encodings.textFromUtf8(
      await compression.inflate(deflated, 'zlib', MAX_TEXT_BYTES),
    );
  } catch {
    return null;
  }
}

/** The same photo always has the same id under one code, and another one under each other code. */
export async function blobIdOf(key: Bytes, photo: Bytes): Promise<BlobId> {
  return toHex(await hashOf(BACKUP_BLOB_CONTEXT, key, photo));
}

export function sealedBlobSize(photoLength: number): number {
  return NONCE_LENGTH + photoLength + TAG_LENGTH;
}

const blobContext = (id: BlobId) => `${BACKUP_BLOB_CONTEXT}:${id}`;

export async function sealBlob(key: Bytes, id: BlobId, photo: Bytes): Promise<Bytes> {
  return seal(key, photo, blobContext(id));
}

/** Null when the blob was not sealed under this key and this id. */
export async function openBlob(key: Bytes, id: BlobId, sealed: Bytes): Promise<Bytes | null> {
  return open(key, sealed, blobContext(id)).catch(() => null);
}
