import { z } from 'zod';
import { storedObject } from '../values/stored-object';

/** Whether confident calendar shifts are added without review. */
export const CalendarAutoAddSettingsSchema = storedObject({
  enabled: z.boolean(),
  /** What the user said when the app offered to switch it on. */
  offerAnswer: z.enum(['accepted', 'declined']).optional(),
});
export type CalendarAutoAddSettings = z.infer<typeof CalendarAutoAddSettingsSchema>;

export const DEFAULT_CALENDAR_AUTO_ADD_SETTINGS: CalendarAutoAddSettings = { enabled: false };

/** The user's own rules for which calendar events can be shifts. */
export const ShiftFilterRulesSchema = storedObject({
  includeKeywords: z.array(z.string()),
  excludeKeywords: z.array(z.string()),
  /** Empty means every calendar. */
  calendarIds: z.array(z.string()),
  locationKeywords: z.array(z.string()),
  minDurationHours: z.number(),
  maxDurationHours: z.number(),
  /** Where older versions kept the setting `calendarAutoAdd`; loading moves it there. */
  autoAdd: CalendarAutoAddSettingsSchema.optional(),
});
export type ShiftFilterRules = z.infer<typeof ShiftFilterRulesSchema>;

/**
 * What is wrong with the shortest and longest shift taken together, in words for the user, who may
 * be asked for the shortest alone.
 */
export function durationRangeError(
  range: Pick<ShiftFilterRules, 'minDurationHours' | 'maxDurationHours'>,
): string | undefined {
  const { minDurationHours: shortest, maxDurationHours: longest } = range;
  const valid =
    Number.isFinite(shortest) && Number.isFinite(longest) && shortest >= 0 && shortest <= longest;
  return valid ? undefined : `The shortest shift must be between 0 and ${longest} hours.`;
}

/** The user's setting of what an event's free or busy state means for detection. */
export const EventAvailabilityRulesSchema = storedObject({ skipFreeEvents: z.boolean() });
export type EventAvailabilityRules = z.infer<typeof EventAvailabilityRulesSchema>;

export const DEFAULT_EVENT_AVAILABILITY_RULES: EventAvailabilityRules = { skipFreeEvents: false };
