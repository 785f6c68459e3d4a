import { z } from 'zod';

// The detector asks about the same few zones for every event, and asking the platform is slow.
const knownTimeZones = new Map<string, boolean>();

export function isKnownTimeZone(text: string): boolean {
  let known = knownTimeZones.get(text);
  if (known === undefined) {
    // Some platforms also take offsets such as "+05:00"; those are no zones.
    known = /^[A-Za-z]/.test(text) && text === text.trim() && isAcceptedByPlatform(text);
    knownTimeZones.set(text, known);
  }
  return known;
}

function isAcceptedByPlatform(timeZone: string): boolean {
  try {
    new Intl.DateTimeFormat('en-US', { timeZone });
    return true;
  } catch {
    return false;
  }
}

/** The name of a zone of the time-zone database. */
export const TimeZoneSchema = z
  .string()
  .refine(isKnownTimeZone, 'Use a time zone name such as America/Chicago.');
export type TimeZone = z.infer<typeof TimeZoneSchema>;

/** The zones offered for a hospital. */
export const US_TIME_ZONES: readonly { zone: TimeZone; label: string }[] = [
  { zone: 'America/New_York', label: 'Eastern' },
  { zone: 'America/Chicago', label: 'Central' },
  { zone: 'America/Denver', label: 'Mountain' },
  { zone: 'America/Phoenix', label: 'Arizona' },
  { zone: 'America/Los_Angeles', label: 'Pacific' },
  { zone: 'America/Anchorage', label: 'Alaska' },
  { zone: 'Pacific/Honolulu', label: 'Hawaii' },
];

export function timeZoneLabel(zone: TimeZone): string {
  return US_TIME_ZONES.find((known) => known.zone === zone)?.label ?? zone.replaceAll('_', ' ');
}
