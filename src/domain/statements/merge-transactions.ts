import type { CardTransaction } from '../records/card-transaction';

/** Adds the charges not yet stored; importing a statement again adds only its new lines. */
export function mergeTransactions(
  stored: readonly CardTransaction[],
  imported: readonly CardTransaction[],
): { transactions: CardTransaction[]; added: number } {
  const storedIds = new Set(stored.map((transaction) => transaction.id));
  const fresh = imported.filter((transaction) => !storedIds.has(transaction.id));
  return { transactions: [...stored, ...fresh], added: fresh.length };
}
