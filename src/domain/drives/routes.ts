import type {
  Coordinates,
  DetectedDrive,
  DriveClassification,
  DriveConfirmation,
  RouteKey,
  RouteRuleChoice,
} from '../records/drive';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import { findById } from '../values/find-by-id';

// Where the user drives again and again, the earlier decisions tell what the next drive is.

/** A cell is some 550 meters from north to south. */
const ROUTE_GRID_CELLS_PER_DEGREE = 200;
const ROUTE_RULE_MIN_MATCHES = 2;

/** What all decisions on a route agree on. */
export type RouteRule = {
  routeKey: RouteKey;
  classification: DriveClassification;
  /** How many they are. */
  matches: number;
};

/** The way back is another route. */
export function routeKey({ from, to }: Pick<DetectedDrive, 'from' | 'to'>): RouteKey {
  return `${cellOf(from)}>${cellOf(to)}`;
}

function cellOf({ lat, lng }: Coordinates): string {
  return `${gridLine(lat)},${gridLine(lng)}`;
}

function gridLine(degrees: number): number {
  return Math.round(degrees * ROUTE_GRID_CELLS_PER_DEGREE);
}

export function deriveRouteRules(
  drives: readonly DetectedDrive[],
  confirmations: readonly DriveConfirmation[],
): RouteRule[] {
  const decisions = new Map<RouteKey, DriveClassification[]>();
  for (const { driveId, classification } of confirmations) {
    const drive = findById(drives, driveId);
    if (drive) appendTo(decisions, routeKey(drive), classification);
  }
  return [...decisions]
    .filter(([, made]) => made.length >= ROUTE_RULE_MIN_MATCHES && new Set(made).size === 1)
    .map(([key, made]) => ({ routeKey: key, classification: made[0]!, matches: made.length }))
    .sort((a, b) => compareText(a.routeKey, b.routeKey));
}

export function routeRuleForDrive(
  drive: Pick<DetectedDrive, 'from' | 'to'>,
  rules: readonly RouteRule[],
): RouteRule | undefined {
  if (rules.length === 0) return undefined;
  const key = routeKey(drive);
  return rules.find((rule) => rule.routeKey === key);
}

/** The rules that the user lets make suggestions. */
export function enabledRouteRules(
  rules: readonly RouteRule[],
  choices: readonly RouteRuleChoice[],
): RouteRule[] {
  const enabled = new Set(
    choices.filter((choice) => choice.enabled).map((choice) => choice.routeKey),
  );
  return rules.filter((rule) => enabled.has(rule.routeKey));
}

/** The rules that the user has yet to be asked about. */
export function undecidedRouteRules(
  rules: readonly RouteRule[],
  choices: readonly RouteRuleChoice[],
): RouteRule[] {
  const answered = new Set(choices.map((choice) => choice.routeKey));
  return rules.filter((rule) => !answered.has(rule.routeKey));
}
