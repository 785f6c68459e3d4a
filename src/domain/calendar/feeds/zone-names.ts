import { isKnownTimeZone } from '../../places/time-zones';
import { WINDOWS_ZONES } from './windows-zones';

/**
 * What Windows shows of a zone, after the offset in front: "(UTC-06:00) Central Time (US &
 * Canada)".
 */
const DISPLAY_NAMES: Readonly<Record<string, string>> = {
  'eastern time (us & canada)': 'America/New_York',
  'central time (us & canada)': 'America/Chicago',
  'mountain time (us & canada)': 'America/Denver',
  'pacific time (us & canada)': 'America/Los_Angeles',
  alaska: 'America/Anchorage',
  hawaii: 'Pacific/Honolulu',
  arizona: 'America/Phoenix',
  'indiana (east)': 'America/Indiana/Indianapolis',
  'atlantic time (canada)': 'America/Halifax',
  newfoundland: 'America/St_Johns',
  saskatchewan: 'America/Regina',
};

/**
 * What schedules mean by a short name, in summer and winter alike. To a phone, "EST" is a zone
 * without summer time and "AST" is Alaska. "MST" is left to it: Arizona means that as it stands.
 */
const ABBREVIATIONS = new Map([
  ['AST', 'America/Puerto_Rico'],
  ['EST', 'America/New_York'],
  ['EDT', 'America/New_York'],
  ['CST', 'America/Chicago'],
  ['CDT', 'America/Chicago'],
  ['MDT', 'America/Denver'],
  ['PST', 'America/Los_Angeles'],
  ['PDT', 'America/Los_Angeles'],
  ['AKST', 'America/Anchorage'],
  ['AKDT', 'America/Anchorage'],
]);

export function abbreviatedZone(name: string): string | undefined {
  return ABBREVIATIONS.get(name.toUpperCase());
}

const OFFSET_PREFIX = /^\(\s*(?:utc|gmt)\s*[+-]?[\d:.]*\s*\)\s*/;

const displayNames = new Map(Object.entries(DISPLAY_NAMES));
const windowsNames = new Map(
  Object.entries(WINDOWS_ZONES).map(([name, zone]) => [name.toLowerCase(), zone]),
);

/** The zone that a calendar file means by a name, under the name that the phone knows it by. */
export function ianaZoneFor(written: string | undefined): string | undefined {
  const name = written?.trim().replace(/^"|"$/g, '');
  if (!name) return undefined;
  if (isKnownTimeZone(name)) return name;

  const lowered = name.toLowerCase();
  const zone = windowsNames.get(lowered) ?? displayNames.get(lowered.replace(OFFSET_PREFIX, ''));
  return zone !== undefined && isKnownTimeZone(zone) ? zone : trailingIanaName(name);
}

/** Some programs write a path of their own before the name: "/example.org/2024/America/Chicago". */
function trailingIanaName(name: string): string | undefined {
  const pieces = name.split('/').filter(Boolean);
  return [3, 2]
    .filter((count) => pieces.length >= count)
    .map((count) => pieces.slice(-count).join('/'))
    .find(isKnownTimeZone);
}
