import { addDays } from '../dates/calendar-days';
import { shiftDateRange, type DateRange } from '../dates/local-dates';
import { titleKey } from '../text/fold-text';
import type { DateKey } from '../values/date-key';
import type { CalendarEntry } from './calendar-entries';
import { wholeDays } from './shift-days';

// Locums work in runs: four nights in a row at one hospital, a week of call. The schedule shows a
// run as one thing, and tells in the row of a shift where in its run it stands.

type RunSubject = DateRange & { title: string; location?: string };

/** Shifts or events of one title and place with no free day between them. */
export type ConsecutiveBlock<Subject> = {
  /** Unique within one result. */
  key: string;
  title: string;
  from: DateKey;
  to: DateKey;
  events: Subject[];
};

/** The blocks of subjects in order of time. What `partitionKey` tells apart never shares one. */
export function groupConsecutiveBlocks<Subject extends RunSubject>(
  subjects: readonly Subject[],
  partitionKey: (subject: Subject) => string = () => '',
): ConsecutiveBlock<Subject>[] {
  const blocks: ConsecutiveBlock<Subject>[] = [];
  const latest = new Map<string, ConsecutiveBlock<Subject>>();
  const keyOf = textKeys();
  for (const subject of subjects) {
    const { title, location = '', from, to } = subject;
    const group = `${keyOf(title)}|${keyOf(location)}|${partitionKey(subject)}`;
    const block = latest.get(group);
    if (block && from <= addDays(block.to, 1)) {
      block.events.push(subject);
      if (to > block.to) block.to = to;
      continue;
    }
    const next = { key: `${group}#${blocks.length}`, title, from, to, events: [subject] };
    blocks.push(next);
    latest.set(group, next);
  }
  return blocks;
}

/** Where a shift stands in its run. */
export type RunPosition = { index: number; count: number; overnight: boolean };

/** The positions of all entries that have another one in their run. */
export function runPositions(entries: readonly CalendarEntry[]): Map<CalendarEntry, RunPosition> {
  const positions = new Map<CalendarEntry, RunPosition>();
  for (const { events } of groupConsecutiveBlocks(entries)) {
    if (events.length < 2) continue;
    events.forEach((event, index) => {
      positions.set(event, { index: index + 1, count: events.length, overnight: isNight(event) });
    });
  }
  return positions;
}

/** "Night 2 of 4" */
export function runLabel({ index, count, overnight }: RunPosition): string {
  return `${overnight ? 'Night' : 'Shift'} ${index} of ${count}`;
}

/** Whether it has hours, counts as one day and ends on the next. */
function isNight(entry: CalendarEntry): boolean {
  const { from, to, start, end } = entry;
  return !wholeDays(entry) && from === to && shiftDateRange(start, end).to > from;
}

/** Years of shifts have a few dozen titles and places between them; each is folded once. */
function textKeys(): (text: string) => string {
  const keys = new Map<string, string>();
  return (text) => {
    let key = keys.get(text);
    if (key === undefined) {
      key = titleKey(text);
      keys.set(text, key);
    }
    return key;
  };
}
