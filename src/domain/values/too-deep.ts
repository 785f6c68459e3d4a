/** Many times what any value has that the app writes. */
const MAX_LEVELS = 64;

/**
 * Whether a value from outside is nested too deep to be stored. The phone's script engine reads some
 * 500 levels: one value beyond them would make all data of the user unreadable, for good.
 */
export function isTooDeep(value: unknown, levels = MAX_LEVELS): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return levels === 0 || Object.values(value).some((member) => isTooDeep(member, levels - 1));
}
