import type { Hospital } from '../records/hospital';
import { foldText } from '../text/fold-text';
import type { Id } from '../values/id';
import type { CalendarEntry } from './calendar-entries';

/** What stands for a place in the month grid: a short code, and a slot that picks its colour. */
export type PlaceBadge = { key: string; name: string; code: string; slot: number };

const STOP_WORDS = new Set(['of', 'the', 'and', 'at', 'for', 'in', 'on']);

type PlacedEntry = Pick<CalendarEntry, 'hospitalId' | 'location' | 'title'>;
type BadgedEntry = PlacedEntry & { id: Id };

/** Tells places apart: by the hospital, else by the first line of the address or the title. */
export function placeKey(entry: PlacedEntry): string {
  return entry.hospitalId ? hospitalKey(entry.hospitalId) : textKey(placeText(entry));
}

/** "Example Valley Hospital" is "EVH", "Birch" is "BIR". */
export function placeCode(name: string): string {
  const words = foldText(name)
    .replace(/['’]s\b/g, '')
    .split(/[^a-z0-9]+/)
    .filter((word) => word !== '' && !STOP_WORDS.has(word));
  const [first, second] = words;
  if (first === undefined) return '?';
  const letters = second === undefined ? [...first] : words.map((word) => word.charAt(0));
  return letters.slice(0, 3).join('').toUpperCase();
}

/**
 * The badge of each entry, by its id. Hospitals take the plain codes, in their list's order. Places
 * that only the extra entries have come last, so that no other place changes with them.
 */
export function placeBadges(
  entries: readonly BadgedEntry[],
  hospitals: readonly Hospital[],
  extra: readonly BadgedEntry[] = [],
): Map<Id, PlaceBadge> {
  const names = new Map(hospitals.map(({ id, name }) => [hospitalKey(id), name]));
  // A shift without a hospital may well name one.
  const named = new Map(hospitals.map(({ id, name }) => [textKey(name), hospitalKey(id)]));
  const keyOf = (entry: PlacedEntry) => {
    const key = placeKey(entry);
    return named.get(key) ?? key;
  };
  const keys = entries.map(keyOf);
  const used = new Set(keys);
  const badges = new Map<string, PlaceBadge>();
  const codes = new Set<string>();

  function badgeFor(key: string, name: string): PlaceBadge {
    const known = badges.get(key);
    if (known) return known;
    const badge = { key, name, code: freeCode(placeCode(name), codes), slot: badges.size };
    codes.add(badge.code);
    badges.set(key, badge);
    return badge;
  }

  for (const [key, name] of names) {
    if (used.has(key)) badgeFor(key, name);
  }
  return new Map(
    [...entries, ...extra].map((entry, index) => {
      const key = keys[index] ?? keyOf(entry);
      return [entry.id, badgeFor(key, names.get(key) ?? placeText(entry))];
    }),
  );
}

function hospitalKey(id: Id): string {
  return `h:${id}`;
}

function textKey(text: string): string {
  return `t:${foldText(text).trim()}`;
}

function placeText({ location = '', title }: PlacedEntry): string {
  return (/^[^,\r\n]*/.exec(location)?.[0] ?? '').trim() || title;
}

/** The code with the next free number: "AB2" may already stand for a place of that name. */
function freeCode(code: string, taken: ReadonlySet<string>): string {
  let free = code;
  for (let number = 2; taken.has(free); number += 1) free = `${code}${number}`;
  return free;
}
