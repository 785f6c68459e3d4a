import { z } from 'zod';
import {
  QuietHoursSchema,
  ShiftStartingLeadSchema,
  type NotificationPreferences,
} from '../records/notification-preferences';
import {
  NOTIFICATION_CATEGORIES,
  NotificationCategorySchema,
  type NotificationCategory,
} from './notification-categories';

/** The values of the notification settings form, which sets every category. */
export const notificationSettingsFormSchema = z.object({
  categories: z.record(NotificationCategorySchema, z.boolean()),
  shiftStartingLead: ShiftStartingLeadSchema,
  quietHours: QuietHoursSchema,
});
export type NotificationSettingsForm = z.infer<typeof notificationSettingsFormSchema>;

export function withCategoryPreference(
  preferences: NotificationPreferences,
  category: NotificationCategory,
  enabled: boolean,
): NotificationPreferences {
  return { ...preferences, categories: { ...preferences.categories, [category]: enabled } };
}

export function notificationPreferencesFromForm(
  previous: NotificationPreferences,
  form: NotificationSettingsForm,
): NotificationPreferences {
  const categories: NotificationPreferences['categories'] = {};
  for (const category of NOTIFICATION_CATEGORIES) categories[category] = form.categories[category];
  return {
    ...previous,
    categories,
    shiftStartingLead: form.shiftStartingLead,
    quietHours: form.quietHours,
  };
}
