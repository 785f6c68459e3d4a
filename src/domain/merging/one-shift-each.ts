import { matchHospital } from '../calendar/detection/hospital-match';
import { identityOfEvent, identityOfShift } from '../calendar/event-links';
import { lastKnownEvent } from '../calendar/former-phone';
import { CALENDAR_POLICY } from '../calendar/policy';
import { followingEvent, inPlaceOfDraft, replacedDraft } from '../calendar/review/planned-shifts';
import type { CandidateShift } from '../records/candidate-shift';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { takesPlace } from '../shifts/confirmation';
import { isTyped, isUntouchedDraft, jobPartners, type Job } from '../shifts/one-job';
import { compareText } from '../text/compare-text';
import type { Id } from '../values/id';
import { rememberedByText } from '../values/remembered';
import { liveRecordsOf, recordsOf, type Snapshot } from '../values/snapshot';
import { BACKUP_COLLECTION_KEYS } from './backup-keys';
import { justAfter } from './edit-times';
import { compareVersions } from './merge-collection';
import { mergeShifts } from './merge-rules';
import { movedToShifts } from './moved-references';

// Two phones may have come to one job each on its own: accepted from two calendars, or typed on one
// and accepted on the other. Before their data are merged, such a job gets one id on both sides, so
// that the merge joins two versions of one shift. No shift is deleted for it: were one to give way to
// the other, two phones could each give up another one, and the job would be gone.

/** The names of what refers to shifts. */
const OTHER_KEYS = BACKUP_COLLECTION_KEYS.filter((key) => key !== 'shifts');

/** What one of the phones holds. */
type Side = {
  readonly snapshot: Snapshot;
  readonly shifts: readonly Shift[];
  readonly byId: ReadonlyMap<Id, Shift>;
  readonly isElsewhere: boolean;
};

/** Both sides of a merge, with one id for each job. Gives the very same where there is nothing to do. */
export function withOneShiftEach(own: Snapshot, incoming: Snapshot): [Snapshot, Snapshot] {
  const [first, second] = [shiftsOf(own), shiftsOf(incoming)];
  if (first.length === second.length && first.every((shift, at) => isKnownAs(shift, second[at]!))) {
    return [own, incoming];
  }
  const sides = [sideOf(own, first, false), sideOf(incoming, second, true)] as const;
  const jobs = new JobIds(sides);
  for (const [id, other] of knownPairs(sides)) jobs.join(id, other);

  const [ownOpen, incomingOpen] = openShifts(sides, jobs);
  for (const [one, other] of jobPartners(
    ownOpen.filter((job) => !isUntouchedDraft(job)),
    incomingOpen.filter((job) => !isUntouchedDraft(job)),
  )) {
    jobs.join(one.id, other.id);
  }
  const events = replacedDrafts(ownOpen, incomingOpen, jobs);
  const [a, b] = sides;
  return [withJobs(a, b, jobs, events), withJobs(b, a, jobs, events)];
}

/** What a snapshot holds was checked against the schemas. */
function shiftsOf(snapshot: Snapshot): readonly Shift[] {
  return recordsOf(snapshot, 'shifts') as unknown as readonly Shift[];
}

function sideOf(snapshot: Snapshot, shifts: readonly Shift[], isElsewhere: boolean): Side {
  return { snapshot, shifts, byId: new Map(shifts.map((shift) => [shift.id, shift])), isElsewhere };
}

/** Whether both sides know a shift alike, as far as it matters here. */
function isKnownAs(shift: Shift, other: Shift): boolean {
  return (
    shift.id === other.id &&
    isTyped(shift) === isTyped(other) &&
    hasMadeWay(shift) === hasMadeWay(other)
  );
}

/** Whether a shift was deleted for another one that is the same job: its side only lacks it. */
function hasMadeWay({ deletedAt, sameJobAs }: Shift): boolean {
  return deletedAt !== undefined && sameJobAs !== undefined;
}

function holds({ byId }: Side, id: Id): boolean {
  const shift = byId.get(id);
  return shift !== undefined && !hasMadeWay(shift);
}

