/*
 * Turns progress, cycles and rules into the short English texts and shares that a licence's card
 * shows. The functions hold no state and take today as an argument. Whether something is late is
 * decided in `./cme-status`; here a status only picks a label or a count. Rule texts build on each
 * other: `cmeRuleCheck` judges how current a check is, and `cmeRuleCaveat` fits that phrase into a
 * source line or a warning.
 */
import { daysBetween } from '../dates/calendar-days';
import { formatDateKey, formatDateRange, formatMonthYear } from '../dates/format-dates';
import { monthsBetween } from '../dates/weeks-and-months';
import { formatHours, plural } from '../text/phrases';
import type { DateKey } from '../values/date-key';
import {
  countingHours,
  DEFAULT_CME_CYCLE_YEARS,
  type CmeCycleWindow,
  type CmeHoursProgress,
  type LicenseCmeProgress,
} from './cme-progress';
import { isCmeRuleStale, type FederalCmeRule, type StateCmeRule } from './cme-rule';
import { CME_RULES_VERSION, cmeRulesVersionDate } from './cme-rules';
import { cmeChecklist, cmeLicenseStatus, type CmeChecklistRow, type CmeStatus } from './cme-status';

// What the card of a licence says.

export const CME_STATUS_LABELS: Readonly<Record<CmeStatus, string>> = {
  done: 'Done',
  on_track: 'On track',
  behind: 'Behind',
  check: 'Check with board',
  no_deadline: 'No renewal date',
};

/** Beside "none required", "Behind" alone would say the opposite. */
export function cmeLicenseStatusText(progress: LicenseCmeProgress, today: DateKey): string {
  const status = cmeLicenseStatus(progress, today);
  // Without general hours to reach, "behind" can only come from a checklist row, so the count
  // below is at least 1.
  if (status !== 'behind' || progress.requiredHours) return CME_STATUS_LABELS[status];
  const late = cmeChecklist(progress, today).filter((row) => row.status === 'behind');
  return `Behind on ${plural(late.length, 'topic')}`;
}

/** "12.5 of 50 h" */
export function cmeHoursHeadline(progress: CmeHoursProgress): string {
  const { doneHours, requiredHours } = progress;
  const logged = `${formatHours(doneHours)} logged`;
  if (requiredHours === undefined) return logged;
  if (requiredHours === 0) return `${logged} · none required`;
  // Uses `countingHours`, not `doneHours`, because credits of another category may exceed what the
  // rule lets in: 76.5 hours done can read "46.5 of 75 h".
  return `${cappedNumber(countingHours(progress), requiredHours)} of ${formatHours(requiredHours)}`;
}

/** Rounded down, or the last hour would count as done. None without hours to reach. */
export function cmeHoursPercent(progress: CmeHoursProgress): number | undefined {
  const { requiredHours } = progress;
  // Covers 0 as well as undefined, which keeps the division below from running into zero. Rounding
  // there matters: 100 * 8.2 comes out just under 820, and flooring that over 20 would give 40
  // percent where 41 is right.
  if (!requiredHours) return undefined;
  // From whole hundredths of hours, which divide exactly.
  return Math.min(100, Math.floor(Math.round(100 * countingHours(progress)) / requiredHours));
}

/** What was done of a requirement, without the unit. */
function cappedNumber(done: number, required: number): string {
  // Relies on `formatHours` ending in " h"; another ending would cut into the number. Surplus is
  // hidden, so 60 of 50 reads "50".
  return formatHours(Math.min(done, required)).slice(0, -' h'.length);
}

/** "1/2 h" */
export function cmeChecklistValue({
  doneHours,
  hours,
}: Pick<CmeChecklistRow, 'doneHours' | 'hours'>): string {
  const done = formatHours(doneHours);
  // Without a number to reach there is nothing to cap at, so all the hours done are shown.
  if (hours.kind === 'none_set') return done;
  if (hours.kind === 'unconfirmed') return `${done} · check hours`;
  return `${cappedNumber(doneHours, hours.hours)}/${formatHours(hours.hours)}`;
}

/** From 0 to 1; none without a number of hours. */
export function cmeChecklistShare({
  doneHours,
  hours,
}: Pick<CmeChecklistRow, 'doneHours' | 'hours'>): number | undefined {
  if (hours.kind !== 'hours') return undefined;
  // Comparing first also settles a requirement of 0 hours, which gives 1 and never divides by
  // zero.
  return doneHours < hours.hours ? doneHours / hours.hours : 1;
}

