import { z } from 'zod';
import type { Trip } from '@/domain/records/trip';
import { DateKeySchema, type DateKey } from '@/domain/values/date-key';
import { IdSchema } from '@/domain/values/id';
import { parseNumberText } from '@/ui/forms/number-text';
import { optionalText } from '@/ui/forms/schema-fields';

const filledText = (noun: string) => z.string().trim().min(1, noun);

/** The messages are nouns: the screen joins them to "Add from, to and miles to save." */
export const tripFormSchema = z.object({
  date: DateKeySchema,
  from: filledText('from'),
  to: filledText('to'),
  /** One way. */
  miles: z.string().transform((text, context) => {
    const miles = parseMiles(text);
    if (miles !== undefined) return miles;
    context.addIssue({ code: 'custom', message: 'miles' });
    return z.NEVER;
  }),
  roundTrip: z.boolean(),
  purpose: filledText('business purpose'),
  notes: optionalText,
  /** Null for no shift. Until the user has chosen, the shift that the app suggests holds. */
  shiftChoice: IdSchema.nullish(),
});
export type TripForm = z.input<typeof tripFormSchema>;

/** A longer way is a slip of the finger, and would be deducted. */
const MOST_MILES = 10_000;

/** Nothing for a text that is no distance. */
export function parseMiles(text: string): number | undefined {
  const miles = parseNumberText(text);
  return miles !== undefined && miles > 0 && miles <= MOST_MILES ? miles : undefined;
}

export function tripFormDefaults(trip: Trip | undefined, date: DateKey): TripForm {
  return {
    date: trip?.date ?? date,
    from: trip?.from ?? '',
    to: trip?.to ?? '',
    miles: String(trip?.miles ?? ''),
    roundTrip: trip?.roundTrip ?? false,
    purpose: trip?.purpose ?? '',
    notes: trip?.notes ?? '',
    shiftChoice: trip ? (trip.shiftId ?? null) : undefined,
  };
}