/** The ids that are known to be of one job, in the same order on every phone. */
function knownPairs(sides: readonly Side[]): [Id, Id][] {
  const pairs = sides.flatMap(({ shifts }) =>
    shifts.flatMap((shift): [Id, Id][] => {
      const { id, otherIds = [], sameJobAs } = shift;
      // Each phone may have removed another copy.
      const isKeptElsewhere =
        sameJobAs !== undefined &&
        hasMadeWay(shift) &&
        !isUntouchedDraft(shift) &&
        sides.some((side) => holds(side, id) && !holds(side, sameJobAs));
      return [...otherIds, ...(isKeptElsewhere ? [sameJobAs] : [])].map((other) => [id, other]);
    }),
  );
  const textOf = (pair: readonly Id[]) => [...pair].sort(compareText).join(' ');
  return pairs.sort((a, b) => compareText(textOf(a), textOf(b)));
}

/** No job has as many. A file that says so would take minutes, at each merge from then on. */
const MOST_IDS = 100;

/**
 * The ids that each job has. Two shifts that one phone has beside each other are two jobs, whatever
 * another one says: its user has seen both.
 */
class JobIds {
  private readonly groups = new Map<Id, readonly Id[]>();

  constructor(private readonly sides: readonly Side[]) {}

  of(id: Id): readonly Id[] {
    return this.groups.get(id) ?? [id];
  }

  /** The id that is first in text order: every phone chooses the same. */
  idOf(id: Id): Id {
    return this.of(id)[0]!;
  }

  join(id: Id, other: Id): void {
    if (this.of(id).includes(other)) return;
    const ids = [...this.of(id), ...this.of(other)].sort(compareText);
    if (ids.length > MOST_IDS) return;
    const areBeside = (side: Side) => ids.filter((one) => holds(side, one)).length > 1;
    if (this.sides.some(areBeside)) return;
    for (const one of ids) this.groups.set(one, ids);
  }

  isOnBothSides(id: Id): boolean {
    return this.sides.every((side) => this.shiftIn(side, id));
  }

  /** The shift that a side has of a job. */
  shiftIn(side: Side, id: Id): Shift | undefined {
    const own = this.of(id).find((one) => holds(side, one));
    return own === undefined ? undefined : side.byId.get(own);
  }
}

/** The standing shifts of each side that the other one lacks, as their calendars had them last. */
function openShifts([own, incoming]: readonly [Side, Side], jobs: JobIds): [Job[], Job[]] {
  const lackedBy = (other: Side, { shifts }: Side) =>
    shifts.filter((shift) => takesPlace(shift) && !jobs.shiftIn(other, shift.id));
  const [first, second] = [lackedBy(incoming, own), lackedBy(own, incoming)];
  if (first.length === 0 || second.length === 0) return [[], []];
  const hospitals = [own, incoming].flatMap(({ snapshot }) => liveRecordsOf(snapshot, 'hospitals'));
  const known = new Map(hospitals.map((hospital) => [hospital.id, hospital as Hospital]));
  const namedHospital = hospitalFinder([...known.values()]);
  return [jobsOf(own, first, namedHospital), jobsOf(incoming, second, namedHospital)];
}

function jobsOf(
  side: Side,
  shifts: readonly Shift[],
  namedHospital: (location: string) => Id | undefined,
): Job[] {
  const candidates = recordsOf(side.snapshot, 'candidates') as unknown as CandidateShift[];
  const accepted = new Map(candidates.map(({ event }) => [identityOfEvent(event), event]));
  return shifts.map((shift): Job => {
    const { isElsewhere } = side;
    const { hospitalId = namedHospital(shift.location ?? '') } = shift;
    if (isTyped(shift)) return { ...shift, hospitalId, isElsewhere };
    const event = lastKnownEvent(shift, accepted.get(identityOfShift(shift) ?? ''));
    const { dates: sourceDates, end, location, start, title } = event;
    const said = { end, location, sourceDates, start, title, userEditedFields: [] };
    return { ...shift, ...said, hospitalId, isElsewhere };
  });
}

/** Ten years of work take a third of it, and a file made to hold up the app would take hours. */
const MOST_COMPARISONS = 50_000;

