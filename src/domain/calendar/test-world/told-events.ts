import type { CalendarEvent, CalendarProviderId } from '../../records/calendar-event';
import type { Job } from './world';

/**
 * What each source last told of each job. A second source may tell of a job so late that nobody
 * could know it again, unless by a UID: what comes of that is no fault.
 */
export class ToldEvents {
  private readonly byJob = new Map<Job, Map<CalendarProviderId, CalendarEvent>>();

  constructor(
    private readonly jobs: readonly Job[],
    /** Whether one of the sources has no UIDs. */
    private readonly lacksUids: boolean,
  ) {}

  add(job: Job, event: CalendarEvent): void {
    const told = this.byJob.get(job) ?? new Map<CalendarProviderId, CalendarEvent>();
    const isNew = told.get(event.provider)?.externalId !== event.externalId;
    const others = [...told.values()].filter(({ provider }) => provider !== event.provider);
    const isKnown = others.some((other) => isRecognisable(job, event, other));
    const isLikeAnother = [...this.byJob].some(
      ([one, events]) =>
        one !== job &&
        event.iCalUID === undefined &&
        [...events.values()].some(({ start }) => start === event.start),
    );
    if (isNew && others.length > 0 && (!isKnown || isLikeAnother)) this.confuse(job);
    this.byJob.set(job, told.set(event.provider, event));
  }

  /** What a source no longer tells is new when it comes back. */
  drop(isDropped: (event: CalendarEvent) => boolean): void {
    for (const [job, told] of this.byJob) {
      for (const event of [...told.values()].filter(isDropped)) {
        told.delete(event.provider);
        if (this.lacksUids) this.confuse(job);
      }
    }
  }

  /** What is taken for a copy of another part of its block confuses them all. */
  private confuse(job: Job): void {
    for (const one of this.jobs) {
      const isInBlock = job.block !== undefined && one.block === job.block;
      if (one === job || isInBlock) one.wasSeenApart = true;
    }
  }
}

function isRecognisable({ series }: Job, event: CalendarEvent, other: CalendarEvent): boolean {
  const hasSameUid = event.iCalUID !== undefined && event.iCalUID === other.iCalUID;
  return (
    event.title === other.title &&
    (event.start === other.start || (hasSameUid && series === undefined))
  );
}
