/*
 * Plays random user actions, calendar changes and syncs against the reconcile engine, and collects
 * what a person would call wrong. `world` holds the truth about the jobs, `stored` what the app
 * has made of it, and the maps by shift id what the user expects of each shift. Each sync passes
 * events from the world through `reconcileConnected` and `applySyncPatch` into `stored`, then
 * checks every shift against its former self. `play` runs one step for each seed and, if nothing
 * went wrong, ends with a full catch-up and stricter checks of every job.
 */
import { DAY_MS, HOUR_MS } from '../../dates/durations';
import type { CalendarProviderId } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { CALENDAR_POLICY, DEFAULT_FROZEN_PAST_POLICY } from '../policy';
import { eventKey } from '../records';
import { shiftsToAccept } from './accepted-shifts';
import { ignoredByUser } from './candidates';
import { reconcileConnected } from './connected-sources';
import { isFrozen, splitPastCandidates } from './frozen-past';
import { heldCalendars, releaseMirrorHold } from './mass-removal';
import { mirrorKeyOf, type SnapshotCalendar } from './mirror-records';
import { isStanding } from './shift-standing';
import { resolveSourceConflicts } from './source-conflicts';
import { applySyncPatch, type SyncedCollections } from './sync-patch';
import { contextAt, EVERY_EVENT_IS_A_SHIFT, stateOf } from './test-records';
import { iso, Random, World, type Job } from './test-world';

const START_MS = Date.parse('2025-03-01T12:00:00.000Z');

type Edits = Partial<Pick<Shift, 'title' | 'start' | 'end'>>;

/**
 * A random stretch of a physician's life, played against the engine. `faults` tells where the
 * shifts differ from what a person would expect who knows nothing of calendars.
 */
export class History {
  readonly log: string[] = [];
  /**
   * One entry is enough to end the play; an empty list after `play` means that the history passed.
   */
  readonly faults: string[] = [];
  private readonly world: World;
  /** Jobs that were ignored, or whose shift was deleted. */
  private readonly unwanted = new Set<Job>();
  /** Jobs whose shift was deleted and that were not accepted again. */
  private readonly deleted = new Set<Job>();
  /**
   * Filled by `accept` alone. A shift that turns up in any other way has no job here, and
   * `faultsOf` reports it.
   */
  private readonly jobsByShift = new Map<string, Job>();
  /**
   * The values that the user set by hand, by shift. They go before those of the job when the final
   * state is checked.
   */
  private readonly editsByShift = new Map<string, Edits>();
  /**
   * Sources that are disconnected at the moment. The world goes on with their calendars, but syncs
   * neither read them nor name them as connected.
   */
  private readonly left = new Set<CalendarProviderId>();
  /** A calendar answered as if it held nothing, or a source was left for a while. */
  private hadGap = false;
  private stored: SyncedCollections = {
    candidates: [],
    shifts: [],
    changedShiftIds: [],
    calendarMirror: [],
  };

  constructor(private readonly sources: readonly CalendarProviderId[]) {
    this.world = new World(new Random(0), sources, START_MS);
  }

  /**
   * Read through the world, because `play` puts a new generator there for each step; a reference
   * kept here would go on drawing from the old one.
   */
  private get random(): Random {
    return this.world.random;
  }

  /** Each step draws its own numbers, so that leaving one out changes the others little. */
  play(seeds: readonly number[]): this {
    for (const seed of seeds) {
      // Stops at the first step that went wrong, so that the log ends close to the cause and later
      // steps don't bury it.
      if (this.faults.length > 0) return this;
      this.world.random = new Random(seed);
      this.step();
    }
    if (this.faults.length === 0) this.finish();
    return this;
  }

