import type {
  CalendarMirror,
  MirrorHold,
  MirrorRelease,
  SnapshotCalendar,
} from '../../records/calendar-mirror';
import { CALENDAR_POLICY, type MassRemovalGuardPolicy } from '../policy';
import { mirrorKeyOf } from './mirror-records';
import type { MirrorPort } from './ports';
import type { CalendarDiff, GuardVerdict, MissingEvent } from './sync-records';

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

/** By `mirrorKeyOf`: how many events each held calendar lost, and of how many. */
export type HeldCalendars = ReadonlyMap<string, Pick<MirrorHold, 'missing' | 'mirrored'>>;

/**
 * Holds the calendars that lost most of their events, and removes what is gone from the others. The
 * past is judged apart: the user's answer to a hold says nothing of it.
 */
export function guardRemovals(
  mirrorPort: MirrorPort,
  living: readonly CalendarDiff[],
  past: readonly CalendarDiff[],
  isGone: (missing: MissingEvent) => boolean,
): { held: HeldCalendars; tombstones: MissingEvent[]; pastRemovals: MissingEvent[] } {
  const held = new Map<string, Pick<MirrorHold, 'missing' | 'mirrored'>>();
  const tombstones = living.flatMap((diff) => {
    const gone = diff.missing.filter(isGone);
    const { missing, mirrored } = countedFor(diff, gone.length, past, isGone);
    const verdict = mirrorPort.guard(missing, mirrored, diff.mirror.hold?.release);
    if (verdict === 'hold') held.set(mirrorKeyOf(diff.mirror), { missing, mirrored });
    return verdict === 'apply' ? gone : [];
  });
  const pastRemovals = past.flatMap(({ mirror, mirrored, missing }) => {
    if (held.has(mirrorKeyOf(mirror))) return [];
    const gone = missing.filter(isGone);
    return mirrorPort.guard(gone.length, mirrored, undefined) === 'apply' ? gone : [];
  });
  return { held, tombstones, pastRemovals };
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

/** Writes down the user's answer; the next complete read of the calendar acts on it. */
export function releaseMirrorHold(
  mirror: readonly CalendarMirror[],
  calendar: SnapshotCalendar,
  release: MirrorRelease,
): CalendarMirror[] {
  const key = mirrorKeyOf(calendar);
  return mirror.map((record) =>
    record.hold !== undefined && mirrorKeyOf(record) === key
      ? { ...record, hold: { ...record.hold, release } }
      : record,
  );
}

/** The calendars that wait for the user's answer. */
export function heldCalendars(mirror: readonly CalendarMirror[]): CalendarMirror[] {
  return mirror.filter(({ hold }) => hold !== undefined && hold.release === undefined);
}
