import { z } from 'zod';
import { parsePersistedState } from '../storage/persisted-state';
import { TimestampSchema } from '../values/timestamp';
import { BACKUP_MAX_PHOTOS, BackupPhotoSchema } from './backup-photos';
import {
  BACKUP_FORMAT_VERSION,
  BackupEnvelopeSchema,
  isReadableFormat,
  readerGate,
  type ReaderVerdict,
} from './format-version';
import { readBackupState, type StateParser } from './passthrough';

/** What is sealed into one backup. */
export const BackupPayloadSchema = BackupEnvelopeSchema.extend({
  createdAt: TimestampSchema,
  state: z.record(z.string(), z.unknown()),
  /** Where the photos of the records lie in the vault. Also an empty list says that they go along. */
  photos: z.array(BackupPhotoSchema).max(BACKUP_MAX_PHOTOS).optional(),
}).refine(isReadableFormat, {
  path: ['minReaderVersion'],
  message: 'This backup needs a newer version of Velno',
});
export type BackupPayload = z.infer<typeof BackupPayloadSchema>;

export type PayloadReading =
  | { ok: true; payload: BackupPayload }
  | Exclude<ReaderVerdict, { ok: true }>
  | { ok: false; error: 'invalid' };

/** Reads the parsed JSON of a backup. */
export function readBackupPayload(value: unknown): PayloadReading {
  const envelope = BackupEnvelopeSchema.safeParse(value).data;
  const verdict = envelope && readerGate(envelope, BACKUP_FORMAT_VERSION);
  if (verdict?.ok === false) return verdict;
  const payload = BackupPayloadSchema.safeParse(value).data;
  return payload ? { ok: true, payload } : { ok: false, error: 'invalid' };
}

/** What a backup holds: its records as far as they are sound, the others, and what it carries. */
export function readBackupPayloadState(
  { photos, state }: Pick<BackupPayload, 'photos' | 'state'>,
  parse: StateParser = parsePersistedState,
): ReturnType<typeof readBackupState> {
  return readBackupState(state, parse, photos);
}
