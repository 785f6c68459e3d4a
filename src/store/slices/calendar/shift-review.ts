import {
  fieldCorrections,
  shiftEditCorrections,
  type Correction,
} from '@/domain/calendar/detection/corrections';
import { fieldEffectOf } from '@/domain/calendar/detection/extraction-rules';
import {
  createIgnorePattern,
  matchesIgnorePattern,
} from '@/domain/calendar/detection/ignore-patterns';
import { withRuleEffect } from '@/domain/calendar/detection/infer-shift';
import {
  confirmInferredField,
  reviewedCandidate,
  type InferredShiftField,
} from '@/domain/calendar/review-rules';
import {
  deletedShiftsToAccept,
  ignoredByDetection,
  ignoredByUser,
  restoredToReview,
  shiftsToAccept,
} from '@/domain/calendar/review/candidates';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import {
  EMPTY_DETECTION_LEARNING,
  type DetectionLearning,
} from '@/domain/records/detection-learning';
import type { ExtractionRule } from '@/domain/records/extraction-rule';
import type { IgnorePattern, IgnorePatternKind } from '@/domain/records/ignore-pattern';
import type { Shift } from '@/domain/records/shift';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { detectionContextOf } from '../../detection-context';
import { withFullListing } from '../../edits/detection-rules';
import { minting } from '../../edits/records';
import { revertFields, revertList } from '../../edits/revert-list';
import { placedCandidate, placedCandidates } from '../../placed-candidates';
import type { CreateSlice } from '../../slice';
import { withoutAssignment } from '../shifts';
import { withAcceptedEvents } from './accepted-events';
import { lessons } from './detection-lessons';

export type ShiftReviewSlice = {
  /** Calendar events that may be shifts, also those that the user has decided about. */
  candidates: CandidateShift[];
  /** What the user never wants to see again. */
  ignorePatterns: IgnorePattern[];
  extractionRules: ExtractionRule[];
  detectionLearning: DetectionLearning;
  /**
   * Makes shifts of candidates. Null says that they belong to no assignment; without a word each
   * goes where it was inferred to belong.
   */
  acceptCandidates(candidateIds: readonly Id[], assignmentId?: Id | null): void;
  /** A draft makes way for a calendar's shift, as it does for an accepted event. */
  replaceDraft(draftId: Id, shiftId: Id): void;
  confirmCandidateField(candidateId: Id, field: InferredShiftField): void;
  /** Also sets aside what else waits for review and matches what is remembered. */
  ignoreCandidates(candidateIds: readonly Id[], remember: IgnorePatternKind): void;
  /** Takes back what ignoring has changed from `before` to `after`, and nothing that came later. */
  reopenIgnored(before: IgnoringChange, after: IgnoringChange): void;
  restoreCandidate(candidateId: Id): void;
  removeIgnorePattern(patternId: Id): void;
  /** To be called with the shift as it was, once the user's edit is saved. */
  learnFromShiftEdit(before: Shift): void;
};

/** All that ignoring changes. */
type IgnoringChange = Pick<ShiftReviewSlice, 'candidates' | 'ignorePatterns' | 'detectionLearning'>;

/** What was decided about the event since, here or on another phone, stays so. */
function reopenedAt(at: Timestamp) {
  return (before: CandidateShift, ignored: CandidateShift, now: CandidateShift): CandidateShift => {
    const decision = ['status', 'ignoredBy', 'userEditedAt'] as const;
    if (decision.some((field) => now[field] !== ignored[field])) return now;
    const reopened = revertFields(before, ignored, now);
    return ignored.ignoredBy === 'user' ? { ...reopened, userEditedAt: at } : reopened;
  };
}

