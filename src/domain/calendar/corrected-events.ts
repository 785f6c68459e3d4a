import { DAY_MS } from '../dates/durations';
import type { MirroredEvent } from '../records/calendar-mirror';
import { appendTo } from '../values/append-to';

/** What an event says of itself, whatever its id. */
type SaidOfEvent = Pick<MirroredEvent, 'title' | 'location' | 'start' | 'end' | 'dates' | 'clock'>;

type Span<Item> = { item: Item; startMs: number; endMs: number; place: string | undefined };

/** Nobody works longer at a time, and a hostile event may last for centuries. */
const LONGEST_MS = 60 * DAY_MS;

/** More events than that with one title on one day tell nothing. */
const MOST_ALIKE = 50;

/**
 * Finds the events that were corrected and got another id with that. One that vanished from a
 * calendar and one that is new there are the same if their titles are equal and they overlap, and
 * neither overlaps another such event: nobody works both. Of several, only one counts that it shares
 * more than half its time with, as each of some 24-hour calls in a row that begin an hour later. A
 * corrected event keeps its place or its times.
 */
export function correctedEvents<Former extends SaidOfEvent, Event extends SaidOfEvent>(
  vanished: readonly Former[],
  news: readonly Event[],
): Map<Event, Former> {
  const pairs = new Map<Event, Former>();
  // Times without a zone are other instants after a flight, but clocks show the same.
  const byClock = [...vanished, ...news].every(({ clock, dates }) => clock ?? dates);
  const formers = searchAmong(vanished, byClock);
  const events = searchAmong(news, byClock);
  for (const event of news) {
    const former = formers.closestTo(event);
    if (former && events.closestTo(former) === event) pairs.set(event, former);
  }
  return pairs;
}

function searchAmong<Item extends SaidOfEvent>(items: readonly Item[], byClock: boolean) {
  const byDay = new Map<string, Span<Item>[]>();
  for (const item of items) {
    const span = spanOf(item, byClock);
    for (const key of daysOf(span, item)) appendTo(byDay, key, span);
  }
  return {
    closestTo(event: SaidOfEvent): Item | undefined {
      const span = spanOf(event, byClock);
      const near = daysOf(span, event).map((key) => byDay.get(key) ?? []);
      if (near.some(({ length }) => length > MOST_ALIKE)) return undefined;
      const like = [...new Set(near.flat())].filter((other) => isLike(span, other));
      const halfMs = (span.endMs - span.startMs) / 2;
      const found = like.length > 1 ? like.filter((other) => sharedMs(span, other) > halfMs) : like;
      return found.length === 1 ? found[0]?.item : undefined;
    },
  };
}

function spanOf<Item extends SaidOfEvent>(item: Item, byClock: boolean): Span<Item> {
  const { clock, dates, location, start, end } = item;
  const [from, to] = dates
    ? [dates.startDate, dates.endDateExclusive]
    : byClock && clock
      ? [`${clock.start}Z`, `${clock.end}Z`]
      : [start, end];
  return { item, startMs: Date.parse(from), endMs: Date.parse(to), place: location };
}

/** Under which keys events of one title meet: one for each day that they touch. */
function daysOf({ startMs, endMs }: Span<unknown>, { title, dates }: SaidOfEvent): string[] {
  if (!(endMs > startMs && endMs - startMs <= LONGEST_MS)) return [];
  const first = Math.floor(startMs / DAY_MS);
  const count = Math.ceil(endMs / DAY_MS) - first;
  const kind = dates ? 'days' : 'hours';
  return Array.from({ length: count }, (_, day) => `${first + day} ${kind} ${title}`);
}

function isLike(one: Span<unknown>, other: Span<unknown>): boolean {
  const hasSameTimes = one.startMs === other.startMs && one.endMs === other.endMs;
  return sharedMs(one, other) > 0 && (hasSameTimes || one.place === other.place);
}

function sharedMs(one: Span<unknown>, other: Span<unknown>): number {
  return Math.min(one.endMs, other.endMs) - Math.max(one.startMs, other.startMs);
}
