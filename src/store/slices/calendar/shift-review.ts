import {
  fieldCorrections,
  shiftEditCorrections,
  type Correction,
} from '@/domain/calendar/detection/corrections';
import { createIgnorePattern } from '@/domain/calendar/detection/ignore-patterns';
import {
  confirmInferredField,
  reviewedCandidate,
  type InferredShiftField,
} from '@/domain/calendar/review-rules';
import {
  deletedShiftsToAccept,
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
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
import { withFullListing } from '../../edits/detection-rules';
import { minting, without, withRemovals, withReplaced } from '../../edits/records';
import type { CreateSlice } from '../../slice';
import { withoutAssignment } from '../shifts';
import { lessons } from './detection-lessons';

export type ShiftReviewSlice = {
  /** Calendar events that may be shifts, also those that the user has decided about. */
  candidates: CandidateShift[];
  /** What the user never wants to see again. */
  ignorePatterns: IgnorePattern[];
  extractionRules: ExtractionRule[];
  detectionLearning: DetectionLearning;
  /** Makes shifts of candidates. Null says that they belong to no assignment. */
  acceptCandidates(candidateIds: readonly Id[], assignmentId?: Id | null): void;
  confirmCandidateField(candidateId: Id, field: InferredShiftField): void;
  ignoreCandidates(candidateIds: readonly Id[], remember: IgnorePatternKind): void;
  restoreCandidate(candidateId: Id): void;
  removeIgnorePattern(patternId: Id): void;
  /** To be called with the shift as it was, once the user's edit is saved. */
  learnFromShiftEdit(before: Shift): void;
};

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
      const hospitalId = state.assignments.find(({ id }) => id === assignmentId)?.hospitalId;
      const place = {
        ...(typeof assignmentId === 'string' && { assignmentId }),
        ...(hospitalId !== undefined && { hospitalId }),
      };

      const reviewed = selected.map(reviewedCandidate);
      const placed = (shift: Shift) => (assignmentId === null ? withoutAssignment(shift) : shift);
      const returning = deletedShiftsToAccept(reviewed, state.shifts, now, place).map(placed);
      const added = shiftsToAccept(reviewed, state.shifts, now, place).map(placed);

      // Only what was open for the user to decide tells anything about the detection.
      const corrections = selected
        .filter(({ status }) => status === 'pending')
        .flatMap(({ event, inference }): Correction[] => [
          { kind: 'accepted', event },
          ...fieldCorrections(event, inference, place),
        ]);
      set({
        shifts: [...withReplaced(state.shifts, returning), ...added],
        candidates: decided(state.candidates, selected, (candidate) => ({
          ...restoredToReview(candidate),
          status: 'accepted',
        })),
        ...lessons(state, corrections),
      });
    },

    confirmCandidateField: (candidateId, field) =>
      set(({ candidates }) => ({
        candidates: candidates.map((candidate) => {
          if (candidate.id !== candidateId) return candidate;
          const { inference, confirmedInference } = candidate;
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
      const added: IgnorePattern[] = [];
      for (const { event } of selected) {
        const pattern = createIgnorePattern(event, remember, mint);
        if (known.has(keyOf(pattern))) continue;
        known.add(keyOf(pattern));
        added.push(pattern);
      }
      const corrections = selected
        .filter(({ status }) => status === 'pending')
        .map(({ event }): Correction => ({ kind: 'ignored', event, remember }));
      set({
        ignorePatterns: [...state.ignorePatterns, ...added],
        candidates: decided(state.candidates, selected, ignoredByUser),
        ...lessons(state, corrections),
      });
    },

    restoreCandidate: (candidateId) =>
      set(({ candidates }) => ({
        candidates: decided(candidates, named([candidateId]), restoredToReview),
      })),

    removeIgnorePattern: (patternId) =>
      set((state) => {
        const ignorePatterns = without(state.ignorePatterns, patternId);
        return withFullListing(state, withRemovals(state, { ignorePatterns }));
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
      const { event, inference } = candidate;
      set(lessons(state, shiftEditCorrections(event, inference, before, saved)));
    },
  };
};
