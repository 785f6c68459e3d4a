import { DAY_MS, HOUR_MS } from '../../dates/durations';
import {
  eventKey,
  type CalendarEvent,
  type CalendarProviderId,
} from '../../records/calendar-event';
import type { MirroredEvent, SnapshotCalendar, SyncWindow } from '../../records/calendar-mirror';
import type { Hospital } from '../../records/hospital';
import { hospitalOf } from '../../shifts/test-records';
import { hashText } from '../../values/hash-text';
import { mirrorKeyOf } from '../calendar-mirror';
import { familiarEvents } from '../feeds/familiar-events';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';
import type { Random } from './random-play';
import { RENEWED, ToldEvents } from './told-events';

const QUARTER_MS = HOUR_MS / 4;
const START_OF_TIME_MS = 0;
const FLIGHT_MS = 2 * HOUR_MS;

/** Where the clocks show what they show at home. */
const HOSPITAL = hospitalOf('harbor', {
  name: 'Harbor Point Hospital',
  timeZone: 'Africa/Abidjan',
});

/** A piece of work as the world has it, whatever calendars and shifts say. */
export type Job = {
  name: string;
  title: string;
  /** Some events name the hospital, and others no place. */
  location?: string;
  /** The occurrences of a series share their UID. */
  uid: string;
  series?: string;
  /** Like shifts on one day after the other; they may take each other's days. */
  block?: string;
  /** Names the occurrence, wherever that is moved. */
  firstMs: number;
  calendarId: string;
  /** The occurrence was changed apart from its series. */
  differs: boolean;
  /** Counts how often its calendar event was deleted and made anew. */
  version: number;
  wasDragged: boolean;
  /** Its event was made anew and says so little of what it said that nobody can know it again. */
  isStranger: boolean;
  /** Two sources told of it for the first time as if it were two jobs. */
  wasSeenApart: boolean;
  /** New or edited abroad, where a feed without zones shows other times than all others. */
  wasNewAbroad: boolean;
  /** When it took the day of a like shift. */
  tradedMs?: number;
  /** It may be taken for a like shift until its sources agree. */
  isPuzzling: boolean;
  /** Nobody can know it from a like shift: it traded days with that while a source lagged. */
  isMistakable: boolean;
  startMs: number;
  hours: number;
  isAllDay: boolean;
  updatedMs: number;
  isOff: boolean;
  wasOff: boolean;
  /** A calendar said that it was called off before it began. */
  wasToldOff: boolean;
};

/**
 * The work of one physician and the calendars that show it. The first source is the one where the
 * work is planned; the others show copies of it, which lag behind.
 */
export class World {
  readonly jobs: Job[] = [];
  readonly calendars: SnapshotCalendar[];
  /** Which job an event is; the engine has to find that out. */
  private readonly jobsByEvent = new Map<string, Job>();
  /** Who was ever at a time. Only the jobs of a block share theirs, which tells them apart. */
  private readonly jobsByStart = new Map<number, Set<Job>>();
  private readonly published = new Map<CalendarProviderId, CalendarEvent[]>();
  /** What each calendar said when it was last read, for sources that then tell only changes. */
  private readonly cursors = new Map<string, CalendarEvent[]>();
  private readonly told: ToldEvents;
  /** The schedules that others show leave out what has begun, as if it had been called off. */
  listsOnlyNext = false;
  /** Whether the feed says in which zone its times are. */
  feedNamesZone = true;
  /** How far the clocks are behind those at home, where the phone is and wherever it was. */
  private behindMs = 0;
  readonly visitedMs = new Set([0]);
  /** Those that the user has entered. A feed without zones goes by their clocks. */
  hospitals: readonly Hospital[] = [];
  /** A phone numbers its events, and numbers them afresh when its calendars are made anew. */
  private firstNumber = 0;
  /** What a new phone doesn't show yet, and what the app has not read there. */
  private awaited = new Set<Job>();
  private unread = new Set<Job>();
  /** A calendar of the phone that the user has not chosen yet. */
  notChosen: SnapshotCalendar | undefined;

