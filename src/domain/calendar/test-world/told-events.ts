import { DAY_MS } from '../../dates/durations';
import {
  eventKey,
  type CalendarEvent,
  type CalendarProviderId,
} from '../../records/calendar-event';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';
import type { Job } from './world';

/** Stands in the ids of a feed that gives its events other ones at each download. */
export const RENEWED = '~';

/**
 * What each source last told of each job. A second source may tell of a job so late that nobody
 * could know it again, unless by a UID: what comes of that is no fault.
 */
export class ToldEvents {
  private readonly byJob = new Map<Job, Map<CalendarProviderId, CalendarEvent>>();
  /** When a source told of a job for the first time, or as of a new event. */
  private readonly newAt = new Map<Job, number>();

  /** By the block of like shifts: when all sources last agreed about it. */
  private readonly agreedAt = new Map<string, number>();
  /** The blocks of which a source has said nothing for a while. */
  private readonly interrupted = new Set<string>();
  /** By the block: the sources that told of new days before the others did. */
  private readonly ahead = new Map<string, Set<CalendarProviderId>>();

  constructor(
    private readonly jobs: readonly Job[],
    private readonly sources: readonly CalendarProviderId[],
  ) {}

  /** Whether the source told of the job as of this event in this calendar before. */
  knows(job: Job, event: CalendarEvent): boolean {
    const last = this.byJob.get(job)?.get(event.provider);
    return last !== undefined && eventKey(last) === eventKey(event);
  }

  add(job: Job, event: CalendarEvent, nowMs: number): void {
    const told = this.byJob.get(job) ?? new Map<CalendarProviderId, CalendarEvent>();
    const last = told.get(event.provider);
    const isNew = last?.externalId !== event.externalId;
    if (isNew && last !== undefined && !isRenewal(job, event, last)) job.isStranger = true;
    const others = [...told.values()].filter(({ provider }) => provider !== event.provider);
    const isKnown = others.some((other) => isRecognisable(job, event, other));
    const isLikeAnother = [...this.byJob].some(
      ([one, events]) =>
        one !== job &&
        event.iCalUID === undefined &&
        [...events.values()].some(({ start }) => start === event.start),
    );
    if (isNew) {
      this.newAt.set(job, nowMs);
      const isLate = job.isOff || !isKnown || isLikeAnother;
      if (others.length > 0 && isLate) this.confuse(job);
      if (others.length > 0 && job.isOff) this.mistake(job);
      if (event.provider === 'device' && job.wasOff) this.replaceOccurrence(job);
    } else if (event.start !== last?.start) {
      // Nobody knows which of the two sources is late.
      if (!isKnown && this.newAt.get(job) === nowMs) this.confuse(job);
      const news = [...this.byJob.keys()].filter((one) => this.newAt.get(one) === nowMs);
      if (isLikeAnother) news.forEach((one) => this.confuse(one));
    }
    this.byJob.set(job, told.set(event.provider, event));
    const isAlone = others.every(({ start }) => start !== event.start);
    if (isAlone && job.isPuzzling && event.start !== last?.start) this.noteAhead(job, event);
  }

  /**
   * A phone makes a new event of an occurrence that was moved. One that was called off and is on
   * again elsewhere looks like that, too, where another one beside it is gone.
   */
  private replaceOccurrence(job: Job): void {
    const gone = this.jobs.filter(
      (one) =>
        one !== job &&
        one.isOff &&
        one.series !== undefined &&
        one.series === job.series &&
        Math.abs(one.startMs - job.startMs) < 7 * DAY_MS,
    );
    for (const one of gone) one.isMistakable = job.isMistakable = true;
  }

  /** When sources overtake each other before they agree, like shifts can't be told apart. */
  private noteAhead(job: Job, { provider }: CalendarEvent): void {
    const sources = this.ahead.get(job.block ?? '') ?? new Set();
    this.ahead.set(job.block ?? '', sources.add(provider));
    if (sources.size > 1) this.mistake(job);
  }

