/*
 * Turns the undo of an automatically added shift, and the taking back of that undo, into a new
 * candidate list plus corrections for detection. The two list functions replace the candidates
 * that belong to the shift and pass the others through as the same objects. The step functions
 * wrap them and hand the lists before and after to a shared helper, which tells by object identity
 * what changed. Nothing is mutated or stored here.
 */
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import type { Correction } from '../detection/corrections';
import { ignoredByUser } from './candidates';

type AutoAddStep = { candidates: CandidateShift[]; corrections: Correction[] };

/** The candidates after the user undid an automatically added shift. */
export function recordAutoAddUndo(
  candidates: readonly CandidateShift[],
  shift: Shift,
  undoneAt: string,
): CandidateShift[] {
  return candidates.map((candidate) => {
    const { autoAdded } = candidate;
    // A second undo changes nothing, so the first time stays and no further correction arises.
    if (autoAdded === undefined || autoAdded.undoneAt !== undefined) return candidate;
    if (!isOf(shift, candidate)) return candidate;
    // Ignored by the user, not by detection: reconcileCandidate then leaves the candidate alone
    // when its event is fetched again.
    return { ...ignoredByUser(candidate), autoAdded: { ...autoAdded, undoneAt } };
  });
}

/** The candidates after the user took the undo back. */
export function reinstateAutoAdd(
  candidates: readonly CandidateShift[],
  shift: Shift,
): CandidateShift[] {
  return candidates.map((candidate) => {
    if (candidate.autoAdded?.undoneAt === undefined || !isOf(shift, candidate)) return candidate;
    // Only the time of adding survives. With demotedAt gone as well, confidenceDrop can flag the
    // shift anew.
    const { ignoredBy: _forgotten, ...rest } = candidate;
    return { ...rest, status: 'accepted', autoAdded: { at: candidate.autoAdded.at } };
  });
}

/** The undo together with what detection learns from it. */
export function undoAutoAddStep(
  candidates: readonly CandidateShift[],
  shift: Shift,
  undoneAt: string,
): AutoAddStep {
  return stepTo(recordAutoAddUndo(candidates, shift, undoneAt), candidates, 'undoneAutoAdd');
}

export function reinstateAutoAddStep(
  candidates: readonly CandidateShift[],
  shift: Shift,
): AutoAddStep {
  return stepTo(reinstateAutoAdd(candidates, shift), candidates, 'accepted');
}

function stepTo(
  after: CandidateShift[],
  before: readonly CandidateShift[],
  kind: 'undoneAutoAdd' | 'accepted',
): AutoAddStep {
  // Compares by reference and position, so the list functions must keep the order and return
  // untouched candidates uncopied; a needless copy would count as a correction.
  const changed = after.filter((candidate, index) => candidate !== before[index]);
  return { candidates: after, corrections: changed.map(({ event }) => ({ kind, event })) };
}

/**
 * The calendar is not compared, and a shift without an externalId matches no candidate.
 */
function isOf(shift: Shift, { event }: CandidateShift): boolean {
  return event.provider === shift.source && event.externalId === shift.externalId;
}