  constructor(
    public random: Random,
    private readonly sources: readonly CalendarProviderId[],
    public nowMs: number,
    /** Some feeds give their events other ids at each download. */
    readonly feedRenewsIds = false,
  ) {
    this.told = new ToldEvents(this.jobs, sources);
    const [planned, ...copies] = sources;
    this.calendars = [
      ...(planned === undefined || planned === 'ics' ? [] : ['work', 'home']).map((calendarId) => ({
        provider: planned!,
        calendarId,
      })),
      ...(planned === 'ics' ? [planned, ...copies] : copies).map((provider) => ({
        provider,
        calendarId: copyIn(provider),
      })),
    ];
  }

  create(): void {
    const kind = this.random.next();
    const isAssignment = kind > 0.25 && kind < 0.3;
    const series = kind < 0.2 ? `series${this.jobs.length}` : undefined;
    // Without ids that stay, nobody could tell like shifts apart that moved by a day.
    const block = kind > 0.7 && !this.feedRenewsIds ? `block${this.jobs.length}` : undefined;
    const calendarId = this.random.next() < 0.8 ? 'work' : 'home';
    const isPlaced = this.random.next() < 0.5;
    const isAllDay = this.random.next() < 0.15 || isAssignment;
    const hours = isAllDay ? (isAssignment ? 6 : 1) * 24 : this.random.pick([8, 10, 12, 24])!;
    const startMs = this.nowMs + (24 + this.random.below(40 * 24)) * HOUR_MS;
    const apartMs = series === undefined ? DAY_MS : 7 * DAY_MS;
    for (let part = 0; part < (series === undefined && block === undefined ? 1 : 3); part += 1) {
      const name = `job${this.jobs.length}`;
      const job: Job = {
        name,
        title: block !== undefined || this.random.next() < 0.8 ? 'ER shift' : `Shift at ${name}`,
        ...(isPlaced && { location: HOSPITAL.name }),
        uid: `${series ?? name}@er`,
        ...(series !== undefined && { series }),
        ...(block !== undefined && { block }),
        firstMs: 0,
        calendarId,
        differs: false,
        version: 0,
        wasDragged: false,
        isStranger: false,
        wasSeenApart: false,
        wasNewAbroad: false,
        isPuzzling: false,
        isMistakable: false,
        startMs: 0,
        hours,
        isAllDay,
        updatedMs: this.nowMs,
        isOff: false,
        wasOff: false,
        wasToldOff: false,
      };
      this.place(job, startMs + part * apartMs);
      job.firstMs = job.startMs;
      this.jobs.push(job);
    }
  }

  move(job: Job): void {
    this.place(job, job.startMs + this.random.pick([-3, 2, 5, 26, 24 * 7])! * HOUR_MS);
    job.differs = true;
  }

  /** To where it was first. */
  moveBack(job: Job): void {
    this.place(job, job.firstMs);
    job.differs = true;
  }

  moveSeries({ series }: Job): void {
    const parts = this.living().filter((job) => series !== undefined && job.series === series);
    const laterMs = this.random.pick([-3, 5])! * QUARTER_MS;
    if (parts.some((job) => job.isAllDay || this.isTaken(job.startMs + laterMs, job))) return;
    for (const job of parts) this.put(job, job.startMs + laterMs);
  }

  /** "This and all following" begin an hour later. A phone makes a new series of them. */
  splitSeries({ series, startMs }: Job): void {
    const later = this.living().filter(
      (job) => series !== undefined && job.series === series && job.startMs >= startMs,
    );
    const isFixed = (job: Job) => job.isAllDay || job.differs;
    if (later.some((job) => isFixed(job) || this.isTaken(job.startMs + HOUR_MS, job))) return;
    for (const job of later) {
      job.series = `${series},${startMs}`;
      if (this.sources[0] === 'outlook') job.uid = `${job.series}@er`;
      this.put(job, job.startMs + HOUR_MS);
    }
  }

  /** The whole block is put off, or two of its shifts change places. */
  moveBlock({ block, name }: Job): void {
    const parts = this.living().filter((job) => block !== undefined && job.block === block);
    const traded = this.random.pick(parts.filter((job) => job.name !== name));
    const isTrade = this.random.next() < 0.3;
    const times = new Map<Job, number>();
    for (const job of parts) {
      if (!isTrade) times.set(job, job.startMs + DAY_MS);
      else if (job.name === name && traded !== undefined) times.set(job, traded.startMs);
      else if (job === traded) times.set(job, parts.find((one) => one.name === name)!.startMs);
    }
    if ([...times].some(([job, startMs]) => this.isTaken(startMs, job))) return;
    for (const [job, startMs] of times) {
      this.put(job, startMs);
      if (isTrade) job.tradedMs = this.nowMs;
    }
  }