/** Finds the hospital that a location names without a doubt. */
function hospitalFinder(hospitals: readonly Hospital[]): (location: string) => Id | undefined {
  let comparisons = 0;
  return rememberedByText((location) => {
    comparisons += hospitals.length;
    if (location === '' || comparisons > MOST_COMPARISONS) return undefined;
    const match = matchHospital({ title: '', location }, hospitals);
    const isSure = match && match.confidence >= CALENDAR_POLICY.inference.needsReviewBelow;
    return isSure ? match.hospital.id : undefined;
  });
}

/** The events that take the place of drafts on the other side, by the ids of the drafts. */
function replacedDrafts(own: readonly Job[], incoming: readonly Job[], jobs: JobIds): Map<Id, Id> {
  const isFree = (job: Job) => !isTyped(job) && !jobs.isOnBothSides(job.id);
  const pairs = [
    ...jobPartners(own.filter(isUntouchedDraft), incoming.filter(isFree)),
    ...jobPartners(incoming.filter(isUntouchedDraft), own.filter(isFree)),
  ];
  return new Map(pairs.map(([draft, event]) => [draft.id, event.id]));
}

/** One side with the ids of the jobs, also in all that names its shifts. */
function withJobs(side: Side, other: Side, jobs: JobIds, events: ReadonlyMap<Id, Id>): Snapshot {
  const drafts = new Map([...events].map(([draftId, eventId]) => [eventId, draftId]));
  /** Where what names a shift goes, and from which id a shift has come. */
  const [newIds, formerIds] = [new Map<Id, Id>(), new Map<Id, Id>()];
  const shifts = side.shifts.map((shift) => {
    if (hasMadeWay(shift)) return shift;
    const event = events.get(shift.id);
    if (event !== undefined) {
      const id = jobs.idOf(event);
      newIds.set(shift.id, id);
      return replacedDraft(shift, { id }, justAfter(shift.updatedAt)!);
    }
    const id = jobs.idOf(shift.id);
    if (id !== shift.id) formerIds.set(id, shift.id);
    const lasting = jobs.idOf(successorOf(shift, other) ?? shift.id);
    if (lasting !== shift.id) newIds.set(shift.id, lasting);
    const draft = other.byId.get(drafts.get(shift.id) ?? '');
    return withJob(draft ? inPlaceOfDraft(shift, draft) : shift, jobs, other);
  });
  const changed = shifts.map((shift) => besideJobs(shift, formerIds, jobs));
  const isStill = changed.every((shift, at) => shift === side.shifts[at]);
  if (isStill && newIds.size === 0) return side.snapshot;
  return { ...side.snapshot, ...movedToShifts(side.snapshot, newIds, OTHER_KEYS), shifts: changed };
}

/** The shift that stays of a job, where the other side has removed this copy of it for good. */
function successorOf(shift: Shift, { byId }: Side): Id | undefined {
  const there = byId.get(shift.id);
  if (!there || !hasMadeWay(there)) return undefined;
  return compareVersions(there, shift, mergeShifts) > 0 ? there.sameJobAs : undefined;
}

/** A shift under the id of its job. One that was typed goes on as the event that the other side knows. */
function withJob(shift: Shift, jobs: JobIds, other: Side): Shift {
  const known = jobs.shiftIn(other, shift.id);
  const isFollowing = known !== undefined && isTyped(shift) && !isTyped(known);
  const next = isFollowing ? followingEvent(shift, known) : shift;
  const ids = jobs.of(shift.id);
  const [id = shift.id] = ids;
  const otherIds = [...new Set([...ids, ...(shift.otherIds ?? [])])].filter((one) => one !== id);
  const isNamed = id === shift.id && otherIds.length === (shift.otherIds?.length ?? 0);
  return isNamed ? next : { ...next, id, otherIds: otherIds.sort(compareText) };
}

/**
 * A copy that names the shift which stays, by the id that this has now. What has made way for a shift
 * changes ids with it, where that takes its id.
 */
function besideJobs(shift: Shift, formerIds: ReadonlyMap<Id, Id>, jobs: JobIds): Shift {
  if (shift.sameJobAs === undefined || formerIds.size === 0) return shift;
  const id = (hasMadeWay(shift) && formerIds.get(shift.id)) || shift.id;
  const sameJobAs = jobs.idOf(shift.sameJobAs);
  return id === shift.id && sameJobAs === shift.sameJobAs ? shift : { ...shift, id, sameJobAs };
}
