import { MINUTE_MS } from '../../dates/durations';
import type { CalendarEvent, CalendarProviderId } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import { appendTo } from '../../values/append-to';
import { mirroredEventOf } from '../calendar-mirror';
import { matchWords } from '../detection/event-words';
import { identityOfEvent } from '../event-links';
import type { SourceDedupePolicy } from '../policy';
import { speaksBefore } from './event-groups';

/** What one event is recognised by in another source. */
export type EventCopy = {
  identity: string;
  provider: CalendarProviderId;
  title: string;
  /** The calendar UID at its start; only events with a UID have one. */
  crossKey?: string;
  timeKey: string;
};

export function copyOf(
  identity: string,
  provider: CalendarProviderId,
  values: Omit<MirroredEvent, 'externalId'>,
  dedupe: SourceDedupePolicy,
): EventCopy {
  const { title, start, dates } = values;
  const uid = values.iCalUID?.trim() ?? '';
  const startMs = Date.parse(start);
  const exactStart = dates?.startDate ?? (Number.isNaN(startMs) ? start : startMs);
  return {
    identity,
    provider,
    title,
    ...(uid !== '' && { crossKey: `${uid}@${exactStart}` }),
    timeKey: timeKeyOf(values, dedupe.fingerprint.roundMinutes * MINUTE_MS),
  };
}

/** One copy for each identity: an event that was dragged may be told of by two calendars. */
export function copiesOf(
  events: readonly CalendarEvent[],
  dedupe: SourceDedupePolicy,
): Map<string, EventCopy> {
  const speakers = new Map<string, CalendarEvent>();
  for (const event of events) {
    const identity = identityOfEvent(event);
    const other = speakers.get(identity);
    if (other === undefined || speaksBefore(event, other, () => 0)) speakers.set(identity, event);
  }
  return new Map(
    [...speakers].map(([identity, event]) => [
      identity,
      copyOf(identity, event.provider, mirroredEventOf(event), dedupe),
    ]),
  );
}

function timeKeyOf(values: Omit<MirroredEvent, 'externalId'>, roundMs: number): string {
  const { start, end, dates } = values;
  if (dates !== undefined) return `d:${dates.startDate}/${dates.endDateExclusive}`;
  const rounded = (text: string) => {
    const ms = Date.parse(text);
    return Number.isNaN(ms) ? text : Math.round(ms / roundMs) * roundMs;
  };
  return `t:${rounded(start)}/${rounded(end)}`;
}

/** Two events of one source are never the same event, however alike they are. */
function sameCopy(a: EventCopy, b: EventCopy, dedupe: SourceDedupePolicy): boolean {
  if (a.provider === b.provider) return false;
  if (a.crossKey !== undefined && a.crossKey === b.crossKey) return true;
  return (
    a.timeKey === b.timeKey &&
    (a.title === b.title ||
      jaccard(new Set(matchWords(a.title)), new Set(matchWords(b.title))) >=
        dedupe.fingerprint.minTitleJaccard)
  );
}

/** The share of words that two titles have in common. */
function jaccard(a: ReadonlySet<string>, b: ReadonlySet<string>): number {
  const all = new Set([...a, ...b]).size;
  return all === 0 ? 1 : (a.size + b.size - all) / all;
}

/** Finds the copies of an event; only those with a key in common are ever compared. */
export function matcherOf(
  copies: Iterable<EventCopy>,
  dedupe: SourceDedupePolicy,
): (copy: EventCopy) => EventCopy[] {
  const byKey = new Map<string, EventCopy[]>();
  for (const copy of copies) {
    for (const key of keysOf(copy)) appendTo(byKey, key, copy);
  }
  return (copy) => {
    const matches: EventCopy[] = [];
    for (const key of keysOf(copy)) {
      for (const other of byKey.get(key) ?? []) {
        if (sameCopy(copy, other, dedupe) && !matches.includes(other)) matches.push(other);
      }
    }
    return matches;
  };
}

function keysOf({ timeKey, crossKey }: EventCopy): string[] {
  return crossKey === undefined ? [timeKey] : [timeKey, `u:${crossKey}`];
}

/** The better a source, the smaller its rank. */
export function sourceRank(provider: string, { precedence }: SourceDedupePolicy): number {
  const rank = precedence.findIndex((tier) => tier.some((one) => one === provider));
  return rank < 0 ? precedence.length : rank;
}
