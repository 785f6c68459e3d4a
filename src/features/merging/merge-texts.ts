/** How a merge decides, below the numbers of what it brings. `source` is as in "the backup". */
export function mergeRules(source: string): string {
  return `For each record, the most recent edit wins. A record is removed only if it was deleted there after your last edit. When both copies changed at the same moment, ${source}’s copy is added beside yours.`;
}
