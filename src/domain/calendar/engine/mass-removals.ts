import { HOUR_MS } from '../../dates/durations';
import type { CalendarProviderId } from '../../records/calendar-event';
import type {
  CalendarMirror,
  CalendarSnapshot,
  MirroredEvent,
  MirrorHold,
  MirrorRelease,
  SyncWindow,
} from '../../records/calendar-mirror';
import { absenceMeansRemoval, eventEndMs, mirrorKeyOf, placedIn } from '../calendar-mirror';
import { CALENDAR_POLICY, type MassRemovalGuardPolicy } from '../policy';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';
import type { MirrorPort } from '../reconcile-ports';
import type { CalendarDiff, GuardVerdict, MissingEvent } from '../sync-records';

/** Finds what the completely read calendars held before and no longer hold. */
export function diffSnapshot(
  mirror: readonly CalendarMirror[],
  snapshot: CalendarSnapshot,
  isPresent: (provider: CalendarProviderId, externalId: string) => boolean,
  takesPart: (event: MirroredEvent, calendar: CalendarMirror) => boolean,
): CalendarDiff[] {
  const read = new Set(
    snapshot.calendars.filter(({ provider }) => absenceMeansRemoval(provider)).map(mirrorKeyOf),
  );
  return mirror
    .filter((calendar) => read.has(mirrorKeyOf(calendar)))
    .map((calendar) => {
      const compared = calendar.events.filter(
        (event) => insideWindow(event, snapshot.window) && takesPart(event, calendar),
      );
      const missing = compared
        .filter((event) => !isPresent(calendar.provider, event.externalId))
        .map((event) => placedIn(calendar, event));
      return { mirror: calendar, mirrored: compared.length, missing };
    });
}

/**
 * Whether the window covers the event whole. Sources differ on events that reach over its edges,
 * and an all-day event may be read in any time zone, so both are never taken for removed.
 */
export function insideWindow(event: MirroredEvent, window: SyncWindow): boolean {
  const { dates } = event;
  const startMs =
    dates === undefined ? Date.parse(event.start) : Date.parse(dates.startDate) - 14 * HOUR_MS;
  const endMs = dates === undefined ? Date.parse(event.end) : eventEndMs(event) + 12 * HOUR_MS;
  return startMs >= Date.parse(window.from) && endMs <= Date.parse(window.to);
}

export const MASS_REMOVAL_GUARD = CALENDAR_POLICY.sync.massRemoval;

/**
 * Whether so many missing events can be believed. A source that answers with an empty calendar
 * must not cancel a month of work, so the user is asked when most events vanish together.
 */
export function guardVerdict(
  removals: number,
  mirrored: number,
  release: MirrorRelease | undefined,
  policy: MassRemovalGuardPolicy = MASS_REMOVAL_GUARD,
): GuardVerdict {
  if (release !== undefined) return release;
  const most = removals >= policy.minRemovals && removals > mirrored * policy.maxShare;
  return most ? 'hold' : 'apply';
}

export type GuardedRemovals = {
  /** Calendars that lost so much that the user is asked first. */
  held: HeldCalendars;
  /** Vanished events whose records are taken back. */
  tombstones: MissingEvent[];
  /** Vanished events of the frozen past, which only notices tell of. */
  pastRemovals: MissingEvent[];
};

/** What a held calendar lost, and of how many events. */
type Loss = Pick<MirrorHold, 'missing' | 'mirrored' | 'events'>;

/** By `mirrorKeyOf`. */
export type HeldCalendars = ReadonlyMap<string, Loss>;

/**
 * Holds the calendars that lost most of their events, and removes what is gone from the others. The
 * past is judged apart: the user's answer to a hold says nothing of it.
 */
export function guardRemovals(
  port: MirrorPort,
  ahead: readonly CalendarDiff[],
  past: readonly CalendarDiff[],
  isGone: (missing: MissingEvent) => boolean,
): GuardedRemovals {
  const held = new Map<string, Loss>();
  const tombstones = ahead.flatMap((diff) => {
    const gone = diff.missing.filter(isGone);
    const { missing, mirrored } = countedFor(diff, gone.length, past, isGone);
    const release = diff.mirror.hold?.release;
    const isDoubtful = missing > 0 && mirrored > 1 && isEmptied(diff, past);
    const verdict = isDoubtful && !release ? 'hold' : port.guard(missing, mirrored, release);
    if (verdict === 'hold') {
      const events = gone.map(({ key }) => key);
      held.set(mirrorKeyOf(diff.mirror), { missing, mirrored, events });
    }
    return verdict === 'apply' ? gone : [];
  });
  const pastRemovals = past.flatMap(({ mirror, mirrored, missing }) => {
    if (held.has(mirrorKeyOf(mirror))) return [];
    const gone = missing.filter(isGone);
    return port.guard(gone.length, mirrored, undefined) === 'apply' ? gone : [];
  });
  return { held, tombstones, pastRemovals };
}

/**
 * Whether a work schedule lists nothing of all that it had, which a failure there looks like as
 * well. Of a single last shift, the user is asked anyway.
 */
function isEmptied(ahead: CalendarDiff, pastDiffs: readonly CalendarDiff[]): boolean {
  const { mirror } = ahead;
  const diffs = [ahead, ...pastDiffs.filter((diff) => diff.mirror === mirror)];
  return (
    CALENDAR_KINDS[mirror.provider].isWorkSchedule &&
    diffs.every(({ mirrored, missing }) => missing.length === mirrored)
  );
}

/**
 * What the guard counts. While a hold waits for its answer, events that meanwhile slid into the
 * past still count: otherwise the hold would shrink day by day and apply itself.
 */
function countedFor(
  { mirror, mirrored }: CalendarDiff,
  missing: number,
  pastDiffs: readonly CalendarDiff[],
  isGone: (missing: MissingEvent) => boolean,
): Pick<MirrorHold, 'missing' | 'mirrored'> {
  const past = pastDiffs.find((diff) => diff.mirror === mirror);
  const waits = mirror.hold !== undefined && mirror.hold.release === undefined;
  if (!waits || missing === 0 || past === undefined) return { missing, mirrored };
  return {
    missing: missing + past.missing.filter(isGone).length,
    mirrored: mirrored + past.mirrored,
  };
}
