/*
 * Builds the review from the detected drives, the rules derived for their routes and what the user
 * has decided so far. The drives are sorted once, and that order serves both to split them into
 * pending and decided and to find the newest drive on each route.
 */
import type { Assignment } from '../records/assignment';
import type {
  DetectedDrive,
  DriveConfirmation,
  DrivePlace,
  RouteKey,
  RouteRuleChoice,
} from '../records/drive';
import type { Shift } from '../records/shift';
import { compareText } from '../text/compare-text';
import { suggestDriveClassification, type DriveSuggestion } from './drive-suggestions';
import { enabledRouteRules, routeKey, undecidedRouteRules, type RouteRule } from './routes';

export type ReviewedDrive = { drive: DetectedDrive; suggestion: DriveSuggestion };

/** A rule with the newest drive on its route, by which the user knows the route. */
export type RuleWithDrive = { rule: RouteRule; drive: DetectedDrive };

/** All drives, the newest first, and the rules about their routes. */
export type DriveReview = {
  /** The drives that the user has yet to decide. */
  pending: ReviewedDrive[];
  /**
   * The suggestion is worked out for these too, so it can differ from what the user decided.
   */
  decided: (ReviewedDrive & { confirmation: DriveConfirmation })[];
  /** The rules that the user has yet to be asked about. */
  routePrompts: RuleWithDrive[];
  activeRules: RuleWithDrive[];
};

type ReviewRecords = {
  assignments: readonly Assignment[];
  shifts: readonly Shift[];
  places: readonly DrivePlace[];
  confirmations: readonly DriveConfirmation[];
  choices: readonly RouteRuleChoice[];
};

export function driveReview(
  drives: readonly DetectedDrive[],
  rules: readonly RouteRule[],
  { confirmations, choices, ...records }: ReviewRecords,
): DriveReview {
  const activeRules = enabledRouteRules(rules, choices);
  // Only rules the user turned on reach the suggestions; an undecided one appears as a prompt and
  // changes nothing yet.
  const suggestionRecords = { ...records, rules: activeRules };
  // Sorts a copy, because sort works in place and the list belongs to the caller. Drives with the
  // same start are ordered by id, so the order of the records does not matter.
  const newestFirst = [...drives].sort(
    (a, b) => compareText(b.start, a.start) || compareText(a.id, b.id),
  );

  // If a drive has several confirmations, the last one counts. One whose drive is not in the list
  // is never looked up.
  const decisions = new Map(confirmations.map((each) => [each.driveId, each]));
  const pending: DriveReview['pending'] = [];
  const decided: DriveReview['decided'] = [];
  for (const drive of newestFirst) {
    const suggestion = suggestDriveClassification(drive, suggestionRecords);
    const confirmation = decisions.get(drive.id);
    if (confirmation) decided.push({ drive, suggestion, confirmation });
    else pending.push({ drive, suggestion });
  }

  const newestOnRoute = new Map<RouteKey, DetectedDrive>();
  if (rules.length > 0) {
    for (const drive of newestFirst) {
      const key = routeKey(drive);
      // The newest drive comes first, so the first one seen on a route stays.
      if (!newestOnRoute.has(key)) newestOnRoute.set(key, drive);
    }
  }
  // Gives a list of one or none, so that flatMap drops a rule without a drive on its route.
  const withDrive = (rule: RouteRule): RuleWithDrive[] => {
    const drive = newestOnRoute.get(rule.routeKey);
    return drive ? [{ rule, drive }] : [];
  };
  return {
    pending,
    decided,
    routePrompts: undecidedRouteRules(rules, choices).flatMap(withDrive),
    activeRules: activeRules.flatMap(withDrive),
  };
}
