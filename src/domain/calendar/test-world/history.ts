/*
 * Plays random calendar changes and user actions against an app and notes where its shifts depart
 * from what the physician expects. Each step draws one weighted action, which changes the world,
 * the stored collections or both. What changed in the world reaches the shifts through a read: it
 * collects the events of the calendars, hands them to the app and checks each shift that came out
 * different. After the last step all calendars catch up and every job is checked once more. Once
 * there is a fault no further step begins, so the log ends close to its cause.
 */
import { DAY_MS, HOUR_MS } from '../../dates/durations';
import {
  eventKey,
  type CalendarEvent,
  type CalendarProviderId,
} from '../../records/calendar-event';
import type { SnapshotCalendar } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { mirrorKeyOf } from '../calendar-mirror';
import { isStanding } from '../event-links';
import { deletedShiftsToAccept, ignoredByUser, shiftsToAccept } from '../review/candidates';
import { heldCalendars, releaseMirrorHold } from '../review/held-calendars';
import { activePastNotices, dismissPastNotices } from '../review/past-notices';
import { resolveSourceConflicts } from '../review/source-conflicts';
import type { SyncedCollections } from '../sync-patch';
import { EngineApp, type App } from './app';
import { Physician } from './physician';
import { Random } from './random-play';
import { iso, World, type Job } from './world';

const START_MS = Date.parse('2025-03-01T12:00:00.000Z');

/**
 * A random stretch of a physician's life, played against the engine. `faults` tells where the
 * shifts differ from what a person would expect who knows nothing of calendars.
 */
export class History {
  readonly log: string[] = [];
  readonly faults: string[] = [];
  private readonly world: World;
  private readonly physician: Physician;
  /**
   * Sources that the user has left for now; `connected` passes over their calendars.
   */
  private readonly left = new Set<CalendarProviderId>();
  /** What the log last said of each event. */
  private readonly told = new Map<string, string>();

  /**
   * The order of `sources` matters: the first one is never left, as `connect` picks only from the
   * others.
   */
  constructor(
    private readonly sources: readonly CalendarProviderId[],
    private readonly app: App = new EngineApp(),
    feedRenewsIds = false,
  ) {
    // This generator serves until the first step, since `play` puts a new one in its place for
    // each seed.
    this.world = new World(new Random(0), sources, START_MS, feedRenewsIds);
    this.physician = new Physician(this.world);
  }

  /**
   * Assigning to a field of this changes the app's own collections. Replace the arrays and never
   * alter them in place: the copy from before a sync shares them, and changes are found by
   * comparing the two.
   */
  private get stored(): SyncedCollections {
    return this.app.stored;
  }

  /**
   * Looked up anew each time, because the world gets another generator with every step.
   */
  private get random(): Random {
    return this.world.random;
  }

  /** Each step draws its own numbers, so that leaving one out changes the others little. */
  async play(seeds: readonly number[]): Promise<this> {
    for (const seed of seeds) {
      if (this.faults.length > 0) return this;
      this.world.random = new Random(seed);
      await this.step();
    }
    // The finish draws from the generator of the last step.
    if (this.faults.length === 0) await this.finish();
    return this;
  }

