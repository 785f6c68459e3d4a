import { identityOf } from '../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';
import { appendTo } from '../../values/append-to';
import { isFormerPhone } from '../calendar-mirror';
import { identityOfShift, isStanding, sourceOf } from '../event-links';
import { withIdentities } from './next-mirror';

/** A shift that is the same job as another one, which is kept. */
export type TwinShift = { twin: Shift; kept: Shift };

/** By its own identity: an event that a calendar holds, and the one that it is known to be. */
type HeldEvent = { event: MirroredEvent; leader: string };

/**
 * Finds the jobs that were accepted twice, each from another source, while those disagreed about
 * the time. Once they agree, two equal shifts would stand there for good. Two equal events of one
 * source are two jobs.
 */
export function twinShifts(
  shifts: readonly Shift[],
  mirror: readonly CalendarMirror[],
  now: string,
): TwinShift[] {
  const held = heldEvents(mirror);
  const alike = new Map<string, Shift[]>();
  for (const shift of shifts) {
    const event = held.get(identityOfShift(shift) ?? '')?.event;
    if (!event || !isStanding(shift) || shift.start <= now || event.start <= now) continue;
    const times = event.dates
      ? [event.dates.startDate, event.dates.endDateExclusive]
      : [Date.parse(event.start), Date.parse(event.end)];
    appendTo(alike, JSON.stringify([event.title, ...times]), shift);
  }
  const several = [...alike.values()].filter(({ length }) => length > 1);
  if (several.length === 0) return [];

  const sourcesOf = new Map<string, Set<string>>();
  for (const [identity, { leader }] of held) {
    sourcesOf.set(leader, (sourcesOf.get(leader) ?? new Set()).add(sourceOf(identity)));
  }
  return several.flatMap((like) => {
    const kept: { shift: Shift; leader: string; sources: Set<string> }[] = [];
    return like.sort(bySubstance).flatMap((shift): TwinShift[] => {
      const { leader } = held.get(identityOfShift(shift)!)!;
      const sources = sourcesOf.get(leader) ?? new Set();
      const other = kept.find((one) =>
        one.leader === leader
          ? one.shift.source !== shift.source
          : ![...sources].some((source) => one.sources.has(source)),
      );
      if (!other) {
        kept.push({ shift, leader, sources: new Set(sources) });
        return [];
      }
      sources.forEach((source) => other.sources.add(source));
      return [{ twin: shift, kept: other.shift }];
    });
  });
}

function heldEvents(mirror: readonly CalendarMirror[]): ReadonlyMap<string, HeldEvent> {
  const held = new Map<string, HeldEvent>();
  // What another phone held is no event beside this one's.
  for (const { events, provider } of mirror.filter((calendar) => !isFormerPhone(calendar))) {
    for (const event of events) {
      const identity = identityOf(provider, event.externalId);
      held.set(identity, { event, leader: event.identity ?? identity });
    }
  }
  return held;
}

/** Those in which the user put work come first, then the older ones. */
function bySubstance(a: Shift, b: Shift): number {
  const hasWork = ({ assignmentId, userEditedAt }: Shift) =>
    Number(assignmentId !== undefined || userEditedAt !== undefined);
  return (
    hasWork(b) - hasWork(a) || compareText(a.createdAt, b.createdAt) || compareText(a.id, b.id)
  );
}

/** The mirror in which the events of both belong to the shift that is kept. */
export function withTwinsUnited(
  mirror: readonly CalendarMirror[],
  twins: readonly TwinShift[],
): CalendarMirror[] {
  const held = heldEvents(mirror);
  const leaderOf = (shift: Shift) => held.get(identityOfShift(shift)!)!.leader;
  const renamed = new Map(twins.map(({ twin, kept }) => [leaderOf(twin), leaderOf(kept)]));
  return withIdentities(mirror, (_own, known) => renamed.get(known) ?? known);
}
