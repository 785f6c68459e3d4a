import { identityOf } from '../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';
import { titleWords } from '../../text/fold-text';
import { appendTo } from '../../values/append-to';
import { isFormerPhone } from '../calendar-mirror';
import { identityOfShift, isStanding } from '../event-links';
import { withIdentities } from './next-mirror';

/** A shift that is the same job as another one, which is kept. */
export type TwinShift = { twin: Shift; kept: Shift };

/** By its own identity: an event that a calendar holds, and the one that it is known to be. */
type HeldEvent = { event: MirroredEvent; leader: string; source: string };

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
    appendTo(alike, JSON.stringify([titleWords(event.title), ...times]), shift);
  }
  const several = [...alike.values()].filter(({ length }) => length > 1);
  if (several.length === 0) return [];

  const sourcesOf = new Map<string, Set<string>>();
  for (const { leader, source } of held.values()) {
    sourcesOf.set(leader, (sourcesOf.get(leader) ?? new Set()).add(source));
  }
  return several.flatMap((like) => {
    const kept: { shift: Shift; leader: string; source: string; sources: Set<string> }[] = [];
    return like.sort(bySubstance).flatMap((shift): TwinShift[] => {
      const { leader, source } = held.get(identityOfShift(shift)!)!;
      const sources = sourcesOf.get(leader) ?? new Set();
      const other = kept.find((one) =>
        one.leader === leader
          ? one.source !== source
          : ![...sources].some((source) => one.sources.has(source)),
      );
      if (!other) {
        kept.push({ shift, leader, source, sources: new Set(sources) });
        return [];
      }
      sources.forEach((source) => other.sources.add(source));
      return [{ twin: shift, kept: other.shift }];
    });
  });
}

function heldEvents(mirror: readonly CalendarMirror[]): ReadonlyMap<string, HeldEvent> {
  const held = new Map<string, HeldEvent>();
  for (const calendar of mirror) {
    // What another phone held, and this one doesn't find, says what a source of its own would say.
    const source = isFormerPhone(calendar) ? calendar.calendarId : calendar.provider;
    for (const event of calendar.events) {
      const identity = identityOf(calendar.provider, event.externalId);
      held.set(identity, { event, leader: event.identity ?? identity, source });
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
