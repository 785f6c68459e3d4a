import { addDays, daysBetween } from '../dates/calendar-days';
import { timestampToDateKey } from '../dates/local-dates';
import { plural } from '../text/phrases';
import type { Timestamp } from '../values/timestamp';
import { glanceKind, inOrderOfTime, type CalendarEntry } from './calendar-entries';
import { placeKey } from './place-badges';
import { shiftInstants } from './shift-days';
import { SHIFT_TYPE_POLICY, type ShiftTypePolicy } from './shift-types';

/** The next entry, and how many days in a row it is the same work. */
export type OpeningRun = {
  entry: CalendarEntry;
  inProgress: boolean;
  daysAway: number;
  run: number;
};

/** What the next-shift card shows: a shift, or an event that may be one when there is no shift. */
export type GlanceHero = OpeningRun & { kind: 'shift' | 'suggestion' };

export type UpcomingGlance = { hero?: GlanceHero; upcoming: CalendarEntry[] };

export function nextShift(
  entries: readonly CalendarEntry[],
  now: Timestamp,
): OpeningRun | undefined {
  return openingRun(notOver(entries, 'shift', now), now);
}

export function upcomingGlance(
  entries: readonly CalendarEntry[],
  now: Timestamp,
  limit?: number,
): UpcomingGlance {
  const shifts = notOver(entries, 'shift', now);
  const kind = shifts.length > 0 ? 'shift' : 'suggestion';
  const run = openingRun(kind === 'shift' ? shifts : notOver(entries, kind, now), now);
  return { ...(run && { hero: { ...run, kind } }), upcoming: shifts.slice(0, limit) };
}

export function glanceHeroTitle({ kind }: Pick<GlanceHero, 'kind'>): string {
  return kind === 'shift' ? 'Next shift' : 'Possible shift';
}

export function startsInLabel({
  inProgress,
  daysAway,
}: Pick<OpeningRun, 'inProgress' | 'daysAway'>): string {
  if (inProgress) return 'Now';
  if (daysAway === 0) return 'Today';
  return daysAway === 1 ? 'Tomorrow' : `In ${daysAway} days`;
}

/** "3 nights"; nothing for a single one. */
export function nextRunLabel(
  { run, entry }: Pick<OpeningRun, 'run' | 'entry'>,
  policy: ShiftTypePolicy = SHIFT_TYPE_POLICY,
): string | undefined {
  if (run < 2) return undefined;
  const { shiftType } = entry;
  const [one, several] = shiftType ? policy.labels[shiftType].unit : ['shift', 'shifts'];
  return plural(run, one, several);
}

/** Entries that are not over yet, in order. */
function notOver(
  entries: readonly CalendarEntry[],
  kind: GlanceHero['kind'],
  now: Timestamp,
): CalendarEntry[] {
  const nowMs = Date.parse(now);
  // What the calendar shows on one day ends at most 26 hours later. Comparing dates first spares
  // reading the times of ten years of shifts.
  const earliest = addDays(timestampToDateKey(now), -2);
  const current = entries.filter(
    (entry) =>
      entry.to >= earliest && glanceKind(entry) === kind && shiftInstants(entry).end > nowMs,
  );
  return inOrderOfTime(current);
}

function openingRun(entries: readonly CalendarEntry[], now: Timestamp): OpeningRun | undefined {
  const entry = entries[0];
  if (!entry) return undefined;
  const place = placeKey(entry);
  // Another hospital's shift may lie between two days of one run.
  const daysOfSameWork = new Set(
    entries
      .filter((other) => other.shiftType === entry.shiftType && placeKey(other) === place)
      .map(({ from }) => from),
  );
  let run = 1;
  while (daysOfSameWork.has(addDays(entry.from, run))) run += 1;
  return {
    entry,
    inProgress: shiftInstants(entry).start <= Date.parse(now),
    daysAway: Math.max(0, daysBetween(timestampToDateKey(now), entry.from)),
    run,
  };
}