  /** What a source no longer tells is new when it comes back. */
  drop(isDropped: (event: CalendarEvent) => boolean): void {
    for (const [job, told] of this.byJob) {
      for (const event of [...told.values()].filter(isDropped)) {
        told.delete(event.provider);
        if (job.block !== undefined) this.interrupted.add(job.block);
        if (this.sources.includes('device')) this.confuse(job);
      }
    }
  }

  /** Another phone has to show like shifts anew before they can be told apart by it. */
  leavePhone(): void {
    for (const [job, told] of this.byJob) {
      if (job.block === undefined || !told.delete('device')) continue;
      this.interrupted.add(job.block);
      job.isPuzzling = true;
    }
  }

  /** Nobody knows which of several like shifts was called off. */
  mistake(job: Job): void {
    if (job.block === undefined) return;
    for (const one of this.blockOf(job)) one.isMistakable = true;
  }

  /** What is taken for a copy of another part of its block confuses them all. */
  private confuse(job: Job): void {
    for (const one of this.blockOf(job)) {
      one.wasSeenApart = true;
      one.isPuzzling = job.block !== undefined;
    }
  }

  /**
   * Like shifts that may be taken for each other are known again once all sources agree, unless
   * one took another's day before that, was called off, or moved while a source said nothing.
   */
  settle(nowMs: number): void {
    for (const block of new Set(this.jobs.flatMap((job) => job.block ?? []))) {
      const parts = this.jobs.filter((job) => job.block === block);
      const agreedMs = this.agreedAt.get(block) ?? 0;
      const isMixed = parts.some(({ isOff, tradedMs = 0, updatedMs }) =>
        isOff || this.interrupted.has(block) ? updatedMs > agreedMs : tradedMs > agreedMs,
      );
      const isAgreed = parts.every((job) => {
        const told = this.sources.map((provider) => this.byJob.get(job)?.get(provider)?.start);
        return job.isOff || (told[0] !== undefined && new Set(told).size === 1);
      });
      if (isAgreed) {
        this.agreedAt.set(block, nowMs);
        this.interrupted.delete(block);
        this.ahead.delete(block);
      }
      for (const job of parts) {
        if (job.isPuzzling && isMixed) job.isMistakable = true;
        if (isAgreed) job.isPuzzling = false;
      }
    }
  }

  private blockOf(job: Job): Job[] {
    return this.jobs.filter(
      (one) => one === job || (job.block !== undefined && one.block === job.block),
    );
  }
}

function isRecognisable({ series }: Job, event: CalendarEvent, other: CalendarEvent): boolean {
  const hasSameUid = event.iCalUID !== undefined && event.iCalUID === other.iCalUID;
  return (
    event.title === other.title &&
    (event.start === other.start || (hasSameUid && series === undefined))
  );
}

/** Whether an event that was made anew can be known as the one that it was. */
function isRenewal({ series }: Job, event: CalendarEvent, last: CalendarEvent): boolean {
  const apartMs = Math.abs(Date.parse(event.start) - Date.parse(last.start));
  if (event.iCalUID !== undefined && event.iCalUID === last.iCalUID) {
    return series === undefined || apartMs < DAY_MS / 2;
  }
  if (series !== undefined && event.recurringEventId === last.recurringEventId) {
    return apartMs < DAY_MS / 2;
  }
  const isPlaced = event.iCalUID === undefined || event.calendarId === last.calendarId;
  const overlaps = event.start < last.end && last.start < event.end;
  const mayBeCorrected =
    CALENDAR_KINDS[event.provider].renamesSplitSeries || event.externalId.includes(RENEWED);
  if (mayBeCorrected && overlaps && event.title === last.title) {
    return event.calendarId === last.calendarId;
  }
  return isPlaced && apartMs === 0 && event.title === last.title && event.end === last.end;
}
