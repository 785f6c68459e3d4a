/**
 * The text of a schedule feed with a shift for each id, on consecutive days of March 2026. "a" and
 * "a2" are two ids of the same shift.
 */
export function scheduleFeed(...uids: readonly string[]): string {
  const events = uids.flatMap((uid, day) => [
    'BEGIN:VEVENT',
    `UID:${uid}`,
    `DTSTART:202603${10 + day}T130000Z`,
    `DTEND:202603${11 + day}T010000Z`,
    `SUMMARY:ER shift ${uid.replace(/\d/g, '')}`,
    'END:VEVENT',
  ]);
  return ['BEGIN:VCALENDAR', ...events, 'END:VCALENDAR'].join('\r\n');
}
