import { addDays, earlierDay, isWithin } from '../dates/calendar-days';
import { addYears } from '../dates/weeks-and-months';
import type { UsState } from '../places/us-states';
import type { CmeActivity } from '../records/cme-activity';
import type { Credential } from '../records/credential';
import { compareText } from '../text/compare-text';
import { formatHours } from '../text/phrases';
import type { DateKey } from '../values/date-key';
import { roundToHundredth } from '../values/rounding';
import {
  cmeHoursStatus,
  type CmeHours,
  type CmeMandate,
  type CmeRecurrence,
  type StateCmeRule,
} from './cme-rule';
import { DEA_CME_RULE, stateCmeRule } from './cme-rules';

// How far each state licence is with the education that its next renewal asks for.

/** For a state whose cycle isn't known. */
export const DEFAULT_CME_CYCLE_YEARS = 2;

/** The renewal cycle of a licence, both days included. */
export type CmeCycleWindow = {
  readonly from: DateKey;
  /** The last day of the licence; today for one that names none. */
  readonly to: DateKey;
  /** The licence says when it ends. */
  readonly anchored: boolean;
  readonly lengthKnown: boolean;
  /** Since when the licence runs, where it renews more often than its hours are due. */
  readonly renewedOn?: DateKey;
};

export function cmeCycle(
  { expiresOn }: Pick<Credential, 'expiresOn'>,
  rule: Pick<StateCmeRule, 'cycleYears' | 'renewalYears'> | undefined,
  today: DateKey,
): CmeCycleWindow {
  const to = expiresOn ?? today;
  return {
    from: firstDayOfYears(to, rule?.cycleYears ?? DEFAULT_CME_CYCLE_YEARS),
    to,
    anchored: expiresOn !== undefined,
    lengthKnown: rule !== undefined && rule.cycleYears !== null,
    renewedOn: rule?.renewalYears ? firstDayOfYears(to, rule.renewalYears) : undefined,
  };
}

/** The first day of so many years that end with the given one. */
function firstDayOfYears(last: DateKey, years: number): DateKey {
  return addDays(addYears(last, -years), 1);
}

export type CmeMandateProgress = {
  readonly mandate: CmeMandate;
  readonly source: 'state' | 'federal';
  /** The first day whose activities count; without one, any earlier day does. */
  readonly from?: DateKey;
  readonly doneHours: number;
  /** Absent while nobody knows how many hours it takes. */
  readonly met?: boolean;
};

export type StateLicense = Credential & { readonly state: UsState };

export type LicenseCmeProgress = {
  readonly license: StateLicense;
  readonly state: UsState;
  /** Absent for a state without one. */
  readonly rule?: StateCmeRule;
  readonly cycle: CmeCycleWindow;
  /** Those that were done in the cycle, newest first. */
  readonly activities: readonly CmeActivity[];
  readonly doneHours: number;
  /** Absent while it isn't known. */
  readonly requiredHours?: number;
  readonly category1Hours: number;
  /** Absent where the board sets no number, or none that is known. */
  readonly requiredCategory1Hours?: number;
  /** Those of the state, then those of the DEA. */
  readonly mandates: readonly CmeMandateProgress[];
  readonly remainingHours?: number;
};

/** Of every state licence, the one that ends first at the head. */
export function cmeProgress(
  credentials: readonly Credential[],
  activities: readonly CmeActivity[],
  today: DateKey,
): LicenseCmeProgress[] {
  const held = credentials.filter(({ deletedAt }) => !deletedAt);
  const isDeaRegistered = (place: UsState) =>
    held.some(({ type, state }) => type === 'dea' && (!state || state === place));
  return held
    .filter(isStateLicense)
    .map((license) => {
      const options = { deaRegistered: isDeaRegistered(license.state) };
      return cmeLicenseProgress(license, activities, today, options);
    })
    .sort((a, b) => compareText(a.cycle.to, b.cycle.to));
}

function isStateLicense(credential: Credential): credential is StateLicense {
  return credential.type === 'state_license' && credential.state !== undefined;
}

