/*
 * Runs seeded random sequences of actions against the reconciler and checks the resulting shifts.
 * A History keeps the jobs as the truth, apart from the stored candidates, shifts and mirror; only
 * a read carries news of the jobs into the stored records. A step may change a job, act as the
 * user, rewrite the feed or sync. Since the sources may lag behind the jobs, finish has to run
 * before faults compares the two sides.
 */
import { describe, expect, it } from 'vitest';
import type { CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { eventKey } from '../records';
import { shiftsToAccept } from './accepted-shifts';
import { ignoredByUser } from './candidates';
import { reconcileSources } from './connected-sources';
import { heldCalendars, releaseMirrorHold } from './mass-removal';
import type { SnapshotCalendar } from './mirror-records';
import { reconcileCalendar } from './reconcile-calendar';
import { resolveSourceConflicts } from './source-conflicts';
import { applySyncPatch, type SyncedCollections } from './sync-patch';
import { contextAt, EVERY_EVENT_IS_A_SHIFT, stateOf } from './test-records';

// Plays random months of a physician's life against the engine, and compares the shifts with what
// a person would expect who knows nothing of calendars: every job that was accepted is one shift,
// at the job's time, with the user's own changes.

const HISTORIES = 3000;
const STEPS = 14;
const HOUR_MS = 3_600_000;
const START_MS = Date.parse('2025-03-01T12:00:00.000Z');
/**
 * Removals are only looked for inside this window, so jobs have to stay in it. The furthest case
 * is a job made in the first step and moved by 182 hours in the other 13: it starts about 102 days
 * after START_MS, while the window ends after about 120.
 */
const WINDOW = { from: '2025-01-30T00:00:00.000Z', to: '2025-06-30T00:00:00.000Z' };

const GOOGLE: SnapshotCalendar[] = [
  { provider: 'google', calendarId: 'work' },
  { provider: 'google', calendarId: 'home' },
];
/**
 * The read method recognises the feed by this very object, so a copy with equal fields would be
 * treated as a Google calendar.
 */
const FEED: SnapshotCalendar = { provider: 'ics', calendarId: 'feed' };

/** A piece of work as the world has it. */
type Job = {
  name: string;
  calendarId: string;
  /** Counts how often its calendar event was deleted and made anew. */
  version: number;
  startMs: number;
  endMs: number;
  updatedMs: number;
  isOff: boolean;
  /** What the physician did about it. */
  shiftId?: string;
  /** Shifts of earlier versions that the calendar called off. */
  formerIds: string[];
  /**
   * The external id of the ignored event, not a flag, because a renewed job gets a new id and may
   * then be offered again.
   */
  ignoredId?: string;
  /**
   * The values that the shift must show instead of the job's own. Settling for the calendar
   * removes them one by one, and accepting the job anew clears them.
   */
  edited: Partial<Pick<Shift, 'title' | 'start' | 'end'>>;
};

class History {
  private readonly jobs: Job[] = [];
  private stored: SyncedCollections = {
    candidates: [],
    shifts: [],
    changedShiftIds: [],
    calendarMirror: [],
  };
  private nowMs = START_MS;
  /** What each calendar said when it was last read, for sources that then tell only changes. */
  private readonly cursors = new Map<string, CalendarEvent[]>();
  /**
   * Empty until the first publish, yet a read still takes it for a complete listing.
   */
  private feed: CalendarEvent[] = [];
  readonly log: string[] = [];

  /**
   * Every choice draws from this one function, so a seed replays a history only as long as the
   * draws keep their number and order.
   */
  constructor(
    private readonly random: () => number,
    private readonly hasFeed: boolean,
  ) {}

  step(): void {
    // Each step gets its own minute, so two changes of a job never share an updated stamp, by
    // which changesBetween tells them apart.
    this.nowMs += 60_000;
    // Repeated entries set the odds: a sync comes up in 4 of 17 steps, an accept in 3, an edit in
    // 1.
    const actions = [
      this.create,
      this.create,
      this.move,
      this.renew,
      this.callOff,
      this.drag,
      this.accept,
      this.accept,
      this.accept,
      this.edit,
      this.settle,
      this.ignore,
      this.publish,
      this.sync,
      this.sync,
      this.sync,
      this.sync,
    ];
    // The methods were put in the list unbound, so the instance has to be handed over with the
    // call.
    this.pick(actions)?.call(this);
  }

  /** Lets every source catch up, then reads everything. */
  finish(): void {
    // Releasing a hold only replaces the stored mirror; what it lets through can reach the shifts
    // with the next round's read, so one round isn't enough.
    for (let round = 0; round < 3; round += 1) {
      this.nowMs += 60_000;
      this.publish();
      // Without cursors, every Google calendar is listed in full and counts as complete.
      this.cursors.clear();
      this.read([...GOOGLE, FEED], []);
      for (const held of heldCalendars(this.stored.calendarMirror)) {
        this.log.push(`apply ${held.calendarId}`);
        this.stored.calendarMirror = releaseMirrorHold(this.stored.calendarMirror, held, 'apply');
      }
    }
  }

  private create(): void {
    // Jobs are never taken out of the list, so its length gives unused names. Starts lie two days
    // apart, plus at most 11 hours, so the 10-hour jobs don't overlap when they are made.
    const day = this.jobs.length * 2 + 3;
    const startMs = START_MS + (day * 24 + this.below(12)) * HOUR_MS;
    this.jobs.push({
      name: `job${this.jobs.length}`,
      calendarId: this.random() < 0.8 ? 'work' : 'home',
      version: 0,
      startMs,
      endMs: startMs + 10 * HOUR_MS,
      updatedMs: this.nowMs,
      isOff: false,
      formerIds: [],
      edited: {},
    });
    this.log.push(`create job${this.jobs.length - 1}`);
  }

  private move(): void {
    const job = this.pick(this.jobs.filter(({ isOff }) => !isOff));
    if (job === undefined) return;
    // The first three stay below the 12 hours within which the move search takes an equal UID for
    // the same occurrence; 26 and 182 hours exceed it. This matters when the job is also renewed
    // before the next read.
    const byMs = this.pick([-3, 2, 5, 26, 26 * 7])! * HOUR_MS;
    job.startMs += byMs;
    job.endMs += byMs;
    job.updatedMs = this.nowMs;
    this.log.push(`move ${job.name} by ${byMs / HOUR_MS}`);
  }

  /** Some schedulers delete an event and make a new one for every change. */
  private renew(): void {
    const job = this.pick(this.jobs.filter(({ isOff }) => !isOff));
    if (job === undefined) return;
    job.version += 1;
    job.updatedMs = this.nowMs;
    this.log.push(`renew ${job.name}`);
  }

  private callOff(): void {
    const job = this.pick(this.jobs.filter(({ isOff }) => !isOff));
    if (job === undefined) return;
    job.isOff = true;
    job.updatedMs = this.nowMs;
    this.log.push(`call off ${job.name}`);
  }

  private drag(): void {
    const job = this.pick(this.jobs.filter(({ isOff }) => !isOff));
    if (job === undefined) return;
    job.calendarId = job.calendarId === 'work' ? 'home' : 'work';
    job.updatedMs = this.nowMs;
    this.log.push(`drag ${job.name} to ${job.calendarId}`);
  }

  private accept(): void {
    const waiting = this.stored.candidates.filter(
      ({ status, event }) => status === 'pending' && !this.isCovered(this.jobOf(event)),
    );
    const candidate = this.pick(waiting);
    const job = candidate && this.jobOf(candidate.event);
    if (candidate === undefined || job === undefined) return;
    const [shift] = shiftsToAccept([candidate], this.stored.shifts, this.now());
    this.log.push(`accept ${job.name} as ${shift?.id}`);
    expect(shift, this.log.join('\n')).toBeDefined();
    if (shift === undefined) return;
    // Only a job whose last shift is cancelled or gone gets here. The old id is kept so that
    // faults can check that this shift stays cancelled, and the edits are dropped because they
    // belonged to it.
    if (job.shiftId !== undefined) job.formerIds.push(job.shiftId);
    job.shiftId = shift.id;
    job.edited = {};
    this.stored.shifts = [...this.stored.shifts, shift];
    this.stored.candidates = this.stored.candidates.map((one) =>
      one === candidate ? { ...one, status: 'accepted' } : one,
    );
  }

  private ignore(): void {
    const candidate = this.pick(
      this.stored.candidates.filter(({ status }) => status === 'pending'),
    );
    const job = candidate && this.jobOf(candidate.event);
    if (candidate === undefined || job === undefined || this.isCovered(job)) return;
    job.ignoredId = candidate.event.externalId;
    this.log.push(`ignore ${job.name}`);
    this.stored.candidates = this.stored.candidates.map((one) =>
      one === candidate ? ignoredByUser(one) : one,
    );
  }

  private edit(): void {
    const job = this.pick(this.jobs.filter(({ shiftId }) => shiftId !== undefined));
    if (job === undefined) return;
    this.changeShift(job, (shift) => {
      const field = this.pick(['title', 'start', 'end'] as const)!;
      // The start only moves earlier and the end only later, so an edit can't turn a shift around:
      // 10:00 to 20:00 becomes 09:00 to 20:00 or 10:00 to 21:00.
      const value =
        field === 'title'
          ? `Mine ${this.below(100)}`
          : iso(Date.parse(shift[field]) + (field === 'end' ? 1 : -1) * HOUR_MS);
      job.edited[field] = value;
      this.log.push(`edit ${field} of ${job.name} to ${value}`);
      return {
        ...shift,
        [field]: value,
        userEditedAt: this.now(),
        updatedAt: this.now(),
        userEditedFields: [...new Set([...(shift.userEditedFields ?? []), field])],
      };
    });
  }

  private settle(): void {
    const job = this.pick(
      this.jobs.filter(({ shiftId }) => this.shiftBy(shiftId)?.sourceState === 'changed'),
    );
    if (job === undefined) return;
    const choice = this.pick(['mine', 'calendar'] as const)!;
    this.changeShift(job, (shift) => {
      this.log.push(`settle ${job.name}: ${choice}`);
      // The expectation is updated from the shift as it was before the conflicts are resolved.
      // Taking the calendar's side makes faults compare with the job again, while "mine" pins the
      // value the shift has now. Locations are passed over because edited doesn't track them.
      for (const { field } of shift.sourceConflicts ?? []) {
        if (field === 'location') continue;
        if (choice === 'calendar') delete job.edited[field];
        else job.edited[field] = shift[field];
      }
      return resolveSourceConflicts(shift, choice, this.now());
    });
  }

  /** The feed is written now and then, and lags behind until then. */
  private publish(): void {
    this.log.push('publish');
    // The events hold copies of the job's values, so later changes to a job don't show in the feed
    // before the next publish.
    this.feed = this.jobs.filter(({ isOff }) => !isOff).map((job) => eventIn('ics', 'feed', job));
  }

  private sync(): void {
    // A calendar is read in 80% of the syncs and 15% of those reads fail, so about 68% of the
    // syncs read it successfully.
    const read = [...GOOGLE, FEED].filter(() => this.random() < 0.8);
    const failed = read.filter(() => this.random() < 0.15);
    this.read(
      read.filter((calendar) => !failed.includes(calendar)),
      failed,
    );
  }

  private read(calendars: readonly SnapshotCalendar[], failed: readonly SnapshotCalendar[]): void {
    // After a failure the next successful read starts over with a full listing.
    for (const { calendarId } of failed) this.cursors.delete(calendarId);
    const complete: SnapshotCalendar[] = [];
    const events: CalendarEvent[] = [];
    for (const calendar of calendars) {
      if (calendar === FEED) {
        if (!this.hasFeed) continue;
        events.push(...this.feed);
        complete.push(FEED);
        continue;
      }
      const { calendarId } = calendar;
      const living = this.jobs
        .filter((job) => !job.isOff && job.calendarId === calendarId)
        .map((job) => eventIn('google', calendarId, job));
      // The old listing has to be fetched before the new one takes its place, or there would be
      // nothing to compare with.
      const before = this.cursors.get(calendarId);
      this.cursors.set(calendarId, living);
      // Only a full listing is entered as complete, which lets the engine take absence for
      // removal. Now and then one comes although a cursor exists.
      if (before === undefined || this.random() < 0.2) {
        events.push(...living);
        complete.push(calendar);
        continue;
      }
      // The calendar stays out of the complete ones here: unchanged events aren't told, and their
      // absence must not look like a removal. Deleted ones arrive as cancelled events instead.
      events.push(...changesBetween(before, living, this.now()));
    }
    const told = events.map((event) => `${eventKey(event)} ${event.status}`);
    this.log.push(`sync ${calendars.map(({ calendarId }) => calendarId).join()}: ${told.join()}`);
    const state = stateOf({
      shifts: this.stored.shifts,
      candidates: this.stored.candidates,
      mirror: this.stored.calendarMirror,
      snapshot: { window: WINDOW, calendars: complete },
    });
    const context = contextAt(this.now());
    const patch = this.hasFeed
      ? reconcileSources(events, state, [...GOOGLE, FEED], context, EVERY_EVENT_IS_A_SHIFT)
      : reconcileCalendar(events, state, context, EVERY_EVENT_IS_A_SHIFT);
    this.stored = applySyncPatch(this.stored, patch);
    // A held calendar loses its cursor, so its next successful read is a full listing and not just
    // the changes since.
    for (const { calendarId } of heldCalendars(this.stored.calendarMirror)) {
      this.cursors.delete(calendarId);
    }
    // Events and edits write their times with iso, whose texts sort in the order of time, so
    // comparing strings is enough. A shift of no length fails too.
    for (const { id, start, end } of this.stored.shifts) {
      if (start >= end) throw new Error(`${id} ends before it starts`);
    }
  }

  /** Everything in which the shifts differ from what the physician expects. */
  faults(): string[] {
    return this.jobs.flatMap((job) => {
      const { name } = job;
      const waiting = this.stored.candidates.filter(
        ({ status, event }) => status === 'pending' && this.jobOf(event) === job,
      );
      for (const id of job.formerIds) {
        if (this.shiftBy(id)?.sourceState !== 'cancelled') return [`${name} is still ${id} too`];
      }
      const shift = this.shiftBy(job.shiftId);
      // A source that tells only changes reports a renewed event as one cancelled and one new.
      const isRenewed = shift?.sourceState === 'cancelled' && job.version > 0;
      if (shift === undefined || isRenewed) {
        // An ignored event that was made anew, or has a copy elsewhere, may come up once more.
        const isIgnored = job.ignoredId === eventIn('google', job.calendarId, job).externalId;
        // A job that was never ignored must wait exactly once, or not at all when it is off. If
        // job0 was ignored as job0v0 in a history with one source, nothing may wait; once renewed
        // it is job0v1, and both none and one are accepted.
        const most = job.isOff || (isIgnored && !this.hasFeed) ? 0 : 1;
        const least = job.ignoredId === undefined ? most : 0;
        return least <= waiting.length && waiting.length <= most
          ? []
          : [`${name} waits ${waiting.length} times`];
      }
      const found: string[] = [];
      if (waiting.length > 0) found.push(`${name} is a shift and still waits for review`);
      if ((shift.sourceState === 'cancelled') !== job.isOff) {
        found.push(`${name} is ${shift.sourceState ?? 'active'}, its job off: ${job.isOff}`);
      }
      if (job.isOff) return found;
      const expected = { title: titleOf(job), start: iso(job.startMs), end: iso(job.endMs) };
      // While a conflict is open, the shift may rightly differ from the expected value, so the
      // fields it asks about are skipped.
      const asked = new Set(shift.sourceConflicts?.map(({ field }) => field));
      for (const field of ['title', 'start', 'end'] as const) {
        // The user's own value outranks the job's: after an edit of the start, a moved job doesn't
        // change which start is expected.
        const value = job.edited[field] ?? expected[field];
        if (shift[field] !== value && !asked.has(field)) {
          found.push(`${name} has the ${field} ${shift[field]} instead of ${value}`);
        }
      }
      return found;
    });
  }

  /** The physician accepts a job again only after its shift was called off. */
  private isCovered(job: Job | undefined): boolean {
    const shift = this.shiftBy(job?.shiftId);
    return shift !== undefined && shift.sourceState !== 'cancelled';
  }

  private changeShift(job: Job, change: (shift: Shift) => Shift): void {
    // When the job's shift isn't stored, the callback never runs, so neither the log nor the
    // expected edits change.
    this.stored.shifts = this.stored.shifts.map((shift) =>
      shift.id === job.shiftId ? change(shift) : shift,
    );
  }

  private shiftBy(id: string | undefined): Shift | undefined {
    return this.stored.shifts.find((shift) => shift.id === id);
  }

  private jobOf(event: CalendarEvent): Job | undefined {
    // The UID is the one id that survives renewals and is shared by the Google and feed copies;
    // the external id does neither.
    return this.jobs.find(({ name }) => `${name}@er` === event.iCalUID);
  }

  private now(): string {
    return iso(this.nowMs);
  }

  private below(limit: number): number {
    return Math.floor(this.random() * limit);
  }

  private pick<Item>(items: readonly Item[]): Item | undefined {
    // For an empty list the index is 0 and the result undefined, which is how an action with
    // nothing to act on ends without effect. The draw is used up all the same.
    return items[this.below(items.length)];
  }
}

/** No two jobs share a title: nobody could tell them apart once they meet at one time. */
function titleOf({ name }: Job): string {
  return `Shift at ${name}`;
}

function eventIn(provider: 'google' | 'ics', calendarId: string, job: Job): CalendarEvent {
  // After one renewal, job0 is job0v1 in Google but still job0@er in the feed, so its copies meet
  // only through the UID.
  return {
    provider,
    calendarId,
    externalId: provider === 'ics' ? `${job.name}@er` : `${job.name}v${job.version}`,
    iCalUID: `${job.name}@er`,
    title: titleOf(job),
    start: iso(job.startMs),
    end: iso(job.endMs),
    allDay: false,
    status: 'confirmed',
    updated: iso(job.updatedMs),
  };
}

function changesBetween(
  before: readonly CalendarEvent[],
  after: readonly CalendarEvent[],
  now: string,
): CalendarEvent[] {
  const ids = new Set(after.map(({ externalId }) => externalId));
  const known = new Map(before.map((event) => [event.externalId, event]));
  // Works on one calendar at a time. When job0v0 is dragged from work to home, work tells it as
  // cancelled and home as confirmed, under the same external id. A cancelled event keeps its last
  // known times and title.
  return [
    ...before
      .filter(({ externalId }) => !ids.has(externalId))
      .map((event) => ({ ...event, status: 'cancelled' as const, updated: now })),
    ...after.filter((event) => known.get(event.externalId)?.updated !== event.updated),
  ];
}

function iso(ms: number): string {
  return new Date(ms).toISOString();
}

/** The same numbers for the same seed, so that a failure can be played again. */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The unsigned 32-bit value divided by 2 to the 32nd lies from 0 up to, but never at, 1. The
    // below method relies on that to stay under its limit.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}

describe('random histories', () => {
  it.each([
    ['one source', false],
    ['two sources', true],
  ])('keep every shift true to its job with %s', (_name, hasFeed) => {
    // Each of the two cases plays the seeds 1 to 1500. Every seed gets a fresh History, so a
    // failing one can be run alone.
    for (let seed = 1; seed <= HISTORIES / 2; seed += 1) {
      const history = new History(randomFrom(seed), hasFeed);
      for (let step = 0; step < STEPS; step += 1) history.step();
      history.finish();
      expect(history.faults(), `seed ${seed}\n${history.log.join('\n')}`).toEqual([]);
    }
  }, 60_000);
});
