import type { EmailPartKind } from '@/domain/records/email-intake';

/** How the files begin that receipts come in, one character for each byte. */
const SIGNATURES = [
  { kind: 'image', mimeType: 'image/jpeg', start: '\xff\xd8\xff', offset: 0 },
  { kind: 'image', mimeType: 'image/png', start: '\x89PNG', offset: 0 },
  { kind: 'image', mimeType: 'image/gif', start: 'GIF8', offset: 0 },
  { kind: 'image', mimeType: 'image/webp', start: 'WEBP', offset: 8 },
  { kind: 'pdf', mimeType: 'application/pdf', start: '%PDF', offset: 0 },
] as const;

const HEIC_BRANDS = ['heic', 'heix', 'hevc', 'heim', 'heis', 'mif1', 'msf1'];

/** What a part says that it is, by its MIME type or the extension of its name. The first holds. */
const DECLARED_KINDS: readonly { kind: EmailPartKind; type: RegExp; extension: RegExp }[] = [
  { kind: 'message', type: /^message\/rfc822$/, extension: /^eml$/ },
  { kind: 'pdf', type: /^application\/pdf$/, extension: /^pdf$/ },
  { kind: 'heic', type: /^image\/hei[cf]$/, extension: /^hei[cf]$/ },
  { kind: 'calendar', type: /^text\/calendar$/, extension: /^ics$/ },
  {
    kind: 'office',
    type: /^application\/(?:msword|vnd\.ms-|vnd\.openxmlformats|vnd\.oasis\.opendocument|rtf|vnd\.apple\.)/,
    extension: /^(?:docx?|xlsx?|pptx?|od[tsp]|rtf|pages|numbers|key|msg)$/,
  },
  {
    kind: 'archive',
    type: /^application\/(?:zip|x-zip-compressed|x-7z-compressed|gzip|x-rar-compressed|x-tar)$/,
    extension: /^(?:zip|rar|7z|gz|tgz|tar|bz2)$/,
  },
  { kind: 'html', type: /^text\/html$/, extension: /^html?$/ },
  { kind: 'text', type: /^text\/plain$/, extension: /^txt$/ },
];

/** What a file is by its first bytes, where it is one that a receipt can come in. */
export function sniffReceiptMedia(
  content: Uint8Array,
): { kind: 'image' | 'pdf'; mimeType: string } | null {
  const start = startOf(content);
  const found = SIGNATURES.find((signature) => start.startsWith(signature.start, signature.offset));
  return found ? { kind: found.kind, mimeType: found.mimeType } : null;
}

/** What a part of a forwarded e-mail is. Of its content, the first 12 bytes are enough. */
export function classifyEmailAttachment({
  contentType,
  filename = '',
  content,
}: {
  contentType: string;
  filename?: string;
  content: Uint8Array;
}): EmailPartKind {
  const type = contentType.split(';', 1)[0]!.trim().toLowerCase();
  const extension = /\.([a-z\d]+)$/i.exec(filename)?.[1]?.toLowerCase() ?? '';
  const declared = DECLARED_KINDS.find(
    (known) => known.type.test(type) || known.extension.test(extension),
  )?.kind;

  // Phones and shops often name a photo or a PDF wrongly, so that its bytes say more than its name.
  if (declared === 'message') return declared;
  const media = sniffReceiptMedia(content);
  if (media) return media.kind;
  if (declared === 'pdf') return declared;
  if (isHeic(content)) return 'heic';
  return declared ?? 'other';
}

function isHeic(content: Uint8Array): boolean {
  const start = startOf(content);
  return start.startsWith('ftyp', 4) && HEIC_BRANDS.includes(start.slice(8).toLowerCase());
}

function startOf(content: Uint8Array): string {
  return String.fromCharCode(...content.subarray(0, 12));
}
