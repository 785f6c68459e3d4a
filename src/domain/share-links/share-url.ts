/*
 * Builds the address that opens a share and takes such an address apart again. The key travels
 * behind the #, a part that browsers don't send to the server, so a request carries the token
 * alone. Both directions share one URL-safe form of base64, so what one writes the other can read.
 */
import { base64ToBytes, bytesToBase64 } from '../values/base64';
import { err, ok, type Result } from '../values/result';
import { SHARE_KEY_BYTES } from './envelope';
import { ShareTokenSchema } from './share-records';

// https://viewer.example/s/TOKEN#k=KEY

const SHARE_PATH_SEGMENT = 's';

export function buildShareUrl(viewer: string, token: string, key: Uint8Array): string {
  const address = viewer.replace(/\/+$/, '');
  return `${address}/${SHARE_PATH_SEGMENT}/${token}#k=${bytesToBase64Url(key)}`;
}

const LINK = new RegExp(`^[^#?]*/${SHARE_PATH_SEGMENT}/([^/?#]+)/?(?:\\?[^#]*)?(?:#(.*))?$`, 's');

export function parseShareUrl(
  url: string,
): Result<{ token: string; key: Uint8Array<ArrayBuffer> }, 'malformed_url' | 'missing_key'> {
  // Without a match the name stays undefined, which the token schema refuses, so a text that is no
  // link ends as malformed_url.
  const [, name, fragment = ''] = LINK.exec(url.trim()) ?? [];
  const token = ShareTokenSchema.safeParse(name).data;
  if (token === undefined) return err('malformed_url');
  const part = fragment.split('&').find((text) => text.startsWith('k='));
  const key = part === undefined ? null : base64UrlToBytes(part.slice(2));
  return key?.length === SHARE_KEY_BYTES ? ok({ token, key }) : err('missing_key');
}

/** Base64 that can stand in an address as it is. */
export function bytesToBase64Url(bytes: Uint8Array): string {
  return bytesToBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
}

export function base64UrlToBytes(text: string): Uint8Array<ArrayBuffer> | null {
  if (!/^[A-Za-z0-9_-]*$/.test(text)) return null;
  return base64ToBytes(text.replaceAll('-', '+').replaceAll('_', '/'));
}
