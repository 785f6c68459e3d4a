/*
 * Turns the time off form into a validated record input, and a stored block back into form values.
 * The parsed fields are piped through the record's own schema, so its rules apply to the form as
 * well.
 */
import { z } from 'zod';
import {
  TimeOffInputSchema,
  TimeOffKindSchema,
  type TimeOff,
  type TimeOffInput,
} from '@/domain/records/time-off';
import { DateKeySchema, type DateKey } from '@/domain/values/date-key';
import { optionalText } from '@/ui/forms/schema-fields';

export const timeOffFormSchema = z
  .object({
    kind: TimeOffKindSchema,
    from: DateKeySchema,
    to: DateKeySchema,
    note: optionalText,
  })
  .transform((form): TimeOffInput => form)
  .pipe(TimeOffInputSchema);

export type TimeOffForm = z.input<typeof timeOffFormSchema>;

/**
 * Without a block both days are today, so a new one starts as a single day.
 */
export function timeOffFormDefaults(block: TimeOff | undefined, today: DateKey): TimeOffForm {
  const { kind = 'vacation', from = today, to = today, note = '' } = block ?? {};
  return { kind, from, to, note };
}
