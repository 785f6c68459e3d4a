import type { CardTransaction } from '../records/card-transaction';
import { notAmong } from '../values/merge-by-id';

/** Adds the charges not yet stored; importing a statement again adds only its new lines. */
export function mergeTransactions(
  stored: readonly CardTransaction[],
  imported: readonly CardTransaction[],
): { transactions: CardTransaction[]; added: number } {
  const fresh = notAmong(imported, stored);
  return { transactions: [...stored, ...fresh], added: fresh.length };
}
