import { HOUR_MS } from '../../dates/durations';
import type { PastShiftNotice } from '../../records/past-shift-notice';
import type { Shift } from '../../records/shift';
import { isFormerPhone } from '../calendar-mirror';
import { isStanding } from '../event-links';
import { isFrozen, splitPastCandidates } from '../frozen-past';
import { DEFAULT_FROZEN_PAST_POLICY } from '../policy';
import { pendingAssignmentSuggestions } from '../review-rules';
import { activePastNotices } from '../review/past-notices';
import type { SyncedCollections } from '../sync-patch';
import { iso, wasRenamed, type Job, type World } from './world';

export type Edits = Partial<Pick<Shift, 'title' | 'start' | 'end'>>;

/** Someone who knows nothing of calendars, but remembers the work and what became of it. */
export class Physician {
  /** Jobs that were ignored, or whose shift was deleted. */
  readonly unwanted = new Set<Job>();
  /** Jobs whose shift was deleted and that were not accepted again. */
  readonly deleted = new Set<Job>();
  readonly jobsByShift = new Map<string, Job>();
  /** A calendar answered as if it held nothing, or a source was left for a while. */
  sawGap = false;
  /** What was accepted when it was over may be as it was then, or before. */
  private readonly acceptedLate = new Set<string>();
  private readonly editsByShift = new Map<string, Edits>();

  constructor(private readonly world: World) {}

  accept(job: Job, shift: Shift): void {
    this.deleted.delete(job);
    this.jobsByShift.set(shift.id, job);
    this.editsByShift.set(shift.id, {});
    if (this.isPast(shift.end)) this.acceptedLate.add(shift.id);
  }

  editsOf({ id }: Shift): Edits {
    return this.editsByShift.get(id) ?? {};
  }

  isPast(end: string): boolean {
    return isFrozen({ end }, iso(this.world.nowMs), DEFAULT_FROZEN_PAST_POLICY);
  }

  /** What no sync may do to a shift, whatever it knows. */
  faultsOf(shift: Shift, before: Shift, shifts: readonly Shift[]): string[] {
    const { id } = shift;
    const job = this.jobsByShift.get(id);
    if (job === undefined) return [`${id} is no shift of any job`];
    const faults: string[] = [];
    if (shift.start >= shift.end) faults.push(`${id} ends before it starts`);
    if (this.isPast(before.end) && !isSame(shift, before)) {
      faults.push(`${id} was history and changed`);
    }
    const edited = this.editsOf(shift);
    const isConfused = job.isPuzzling || job.isMistakable || job.wasNewAbroad;
    if (edited.start === undefined && !isConfused && !this.world.wasAt(job, shift.start)) {
      faults.push(`${id} is at the time of another job than ${job.name}`);
    }
    const isCancelled = shift.sourceState === 'cancelled' && before.sourceState !== 'cancelled';
    const isUnmoved = !job.isStranger && !job.wasDragged;
    const isLeftOut = this.world.listsOnlyNext && this.world.mayBeLeftOut(job);
    // Of a job that was accepted twice, one shift gives way.
    const isTwin = shifts.some(
      (other) => other !== shift && isStanding(other) && this.jobsByShift.get(other.id) === job,
    );
    if (isCancelled && !job.isOff && isUnmoved && !isLeftOut && !isTwin && !this.sawGap) {
      faults.push(`${id} was cancelled, but ${job.name} is on`);
    }
    return faults;
  }

  /** What is wrong with a job once every calendar was read. */
  finalFaultsOf(job: Job, stored: SyncedCollections): string[] {
    const { name } = job;
    if (job.isMistakable || job.wasNewAbroad) return [];
    const past = stored.shifts.filter(
      (shift) =>
        this.jobsByShift.get(shift.id) === job && this.isPast(shift.end) && isStanding(shift),
    );
    const told = past.flatMap((shift) => this.noticeFaultsOf(job, shift, stored.pastShiftNotices));
    if (told.length > 0) return told;
    const isKnownOff = job.wasToldOff && !job.wasSeenApart && !this.sawGap && job.version === 0;
    if (this.world.mayBeLeftOut(job) && !isKnownOff) return [];
    const shifts = stored.shifts.filter(({ id }) => this.jobsByShift.get(id) === job);
    // History stays as it is; of what its event does, a notice tells.
    if (shifts.some(({ end }) => this.isPast(end))) return [];
    if (this.isPast(iso(job.startMs + job.hours * HOUR_MS))) return [];

    const { current } = splitPastCandidates(stored.candidates, iso(this.world.nowMs));
    const suggested = pendingAssignmentSuggestions(stored.assignmentSuggestions ?? []).filter(
      ({ event }) => !this.isPast(event.end),
    );
    const inReview = [...current, ...suggested].filter(
      ({ event }) => this.world.jobOf(event) === job,
    );
    const waiting = inReview.length;
    if (!job.isOff && inReview.some(({ event }) => !this.isAt(job, event))) {
      return [`${name} waits at its old time`];
    }
    const [shift, ...others] = shifts.filter(isStanding);
    // While an event seemed to be gone, a copy may have been accepted in its place.
    const wasMissing = this.sawGap || job.wasSeenApart || this.world.wasElsewhere(job);
    const faults = wasMissing ? [] : others.map(({ id }) => `${name} is ${id} too`);
    const wasTwice = wasMissing && shifts.length > 1;
    if (wasMissing) {
      const twins = others.filter(
        (other) => other.source !== shift?.source && isSame(other, shift!),
      );
      faults.push(...twins.map(({ id }) => `${name} is ${shift?.id} and still ${id}`));
    }
    if (shift !== undefined && this.deleted.has(job) && !job.isStranger && !wasTwice) {
      faults.push(`${name} was deleted and came back as ${shift.id}`);
    }
    if (job.isOff) {
      if (shift !== undefined) faults.push(`${name} is off and still ${shift.id}`);
      if (waiting > 0) faults.push(`${name} is off and waits`);
    } else if (shift === undefined) {
      faults.push(...this.faultsWithoutShift(job, waiting, shifts.length > 0));
    } else {
      if (waiting > 0) faults.push(`${name} is ${shift.id} and still waits`);
      faults.push(...this.differencesFrom(job, shift));
    }
    return faults;
  }

