import type { Bytes } from './bytes';

const JPEG = 0xffd8;
const METADATA = 0xffe1;
const IMAGE_DATA = 0xffda;

export function isJpeg(photo: Bytes): boolean {
  return photo[0] === JPEG >> 8 && photo[1] === (JPEG & 0xff);
}

/**
 * A JPEG photo without the metadata that cameras write into it, such as the place and the phone.
 * Other images are given back as they are.
 */
export function withoutPhotoMetadata(photo: Bytes): Bytes {
  const view = new DataView(photo.buffer, photo.byteOffset, photo.byteLength);
  const isSegment = (at: number) => at + 4 <= photo.length && photo[at] === 0xff;
  if (!isJpeg(photo)) return photo;

  const kept = new Uint8Array(photo.length);
  let length = 0;
  const keep = (from: number, to?: number) => {
    const part = photo.subarray(from, to);
    kept.set(part, length);
    length += part.length;
  };

  keep(0, 2);
  let at = 2;
  while (isSegment(at) && view.getUint16(at) !== IMAGE_DATA) {
    const next = at + 2 + view.getUint16(at + 2);
    if (view.getUint16(at) !== METADATA) keep(at, next);
    at = next;
  }
  keep(at);
  return kept.slice(0, length);
}
