/*
 * Turns suggested assignments into real ones, stretches existing ones to cover them, or marks them
 * as ignored. A suggestion has to be pending before it can be created or attached; the assignment
 * is saved first and the suggestion is then marked as accepted with its id. Suggestions stay in
 * the list after a decision, and their status tells them apart. Saving goes through the store's
 * saveAssignment, and shifts are not touched here.
 */
import { startingPay } from '@/domain/billing/starting-pay';
import {
  acceptedSuggestion,
  ignoredSuggestion,
  suggestedAssignmentDates,
  widenedAssignmentDates,
} from '@/domain/calendar/review/assignment-suggestions';
import type { AssignmentSuggestion } from '@/domain/records/assignment-suggestion';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { CreateSlice } from '../../slice';

export type AssignmentSuggestionsSlice = {
  /** Calendar events that look like whole assignments. What becomes of them has no shifts yet. */
  assignmentSuggestions: AssignmentSuggestion[];
  /**
   * The new assignment pays what the last one there does. Gives its id, or null when the suggestion no
   * longer waits.
   */
  createAssignmentFromSuggestion(suggestionId: Id, hospitalId: Id): Id | null;
  /** Stretches the assignment to cover the suggested dates. */
  attachSuggestionToAssignment(suggestionId: Id, assignmentId: Id): void;
  ignoreAssignmentSuggestion(suggestionId: Id): void;
};

export const createAssignmentSuggestionsSlice: CreateSlice<AssignmentSuggestionsSlice> = (
  set,
  get,
) => {
  // Looks at the state of the moment, so a second tap on the same suggestion finds nothing once
  // the first has accepted it.
  function pending(suggestionId: Id): AssignmentSuggestion | undefined {
    return get().assignmentSuggestions.find(
      ({ id, status }) => id === suggestionId && status === 'pending',
    );
  }

  // Replaces the one suggestion with this id and keeps the others as the same objects. An unknown
  // id changes no suggestion.
  function change(
    suggestionId: Id,
    decide: (suggestion: AssignmentSuggestion) => AssignmentSuggestion,
  ): void {
    set(({ assignmentSuggestions }) => ({
      assignmentSuggestions: assignmentSuggestions.map((suggestion) =>
        suggestion.id === suggestionId ? decide(suggestion) : suggestion,
      ),
    }));
  }

  return {
    assignmentSuggestions: [],

    createAssignmentFromSuggestion(suggestionId, hospitalId) {
      const suggestion = pending(suggestionId);
      // Undefined both for a suggestion that no longer waits and for one that yields no dates;
      // either way nothing is saved.
      const dates = suggestion && suggestedAssignmentDates(suggestion);
      if (!dates) return null;
      const { title } = suggestion.event;
      const pay = startingPay(findById(get().hospitals, hospitalId), dates.startDate, get());
      // The pay key is left out when no starting pay is found, instead of being stored as
      // undefined.
      const fields = { hospitalId, title, ...dates, ...(pay && { pay }) };
      const assignmentId = get().saveAssignment({ ...fields, status: 'active' });
      // Comes after the save, because the accepted suggestion records the id that saveAssignment
      // gave.
      change(suggestionId, (stored) => acceptedSuggestion(stored, assignmentId));
      return assignmentId;
    },

    attachSuggestionToAssignment(suggestionId, assignmentId) {
      const { assignments, saveAssignment } = get();
      const suggestion = pending(suggestionId);
      const assignment = assignments.find(({ id }) => id === assignmentId);
      // Does nothing when the suggestion is already decided or the assignment is unknown, so a
      // suggestion is not accepted for an assignment that cannot be found.
      if (!suggestion || !assignment) return;
      const dates = widenedAssignmentDates(assignment, suggestion);
      // The whole assignment is passed on with its id, and only the widened dates replace its own.
      // An assignment from 9 to 13 March that takes in 16 to 20 March ends up running from the 9th
      // to the 20th.
      saveAssignment({ ...assignment, ...dates });
      change(suggestionId, (stored) => acceptedSuggestion(stored, assignmentId));
    },

    ignoreAssignmentSuggestion: (suggestionId) => change(suggestionId, ignoredSuggestion),
  };
};
