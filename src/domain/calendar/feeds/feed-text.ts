import { hashOf } from '../../values/hash-text';

export function looksLikeICalendar(text: string): boolean {
  return /^\uFEFF?\s*BEGIN:VCALENDAR(?!\w)/i.test(text);
}

/** 14 hexadecimal digits. Events without an id of their own get one made of it. */
export function icsContentHash(text: string): string {
  return hashOf(text).toString(16).padStart(14, '0');
}