  private step(): void {
    const { world } = this;
    world.nowMs += 60_000;
    // Does nothing when no job is living. The log is written after the change, so it shows the new
    // start and calendar.
    const change = (name: 'move' | 'rename' | 'renew' | 'callOff' | 'drag') => () => {
      const job = this.random.pick(world.living());
      if (job === undefined) return;
      world[name](job);
      this.log.push(`${name} ${job.name} ${iso(job.startMs)} ${job.calendarId}`);
    };
    const actions: [number, () => void][] = [
      [3, () => this.create()],
      [2, change('move')],
      [0.5, change('rename')],
      [1, change('renew')],
      [1, change('callOff')],
      [1, change('drag')],
      [3, () => this.accept()],
      [1, () => this.edit()],
      [1, () => this.settle()],
      [1, () => this.ignore()],
      [0.5, () => this.deleteShift()],
      [1, () => this.publish()],
      [0.5, () => this.passDays()],
      [0.5, () => this.answerHolds()],
      [0.5, () => this.connect()],
      [5, () => this.sync()],
    ];
    // The weights are shares of their sum, 22.5, and needn't add up to anything round.
    const total = actions.reduce((sum, [weight]) => sum + weight, 0);
    let drawn = this.random.next() * total;
    // Takes each weight off the drawn number until it falls below zero. A draw of 0.2 gives 4.5:
    // `create` leaves 1.5, `move` leaves -0.5, so a job is moved.
    actions.find(([weight]) => (drawn -= weight) < 0)?.[1]();
  }

  /** Lets every source catch up, then reads everything. */
  private finish(): void {
    const { world } = this;
    this.left.clear();
    // A hold that is answered at the end of a round changes the mirror that the next read starts
    // from, so one round wouldn't be enough to settle everything.
    for (let round = 0; round < 3; round += 1) {
      world.nowMs += 60_000;
      world.publishAll();
      world.calendars.forEach((calendar) => world.forget(calendar));
      this.read(world.calendars, []);
      this.answerHolds();
    }
    this.syncWithoutNews();
    this.faults.push(...world.jobs.flatMap((job) => this.finalFaultsOf(job)));
  }

  private syncWithoutNews(): void {
    // Taken before the read, which puts a new object into `stored`. The comparison below is by
    // reference, so even a record rebuilt with equal values counts as a change.
    const { candidates, shifts } = this.stored;
    this.read(this.world.calendars, []);
    const isAsBefore =
      isSameList(shifts, this.stored.shifts) && isSameList(candidates, this.stored.candidates);
    // What was refused, or is history, may come up once more with another copy.
    const isPlain = this.unwanted.size === 0 && !shifts.some(({ end }) => this.isPast(end));
    if (isPlain && !isAsBefore) this.faults.push('a sync without news changed something');
  }

  private create(): void {
    const known = this.world.jobs.length;
    this.world.create();
    for (const { name, startMs, calendarId } of this.world.jobs.slice(known)) {
      this.log.push(`create ${name} ${iso(startMs)} ${calendarId}`);
    }
  }

  private accept(): void {
    // Jobs that already have a standing shift are passed over, as a person wouldn't accept the
    // same work twice.
    const { candidates, shifts } = this.stored;
    const candidate = this.random.pick(
      candidates.filter(
        ({ status, event }) => status === 'pending' && !this.isCovered(this.world.jobOf(event)),
      ),
    );
    const job = candidate && this.world.jobOf(candidate.event);
    if (candidate === undefined || job === undefined) return;
    const [shift] = shiftsToAccept([candidate], shifts, this.now());
    this.log.push(`accept ${job.name} as ${shift?.id}`);
    if (shift === undefined) {
      this.faults.push(`${job.name} was accepted and has no shift`);
      return;
    }
    // The job stays in `unwanted`, from which nothing is ever taken out; only the charge that a
    // deleted shift came back is dropped.
    this.deleted.delete(job);
    this.jobsByShift.set(shift.id, job);
    this.editsByShift.set(shift.id, {});
    // Appended at the end, since `read` pairs the shifts before and after a sync by their index.
    this.stored.shifts = [...shifts, shift];
    this.stored.candidates = candidates.map((one) =>
      one === candidate ? { ...one, status: 'accepted' } : one,
    );
  }

  private ignore(): void {
    const candidate = this.random.pick(
      this.stored.candidates.filter(({ status }) => status === 'pending'),
    );
    const job = candidate && this.world.jobOf(candidate.event);
    if (candidate === undefined || job === undefined || this.isCovered(job)) return;
    this.log.push(`ignore ${job.name}`);
    this.unwanted.add(job);
    this.stored.candidates = this.stored.candidates.map((one) =>
      one === candidate ? ignoredByUser(one) : one,
    );
  }

