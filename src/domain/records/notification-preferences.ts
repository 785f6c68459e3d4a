import { z } from 'zod';
import { TimeOfDaySchema } from '../dates/time-of-day';
import { NOTIFICATION_CATEGORIES } from '../notifications/notification-categories';
import { storedByName, storedObject } from '../values/stored-object';

/** When alerts wait. A start after the end spans midnight; equal times mean no quiet time. */
export const QuietHoursSchema = storedObject({
  enabled: z.boolean(),
  start: TimeOfDaySchema,
  end: TimeOfDaySchema,
});
export type QuietHours = z.infer<typeof QuietHoursSchema>;

export const SHIFT_STARTING_LEADS = ['1h', '2h', '12h', 'night_before'] as const;

/** How long before a shift its reminder comes. */
export const ShiftStartingLeadSchema = z.enum(SHIFT_STARTING_LEADS);
export type ShiftStartingLead = z.infer<typeof ShiftStartingLeadSchema>;

/** What the user chose about notifications. What is absent takes its default. */
export const NotificationPreferencesSchema = storedObject({
  categories: storedByName(NOTIFICATION_CATEGORIES, z.boolean()),
  quietHours: QuietHoursSchema.optional(),
  /** The most alerts in a day. */
  dailyCap: z.int().min(1).max(50).optional(),
  shiftStartingLead: ShiftStartingLeadSchema.optional(),
});
export type NotificationPreferences = z.infer<typeof NotificationPreferencesSchema>;

export const DEFAULT_NOTIFICATION_PREFERENCES: NotificationPreferences = { categories: {} };
