import type { TaxHomeRecord } from '../../records/tax-home-record';
import type { PersistedStateIssue } from '../../storage/quarantine';
import { isSnapshotRecord, type SnapshotRecord } from '../../values/snapshot';
import { textsIn } from '../../values/texts-in';
import { photoRefsIn } from './photo-references';

/** A photo this young may belong to a record that the user is still entering. */
export const PHOTO_CLEANUP_MIN_AGE_MS = 600_000;

/** How deep records hide texts: below this many levels nothing is looked into. */
const MAX_DEPTH = 8;

/** The photos of receipts and drafts, also of deleted ones. */
export function referencedPhotoUris(
  receipts: readonly SnapshotRecord[],
  drafts: readonly SnapshotRecord[],
): string[] {
  return [
    ...receipts.flatMap(({ imageUri, original }) => [
      imageUri,
      isSnapshotRecord(original) ? original.imageUri : undefined,
    ]),
    ...drafts.flatMap(({ imageUri, originalImageUri }) => [imageUri, originalImageUri]),
  ].filter((uri): uri is string => typeof uri === 'string' && uri !== '');
}

/** The photos of credentials, also of deleted ones. */
export function credentialPhotoUris(credentials: readonly SnapshotRecord[]): string[] {
  return credentials.flatMap(({ attachment }) => photoRefsIn(attachment));
}

/** The certificates of education activities, also of deleted ones. */
export function cmePhotoUris(activities: readonly SnapshotRecord[]): string[] {
  return activities.flatMap(({ certificate }) => photoRefsIn(certificate));
}

/** The photos of documents that show the user's tax home. */
export function evidencePhotoUris({ evidence }: TaxHomeRecord): string[] {
  return Object.values(evidence).flatMap(({ attachments }) =>
    attachments.map(({ imageUri }) => imageUri),
  );
}

/** Every text of the records that could not be read: any of them may name a photo. */
export function quarantinedPhotoUris(
  quarantined: readonly Pick<PersistedStateIssue, 'value'>[],
): string[] {
  return quarantined.flatMap(({ value }) => textsIn(value, MAX_DEPTH));
}

export type PhotoFileAge = {
  key: string;
  /** Milliseconds since the epoch; absent when the phone can't tell. */
  touchedAt?: number;
};

/**
 * The photos that no record names any more. When no photo at all is named, the records are missing
 * and not the photos too many, so all of them stay.
 */
export function orphanedPhotoKeys(
  photos: readonly PhotoFileAge[],
  referencedKeys: ReadonlySet<string>,
  now: number,
  minAgeMs: number = PHOTO_CLEANUP_MIN_AGE_MS,
): string[] {
  if (referencedKeys.size === 0) return [];
  return photos
    .filter(
      ({ key, touchedAt }) =>
        !referencedKeys.has(key) && touchedAt !== undefined && now - touchedAt >= minAgeMs,
    )
    .map(({ key }) => key);
}
