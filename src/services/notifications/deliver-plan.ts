import { diffSchedule, type LocalAlert } from '@/domain/notifications/local-alert';
import type { NotificationPlan } from '@/domain/notifications/plan-notifications';
import type { HeldAlert } from '@/domain/records/held-alert';
import { clock } from '@/platform/clock';

/** What a delivery needs of a way to alert the user. */
export interface NotificationPort {
  isPermitted(): Promise<boolean>;
  present(alert: LocalAlert): Promise<void>;
  schedule(alert: LocalAlert): Promise<void>;
  cancel(id: string): Promise<void>;
  listScheduled(): Promise<LocalAlert[]>;
  setBadge(count: number): Promise<void>;
}

export type PlanDelivery =
  | { readonly delivered: false; readonly reason: 'not_permitted' }
  | {
      readonly delivered: true;
      readonly presented: number;
      readonly cancelled: number;
      readonly scheduled: number;
    };

/**
 * Android drops its alarms when the app is forced to stop, which some phones do whenever it is swiped
 * away. It still lists the alerts, so each start of the app sets them all once more.
 */
let areAlarmsSet = false;

/**
 * Shows what is to be shown now, and lets exactly the planned alerts wait on the phone. `note` is
 * told which the phone has taken, also when it fails half-way. `isOutdated` tells whether an alert that
 * the phone should have brought by now would say what no longer holds.
 */
export async function deliverPlan(
  port: NotificationPort,
  { present, scheduled }: Pick<NotificationPlan, 'present' | 'scheduled'>,
  note: (alerts: readonly HeldAlert[]) => void,
  isOutdated?: (id: string) => boolean,
): Promise<PlanDelivery> {
  if (!(await port.isPermitted())) {
    note([]);
    // The phone would bring it once alerts are allowed again, whatever has changed by then.
    for (const { id } of await port.listScheduled()) await port.cancel(id);
    return { delivered: false, reason: 'not_permitted' };
  }
  for (const alert of present) await port.present(alert);

  const now = clock.now().getTime();
  const onPhone = await port.listScheduled();
  const changes = diffSchedule(scheduled, onPhone, now, isOutdated);
  // One that has come since the plan was made is on the phone no more.
  const toSet = scheduled.filter(
    (alert) =>
      Date.parse(alert.fireAt) > now && (!areAlarmsSet || changes.schedule.includes(alert)),
  );
  const taken = new Map(onPhone.map((alert) => [alert.id, alert]));
  try {
    for (const id of changes.cancel) {
      await port.cancel(id);
      taken.delete(id);
    }
    for (const alert of toSet) {
      await port.schedule(alert);
      taken.set(alert.id, alert);
    }
  } finally {
    // One that can't be read has no time.
    note([...taken.values()].filter(({ fireAt }) => fireAt));
  }
  areAlarmsSet = true;
  return {
    delivered: true,
    presented: present.length,
    cancelled: changes.cancel.length,
    scheduled: toSet.length,
  };
}

export async function syncBadge(port: NotificationPort, count: number): Promise<void> {
  if (await port.isPermitted()) await port.setBadge(count);
}