  rename(job: Job): void {
    job.title = this.random.pick(['ER shift', 'ER shift, swapped', `Shift at ${job.name}`])!;
    job.updatedMs = this.nowMs;
  }

  /** Some schedulers delete an event and make a new one for every change. */
  renew(job: Job): void {
    if (job.block !== undefined) return;
    const keepsUid = job.series !== undefined || this.random.next() < 0.7;
    for (const one of this.partsOf(job)) {
      one.version += 1;
      if (!keepsUid) one.uid = `${one.name}.${one.version}@er`;
      one.updatedMs = this.nowMs;
    }
  }

  callOff(job: Job): void {
    job.isOff = true;
    job.wasOff = true;
    job.updatedMs = this.nowMs;
  }

  /** A shift of long ago was called off by mistake. */
  restorePast(): Job | undefined {
    const isPast = ({ startMs, hours }: Job) => startMs + (hours + 24) * HOUR_MS < this.nowMs;
    const job = this.random.pick(this.jobs.filter((one) => one.isOff && isPast(one)));
    if (job === undefined || this.isTaken(job.startMs, job)) return undefined;
    job.isOff = false;
    job.updatedMs = this.nowMs;
    return job;
  }

  drag(job: Job): void {
    if (job.block !== undefined) return;
    const calendarId = job.calendarId === 'work' ? 'home' : 'work';
    for (const one of this.partsOf(job)) {
      one.calendarId = calendarId;
      one.updatedMs = this.nowMs;
      one.wasDragged = true;
      // A phone makes a new event then.
      if (this.sources[0] === 'device') one.version += 1;
    }
  }

  /**
   * On another phone, an event may have the number that another one had before, and the calendars
   * fill little by little.
   */
  renewPhoneCalendars(isOtherPhone: boolean): void {
    this.firstNumber += isOtherPhone ? 1 : 1000;
    this.awaited = new Set(isOtherPhone ? this.jobs : []);
    for (const job of this.awaited) if (job.isOff) this.told.mistake(job);
    if (isOtherPhone && this.sources.length > 1) this.told.leavePhone();
    this.unread = new Set(this.awaited);
    // What has begun may be missing from the new calendars for that reason alone.
    for (const job of this.jobs) job.wasToldOff &&= job.startMs > this.nowMs;
    this.calendars.forEach((calendar, index) => {
      if (calendar.provider !== 'device') return;
      const calendarId = `${roleOf(calendar)} ${this.firstNumber}`;
      this.calendars[index] = { ...calendar, calendarId };
    });
  }

  /** Some more events arrive on the new phone, or all of them. */
  fillPhone(share: number): void {
    for (const job of this.awaited) if (this.random.next() < share) this.awaited.delete(job);
  }

  /**
   * Whether a new phone has yet to show the job, or one like it. What changes before that, nobody
   * could know again.
   */
  isAwaited(job: Job): boolean {
    const group = job.block ?? job.series;
    const likes = this.jobs.filter(
      (one) => one === job || (group !== undefined && (one.block ?? one.series) === group),
    );
    const hiddenIn = this.notChosen && roleOf(this.notChosen);
    return (
      (this.sources[0] === 'device' || job.series !== undefined) &&
      likes.some((one) => this.unread.has(one) || one.calendarId === hiddenIn)
    );
  }

  /** To the other one of two places. */
  fly(): void {
    this.behindMs = this.behindMs === 0 ? FLIGHT_MS : 0;
    this.visitedMs.add(this.behindMs);
  }

  enterHospital(): void {
    this.hospitals = [HOSPITAL];
  }

