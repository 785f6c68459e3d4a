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

/**
 * What stands before the keys of values that came with a backup or with an export. Nothing does
 * before those of this phone's own copies.
 */
export type IssueOrigin = 'backup:' | 'import:' | '';

/**
 * Adds what could not be read. Beyond the limit the oldest go, and what came from elsewhere goes
 * first: there, it can still be had.
 */
export function appendQuarantinedRecords(
  existing: readonly PersistedStateIssue[],
  added: readonly PersistedStateIssue[],
): PersistedStateIssue[] {
  const all = [...existing, ...added];
  const excess = all.length - MAX_QUARANTINED_RECORDS;
  if (excess <= 0) return all;
  const leaving = new Set(all.filter(isFromElsewhere).slice(0, excess));
  return all.filter((issue) => !leaving.has(issue)).slice(-MAX_QUARANTINED_RECORDS);
}

function isFromElsewhere({ key }: PersistedStateIssue): boolean {
  return /^(backup|import):/.test(key);
}