  /** What is wrong with the notices about a past shift, as far as one calendar alone can tell. */
  private noticeFaultsOf(
    job: Job,
    shift: Shift,
    notices: readonly PastShiftNotice[] = [],
  ): string[] {
    const isUnclear = job.isStranger || job.wasDragged || job.wasSeenApart || this.sawGap;
    if (job.isOff || isUnclear || !this.world.tellsOfPast(job)) return [];
    const isTrue = (times: Pick<Shift, 'start' | 'end'>) => this.isAt(job, times);
    const own = notices.filter(({ shiftId }) => shiftId === shift.id);
    const [active] = activePastNotices(own);
    if (active?.change === 'cancelled') return [`${job.name} is there and told as gone`];
    if (active?.calendar && !isTrue(active.calendar)) return [`${job.name} is not as was told`];
    const { start, end } = this.editsOf(shift);
    const isTold = own.some(({ calendar }) => calendar !== undefined && isTrue(calendar));
    // Its event may not have come up on another phone before it was over.
    const isLost = isFormerPhone({ provider: 'device', calendarId: shift.calendarId ?? '' });
    const isUnseen = job.wasOff || isLost || this.acceptedLate.has(shift.id);
    const isSilent = !isTrue(shift) && !isTold && !isUnseen && !start && !end;
    return isSilent ? [`${job.name} changed, and nobody was told`] : [];
  }

  private faultsWithoutShift(job: Job, waiting: number, hadShift: boolean): string[] {
    const { isStranger, name, series, wasDragged } = job;
    const isWanted = !this.unwanted.has(job);
    const faults: string[] = [];
    // What is unwanted comes up for review again when its event was made anew.
    if (waiting > 1 || (isWanted && waiting === 0)) faults.push(`${name} waits ${waiting} times`);
    const hadOtherId = wasRenamed(job) || series !== undefined || this.world.feedRenewsIds;
    const isNew = isStranger || (wasRenamed(job) && wasDragged) || (hadOtherId && this.sawGap);
    if (hadShift && isWanted && !isNew) faults.push(`${name} lost its shift`);
    return faults;
  }

  private differencesFrom(job: Job, shift: Shift): string[] {
    const asked = new Set(shift.sourceConflicts?.map(({ field }) => field));
    const edited = this.editsOf(shift);
    // Where the user set one of the times, the other one stays beside it, wherever the phone goes.
    const behindMs = edited.start || edited.end ? [...this.world.visitedMs] : undefined;
    return (['title', 'start', 'end'] as const).flatMap((field) => {
      const own = edited[field];
      const expected = own === undefined ? this.valuesOf(job, field, behindMs) : [own];
      if (expected.includes(shift[field]) || asked.has(field)) return [];
      return `${job.name} has the ${field} ${shift[field]} instead of ${expected.join(' or ')}`;
    });
  }

  private isAt(job: Job, { start, end }: Pick<Shift, 'start' | 'end'>): boolean {
    return this.valuesOf(job, 'start').includes(start) && this.valuesOf(job, 'end').includes(end);
  }

  /** What a calendar that isn't late says of a job. */
  private valuesOf(
    job: Job,
    field: 'title' | 'start' | 'end',
    behindMs: readonly number[] = this.world.behindOf(job),
  ): string[] {
    if (field === 'title') return [job.title];
    const timeMs = job.startMs + (field === 'end' ? job.hours * HOUR_MS : 0);
    return behindMs.map((ms) => iso(timeMs + ms));
  }
}

function isSame(a: Shift, b: Shift): boolean {
  const said = ({ start, end, title, sourceState, deletedAt }: Shift) =>
    [start, end, title, sourceState, deletedAt].join();
  return said(a) === said(b);
}
