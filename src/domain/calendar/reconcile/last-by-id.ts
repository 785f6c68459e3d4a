/** One record for each id: the last one, at the place of the first. */
export function lastById<Record extends { id: string }>(records: readonly Record[]): Record[] {
  return [...new Map(records.map((record) => [record.id, record])).values()];
}
