/*
 * Runs a table of attachments through the classifier and a list of file beginnings through the
 * sniffer, both as bytes built from plain strings. The table pins down which evidence wins: a
 * declared e-mail, then a known signature, then a declared PDF, then a HEIC brand, then whatever
 * else was declared.
 */
import { expect, test } from 'vitest';
import { classifyEmailAttachment, sniffReceiptMedia } from './email-part-kinds';

/**
 * One character gives one byte, of which the array keeps the low eight bits, so these strings must
 * stay at or below \xff.
 */
const bytes = (text: string) => Uint8Array.from(text, (character) => character.charCodeAt(0));
const JPEG = '\xff\xd8\xff\xe0';

test.each([
  // The bytes of a photo or a PDF say more than its name, except for an attached e-mail.
  ['application/octet-stream', 'scan.docx', JPEG, 'image'],
  ['text/plain', undefined, '%PDF-1.7', 'pdf'],
  ['image/heic', 'IMG_1.heic', JPEG, 'image'],
  ['Message/RFC822; name=x', undefined, JPEG, 'message'],
  ['application/octet-stream', 'Your trip.EML', '', 'message'],
  ['image/png', 'a.png', 'RIFF\x01\x02\x03\x04WEBPVP8 ', 'image'],
  // Without its bytes, an image is none.
  ['image/jpeg', 'a.jpg', 'not a photo', 'other'],
  ['image/jpeg', 'a.jpg', '\0\0\0\x18ftypHEIC', 'heic'],
  ['application/pdf', 'a.heic', '\0\0\0\x18ftypheic', 'pdf'],
  ['video/mp4', undefined, '\0\0\0\x18ftypisom', 'other'],
  ['', 'invite.ics', '', 'calendar'],
  ['application/vnd.ms-excel', undefined, 'PK\x03\x04', 'office'],
  ['application/zip', 'a.pages', 'PK\x03\x04', 'office'],
  ['application/zip', 'receipts.2025', 'PK\x03\x04', 'archive'],
  ['text/html;charset=utf-8', 'a.txt', '<html>', 'html'],
  ['text/plain', 'readme', '', 'text'],
  ['application/octet-stream', 'a.pdf ', '', 'other'],
])(
  '%s named %s is known by its bytes, then by what it says',
  (contentType, filename, start, kind) => {
    const content = bytes(start);
    // An undefined name is left out, so that the classifier falls back on its own default.
    expect(classifyEmailAttachment({ contentType, content, ...(filename && { filename }) })).toBe(
      kind,
    );
  },
);

test('tells the type of what a receipt can come in', () => {
  const types = [
    JPEG,
    '\x89PNG\r\n',
    'GIF89a',
    'RIFF\0\0\0\0WEBP',
    '%PDF-',
    'RIFF\0\0\0\0WAVE',
    '',
  ];
  // WAVE shares its RIFF start with WebP and differs from the ninth byte on, so it is refused like
  // the empty file.
  expect(types.map((start) => sniffReceiptMedia(bytes(start))?.mimeType)).toEqual([
    'image/jpeg',
    'image/png',
    'image/gif',
    'image/webp',
    'application/pdf',
    undefined,
    undefined,
  ]);
});
