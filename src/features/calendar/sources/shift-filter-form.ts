/*
 * Defines what the shift filter form accepts and turns the stored rules into the values it starts
 * from. Hours are text while they are edited and numbers once parsed, so the defaults write out as
 * text what the schema reads back.
 */
import { z } from 'zod';
import {
  DEFAULT_EVENT_AVAILABILITY_RULES,
  durationRangeError,
  EventAvailabilityRulesSchema,
  ShiftFilterRulesSchema,
  type EventAvailabilityRules,
  type ShiftFilterRules,
} from '@/domain/records/shift-filter';
import { numberText } from '@/ui/forms/number-text';

const HOURS = 'Enter hours between 0 and 72.';

/**
 * Taken from the schema of the stored rules, so the form can't accept keywords that the record
 * would refuse.
 */
const { includeKeywords, excludeKeywords, locationKeywords } = ShiftFilterRulesSchema.shape;

/** The user's own rules for which calendar events can be shifts. */
export const shiftFilterFormSchema = z
  .object({
    includeKeywords,
    excludeKeywords,
    locationKeywords,
    minDurationHours: numberText({ min: 0, max: 72, blank: 0 }, HOURS),
    maxDurationHours: numberText({ min: 0, max: 72, blank: 24 }, HOURS),
    skipFreeEvents: EventAvailabilityRulesSchema.shape.skipFreeEvents,
  })
  .superRefine((rules, context) => {
    // Works on the parsed numbers. 12 and 8 each pass alone but fail as a pair, and a form needs
    // one field to show that on: the maximum.
    const message = durationRangeError(rules);
    if (message) context.addIssue({ code: 'custom', path: ['maxDurationHours'], message });
  });

/**
 * Returns the input type of the schema, not its output: a stored 8 becomes "8".
 */
export function shiftFilterFormDefaults(
  rules: ShiftFilterRules,
  { skipFreeEvents }: EventAvailabilityRules = DEFAULT_EVENT_AVAILABILITY_RULES,
): z.input<typeof shiftFilterFormSchema> {
  return {
    includeKeywords: rules.includeKeywords,
    excludeKeywords: rules.excludeKeywords,
    locationKeywords: rules.locationKeywords,
    minDurationHours: String(rules.minDurationHours),
    maxDurationHours: String(rules.maxDurationHours),
    skipFreeEvents,
  };
}
