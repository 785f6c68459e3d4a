import { z } from 'zod';
import { DAY_MS, MINUTE_MS } from '@/domain/dates/durations';
import {
  associatedData,
  SHARE_FORMAT_VERSION,
  SHARE_KEY_BYTES,
  SHARE_MAX_TTL_DAYS,
  SHARE_TAG_BYTES,
  type ShareCrypto,
} from '@/domain/share-links/envelope';
import { SharePackageSchema, type SharePackage } from '@/domain/share-links/share-package';
import {
  SHARE_IV_BYTES,
  SHARE_MAX_CIPHERTEXT_BYTES,
  ShareEnvelopeSchema,
  ShareTokenSchema,
  type ShareEnvelope,
  type UserAgentFamily,
} from '@/domain/share-links/share-records';
import { bytesToBase64Url } from '@/domain/share-links/share-url';
import { base64Length, base64ToBytes } from '@/domain/values/base64';
import { err, ok, type Result } from '@/domain/values/result';

// The other end of a link: what the server does that keeps it, and the web page that opens it. The
// tests open links with it, too.

type Bytes = Uint8Array<ArrayBuffer>;

/** So many random bytes make a token. */
export const SHARE_TOKEN_BYTES = 24;
export const shareTokenFrom = bytesToBase64Url;

/** The longest request that makes a link, with 2 KB for all but its ciphertext. */
export const SHARE_BODY_LIMIT = base64Length(SHARE_MAX_CIPHERTEXT_BYTES) + 2_048;

/** Names a link in the paths of the server. */
export const ShareParamsSchema = z.object({ token: ShareTokenSchema });

/** What the server gives whoever opens a link. */
export const ShareGetResponseSchema = z.object({ envelope: ShareEnvelopeSchema });

/** How far a phone's clock may be ahead of the server's. */
const SHARE_CLOCK_SKEW_MS = 5 * MINUTE_MS;

export function isShareExpired(
  { expiresAt }: Pick<ShareEnvelope, 'expiresAt'>,
  now: Date,
): boolean {
  return Date.parse(expiresAt) <= now.getTime();
}

/** Whether the server takes an envelope with these times. */
export function checkShareExpiry(
  { createdAt, expiresAt }: Pick<ShareEnvelope, 'createdAt' | 'expiresAt'>,
  now: Date,
): Result<void, 'expired' | 'expiry_too_far' | 'created_in_future'> {
  if (isShareExpired({ expiresAt }, now)) return err('expired');
  const latest = now.getTime() + SHARE_CLOCK_SKEW_MS;
  if (Date.parse(expiresAt) > latest + SHARE_MAX_TTL_DAYS * DAY_MS) return err('expiry_too_far');
  return Date.parse(createdAt) > latest ? err('created_in_future') : ok(undefined);
}

type Opening = { readonly key: Bytes; readonly envelope: unknown; readonly now: Date };
type OpenError = 'malformed' | 'unsupported_version' | 'expired' | 'invalid_key' | 'decrypt_failed';

export async function openShare(
  crypto: ShareCrypto,
  { key, envelope: received, now }: Opening,
): Promise<Result<Bytes, OpenError>> {
  const envelope = ShareEnvelopeSchema.safeParse(received).data;
  if (!envelope) return err('malformed');
  if (envelope.version !== SHARE_FORMAT_VERSION) return err('unsupported_version');
  if (isShareExpired(envelope, now)) return err('expired');
  if (key.length !== SHARE_KEY_BYTES) return err('invalid_key');
  const iv = base64ToBytes(envelope.iv);
  const ciphertext = base64ToBytes(envelope.ciphertext);
  if (iv?.length !== SHARE_IV_BYTES || !ciphertext || ciphertext.length < SHARE_TAG_BYTES) {
    return err('malformed');
  }
  try {
    const handle = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['decrypt']);
    const parameters = { name: 'AES-GCM', iv, additionalData: associatedData(envelope) } as const;
    return ok(new Uint8Array(await crypto.subtle.decrypt(parameters, handle, ciphertext)));
  } catch {
    return err('decrypt_failed');
  }
}

export function decodeSharePackage(
  bytes: Uint8Array,
): Result<SharePackage, 'too_large' | 'malformed_package'> {
  if (bytes.length > SHARE_MAX_CIPHERTEXT_BYTES) return err('too_large');
  if (bytes.some((byte) => byte > 0x7f)) return err('malformed_package');
  try {
    return ok(SharePackageSchema.parse(JSON.parse(new TextDecoder().decode(bytes))));
  } catch {
    return err('malformed_package');
  }
}

/** In this order: Edge names Chrome and Safari too, and Chrome names Safari. */
const BROWSERS: readonly (readonly [UserAgentFamily, RegExp])[] = [
  ['edge', /\b(Edg|Edge|EdgA|EdgiOS)\//],
  ['firefox', /\b(Firefox|FxiOS)\//],
  ['chrome', /\b(Chrome|CriOS|Chromium)\//],
  ['safari', /\bSafari\//],
];

/** All that is kept of who opens a link. */
export function userAgentFamily(userAgent: string | null | undefined): UserAgentFamily {
  return BROWSERS.find(([, pattern]) => pattern.test(userAgent ?? ''))?.[0] ?? 'other';
}