  /** Brings the copies that a source shows up to date. */
  publish(provider: CalendarProviderId): void {
    const calendar = this.calendars.find(
      (one) => one.provider === provider && roleOf(one) === copyIn(provider),
    );
    if (calendar === undefined) return;
    const behindOf = (job: Job) => (this.feedNamesZone ? 0 : this.behindAt(job));
    const living = this.living()
      .filter((job) => !this.listsOnlyNext || job.startMs + behindOf(job) >= this.nowMs)
      .map((job) => this.eventIn(calendar, job));
    // Some feeds go on listing what was called off.
    const off = this.jobs.filter(({ isOff, hours }) => isOff && provider === 'ics' && hours === 12);
    this.published.set(provider, [
      ...living,
      ...off.map((job) => ({ ...this.eventIn(calendar, job), status: 'cancelled' as const })),
    ]);
  }

  publishAll(): void {
    for (const provider of this.sources) this.publish(provider);
  }

  /** `lastSeen` is what the app remembers of the calendar. */
  read(
    calendar: SnapshotCalendar,
    lastSeen: readonly MirroredEvent[],
  ): { events: CalendarEvent[]; isComplete: boolean } {
    const result = this.answerOf(calendar);
    if (this.feedRenewsIds && calendar.provider === 'ics') {
      result.events = familiarEvents(
        result.events.map((event) => this.withNewIds(event)),
        lastSeen,
      );
    }
    for (const event of result.events) {
      const job = this.jobOf(event);
      if (job === undefined) continue;
      const isOff = event.status === 'cancelled';
      // What was taken out of a calendar may come back, and is new then.
      if (this.hasForeignTimes && (isOff || !this.told.knows(job, event))) job.wasNewAbroad = true;
      if (isOff) continue;
      if (event.provider === 'device') this.unread.delete(job);
      this.told.add(job, event, this.nowMs);
    }
    return result;
  }

  private withNewIds(event: CalendarEvent): CalendarEvent {
    const name = `${event.externalId}${RENEWED}${this.nowMs}`;
    this.jobsByEvent.set(`ics:${name}`, this.jobOf(event)!);
    const series = event.recurringEventId && { recurringEventId: name };
    return { ...event, externalId: name, iCalUID: name, ...series };
  }

  /** Whether a feed without zones shows other times than all other calendars. */
  get hasForeignTimes(): boolean {
    return !this.feedNamesZone && this.behindMs !== 0 && this.sources.length > 1;
  }

  /** All calendars that are asked at one time were read. */
  endReading(): void {
    this.told.settle(this.nowMs);
  }

  /** A source that the user left tells nothing more, so that nothing is known by it either. */
  leave(left: CalendarProviderId): void {
    this.told.drop(({ provider }) => provider === left);
  }

  /** A calendar is read to its end, or only what changed since it was last read. */
  private answerOf(calendar: SnapshotCalendar): { events: CalendarEvent[]; isComplete: boolean } {
    const { provider } = calendar;
    const role = roleOf(calendar);
    const { from, to } = this.window();
    const isShown = (event: CalendarEvent) => {
      const isAwaited = provider === 'device' && this.awaited.has(this.jobOf(event)!);
      return event.end > from && event.start < to && !isAwaited;
    };
    if (role === copyIn(provider)) {
      const published = this.published.get(provider) ?? [];
      const events = published.map((event) => this.asReadHere(event)).filter(isShown);
      return { events, isComplete: true };
    }
    const events = this.living()
      .filter((job) => job.calendarId === role)
      .map((job) => this.eventIn(calendar, job))
      .filter(isShown);
    const before = this.cursors.get(mirrorKeyOf(calendar));
    this.cursors.set(mirrorKeyOf(calendar), events);
    if (
      !['google', 'outlook'].includes(provider) ||
      before === undefined ||
      this.random.next() < 0.2
    ) {
      return { events, isComplete: true };
    }
    const changes = changesBetween(before, events).map((event) =>
      event.status === 'cancelled' ? this.asCalledOff(event) : event,
    );
    return { events: changes, isComplete: false };
  }

  /** Times without a zone are those of wherever the phone is. */
  private asReadHere(event: CalendarEvent): CalendarEvent {
    if (event.clock === undefined) return event;
    const here = (time: string) => iso(Date.parse(`${time}Z`) + this.behindMs);
    return { ...event, start: here(event.clock.start), end: here(event.clock.end) };
  }

  /** The calendar says when the event was taken out of it. */
  private asCalledOff(event: CalendarEvent): CalendarEvent {
    const job = this.jobOf(event);
    const updated = iso(job?.updatedMs ?? this.nowMs);
    if (job?.isOff === true && updated < event.start) job.wasToldOff = true;
    return { ...event, updated };
  }

