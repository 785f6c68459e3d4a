import type { Random } from '@/domain/calendar/test-world/random-play';
import { eventOf } from '@/domain/calendar/test-world/records';
import { changesBetween, iso } from '@/domain/calendar/test-world/world';
import { DAY_MS, HOUR_MS } from '@/domain/dates/durations';
import type { CalendarSyncCursor } from '@/domain/records/calendar-connection';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import type { SnapshotCalendar } from '@/domain/records/calendar-mirror';

/** How a phone hears of the work: from Google, from a calendar of its own, or not at all. */
export type CalendarKind = 'google' | 'device' | 'none';

/** A piece of work as whoever plans it has it. */
export type Job = {
  readonly title: string;
  startMs: number;
  updatedMs: number;
  isOff: boolean;
  hasMoved: boolean;
  /** How often its event was deleted and made anew. */
  renewals: number;
};

type Answer = {
  readonly calendar: SnapshotCalendar;
  readonly events: readonly CalendarEvent[];
  readonly cursor?: CalendarSyncCursor;
  readonly isPartial: boolean;
};

const JOB_HOURS = 10;

/** The schedule of one physician, and what the calendars of the phones say of it. */
export class Schedule {
  readonly jobs: Job[] = [];
  /** What Google told last, by the cursor that it gave. */
  private readonly told = new Map<string, readonly CalendarEvent[]>();

  /** Every job has a day of its own, three weeks ahead. */
  add(nowMs: number): Job {
    const after = Math.max(nowMs + 20 * DAY_MS, ...this.jobs.map(({ startMs }) => startMs));
    const startMs = (Math.floor(after / DAY_MS) + 1) * DAY_MS + 7 * HOUR_MS;
    const job = {
      title: `Job ${this.jobs.length}`,
      startMs,
      updatedMs: nowMs,
      isOff: false,
      hasMoved: false,
      renewals: 0,
    };
    this.jobs.push(job);
    return job;
  }

  /** By hours, or to a day that is still free. */
  move(job: Job, random: Random, nowMs: number): void {
    const lastMs = Math.max(...this.jobs.map(({ startMs }) => startMs));
    job.startMs = random.next() < 0.7 ? job.startMs + HOUR_MS : lastMs + DAY_MS;
    job.updatedMs = nowMs;
    job.hasMoved = true;
  }

  /** What the calendar of a phone says; `number` tells the phones apart. */
  read(kind: 'google' | 'device', number: number, cursor?: CalendarSyncCursor): Answer {
    const isGoogle = kind === 'google';
    const calendar = { provider: kind, calendarId: isGoogle ? 'work' : `phone ${number}` };
    const events = this.jobs.flatMap((job, index) => {
      if (job.isOff) return [];
      // Each phone has other numbers for the events, and numbers of others for other events.
      const block = Math.floor(index / 7) * 10;
      const renewal = job.renewals === 0 ? '' : `0${job.renewals}`;
      const name = isGoogle ? `g${index}` : String(block + ((index * 3 + number) % 7));
      const externalId = name + renewal;
      const times = { start: iso(job.startMs), end: iso(job.startMs + JOB_HOURS * HOUR_MS) };
      const updated = iso(isGoogle ? job.updatedMs : job.startMs % 1e12);
      const iCalUID = isGoogle ? externalId : undefined;
      return eventOf({ ...calendar, ...times, externalId, iCalUID, title: job.title, updated });
    });
    if (!isGoogle) return { calendar, events, isPartial: false };
    const syncToken = String(this.told.size + 1);
    this.told.set(syncToken, events);
    const next = { kind, syncToken, window: { from: '', to: '' } } as const;
    const before = cursor && this.told.get(cursor.syncToken);
    return {
      calendar,
      events: before ? changesBetween(before, events) : events,
      cursor: next,
      isPartial: before !== undefined,
    };
  }
}
