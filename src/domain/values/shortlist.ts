/** The first of the ranked choices; the selected one is always among them. */
export function shortlist<Choice>(
  ranked: readonly Choice[],
  size: number,
  selected: Choice | null | undefined,
): Choice[] {
  const count = Math.max(0, size);
  const picks = ranked.slice(0, count);
  if (!selected || count === 0 || picks.includes(selected)) return picks;
  return [...picks.slice(0, count - 1), selected];
}
