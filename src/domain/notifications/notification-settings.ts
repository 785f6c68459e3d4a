/*
 * Fills the gaps in the stored notification choices, which may name some categories only, and
 * turns a submitted settings form back into a stored record. Reading goes from the stored record
 * through the resolver to the effective preferences, from which a plan and the form take their
 * values. Saving lays the form's fields over the previous record. The functions return new objects
 * and leave their arguments unchanged.
 */
import { z } from 'zod';
import {
  QuietHoursSchema,
  ShiftStartingLeadSchema,
  type NotificationPreferences,
  type QuietHours,
  type ShiftStartingLead,
} from '../records/notification-preferences';
import type { RetirementInputs } from '../records/retirement-inputs';
import {
  NOTIFICATION_CATEGORIES,
  NOTIFICATION_CATEGORY_INFO,
  NotificationCategorySchema,
  type NotificationCategory,
} from './notification-categories';

export const DEFAULT_QUIET_HOURS: QuietHours = { enabled: false, start: '22:00', end: '07:00' };
/**
 * Counted for each day. Alerts of a critical category use up room too, but still come when none is
 * left.
 */
export const DEFAULT_DAILY_CAP = 8;
export const DEFAULT_SHIFT_STARTING_LEAD: ShiftStartingLead = '2h';

export const SHIFT_STARTING_LEAD_LABELS: Readonly<Record<ShiftStartingLead, string>> = {
  '1h': '1 hour before',
  '2h': '2 hours before',
  '12h': '12 hours before',
  night_before: 'Night before, 8pm',
};

type CategorySwitches = Record<NotificationCategory, boolean>;

/** What holds now: the user's choices, and the defaults for the rest. */
export type EffectivePreferences = Required<NotificationPreferences> & {
  /**
   * `Required` reaches the top level only, so without this line a category could still be missing.
   */
  categories: CategorySwitches;
};

function switches(isOn: (category: NotificationCategory) => boolean): CategorySwitches {
  const entries = NOTIFICATION_CATEGORIES.map((category) => [category, isOn(category)]);
  // The cast is needed because `Object.fromEntries` forgets the key type. It holds as long as the
  // list names every category.
  return Object.fromEntries(entries) as CategorySwitches;
}

/** An override can switch a category off, never on. */
export function resolveNotificationPreferences(
  stored?: NotificationPreferences,
  overrides: Partial<CategorySwitches> = {},
): EffectivePreferences {
  // `??` below replaces what is absent, not what is falsy: a stored `false` stays off, and a cap
  // of 0 stays 0.
  const { categories = {}, quietHours, dailyCap, shiftStartingLead } = stored ?? {};
  return {
    categories: switches(
      (category) =>
        (categories[category] ?? NOTIFICATION_CATEGORY_INFO[category].defaultEnabled) &&
        overrides[category] !== false,
    ),
    quietHours: quietHours ?? DEFAULT_QUIET_HOURS,
    dailyCap: dailyCap ?? DEFAULT_DAILY_CAP,
    shiftStartingLead: shiftStartingLead ?? DEFAULT_SHIFT_STARTING_LEAD,
  };
}

/** The preferences of the stored state. Two of their switches stand on other screens too. */
export function notificationPreferencesOf({
  notificationPreferences,
  timesheetNudgesEnabled,
  retirementInputs,
}: {
  readonly notificationPreferences: NotificationPreferences;
  readonly timesheetNudgesEnabled: boolean;
  readonly retirementInputs: RetirementInputs;
}): EffectivePreferences {
  const preferences = resolveNotificationPreferences(notificationPreferences, {
    timesheet_due: timesheetNudgesEnabled,
  });
  // This one may have been switched on another phone, of which the stored category knows nothing.
  const retirement_deadline = retirementInputs.remindDeadlines === true;
  // Placed after the spread, this value wins over the stored category in both directions, whereas
  // the timesheet override above can only switch off.
  return { ...preferences, categories: { ...preferences.categories, retirement_deadline } };
}

/** The values of the notification settings form, which sets every category. */
export const notificationSettingsFormSchema = z.object({
  categories: z.record(NotificationCategorySchema, z.boolean()),
  shiftStartingLead: ShiftStartingLeadSchema,
  quietHours: QuietHoursSchema,
});
export type NotificationSettingsForm = z.infer<typeof notificationSettingsFormSchema>;

export function notificationSettingsFormValues({
  categories,
  shiftStartingLead,
  quietHours,
}: EffectivePreferences): NotificationSettingsForm {
  return { categories, shiftStartingLead, quietHours };
}

/**
 * Categories not yet named stay absent, so they go on following their defaults.
 */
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
  // The previous record comes first: it brings the daily cap, which the form lacks, while its
  // categories are replaced as a whole.
  return {
    ...previous,
    categories: switches((category) => form.categories[category]),
    shiftStartingLead: form.shiftStartingLead,
    quietHours: form.quietHours,
  };
}