  private async step(): Promise<void> {
    const { world } = this;
    // Time moves on in every step, so that an edit in one step never bears the time stamp of an
    // edit in another.
    world.nowMs += 60_000;
    // Makes an action out of a change to the world. The job is picked when the action runs, so the
    // actions that aren't chosen draw no numbers.
    const change =
      (
        name:
          | 'move'
          | 'moveBack'
          | 'moveBlock'
          | 'moveSeries'
          | 'splitSeries'
          | 'rename'
          | 'renew'
          | 'callOff'
          | 'drag',
      ) =>
      () => {
        const job = this.random.pick(world.living());
        if (job === undefined || world.isAwaited(job)) return;
        world[name](job);
        this.log.push(`${name} ${job.name} ${iso(job.startMs)} ${job.calendarId}`);
      };
    // The weights add up to 29.2. A sync has 5 of them, so about one step in six is a sync, and
    // several changes often pile up before the next.
    const actions: [number, () => void | Promise<void>][] = [
      [3, () => this.create()],
      [2, change('move')],
      [0.5, change('moveBack')],
      [2, change('moveBlock')],
      [1, change('moveSeries')],
      [1, change('splitSeries')],
      [0.5, change('rename')],
      [1, change('renew')],
      [1, change('callOff')],
      [0.5, () => this.restorePast()],
      [1, change('drag')],
      [3, () => this.accept()],
      [1, () => this.edit()],
      [1, () => this.settle()],
      [1, () => this.ignore()],
      [0.5, () => this.deleteShift()],
      [0.5, () => this.dismissNotices()],
      [1, () => this.publish()],
      [0.5, () => this.passDays()],
      [0.5, () => this.answerHolds()],
      [0.5, () => this.connect()],
      [0.3, () => this.callOffLate()],
      [0.4, () => this.changeClocks()],
      [0.3, () => this.trimSchedules()],
      [0.2, () => this.renewPhoneCalendars()],
      [5, () => this.sync()],
    ];
    // Waiting for the action keeps a sync from running on into the next step.
    await this.random.pickByWeight(actions)?.();
  }

  /** Lets every source catch up, then reads everything. */
  private async finish(): Promise<void> {
    const { world } = this;
    this.left.clear();
    this.world.notChosen = undefined;
    world.fillPhone(1);
    // One round isn't enough: the answer to a hold comes after the read, so it can show in the
    // shifts only with the next one.
    for (let round = 0; round < 3; round += 1) {
      world.nowMs += 60_000;
      world.publishAll();
      // Forgotten calendars tell everything again and not just what changed.
      world.calendars.forEach((calendar) => world.forget(calendar));
      await this.read(world.calendars, []);
      this.answerHolds();
    }
    await this.syncWithoutNews();
    this.faults.push(
      ...world.jobs.flatMap((job) => this.physician.finalFaultsOf(job, this.stored)),
    );
  }

  private async syncWithoutNews(): Promise<void> {
    // Both lists are taken before the read, as the app replaces them.
    const { candidates, shifts } = this.stored;
    const { physician } = this;
    await this.read(this.world.calendars, []);
    // Records are compared by identity, so a sync that merely rebuilds an equal record counts as a
    // change as well.
    const isAsBefore =
      isSameList(shifts, this.stored.shifts) && isSameList(candidates, this.stored.candidates);
    // What was refused, or is history, may come up once more with another copy.
    const isPlain =
      physician.unwanted.size === 0 && !shifts.some(({ end }) => physician.isPast(end));
    if (isPlain && !isAsBefore) this.faults.push('a sync without news changed something');
  }

  private create(): void {
    const known = this.world.jobs.length;
    this.world.create();
    // One call may add several jobs; those from the former length on are the new ones.
    for (const { name, startMs, calendarId } of this.world.jobs.slice(known)) {
      this.log.push(`create ${name} ${iso(startMs)} ${calendarId}`);
    }
  }

  private accept(): void {
    const { candidates, shifts } = this.stored;
    const candidate = this.random.pick(candidates.filter(({ status }) => status === 'pending'));
    const job = candidate && this.world.jobOf(candidate.event);
    if (candidate === undefined || job === undefined) return;
    const [returning] = deletedShiftsToAccept([candidate], shifts, this.now());
    // A deleted shift comes back only where no other shift is made for the candidate: the default
    // applies when the list is empty.
    const [shift = returning] = shiftsToAccept([candidate], shifts, this.now());
    this.log.push(`accept ${job.name} as ${shift?.id}`);
    if (shift === undefined) {
      this.faults.push(`${job.name} was accepted and has no shift`);
      return;
    }
    this.physician.accept(job, shift);
    // A returning shift has an id that is already stored. The old record goes first, or there
    // would be two with that id.
    this.stored.shifts = [...shifts.filter(({ id }) => id !== shift.id), shift];
    this.stored.candidates = candidates.map((one) =>
      one === candidate ? { ...one, status: 'accepted' } : one,
    );
  }

