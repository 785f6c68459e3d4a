import { z } from 'zod';
import { storedObject } from '../values/stored-object';

/** A stored value that could not be read. It is kept as it is, so that the user can get it back. */
export const PersistedStateIssueSchema = storedObject({
  /** Where it was stored; empty for the whole state. */
  key: z.string(),
  /** Its place in its list. */
  index: z.int().optional(),
  message: z.string(),
  value: z.unknown().optional(),
});
export type PersistedStateIssue = z.infer<typeof PersistedStateIssueSchema>;

export const MAX_QUARANTINED_RECORDS = 200;

/** Adds what could not be read; beyond the limit the oldest go. */
export function appendQuarantinedRecords(
  existing: readonly PersistedStateIssue[],
  added: readonly PersistedStateIssue[],
): PersistedStateIssue[] {
  return [...existing, ...added].slice(-MAX_QUARANTINED_RECORDS);
}
