/*
 * Lists the ways in which picking or applying an export can fail, and words each for the user. A
 * failure carries the figures or message that its sentence needs. Refusals by the merge itself are
 * not among them.
 */
import { DATA_IMPORT_MAX_BYTES, DATA_IMPORT_ZIP_MAX_BYTES } from '@/domain/data-export/data-import';

/** Why a picked file can't be imported. */
export type ImportError = { readonly ok: false } & (
  | { readonly error: 'not_json' | 'not_an_export' | 'damaged' | 'newer_format' }
  | { readonly error: 'too_large'; readonly sizeBytes: number }
  | { readonly error: 'unreadable'; readonly message: string }
  | { readonly error: 'no_space'; readonly neededBytes: number; readonly freeBytes: number }
);

const MB = 1024 * 1024;
const LIMITS = `${DATA_IMPORT_MAX_BYTES / MB} MB for a file, ${Math.round(DATA_IMPORT_ZIP_MAX_BYTES / MB / 1024)} GB for a zip with photos`;

/** What the user reads. */
export function describeImportError(failure: ImportError): string {
  // Without a default, strict null checks make the compiler complain when a new kind of error has
  // no text.
  switch (failure.error) {
    case 'not_json':
    case 'not_an_export':
      return 'That file isn’t a Velno export, or it is incomplete. Choose a file made with “Export all data”. Nothing on this device changed.';
    case 'damaged':
      return 'That Velno export is damaged or incomplete. Export it again, or choose another copy. Nothing on this device changed.';
    case 'newer_format':
      return 'That export comes from a newer version of Velno. Update Velno to import this file. Nothing on this device changed.';
    case 'too_large':
      // 52,953,088 bytes read as 50.5 MB.
      return `That file is ${(failure.sizeBytes / MB).toFixed(1)} MB, over the limit for an export (${LIMITS}). Nothing on this device changed.`;
    case 'unreadable':
      return `That file couldn’t be read: ${failure.message}`;
    case 'no_space':
      // The need is rounded up and the free space down, so the two can't look equal: 20.2 and 20.1
      // become 21 and 20.
      return `This import needs ${Math.ceil(failure.neededBytes / MB)} MB, and this device has ${Math.floor(failure.freeBytes / MB)} MB free. Free up some space and try again. Nothing on this device changed.`;
  }
}