/** "3 months left"; in days once there are fewer than two whole months. */
export function cmeTimeLeftText(renewal: DateKey, today: DateKey): string {
  const days = daysBetween(today, renewal);
  if (days < 0) return 'Renewal date passed';
  if (days === 0) return 'Due today';
  // Days are two digits long, so comparing them as text orders them like numbers. A month that
  // isn't full yet is taken off: January 15 to March 14 leaves 1, too few for months, and reads
  // "58 days left".
  const isPartOfMonth = renewal.slice(8) < today.slice(8);
  const months = monthsBetween(today, renewal) - (isPartOfMonth ? 1 : 0);
  return `${months < 2 ? plural(days, 'day') : plural(months, 'month')} left`;
}

export function cmeDueText({ anchored, to }: CmeCycleWindow, today: DateKey): string {
  // `to` is no renewal date in a cycle that isn't anchored, so it must not be shown as one.
  if (!anchored) return 'Add the license’s expiry date to see when CME is due';
  return `Due ${formatDateKey(to)} · ${cmeTimeLeftText(to, today)}`;
}

/** Which days the hours are counted in. */
export function cmeCycleText({ cycle, rule }: Pick<LicenseCmeProgress, 'cycle' | 'rule'>): string {
  const range = formatDateRange(cycle.from, cycle.to);
  if (!cycle.anchored) {
    // The fallback serves both a missing rule and one whose cycle length is null.
    const years = rule?.cycleYears ?? DEFAULT_CME_CYCLE_YEARS;
    return `Counting the last ${years === 1 ? 'year' : `${years} years`} (${range}).`;
  }
  return `Renewal cycle ${range}${cycle.lengthKnown ? '' : '; cycle length not confirmed'}.`;
}

type Checked = Pick<StateCmeRule, 'verified' | 'verifiedAt' | 'sourceUrl'>;

/** Whether somebody has held a rule against its source, and not too long ago. */
export type CmeRuleCheck = { readonly checked: boolean; readonly text: string };

/**
 * The order matters: a date is formatted and tested for age only once it is known to exist, and a
 * date on an unverified rule is ignored.
 */
export function cmeRuleCheck(rule: Checked, today: DateKey): CmeRuleCheck {
  const { verified, verifiedAt } = rule;
  if (!verified) return { checked: false, text: 'Not yet checked against the source' };
  if (!verifiedAt) return { checked: false, text: 'Check date unknown' };
  const month = formatMonthYear(verifiedAt);
  return isCmeRuleStale(rule, today)
    ? { checked: false, text: `Last checked ${month}, over a year ago` }
    : { checked: true, text: `Checked ${month}` };
}

/**
 * `kind` decides which name field exists, and with it whether the user is sent to the board or to
 * the DEA.
 */
export type CmeRuleSource =
  | ({ readonly kind: 'state' } & Pick<StateCmeRule, 'board'>)
  | ({ readonly kind: 'federal' } & Pick<FederalCmeRule, 'authority'>);

export type CmeRuleCaveat = {
  readonly checked: boolean;
  readonly sourceLabel: string;
  readonly text: string;
  /** Absent while nobody has opened the source's page. */
  readonly sourceUrl?: string;
};

/** Where a rule comes from, and how far to trust it. */
export function cmeRuleCaveat(
  rule: Checked,
  source: CmeRuleSource,
  today: DateKey,
  version = CME_RULES_VERSION,
): CmeRuleCaveat {
  const isState = source.kind === 'state';
  const name = isState ? source.board : source.authority;
  const whom = isState ? 'your board' : 'the DEA';
  const { sourceUrl } = rule;
  const { checked, text } = cmeRuleCheck(rule, today);
  // The phrase lands in the middle of a sentence, so its first letter is lowered: "Checked Sep
  // 2026" becomes "checked Sep 2026".
  const check = `${text.charAt(0).toLowerCase()}${text.slice(1)}`;
  if (checked) {
    return {
      checked,
      sourceLabel: `Source: ${name} · ${check}`,
      text: `Verify with ${whom} before renewing.`,
      sourceUrl,
    };
  }
  const versionDate = cmeRulesVersionDate(version);
  const bundled = versionDate ? ` as bundled on ${formatDateKey(versionDate)}` : '';
  // A verified rule gets here only if its check is undated or over a year old, and `check` says
  // which. The bundling date is told only for rules that were never checked.
  const detail = rule.verified ? `, ${check}` : `${bundled}, not yet checked`;
  return {
    checked,
    sourceLabel: `Source: ${name}`,
    text: `VERIFY: ${name} rules${detail}. Confirm with ${whom} before relying on them.`,
    sourceUrl,
  };
}