  private ignore(): void {
    const candidate = this.random.pick(
      this.stored.candidates.filter(({ status }) => status === 'pending'),
    );
    const job = candidate && this.world.jobOf(candidate.event);
    // While another shift stands for the job, ignoring a further copy doesn't mean that the
    // physician refuses the job.
    if (candidate === undefined || job === undefined || this.isCovered(job)) return;
    this.log.push(`ignore ${job.name}`);
    this.physician.unwanted.add(job);
    this.stored.candidates = this.stored.candidates.map((one) =>
      one === candidate ? ignoredByUser(one) : one,
    );
  }

  private deleteShift(): void {
    this.changeShift((shift, job) => {
      this.log.push(`delete ${shift.id}`);
      // The shift is still stored at this point, so it is left out of the search for others that
      // stand for the same job. Only without such another one is the job itself gone.
      if (isStanding(shift) && !this.isCovered(job, shift)) this.physician.deleted.add(job);
      this.physician.unwanted.add(job);
      // The record stays and is only marked, since deleted shifts keep their events from coming
      // back.
      return { ...shift, deletedAt: this.now(), updatedAt: this.now() };
    });
  }

  private edit(): void {
    this.changeShift((shift, job) => {
      const field = this.random.pick(['title', 'start', 'end'] as const)!;
      if (this.world.hasForeignTimes) job.wasNewAbroad = true;
      // The start only moves earlier and the end only later, so an edit can't turn a shift around:
      // 08:00 to 16:00 becomes 07:00 to 16:00 or 08:00 to 17:00.
      const value =
        field === 'title'
          ? `Mine ${this.random.below(100)}`
          : iso(Date.parse(shift[field]) + (field === 'end' ? 1 : -1) * HOUR_MS);
      // The physician remembers the value too, as the later checks need to know what the user
      // chose.
      this.physician.editsOf(shift)[field] = value;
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

  private restorePast(): void {
    const job = this.world.restorePast();
    if (job !== undefined) this.log.push(`restore ${job.name} ${iso(job.startMs)}`);
  }

  private dismissNotices(): void {
    const notices = this.stored.pastShiftNotices ?? [];
    const notice = this.random.pick(activePastNotices(notices));
    if (notice === undefined) return;
    this.log.push(`dismiss the notices of ${notice.shiftId}`);
    this.stored.pastShiftNotices = dismissPastNotices(notices, notice.shiftId, this.now());
  }

  private settle(): void {
    const choice = this.random.pick(['mine', 'calendar'] as const)!;
    this.changeShift(
      (shift) => {
        this.log.push(`settle ${shift.id}: ${choice}`);
        const edited = this.physician.editsOf(shift);
        // The expectation follows the choice: with "calendar" the user's value is dropped, with
        // "mine" the value now in the shift becomes the user's own, even if only the other time
        // was edited. The conflicts have to be read here, because the resolved shift no longer has
        // them. The location is passed over, as `edit` never sets one.
        for (const { field } of shift.sourceConflicts ?? []) {
          if (field === 'location') continue;
          if (choice === 'calendar') delete edited[field];
          else edited[field] = shift[field];
        }
        return resolveSourceConflicts(shift, choice, this.now());
      },
      ({ end, sourceState }) => sourceState === 'changed' && !this.physician.isPast(end),
    );
  }

  private publish(): void {
    const provider = this.random.pick(this.sources)!;
    this.log.push(`publish ${provider}`);
    this.world.publish(provider);
  }

  private trimSchedules(): void {
    this.log.push('schedules list only what is ahead');
    // Nothing here turns this off again, so it holds for the rest of the play.
    this.world.listsOnlyNext = true;
  }

  /** The phone's account is connected once more, or all is restored on another phone. */
  private async renewPhoneCalendars(): Promise<void> {
    const { world } = this;
    const isOtherPhone = this.random.next() < 0.5;
    // What became of an event since its shift was edited, only the mirror knows.
    const isEdited = this.stored.shifts.some(({ userEditedAt }) => userEditedAt !== undefined);
    if (!this.sources.includes('device') || (isOtherPhone && isEdited)) return;
    this.left.clear();
    this.world.notChosen = undefined;
    world.fillPhone(1);
    world.publishAll();
    // What is still open gets settled before the calendars are renewed, so that later differences
    // come from the renewal.
    await this.read(this.connected, []);
    await this.read(this.connected, []);
    // What is asked about calendars that are no more, nobody can answer.
    if (heldCalendars(this.stored.calendarMirror).length > 0) return;

    this.log.push(isOtherPhone ? 'restore on another phone' : "connect the phone's account again");
    world.renewPhoneCalendars(isOtherPhone);
    if (isOtherPhone) {
      // A restored phone has shifts and candidates but no memory of what the calendars held.
      this.stored.calendarMirror = [];
      // Looked up after the renewal, as the calendars from before it may be gone.
      const ofPhone = world.calendars.filter(({ provider }) => provider === 'device');
      // The right one may be chosen later.
      if (ofPhone.length > 1) this.world.notChosen = this.random.pick([undefined, ...ofPhone]);
    }
    world.publishAll();
    world.calendars.forEach((calendar) => world.forget(calendar));
    await this.read(this.connected, []);
  }

  /** The phone flies to another time zone, or the user enters the hospital: no news to anybody. */
  private async changeClocks(): Promise<void> {
    const { world } = this;
    if (!this.connected.some(({ provider }) => provider === 'ics')) return;
    // This is published and read before the clocks change, so that it can't be mistaken for an
    // effect of the change.
    world.feedNamesZone = false;
    world.publishAll();
    await this.read(this.connected, []);
    await this.read(this.connected, []);
    if (heldCalendars(this.stored.calendarMirror).length > 0) return;
    // Flying is listed twice and so comes up two times in three.
    const change = this.random.pick(['fly', 'fly', 'enterHospital'] as const)!;
    this.log.push(change);
    world[change]();
    // A sync only adds to this list. Emptied first, it names just the shifts that the next read
    // reports.
    this.stored.changedShiftIds = [];
    await this.read(this.connected, []);
    // Of a job that was accepted twice, one shift may give way once all calendars agree again.
    const told = this.stored.changedShiftIds.filter((id) => {
      const shift = this.stored.shifts.find((one) => one.id === id);
      return !this.isCovered(this.physician.jobsByShift.get(id), shift);
    });
    if (told.length > 0) this.faults.push(`other clocks changed ${told.join()}`);
  }

  /** The next shift is called off a few hours before it begins, and the app hears of it later. */
  private async callOffLate(): Promise<void> {
    const { world } = this;
    const ahead = world
      .living()
      .filter((job) => job.startMs > world.nowMs + 4 * HOUR_MS && !world.isAwaited(job));
    // Starting from the first element lets an empty list give undefined, where reduce without a
    // start value would throw.
    const next = ahead.reduce((a, b) => (b.startMs < a.startMs ? b : a), ahead[0]!);
    if (next === undefined) return;
    // Time can't run backwards here, because the filter took only jobs that begin more than four
    // hours from now.
    world.nowMs = next.startMs - 4 * HOUR_MS;
    world.calendars.forEach((calendar) => world.forget(calendar));
    await this.read(this.connected, []);
    world.nowMs += 2 * HOUR_MS;
    world.callOff(next);
    this.log.push(`${this.now()} callOff ${next.name}`);
    // The job was called off two hours before its start. After 1, 4 or 12 more hours it is one
    // hour before the start, two hours after it or ten hours after it, so the app may learn of it
    // when the shift has begun or is long over.
    world.nowMs += this.random.pick([1, 4, 12])! * HOUR_MS;
  }

  private passDays(): void {
    const days = 1 + this.random.below(8);
    this.log.push(`pass ${days} days`);
    this.world.nowMs += days * DAY_MS;
    this.world.calendars.forEach((calendar) => this.world.forget(calendar));
  }

  /** Connects a further source or calendar, or leaves a source. */
  private connect(): void {
    // A phone calendar that was left out is chosen first; sources are left or connected only when
    // none is waiting.
    if (this.world.notChosen !== undefined) {
      this.log.push(`choose ${this.world.notChosen.calendarId} too`);
      this.world.notChosen = undefined;
      return;
    }
    const provider = this.random.pick(this.sources.slice(1));
    if (provider === undefined) return;
    // Deleting tells whether the source was in the set, so this one line switches it: a left
    // source is connected again, and a connected one is left.
    if (!this.left.delete(provider)) this.left.add(provider);
    if (this.left.has(provider)) this.world.leave(provider);
    this.physician.sawGap = true;
    this.log.push(`${this.left.has(provider) ? 'leave' : 'connect'} ${provider}`);
  }

  private get connected(): SnapshotCalendar[] {
    // The calendar that isn't chosen is compared by identity, so it has to be one of the world's
    // own objects and not a copy.
    return this.world.calendars.filter(
      (calendar) => !this.left.has(calendar.provider) && calendar !== this.world.notChosen,
    );
  }

  private answerHolds(): void {
    // The held calendars are listed once, but each release builds on the mirror that the one
    // before it gave.
    for (const held of heldCalendars(this.stored.calendarMirror)) {
      this.log.push(`apply ${held.provider} ${held.calendarId}`);
      this.stored.calendarMirror = releaseMirrorHold(this.stored.calendarMirror, held, 'apply');
    }
  }

  private async sync(): Promise<void> {
    this.world.fillPhone(0.3);
    // Of the connected calendars about 80% are asked and 15% of those fail, so some 68% are read
    // in an ordinary sync. A few of these answer as if they were empty.
    const asked = this.connected.filter(() => this.random.next() < 0.8);
    const failed = asked.filter(() => this.random.next() < 0.15);
    failed.forEach((calendar) => this.world.forget(calendar));
    const read = asked.filter((calendar) => !failed.includes(calendar));
    const empty = read.filter(() => this.random.next() < 0.02);
    // Only these syncs let the user act in between; the other reads have to show what the
    // calendars alone bring about.
    await this.read(read, empty, () => this.act());
  }

  /** `empty` are calendars that answer, but as if they held nothing. */
  private async read(
    calendars: readonly SnapshotCalendar[],
    empty: readonly SnapshotCalendar[],
    act = () => {},
  ): Promise<void> {
    const { world } = this;
    // An app without a cursor for a calendar can't do with changes alone, so the calendar has to
    // tell everything.
    for (const calendar of calendars) {
      if (!this.app.hasCursor(calendar)) world.forget(calendar);
    }
    if (empty.length > 0) this.physician.sawGap = true;
    const results = calendars.map((calendar) => {
      const known = this.stored.calendarMirror.find(
        (one) => mirrorKeyOf(one) === mirrorKeyOf(calendar),
      );
      if (!empty.includes(calendar)) {
        return { calendar, ...world.read(calendar, known?.events ?? []) };
      }
      world.readNothing(calendar);
      // An empty answer that counts as complete looks as if every event had been removed, which is
      // what the guard against false removals has to cope with.
      return { calendar, events: [], isComplete: true };
    });
    world.endReading();
    const complete = results
      .filter(({ isComplete }) => isComplete)
      .map(({ calendar: { provider, calendarId } }) => ({ provider, calendarId }));
    const events = results.flatMap((result) => result.events);
    this.log.push(
      `${this.now()} sync, complete for ${complete.map(mirrorKeyOf).join()}:`,
      ...events.filter((event) => this.isNews(event)).map((event) => `    ${lineOf(event)}`),
    );
    const now = this.now();
    const partial = results.flatMap((result) => (result.isComplete ? [] : [result.calendar]));
    const { connected } = this;
    const { hospitals } = world;
    const window = world.window();
    const answers = { now, window, events, complete, partial, connected, hospitals };
    // This is the state after the user acted and before the patch, so the user's own changes
    // aren't taken for those of the sync.
    const before = await this.app.sync(answers, act);
    for (const candidate of this.stored.candidates) {
      if (before.candidates.includes(candidate)) continue;
      const { id, event, status } = candidate;
      this.log.push(`  ${id}: ${event.externalId} ${event.start} ${status}`);
    }
    // A held calendar is read in full next time, since its missing events are still undecided.
    for (const held of heldCalendars(this.stored.calendarMirror)) world.forget(held);
    for (const [index, shift] of this.stored.shifts.entries()) {
      // Comparing by position works because a sync keeps the stored order and adds new shifts at
      // the end. Those it left alone are the same objects and are skipped.
      if (shift === before.shifts[index]) continue;
      const { id, externalId, title, start, end, sourceState, sourceLinks } = shift;
      const said = [externalId, title, start, end, sourceState, sourceLinks].join(' ');
      this.log.push(`  ${id}: ${said}`);
      this.faults.push(
        ...this.physician.faultsOf(shift, before.shifts[index]!, this.stored.shifts),
      );
    }
  }

  /** Something that the user may do at any time. */
  private act(): void {
    // All five are synchronous, so they are done before the app goes on with the answers.
    const actions = ['accept', 'edit', 'settle', 'ignore', 'deleteShift'] as const;
    this[this.random.pick(actions)!]();
  }

  /** Events that say what they said before only lengthen the log. */
  private isNews(event: CalendarEvent): boolean {
    const line = lineOf(event);
    const isNews = this.told.get(eventKey(event)) !== line;
    // Asking also records the line, so a second question about the same event gives false.
    this.told.set(eventKey(event), line);
    return isNews;
  }

  /** The physician accepts a job again only after its shift was called off. */
  private isCovered(job: Job | undefined, but?: Shift): boolean {
    return this.stored.shifts.some(
      (shift) =>
        shift !== but && isStanding(shift) && this.physician.jobsByShift.get(shift.id) === job,
    );
  }

  /**
   * Applies a change to one random shift that isn't deleted, that `isMeant` accepts and whose job
   * the physician knows; without one, nothing happens. The callback runs before the shift is
   * replaced, so what it looks up in the store is still the old state.
   */
  private changeShift(
    change: (shift: Shift, job: Job) => Shift,
    isMeant: (shift: Shift) => boolean = () => true,
  ): void {
    const shift = this.random.pick(
      this.stored.shifts.filter((one) => one.deletedAt === undefined && isMeant(one)),
    );
    const job = shift && this.physician.jobsByShift.get(shift.id);
    if (shift === undefined || job === undefined) return;
    const changed = change(shift, job);
    this.stored.shifts = this.stored.shifts.map((one) => (one === shift ? changed : one));
  }

  private now(): string {
    return iso(this.world.nowMs);
  }
}

function isSameList<Item>(a: readonly Item[], b: readonly Item[]): boolean {
  return a.length === b.length && a.every((item, index) => item === b[index]);
}

function lineOf(event: CalendarEvent): string {
  // The log and the test for news share this line, so a new title alone is no news.
  return `${eventKey(event)} ${event.start} ${event.status}`;
}
