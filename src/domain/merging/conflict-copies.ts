/** In the id of a copy that a sync made of a record edited on two phones at once. */
export const SYNC_CONFLICT_MARK = '~conflict-';

/** The identity of the record that a copy was made of; that of any other record is its own. */
export function copiedId(identity: string): string {
  const mark = identity.indexOf(SYNC_CONFLICT_MARK);
  return mark < 0 ? identity : identity.slice(0, mark);
}
