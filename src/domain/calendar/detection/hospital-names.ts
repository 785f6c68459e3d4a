import { containsKeyword } from '../../text/keywords';

/**
 * Of the hospital names found in one text, those that it means: "X Hospital West ED" also contains
 * the name "X Hospital", but says nothing about that hospital.
 */
export function fullestNames(found: readonly string[]): string[] {
  if (found.length < 2) return [...found];
  return found.filter((name) => !found.some((other) => isWithin(name, other)));
}

/** Names that contain each other are the same, however they are written, and both are meant. */
function isWithin(name: string, other: string): boolean {
  return containsKeyword(other, name.trim()) && !containsKeyword(name, other.trim());
}
