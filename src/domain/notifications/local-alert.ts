import { z } from 'zod';
import { TimestampSchema } from '../values/timestamp';

/** An alert as the phone shows it, now or later. */
export const LocalAlertSchema = z.object({
  /** That of the inbox item, or the key of the event that becomes one. */
  id: z.string().min(1),
  title: z.string().min(1),
  body: z.string(),
  /** The screen that a tap opens. */
  url: z.string().min(1),
  fireAt: TimestampSchema,
});
export type LocalAlert = z.infer<typeof LocalAlertSchema>;

/** The most alerts that wait on the phone at a time. */
export const MAX_SCHEDULED_ALERTS = 48;

const isSame = (a: LocalAlert, b: LocalAlert): boolean =>
  a.title === b.title &&
  a.body === b.body &&
  a.url === b.url &&
  Date.parse(a.fireAt) === Date.parse(b.fireAt);

/** What to change so that the planned alerts wait on the phone, and no others. */
export function diffSchedule(
  planned: readonly LocalAlert[],
  onPhone: readonly LocalAlert[],
  now: number,
  isOutdated: (id: string) => boolean = () => false,
): { cancel: string[]; schedule: LocalAlert[] } {
  const plannedById = new Map(planned.map((alert) => [alert.id, alert]));
  const waitingById = new Map(onPhone.map((alert) => [alert.id, alert]));
  const isIn = (alerts: ReadonlyMap<string, LocalAlert>, alert: LocalAlert) => {
    const same = alerts.get(alert.id);
    return same !== undefined && isSame(same, alert);
  };
  // Android may bring an alert an hour late: by then it is no longer planned, and still wanted.
  const isStillWanted = ({ id, fireAt }: LocalAlert) =>
    Date.parse(fireAt) <= now && !isOutdated(id);
  return {
    cancel: onPhone
      .filter((alert) => !isIn(plannedById, alert) && !isStillWanted(alert))
      .map(({ id }) => id),
    schedule: planned.filter((alert) => !isIn(waitingById, alert)),
  };
}
