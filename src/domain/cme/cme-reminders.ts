import type { CredentialReminder } from '../credentials/credential-expiry';
import { credentialTitle } from '../credentials/credential-title';
import { addDays } from '../dates/calendar-days';
import { formatDateKey } from '../dates/format-dates';
import { pathTo } from '../paths';
import { formatHours } from '../text/phrases';
import type { DateKey } from '../values/date-key';
import { CME_TOPIC_LABELS } from './cme-labels';
import { countingHours, hoursLeft, type LicenseCmeProgress } from './cme-progress';

/** How many days before a renewal the user hears of what is missing. */
export const CME_ALERT_DAYS = [180, 90, 30] as const;

/** Its title tells what is missing, its path opens the screen on which to log it. */
export type CmeRenewalReminder = CredentialReminder & { readonly url: string };

/** The reminders of licences that still lack something. None falls on or before the cut-off. */
export function cmeReminders(
  licenses: readonly LicenseCmeProgress[],
  cutOff: DateKey,
): CmeRenewalReminder[] {
  return licenses.flatMap((progress) => {
    const { license, cycle } = progress;
    const missing = missingHours(progress);
    if (!missing || !cycle.anchored) return [];
    const body =
      cycle.renewedOn && missing.isOfCycle
        ? 'These hours may not be due at this renewal.'
        : `Renews ${formatDateKey(cycle.to)}. Log CME in Velno so renewal isn’t blocked.`;
    const reminders = CME_ALERT_DAYS.map((daysBefore) => ({
      key: `credential:cme:${license.id}:${daysBefore}`,
      credentialId: license.id,
      date: addDays(cycle.to, -daysBefore),
      daysBefore,
      title: `${credentialTitle(license)}: ${missing.text}`,
      body,
      url: pathTo('cme'),
    }));
    return reminders.filter(({ date }) => date > cutOff);
  });
}

/** Hours that are missing, and whether they are counted over the whole cycle. */
type MissingHours = { text: string; isOfCycle: boolean };

/** What the state still asks for; the DEA's training holds up no licence. */
function missingHours(progress: LicenseCmeProgress): MissingHours | undefined {
  const { requiredHours = 0, remainingHours = 0, mandates } = progress;
  const { category1Hours, requiredCategory1Hours = 0 } = progress;
  if (remainingHours > 0) {
    const left = hoursLeft(requiredHours, countingHours(progress));
    return { text: `${formatHours(left)} of CME to go`, isOfCycle: true };
  }

  const unmet = mandates.filter(({ source, met }) => source === 'state' && met === false);
  if (unmet.length > 0) {
    const topics = unmet.map(({ mandate }) => CME_TOPIC_LABELS[mandate.topic]);
    return {
      text: `CME still needed: ${topics.join(', ')}`,
      isOfCycle: unmet.every(({ mandate }) => mandate.recurrence.kind === 'cycle'),
    };
  }
  const category1Left = hoursLeft(requiredCategory1Hours, category1Hours);
  if (category1Left <= 0) return undefined;
  return { text: `${formatHours(category1Left)} of Category 1 CME to go`, isOfCycle: true };
}