export function cmeLicenseProgress(
  license: StateLicense,
  activities: readonly CmeActivity[],
  today: DateKey,
  { deaRegistered = false } = {},
): LicenseCmeProgress {
  const { state, licenseType } = license;
  const rule = stateCmeRule(state, licenseType);
  const cycle = cmeCycle(license, rule, today);
  // A course that is only booked can still fall through.
  const lastDay = earlierDay(cycle.to, today);
  const inCycle = activities
    .filter(({ completedOn }) => isWithin(completedOn, cycle.from, lastDay))
    .sort((a, b) => compareText(b.completedOn, a.completedOn));
  const doneHours = sumCredits(inCycle);

  const done = activities.filter(({ completedOn }) => completedOn <= lastDay);
  const measured = (source: CmeMandateProgress['source'], mandates: readonly CmeMandate[] = []) =>
    mandates.map((mandate) => mandateProgress(mandate, source, done, cycle));

  const requiredHours = rule?.hours ?? undefined;
  const category1 = cmeHoursStatus(rule?.category1Hours ?? null);
  return {
    license,
    state,
    rule,
    cycle,
    activities: inCycle,
    doneHours,
    requiredHours,
    category1Hours: sumCredits(inCycle.filter(isCategory1)),
    requiredCategory1Hours: category1.kind === 'hours' ? category1.hours : undefined,
    mandates: [
      ...measured('state', rule?.mandates),
      ...measured('federal', deaRegistered ? DEA_CME_RULE.mandates : []),
    ],
    remainingHours: requiredHours === undefined ? undefined : hoursLeft(requiredHours, doneHours),
  };
}

function mandateProgress(
  mandate: CmeMandate,
  source: CmeMandateProgress['source'],
  done: readonly CmeActivity[],
  cycle: CmeCycleWindow,
): CmeMandateProgress {
  const from = firstDayCounted(mandate.recurrence, cycle);
  const counted = done.filter(
    ({ topics, completedOn }) => topics.includes(mandate.topic) && (!from || completedOn >= from),
  );
  const doneHours = sumCredits(counted);
  return { mandate, source, from, doneHours, met: cmeHoursMet(mandate.hours, doneHours) };
}

function firstDayCounted(recurrence: CmeRecurrence, cycle: CmeCycleWindow): DateKey | undefined {
  if (recurrence.kind === 'once') return undefined;
  return recurrence.kind === 'cycle' ? cycle.from : firstDayOfYears(cycle.to, recurrence.years);
}

/** Whether the hours done are enough; undefined while nobody knows how many it takes. */
export function cmeHoursMet(hours: CmeHours, doneHours: number): boolean | undefined {
  const required = cmeHoursStatus(hours);
  if (required.kind === 'unconfirmed') return undefined;
  return required.kind === 'hours' ? doneHours >= required.hours : doneHours > 0;
}

/** Whether it counts toward the hours of the first category that most boards ask for. */
export function isCategory1({ category }: Pick<CmeActivity, 'category'>): boolean {
  return category === 'ama_pra_1' || category === 'aoa_1a';
}

function sumCredits(activities: readonly CmeActivity[]): number {
  return roundToHundredth(activities.reduce((sum, { credits }) => sum + credits, 0));
}

/** Never less than none. */
export function hoursLeft(required: number, done: number): number {
  return Math.max(0, roundToHundredth(required - done));
}

export type CmeHoursProgress = Pick<
  LicenseCmeProgress,
  'doneHours' | 'requiredHours' | 'category1Hours' | 'requiredCategory1Hours'
>;

/**
 * Those of the hours done that count toward the required ones: credits of other categories only fill
 * the hours that needn't be Category 1.
 */
export function countingHours(progress: CmeHoursProgress): number {
  const { doneHours, requiredHours = doneHours, category1Hours } = progress;
  const { requiredCategory1Hours = 0 } = progress;
  const openToOthers = hoursLeft(requiredHours, requiredCategory1Hours);
  return Math.min(doneHours, roundToHundredth(category1Hours + openToOthers));
}

/** "12.5 h of 50 h this cycle" */
export function cmeProgressText(
  progress: CmeHoursProgress & Pick<LicenseCmeProgress, 'rule'>,
): string {
  const { rule, doneHours, requiredHours } = progress;
  const logged = `${formatHours(doneHours)} logged`;
  if (!rule) return `${logged} · requirement not in the table`;
  if (requiredHours === undefined) return logged;
  if (requiredHours === 0) return `${logged} · no general hours required`;
  const counting = Math.min(countingHours(progress), requiredHours);
  return `${formatHours(counting)} of ${formatHours(requiredHours)} this cycle`;
}
