import { DAY_MS } from '../dates/durations';
import { bytesToBase64 } from '../values/base64';
import { err, ok, type Result } from '../values/result';
import { SHARE_IV_BYTES, SHARE_MAX_CIPHERTEXT_BYTES, type ShareEnvelope } from './share-records';

// A secure link lends files to whoever has it, and the server that keeps them can't read them: the
// key stands in the link's fragment, which browsers send to nobody.
//
// The web page that opens a link takes the token and the key from its own address, then the key out
// of the address, so that neither the history nor a copied address keeps it. It fetches the envelope
// and opens it with AES-256-GCM: the key is the fragment's, and the associated data is made of the
// envelope's own fields, as `associatedData` does it here, label included.

const SHARE_AAD_LABEL = 'velno-share';
export const SHARE_FORMAT_VERSION = 1;
export const SHARE_KEY_BYTES = 32;
export const SHARE_TAG_BYTES = 16;
export const SHARE_DEFAULT_TTL_DAYS = 30;
export const SHARE_MAX_TTL_DAYS = 90;

type Bytes = Uint8Array<ArrayBuffer>;
type Parameters = { readonly name: 'AES-GCM'; readonly iv: Bytes; readonly additionalData: Bytes };

/** What sealing and opening need of Web Crypto, which is what a server and a web page pass. */
export interface ShareCrypto {
  randomBytes(count: number): Bytes;
  readonly subtle: {
    importKey(
      format: 'raw',
      key: Bytes,
      algorithm: 'AES-GCM',
      extractable: boolean,
      uses: ('encrypt' | 'decrypt')[],
    ): Promise<unknown>;
    /** Gives the ciphertext and then the tag. */
    encrypt(parameters: Parameters, key: unknown, plaintext: Bytes): Promise<ArrayBuffer>;
    /** Rejects when the tag doesn't fit. */
    decrypt(parameters: Parameters, key: unknown, ciphertext: Bytes): Promise<ArrayBuffer>;
  };
}

/** Each link has a key of its own. */
export function generateShareKey(crypto: ShareCrypto): Bytes {
  return crypto.randomBytes(SHARE_KEY_BYTES);
}

type Stamps = Pick<ShareEnvelope, 'version' | 'createdAt' | 'expiresAt'>;

/** Nobody can put off the end of a link: its key then opens nothing. */
export function associatedData({ version, createdAt, expiresAt }: Stamps): Bytes {
  return new TextEncoder().encode([SHARE_AAD_LABEL, version, createdAt, expiresAt].join('|'));
}

type Sealing = {
  readonly key: Bytes;
  readonly plaintext: Bytes;
  readonly now: Date;
  readonly ttlDays?: number;
};
export type SealError = 'invalid_key' | 'invalid_ttl' | 'too_large';

export async function sealShare(
  crypto: ShareCrypto,
  { key, plaintext, now, ttlDays = SHARE_DEFAULT_TTL_DAYS }: Sealing,
): Promise<Result<ShareEnvelope, SealError>> {
  if (key.length !== SHARE_KEY_BYTES) return err('invalid_key');
  if (!Number.isInteger(ttlDays) || ttlDays < 1 || ttlDays > SHARE_MAX_TTL_DAYS) {
    return err('invalid_ttl');
  }
  if (plaintext.length + SHARE_TAG_BYTES > SHARE_MAX_CIPHERTEXT_BYTES) return err('too_large');

  const stamps = {
    version: SHARE_FORMAT_VERSION,
    createdAt: now.toISOString(),
    expiresAt: new Date(now.getTime() + ttlDays * DAY_MS).toISOString(),
  };
  const iv = crypto.randomBytes(SHARE_IV_BYTES);
  const handle = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt']);
  const parameters = { name: 'AES-GCM', iv, additionalData: associatedData(stamps) } as const;
  const ciphertext = await crypto.subtle.encrypt(parameters, handle, plaintext);
  return ok({
    ...stamps,
    iv: bytesToBase64(iv),
    ciphertext: bytesToBase64(new Uint8Array(ciphertext)),
  });
}