  /** The span of time that the sources are asked for. */
  window(): SyncWindow {
    return { from: iso(this.nowMs - 30 * DAY_MS), to: iso(this.nowMs + 120 * DAY_MS) };
  }

  /** The calendar answers as if it held nothing: what it says next is all new. */
  readNothing(calendar: SnapshotCalendar): void {
    this.forget(calendar);
    this.told.drop((event) => mirrorKeyOf(event) === mirrorKeyOf(calendar));
  }

  /** The next read of the calendar is a complete one. */
  forget(calendar: SnapshotCalendar): void {
    this.cursors.delete(mirrorKeyOf(calendar));
  }

  jobOf(event: Pick<CalendarEvent, 'provider' | 'externalId'>): Job | undefined {
    return this.jobsByEvent.get(`${event.provider}:${event.externalId}`);
  }

  /** Whether the job is or was at that time, by the clocks of a place where the phone was. */
  wasAt(job: Job, start: string): boolean {
    return [...this.visitedMs].some(
      (behindMs) => this.jobsByStart.get(Date.parse(start) - behindMs)?.has(job) === true,
    );
  }

  /**
   * By how much the times of a job may differ from those at home. Where only a feed without zones
   * tells of it, it takes place by the clocks of where the phone was when it began.
   */
  behindOf(job: Job): number[] {
    if (job.isAllDay) return [0];
    if (this.sources.length > 1) return job.wasSeenApart ? [...this.visitedMs] : [0];
    const behindMs = this.behindAt(job);
    return job.startMs + behindMs > this.nowMs ? [behindMs] : [...this.visitedMs];
  }

  /** Whoever works where no hospital is known is where the phone is. */
  private behindAt({ location }: Job): number {
    return this.hospitals.some(({ name }) => name === location) ? 0 : this.behindMs;
  }

  /** Where calendars leave out what has begun, nobody can tell what became of it. */
  mayBeLeftOut(job: Job): boolean {
    const times = [...this.jobsByStart].filter(([, jobs]) => jobs.has(job));
    return times.some(([startMs]) => startMs < this.nowMs);
  }

  /** Whether the job's event may have been missing in its calendar while the next wasn't read. */
  wasElsewhere({ version, wasDragged }: Job): boolean {
    return wasDragged && (version === 0 || this.sources[0] !== 'device');
  }

  /** Whether one calendar alone tells of the job, and goes on to do so when that is over. */
  tellsOfPast({ startMs, hours }: Job): boolean {
    const [source, ...others] = this.sources;
    const isKept = source !== 'ics' || !this.listsOnlyNext;
    const isListed = iso(startMs + hours * HOUR_MS) > this.window().from;
    return others.length === 0 && isKept && isListed;
  }

  living(): Job[] {
    return this.jobs.filter(({ isOff }) => !isOff);
  }

  private partsOf(job: Job): Job[] {
    return this.living().filter(
      (one) => one === job || (job.series !== undefined && one.series === job.series),
    );
  }

  private place(job: Job, wishedMs: number): void {
    const grainMs = job.isAllDay ? DAY_MS : QUARTER_MS;
    let startMs = Math.ceil(wishedMs / grainMs) * grainMs;
    const isNow = () => this.living().some((one) => one !== job && one.startMs === startMs);
    while (this.isTaken(startMs, job) || isNow()) startMs += grainMs;
    this.put(job, startMs);
  }

  private put(job: Job, startMs: number): void {
    this.jobsByStart.set(startMs, (this.jobsByStart.get(startMs) ?? new Set()).add(job));
    job.startMs = startMs;
    job.updatedMs = this.nowMs;
  }

