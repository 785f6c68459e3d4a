import type { SourceDedupePolicy } from '../policy';

/** The better a source, the smaller its rank. */
export function sourceRank(provider: string, { precedence }: SourceDedupePolicy): number {
  const rank = precedence.findIndex((tier) => tier.some((one) => one === provider));
  return rank < 0 ? precedence.length : rank;
}
