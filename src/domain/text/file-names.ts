import { foldText } from './fold-text';

const MAX_LENGTH = 80;

/** A text as part of a file's name: "Blue Door Café" becomes "blue-door-cafe". */
export function fileSlug(text: string, fallback: string): string {
  const slug = foldText(text)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-/, '');
  return slug.slice(0, MAX_LENGTH).replace(/-$/, '') || fallback;
}

/** How many bytes the name of a file may have on a phone. */
const MAX_BYTES = 255;
const encoder = new TextEncoder();

/** The name of a file with a title, in which what no name may hold becomes a hyphen. */
export function fileName(title: string, extension: string): string {
  let room = MAX_BYTES - extension.length - 1;
  let name = '';
  for (const character of title.replace(/[\\/:*?"<>|]+/g, '-')) {
    room -= encoder.encode(character).length;
    if (room < 0) break;
    name += character;
  }
  return `${name}.${extension}`;
}

/** The names with "-2", "-3" and so on behind those that are taken already. */
export function distinctNames(names: readonly string[]): string[] {
  const taken = new Set<string>();
  const nextNumber = new Map<string, number>();
  return names.map((name) => {
    let free = name;
    for (let number = nextNumber.get(name) ?? 2; taken.has(free); number += 1) {
      free = `${name}-${number}`;
      nextNumber.set(name, number + 1);
    }
    taken.add(free);
    return free;
  });
}