  private deleteShift(): void {
    this.changeShift((shift, job) => {
      this.log.push(`delete ${shift.id}`);
      // Counts as deleted only if this shift stood and no other one stands for the job. Otherwise
      // the job was called off already, or rightly still has a shift.
      if (isStanding(shift) && !this.isCovered(job, shift)) this.deleted.add(job);
      this.unwanted.add(job);
      return { ...shift, deletedAt: this.now(), updatedAt: this.now() };
    });
  }

  private edit(): void {
    this.changeShift((shift) => {
      const field = this.random.pick(['title', 'start', 'end'] as const)!;
      // The start moves an hour back and the end an hour on, so an edit can't turn a shift around:
      // 08:00 to 16:00 becomes 07:00 to 16:00, or 08:00 to 17:00.
      const value =
        field === 'title'
          ? `Mine ${this.random.below(100)}`
          : iso(Date.parse(shift[field]) + (field === 'end' ? 1 : -1) * HOUR_MS);
      this.editsOf(shift)[field] = value;
      this.log.push(`edit ${field} of ${shift.id} to ${value}`);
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
    const choice = this.random.pick(['mine', 'calendar'] as const)!;
    this.changeShift(
      (shift) => {
        this.log.push(`settle ${shift.id}: ${choice}`);
        const edited = this.editsOf(shift);
        // Has to come before the conflicts are resolved, as it reads them from the shift. With
        // `mine` the present value becomes the expected one; with `calendar` the expectation goes,
        // and the job's value counts again.
        for (const { field } of shift.sourceConflicts ?? []) {
          if (field === 'location') continue;
          if (choice === 'calendar') delete edited[field];
          else edited[field] = shift[field];
        }
        return resolveSourceConflicts(shift, choice, this.now());
      },
      ({ end, sourceState }) =>
        sourceState === 'changed' && !this.isPast(end),
    );
  }

  private publish(): void {
    const provider = this.random.pick(this.sources)!;
    this.log.push(`publish ${provider}`);
    this.world.publish(provider);
  }

  private passDays(): void {
    const days = 1 + this.random.below(8);
    this.log.push(`pass ${days} days`);
    this.world.nowMs += days * DAY_MS;
    this.world.calendars.forEach((calendar) => this.world.forget(calendar));
  }

  /** Connects a further source, or leaves it. */
  private connect(): void {
    // The first source is never left, so at least one stays connected. With a single source there
    // is nothing to pick, and the step does nothing.
    const provider = this.random.pick(this.sources.slice(1));
    if (provider === undefined) return;
    // `delete` tells whether the source had been left: if so, this connects it again, and if not,
    // it is left now.
    if (!this.left.delete(provider)) this.left.add(provider);
    this.hadGap = true;
    this.log.push(`${this.left.has(provider) ? 'leave' : 'connect'} ${provider}`);
  }

  private get connected(): SnapshotCalendar[] {
    return this.world.calendars.filter(({ provider }) => !this.left.has(provider));
  }

  private answerHolds(): void {
    for (const held of heldCalendars(this.stored.calendarMirror)) {
      this.log.push(`apply ${held.provider} ${held.calendarId}`);
      this.stored.calendarMirror = releaseMirrorHold(this.stored.calendarMirror, held, 'apply');
    }
  }

  private sync(): void {
    // Of the connected calendars, about 80 % are asked and 15 % of those fail, so about 68 % are
    // read in a sync. Of these, 2 % answer as if they were empty.
    const asked = this.connected.filter(() => this.random.next() < 0.8);
    const failed = asked.filter(() => this.random.next() < 0.15);
    failed.forEach((calendar) => this.world.forget(calendar));
    const read = asked.filter((calendar) => !failed.includes(calendar));
    const empty = read.filter(() => this.random.next() < 0.02);
    this.read(read, empty);
  }

  /** `empty` are calendars that answer, but as if they held nothing. */
  private read(
    calendars: readonly SnapshotCalendar[],
    empty: readonly SnapshotCalendar[],
  ): void {
    const { world } = this;
    if (empty.length > 0) this.hadGap = true;
    const results = calendars.map((calendar) => {
      // An empty answer still claims to be complete, which makes it look as if every event had
      // been removed.
      if (!empty.includes(calendar)) return { calendar, ...world.read(calendar) };
      world.forget(calendar);
      return { calendar, events: [], isComplete: true };
    });
    // The snapshot names just the calendars that answered completely. Those that were connected
    // but not read reach the engine through `this.connected`.
    const complete = results
      .filter(({ isComplete }) => isComplete)
      .map(({ calendar: { provider, calendarId } }) => ({ provider, calendarId }));
    const events = results.flatMap((result) => result.events);
    this.log.push(
      `${this.now()} sync, complete for ${complete.map(mirrorKeyOf).join()}:`,
      ...events.map((event) => `    ${eventKey(event)} ${event.start} ${event.status}`),
    );
    const before = this.stored;
    const calendarIds = this.connected.map(({ calendarId }) => calendarId);
    const state = stateOf({
      rules: { ...CALENDAR_POLICY.detection.defaultRules, calendarIds },
      shifts: before.shifts,
      candidates: before.candidates,
      mirror: before.calendarMirror,
      snapshot: { window: world.window(), calendars: complete },
    });
    const patch = reconcileConnected(
      events,
      state,
      this.connected,
      contextAt(this.now()),
      EVERY_EVENT_IS_A_SHIFT,
    );
    this.stored = applySyncPatch(before, patch);
    for (const { id, event, status } of [...patch.newCandidates, ...patch.updatedCandidates]) {
      this.log.push(`  ${id}: ${event.externalId} ${event.start} ${status}`);
    }
    for (const held of heldCalendars(this.stored.calendarMirror)) world.forget(held);
    // Relies on the patch keeping the order of the shifts. An added shift has no counterpart in
    // `before`, but `faultsOf` returns for want of a job before it looks at that.
    for (const [index, shift] of this.stored.shifts.entries()) {
      this.faults.push(...this.faultsOf(shift, before.shifts[index]!));
    }
  }

  /** What no sync may do to a shift, whatever it knows. */
  private faultsOf(shift: Shift, before: Shift): string[] {
    const { id } = shift;
    // An untouched shift is the same object, so it needs neither a log entry nor a check.
    if (shift === before) return [];
    const { start, end, externalId, sourceLinks, sourceState, title } = shift;
    const said = [externalId, title, start, end, sourceState, sourceLinks].join(' ');
    this.log.push(`  ${id}: ${said}`);
    const faults: string[] = [];
    const job = this.jobsByShift.get(id);
    if (job === undefined) return [`${id} is no shift of any job`];
    if (shift.start >= shift.end) faults.push(`${id} ends before it starts`);
    // Judged by the end before the sync: a past shift that was moved into the future would
    // otherwise no longer count as history.
    if (this.isPast(before.end) && !isSame(shift, before)) {
      faults.push(`${id} was history and changed`);
    }
    const edited = this.editsOf(shift);
    // A start that the user set may lie anywhere, so the check is for shifts whose start still
    // comes from a calendar.
    if (edited.start === undefined && this.world.jobAt(shift.start) !== job) {
      faults.push(`${id} is at the time of another job than ${job.name}`);
    }
    const isCancelled = shift.sourceState === 'cancelled' && before.sourceState !== 'cancelled';
    const isUnmoved = job.version === 0 && !job.wasDragged;
    // Reports a new cancellation only where nothing could excuse it: the job is on, was neither
    // renewed nor dragged, and no source had a gap. `hadGap` is never reset, so a single gap lifts
    // this check for the rest of the history.
    if (isCancelled && !job.isOff && isUnmoved && !this.hadGap) {
      faults.push(`${id} was cancelled, but ${job.name} is on`);
    }
    return faults;
  }

  /** What is wrong with a job once every calendar was read. */
  private finalFaultsOf(job: Job): string[] {
    const { name } = job;
    const { current } = splitPastCandidates(this.stored.candidates, this.now());
    const waiting = current.filter(({ event }) => this.world.jobOf(event) === job).length;
    // Includes deleted and cancelled shifts, which the checks for history and for a lost shift
    // need; `standing` leaves them out.
    const shifts = this.stored.shifts.filter(({ id }) => this.jobsByShift.get(id) === job);
    const standing = shifts.filter(isStanding);
    // History stays as it is; of what its event does, a notice tells.
    if (shifts.some(({ end }) => this.isPast(end))) return [];
    // The job's own end is checked too, because the shift may have been edited to end later than
    // the job.
    if (this.isPast(iso(job.startMs + job.hours * HOUR_MS))) return [];

    const [shift, ...others] = standing;
    // While an event seemed to be gone, a copy may have been accepted in its place.
    const wasMissing = this.hadGap || (job.wasDragged && job.version === 0);
    const faults = wasMissing ? [] : others.map(({ id }) => `${name} is ${id} too`);
    if (shift !== undefined && this.deleted.has(job) && job.version === 0) {
      faults.push(`${name} was deleted and came back as ${shift.id}`);
    }
    // A job that was called off may have neither a standing shift nor a waiting candidate, and
    // nothing else is asked of it.
    if (job.isOff) {
      if (shift !== undefined) faults.push(`${name} is off and still ${shift.id}`);
      if (waiting > 0) faults.push(`${name} is off and waits`);
      return faults;
    }
    if (shift === undefined) {
      // An event that was made anew comes up for review anew.
      const most = 1;
      // Without a standing shift the job must wait exactly once. If the user once refused it,
      // waiting zero times is right as well.
      const least = this.unwanted.has(job) ? 0 : 1;
      if (waiting < least || waiting > most) faults.push(`${name} waits ${waiting} times`);
      if (shifts.length > 0 && !this.unwanted.has(job) && job.version === 0) {
        faults.push(`${name} lost its shift`);
      }
      return faults;
    }
    if (waiting > 0) faults.push(`${name} is ${shift.id} and still waits`);
    const edited = this.editsOf(shift);
    const expected = {
      title: job.title,
      start: iso(job.startMs),
      end: iso(job.startMs + job.hours * HOUR_MS),
    };
    // Where the shift still asks the user to choose between two values, either may stand there, so
    // these fields aren't compared.
    const asked = new Set(shift.sourceConflicts?.map(({ field }) => field));
    for (const field of ['title', 'start', 'end'] as const) {
      // Each field is decided by itself. For a job from 08:00 to 16:00 whose end was edited to
      // 17:00, the end must stay 17:00 while the start still follows the job.
      const value = edited[field] ?? expected[field];
      if (shift[field] !== value && !asked.has(field)) {
        faults.push(`${name} has the ${field} ${shift[field]} instead of ${value}`);
      }
    }
    return faults;
  }

  /** The physician accepts a job again only after its shift was called off. */
  private isCovered(job: Job | undefined, but?: Shift): boolean {
    // `but` leaves out the shift that is about to be deleted, which would otherwise cover its own
    // job.
    return this.stored.shifts.some(
      (shift) => shift !== but && isStanding(shift) && this.jobsByShift.get(shift.id) === job,
    );
  }

  private changeShift(
    change: (shift: Shift, job: Job) => Shift,
    isMeant: (shift: Shift) => boolean = () => true,
  ): void {
    // Cancelled shifts can be picked, deleted ones can't. If none fits, the step passes without a
    // change or a log entry.
    const shift = this.random.pick(
      this.stored.shifts.filter((one) => one.deletedAt === undefined && isMeant(one)),
    );
    const job = shift && this.jobsByShift.get(shift.id);
    if (shift === undefined || job === undefined) return;
    const changed = change(shift, job);
    // Replaces the shift in its place, which keeps the index that `read` compares by.
    this.stored.shifts = this.stored.shifts.map((one) => (one === shift ? changed : one));
  }

  private editsOf({ id }: Shift): Edits {
    // Callers write into the returned object, which works because `accept` stores one for each
    // shift. The empty fallback isn't stored, so anything written to it would be lost.
    return this.editsByShift.get(id) ?? {};
  }

  private isPast(end: string): boolean {
    return isFrozen({ end }, this.now(), DEFAULT_FROZEN_PAST_POLICY);
  }

  private now(): string {
    return iso(this.world.nowMs);
  }
}

function isSameList<Item>(a: readonly Item[], b: readonly Item[]): boolean {
  return a.length === b.length && a.every((item, index) => item === b[index]);
}

function isSame(a: Shift, b: Shift): boolean {
  // The fields that history must keep. Links and conflicts are left out, so a sync may still
  // update those on a past shift.
  const said = ({ start, end, title, sourceState, deletedAt }: Shift) =>
    [start, end, title, sourceState, deletedAt].join();
  return said(a) === said(b);
}