export const createShiftReviewSlice: CreateSlice<ShiftReviewSlice> = (set, get) => {
  /** The candidates, with the user's decision on some of them. */
  function decided(
    candidates: readonly CandidateShift[],
    selected: readonly CandidateShift[],
    decide: (candidate: CandidateShift) => CandidateShift,
  ): CandidateShift[] {
    const userEditedAt = nowIso();
    const chosen = new Set(selected);
    return candidates.map((candidate) =>
      chosen.has(candidate) ? { ...decide(candidate), userEditedAt } : candidate,
    );
  }

  function named(candidateIds: readonly Id[]): CandidateShift[] {
    const ids = new Set(candidateIds);
    return get().candidates.filter(({ id }) => ids.has(id));
  }

  return {
    candidates: [],
    ignorePatterns: [],
    extractionRules: [],
    detectionLearning: EMPTY_DETECTION_LEARNING,

    acceptCandidates(candidateIds, assignmentId) {
      const state = get();
      const now = nowIso();
      const selected = named(candidateIds);
      const assignment = findById(state.assignments, assignmentId ?? undefined);
      const place = assignment && {
        assignmentId: assignment.id,
        hospitalId: assignment.hospitalId,
      };

      const proposed = placedCandidates(state, selected);
      const reviewed = proposed.map(reviewedCandidate);
      // Also for an assignment that is gone: the user chose none of the others.
      const isUnassigned = assignmentId !== undefined && !assignment;
      const placed = (shift: Shift) => (isUnassigned ? withoutAssignment(shift) : shift);
      const returning = deletedShiftsToAccept(reviewed, state.shifts, now, place).map(placed);
      const added = shiftsToAccept(reviewed, state.shifts, now, place).map(placed);

      // Only what was open for the user to decide tells anything about the detection.
      const corrections = proposed
        .filter(({ status }) => status === 'pending')
        .flatMap(({ event, inference }): Correction[] => [
          { kind: 'accepted', event },
          ...fieldCorrections(event, inference, place ?? {}),
        ]);
      const accepted = withAcceptedEvents(
        state,
        { returning, added, areUnassigned: isUnassigned },
        now,
      );
      set({
        ...accepted.change,
        candidates: decided(state.candidates, selected, (candidate) => ({
          ...restoredToReview(candidate),
          status: 'accepted',
        })),
        ...lessons(state, corrections),
      });
      // Their receipts may belong to an assignment by now.
      get().reclassifyForShifts(accepted.shiftIds);
    },

    replaceDraft(draftId, shiftId) {
      const state = get();
      const draft = findById(state.shifts, draftId);
      const shift = findById(state.shifts, shiftId);
      if (!draft || !shift) return;
      const accepted = withAcceptedEvents(state, { returning: [shift], added: [] }, nowIso(), [
        draft,
      ]);
      set(accepted.change);
      get().reclassifyForShifts(accepted.shiftIds);
    },

    confirmCandidateField: (candidateId, field) =>
      set((state) => ({
        candidates: state.candidates.map((candidate) => {
          if (candidate.id !== candidateId) return candidate;
          const { inference, confirmedInference } = placedCandidate(state, candidate);
          return {
            ...candidate,
            confirmedInference: confirmInferredField(inference, confirmedInference, field),
          };
        }),
      })),

    ignoreCandidates(candidateIds, remember) {
      const state = get();
      const selected = named(candidateIds);
      const mint = minting();
      const keyOf = ({ kind, value }: IgnorePattern) => `${kind}:${value}`;
      const known = new Set(state.ignorePatterns.map(keyOf));
      const patterns = selected.map(({ event }) => createIgnorePattern(event, remember, mint));
      const added = patterns.filter((pattern) => {
        const isNew = !known.has(keyOf(pattern));
        known.add(keyOf(pattern));
        return isNew;
      });
      const corrections = selected
        .filter(({ status }) => status === 'pending')
        .map(({ event }): Correction => ({ kind: 'ignored', event, remember }));
      const isMeantToo = ({ status, event }: CandidateShift) =>
        remember !== 'event' && status === 'pending' && matchesIgnorePattern(event, patterns);
      set({
        ignorePatterns: [...state.ignorePatterns, ...added],
        candidates: decided(state.candidates, selected, ignoredByUser).map((candidate) =>
          isMeantToo(candidate) ? ignoredByDetection(candidate) : candidate,
        ),
        ...lessons(state, corrections),
      });
    },

    reopenIgnored: (before, after) =>
      set((state) => {
        const now = nowIso();
        return withFullListing(state, {
          candidates: revertList(
            before.candidates,
            after.candidates,
            state.candidates,
            now,
            reopenedAt(now),
          ),
          ignorePatterns: revertList(
            before.ignorePatterns,
            after.ignorePatterns,
            state.ignorePatterns,
            now,
          ),
          ...(state.detectionLearning === after.detectionLearning && {
            detectionLearning: before.detectionLearning,
          }),
        });
      }),

    restoreCandidate: (candidateId) =>
      set((state) => {
        const restored = named([candidateId]);
        // What is remembered would set it aside again when it next changes, and hides later shifts.
        const isMeant = (pattern: IgnorePattern) =>
          restored.some(({ event }) => matchesIgnorePattern(event, [pattern]));
        return withFullListing(state, {
          candidates: decided(state.candidates, restored, restoredToReview),
          ignorePatterns: state.ignorePatterns.filter((pattern) => !isMeant(pattern)),
        });
      }),

    removeIgnorePattern: (patternId) =>
      set((state) => {
        const forgotten = findById(state.ignorePatterns, patternId);
        // Two phones may have remembered the same before they synced.
        const ignorePatterns = state.ignorePatterns.filter(
          ({ kind, value }) => kind !== forgotten?.kind || value !== forgotten.value,
        );
        return withFullListing(state, { ignorePatterns });
      }),

    learnFromShiftEdit(before) {
      const state = get();
      const saved = state.shifts.find(({ id }) => id === before.id);
      const candidate = state.candidates.find(
        ({ status, event }) =>
          status === 'accepted' &&
          event.provider === saved?.source &&
          event.externalId === saved.externalId,
      );
      if (!saved || !candidate) return;
      const { event, inference = {} } = candidate;
      // Who changes a field back has taught the other value before, which the next event would get.
      const taught = fieldEffectOf(event, state.extractionRules);
      const inferred = withRuleEffect(inference, taught, event, detectionContextOf(state));
      set(lessons(state, shiftEditCorrections(event, inferred, before, saved)));
    },
  };
};