  /**
   * Jobs look alike: nobody could tell two apart that were ever at one time, but for the parts of a
   * block. Nor may a series have two occurrences in half a day. Where a calendar renames series, one that begins while
   * another was to last might be that, corrected.
   */
  private isTaken(startMs: number, job: Job): boolean {
    return [...this.jobsByStart].some(([otherMs, others]) =>
      [...others].some((other) => {
        if (other === job || (job.block !== undefined && other.block === job.block)) return false;
        const isSibling = job.series !== undefined && firstSeries(other) === firstSeries(job);
        const apartMs = Math.abs(otherMs - startMs);
        const overlaps =
          (this.feedRenewsIds ||
            this.sources.some((source) => CALENDAR_KINDS[source].renamesSplitSeries)) &&
          other.isAllDay === job.isAllDay &&
          startMs < otherMs + other.hours * HOUR_MS &&
          otherMs < startMs + job.hours * HOUR_MS;
        if (overlaps) return true;
        const isLikeAfterFlight =
          this.sources.length > 1 && Math.abs(apartMs - FLIGHT_MS) < QUARTER_MS;
        return isLikeAfterFlight || apartMs < (isSibling ? DAY_MS / 2 : QUARTER_MS);
      }),
    );
  }

  private eventIn(calendar: SnapshotCalendar, job: Job): CalendarEvent {
    const { provider } = calendar;
    const { firstMs, location, series, title, uid, version } = job;
    const start = iso(job.startMs);
    const end = iso(job.startMs + job.hours * HOUR_MS);
    const dates = { startDate: start.slice(0, 10), endDateExclusive: end.slice(0, 10) };
    const phoneId = (one: Job) => `job${this.jobs.indexOf(one) + this.firstNumber}v${version}`;
    const first = this.jobs.find((one) => one.series === series)!;
    const phoneSeries = series && `all of ${phoneId(first)}`;
    const ids: Partial<Record<CalendarProviderId, string>> = {
      ics: series === undefined ? uid : `${uid}#${firstMs}`,
      device: phoneSeries && !job.differs ? `${phoneSeries}@${start}` : phoneId(job),
      outlook: `${uid} ${job.name}v${version}`,
    };
    const event: CalendarEvent = {
      ...calendar,
      // Newer ids may sort before older ones.
      externalId: ids[provider] ?? `${(version * 7 + 3) % 10}${job.name}v${version}`,
      title,
      ...(location !== undefined && { location }),
      start,
      end,
      allDay: job.isAllDay,
      ...(job.isAllDay && { dates }),
      ...(!job.isAllDay &&
        provider === 'ics' &&
        !this.feedNamesZone && { clock: { start: start.slice(0, 19), end: end.slice(0, 19) } }),
      status: 'confirmed',
      // Some feeds never say that an event changed.
      updated: iso(provider === 'ics' && job.hours === 8 ? START_OF_TIME_MS : job.updatedMs),
      ...(series && { recurringEventId: provider === 'device' ? phoneSeries : series }),
      ...(provider !== 'device' && { iCalUID: uid }),
    };
    this.jobsByEvent.set(`${provider}:${event.externalId}`, job);
    if (provider !== 'device') return event;
    // The phone doesn't say when an event changed: the time is made of what the event says.
    const stamp = parseInt(hashText([eventKey(event), title, start].join()), 36);
    return { ...event, updated: iso(stamp % 1e12) };
  }
}

/** Whether the job's event got another id since it was first there. */
export function wasRenamed({ series, version }: Job): boolean {
  return version > 0 || series?.includes(',') === true;
}

/** The series that this one was split off, or itself. */
function firstSeries({ series }: Job): string | undefined {
  return series?.split(',')[0];
}

/** What a calendar is for, whichever phone it is on. */
function roleOf({ calendarId, provider }: SnapshotCalendar): string {
  return provider === 'device' ? calendarId.replace(/ \d+$/, '') : calendarId;
}

/** The calendar of a source that only shows what is planned elsewhere. */
function copyIn(provider: CalendarProviderId): string {
  return `copy in ${provider}`;
}

/** What a calendar tells that only names what changed. */
export function changesBetween(
  before: readonly CalendarEvent[],
  after: readonly CalendarEvent[],
): CalendarEvent[] {
  const ids = new Set(after.map(({ externalId }) => externalId));
  const known = new Map(before.map((event) => [event.externalId, event]));
  return [
    ...before
      .filter(({ externalId }) => !ids.has(externalId))
      .map((event) => ({ ...event, status: 'cancelled' as const })),
    ...after.filter((event) => known.get(event.externalId)?.updated !== event.updated),
  ];
}

export function iso(ms: number): string {
  return new Date(ms).toISOString();
}
