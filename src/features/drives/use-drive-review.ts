/*
 * Turns the stored drives, confirmations and route choices into display rows, and offers the
 * actions that change them. A selector derives the route rules, lets the domain sort drives into
 * pending and decided, and words each row; the hook joins that result with a fixed set of actions.
 * Those write to the store, whose change makes the selector produce new rows.
 */
import { driveReview, type ReviewedDrive, type RuleWithDrive } from '@/domain/drives/drive-review';
import type { DriveSuggestion } from '@/domain/drives/drive-suggestions';
import {
  DRIVE_CLASSIFICATION_LABELS,
  driveRouteLabel,
  driveSuggestionReasonText,
} from '@/domain/drives/drive-texts';
import { tripTypedFor } from '@/domain/drives/drive-trips';
import { deriveRouteRules, type RouteRule } from '@/domain/drives/routes';
import type { DriveClassification, DriveConfirmation, RouteKey } from '@/domain/records/drive';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { runUndoable } from '@/ui/feedback/undo';
import { dayTime } from '@/ui/format/dates';
import { useToday } from '@/ui/now';

/** A drive as the review lists it. */
export type DriveReviewRow = {
  id: Id;
  /** "Home → Mercy" */
  route: string;
  /** When it was, and how far. */
  detail: string;
  /**
   * Carried along whole, since classify reads the shift and assignment from it when the drive
   * becomes business.
   */
  suggestion: DriveSuggestion;
  suggestionLabel: string;
  reason: string;
  /** None while the drive waits. */
  decision?: DriveClassification;
};

export type RouteRuleRow = RouteRule & { route: string };

/**
 * These keys name the state that the callback reads; one it starts to use has to be added here
 * too.
 */
const selectDriveReview = selector(
  [
    'drives',
    'driveConfirmations',
    'drivePlaces',
    'driveRouteChoices',
    'hospitals',
    'assignments',
    'shifts',
    'trips',
  ],
  (
    { drives, driveConfirmations, drivePlaces, driveRouteChoices, trips, ...records },
    today: DateKey,
  ) => {
    // The rest holds hospitals, assignments and shifts; with the places added, this is what both
    // the review and the reason texts look names up in.
    const named = { ...records, places: drivePlaces };
    // Rules are derived from the drives and confirmations rather than read from the store. Only
    // the user's yes or no to a route is stored, and comes in as choices.
    const review = driveReview(drives, deriveRouteRules(drives, driveConfirmations), {
      ...named,
      confirmations: driveConfirmations,
      choices: driveRouteChoices,
    });

    const rowOf = ({
      drive,
      suggestion,
      confirmation,
    }: ReviewedDrive & { confirmation?: DriveConfirmation }): DriveReviewRow => ({
      id: drive.id,
      route: driveRouteLabel(drive, drivePlaces, confirmation),
      detail: `${dayTime(drive.start, today)} · ${drive.miles.toFixed(1)} mi`,
      suggestion,
      suggestionLabel:
        suggestion.classification === 'unknown'
          ? 'Your call'
          : `Suggested: ${DRIVE_CLASSIFICATION_LABELS[suggestion.classification]}`,
      reason: driveSuggestionReasonText(suggestion, named),
      decision: confirmation?.classification,
    });
    // A trip already typed for the drive turns the suggestion into 'unknown' with low confidence,
    // so the row reads "Your call" and explains why. The shift and assignment stay in the
    // suggestion, so marking it business still passes them on.
    const pendingRowOf = ({ drive, suggestion }: ReviewedDrive): DriveReviewRow => {
      const typed = tripTypedFor(drive, trips);
      if (!typed) return rowOf({ drive, suggestion });
      const unsure = { ...suggestion, classification: 'unknown', confidence: 'low' } as const;
      return {
        ...rowOf({ drive, suggestion: unsure }),
        reason: `Your mileage log has a trip for that day already: ${typed.from} → ${typed.to}`,
      };
    };
    const ruleOf = ({ rule, drive }: RuleWithDrive): RouteRuleRow => ({
      ...rule,
      route: driveRouteLabel(drive, drivePlaces),
    });
    return {
      pending: review.pending.map(pendingRowOf),
      decided: review.decided.map(rowOf),
      routePrompts: review.routePrompts.map(ruleOf),
      activeRules: review.activeRules.map(ruleOf),
    };
  },
);

/** The drives that the phone noticed, the rules about their routes, and what the user decides. */
export function useDriveReview() {
  const today = useToday();
  // Today is passed in because the rows word their dates relative to it; a new day gives new texts
  // even when the store is unchanged.
  const review = useStore((state) => selectDriveReview(state, today));
  return { ...review, ...DECISIONS };
}

/**
 * Defined once outside the hook, so the functions keep their identity between renders. They read
 * the store when called, not when rendered.
 */
const DECISIONS = {
  classify({ id, suggestion }: DriveReviewRow, classification: DriveClassification): void {
    // Passed on for business only; a personal drive is stored without a link to a shift or
    // assignment.
    const { shiftId, assignmentId } = suggestion;
    const isBusiness = classification === 'business';
    runUndoable({
      message: isBusiness ? 'Added to your mileage log' : 'Marked personal',
      apply: () =>
        useStore
          .getState()
          .classifyDrive(id, classification, isBusiness ? { shiftId, assignmentId } : undefined),
    });
  },

  /** The trip may have been edited since: the toast brings it back as it was. */
  undo({ id }: DriveReviewRow): void {
    runUndoable({
      message: 'Back in drives to review',
      haptic: 'selection',
      apply: () => useStore.getState().unclassifyDrive(id),
    });
  },

  setRouteRule(routeKey: RouteKey, enabled: boolean): void {
    useStore.getState().setRouteRule(routeKey, enabled);
  },
} as const;
