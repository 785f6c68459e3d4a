/*
 * Checks on the real store that the notification settings and the switches of other screens follow
 * each other in both directions, and that the list of suppressed keys stays bounded.
 */
import { expect, test } from 'vitest';
import {
  NOTIFICATION_CATEGORIES,
  type NotificationCategory,
} from '@/domain/notifications/notification-categories';
import { notificationSettingsFormSchema } from '@/domain/notifications/notification-settings';
import { NOW, startFresh, state } from '../test-store';

startFresh();

/** The settings form with all switches on but these. */
function formWithout(...off: NotificationCategory[]) {
  // Builds a pair for each category, so the form names them all, as on or off.
  const switches = NOTIFICATION_CATEGORIES.map((category) => [category, !off.includes(category)]);
  return notificationSettingsFormSchema.parse({
    categories: Object.fromEntries(switches),
    shiftStartingLead: '2h',
    quietHours: { enabled: false, start: '22:00', end: '07:00' },
  });
}

test('saving the settings edits the retirement inputs only when their reminder changed', () => {
  // The reminder was never set, which counts as off. Saving it as off is no change, so the inputs
  // stay empty and get no stamp.
  state().applyNotificationSettings(formWithout('retirement_deadline', 'timesheet_due'));
  expect(state()).toMatchObject({ timesheetNudgesEnabled: false, retirementInputs: {} });
  expect(state().settingStamps).toEqual({});

  state().applyNotificationSettings(formWithout());
  expect(state()).toMatchObject({
    timesheetNudgesEnabled: true,
    retirementInputs: { remindDeadlines: true },
    settingStamps: { retirementInputs: NOW },
  });
});

test('the switches of other screens change the settings too', () => {
  state().setRetirementInputs({ ageAtYearEnd: 41 });
  // An age says nothing about reminders, so no category is written.
  expect(state().notificationPreferences.categories).toEqual({});
  state().setRetirementInputs({ remindDeadlines: true });
  state().setTimesheetNudgesEnabled(false);
  expect(state().notificationPreferences.categories).toEqual({
    retirement_deadline: true,
    timesheet_due: false,
  });
  expect(state().retirementInputs).toMatchObject({ ageAtYearEnd: 41, remindDeadlines: true });
});

test('what must not notify again is forgotten after 500 more', () => {
  const keys = Array.from({ length: 500 }, (_, number) => `key${number}`);
  state().suppressNotifications(keys);
  state().suppressNotifications(['key0', 'new']);
  // 500 keys and 'new' make 501, so the first one drops out. That is 'key0': sending it again did
  // not move it to the end.
  expect(state().notificationSuppressedKeys).toEqual([...keys.slice(1), 'new']);
});
