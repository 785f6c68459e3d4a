import { z } from 'zod';
import { dayCount } from '../dates/calendar-days';
import { TIME_OF_DAY_PATTERN } from '../dates/time-of-day';
import { hospitalState } from '../places/hospital-state';
import { UsStateSchema, type UsState } from '../places/us-states';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { FilledTextSchema } from '../values/filled-text';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { PayUnitSchema } from './pay-terms';
import { TrackedSchema } from './tracked';

export const OfferStatusSchema = z.enum(['open', 'accepted', 'declined']);
export type OfferStatus = z.infer<typeof OfferStatusSchema>;

/** Which costs the facility or agency pays. */
export const OfferCoverageSchema = storedObject({
  travel: z.boolean(),
  lodging: z.boolean(),
  rentalCar: z.boolean(),
  malpractice: z.boolean(),
});
export type OfferCoverage = z.infer<typeof OfferCoverageSchema>;

export const OfferTravelModeSchema = z.enum(['fly', 'drive']);
export type OfferTravelMode = z.infer<typeof OfferTravelModeSchema>;

export const OFFER_START_TIME_PATTERN = TIME_OF_DAY_PATTERN;

const QuotedCentsSchema = CentsSchema.nonnegative('Enter an amount of 0 or more.');

const OfferFieldsSchema = z.object({
  facility: z.string().trim().min(1, 'Add the facility name.'),
  agency: FilledTextSchema.optional(),
  location: FilledTextSchema.optional(),
  state: UsStateSchema.optional(),
  rateCents: CentsSchema.positive('Add the pay rate.'),
  /** What `rateCents` pays for. */
  unit: PayUnitSchema,
  startDate: DateKeySchema,
  /** The last day of the block. */
  endDate: DateKeySchema,
  shiftCount: z.int().min(1, 'Add at least one shift.').max(62, 'Enter up to 62 shifts.'),
  shiftHours: z.number().positive('Add the hours per shift.').max(48, 'Enter up to 48 hours.'),
  shiftStartTime: z.string().regex(OFFER_START_TIME_PATTERN, 'Use a 24-hour time, e.g. 07:00.'),
  /** Call or overtime hours in the whole block. */
  callHours: z.number().nonnegative('Enter call or overtime hours of 0 or more.').optional(),
  callRateCents: QuotedCentsSchema.optional(),
  stipendCents: QuotedCentsSchema.optional(),
  covered: OfferCoverageSchema,
  travelMode: OfferTravelModeSchema,
  /** One way, from home. */
  driveMiles: z.number().positive('Enter one-way miles above 0.').optional(),
  /** The round trip. */
  airfareCents: QuotedCentsSchema.optional(),
  lodgingNightlyCents: QuotedCentsSchema.optional(),
  rentalDailyCents: QuotedCentsSchema.optional(),
  /** For the whole block. */
  malpracticeCents: QuotedCentsSchema.optional(),
  notes: FilledTextSchema.optional(),
});
type OfferFields = z.infer<typeof OfferFieldsSchema>;

function checkBlock(offer: OfferFields, context: z.RefinementCtx): void {
  const report = (field: keyof OfferFields, message: string) =>
    context.addIssue({ code: 'custom', path: [field], message });
  if (offer.endDate < offer.startDate) {
    report('endDate', 'The last day must be on or after the first day.');
  } else if (offer.shiftCount > offerDays(offer)) {
    report('shiftCount', 'More shifts than days in the block.');
  }
}

/** A job offer that the user weighs against others. */
export const OfferSchema = TrackedSchema.extend({
  ...OfferFieldsSchema.shape,
  status: OfferStatusSchema,
  /** The assignment made when the offer was accepted. */
  assignmentId: IdSchema.optional(),
}).superRefine(checkBlock);
export type Offer = z.infer<typeof OfferSchema>;

/** An offer as the user enters it; without an id it is a new one. */
export const OfferInputSchema = OfferFieldsSchema.extend({
  id: IdSchema.optional(),
}).superRefine(checkBlock);
export type OfferInput = z.infer<typeof OfferInputSchema>;

/** The days of the block, the first and the last included. */
export function offerDays({ startDate, endDate }: Pick<Offer, 'startDate' | 'endDate'>): number {
  return Math.max(0, dayCount(startDate, endDate));
}

/** Where its own field says nothing, the city may tell. */
export function offerState(offer: Pick<Offer, 'state' | 'location'>): UsState | undefined {
  return hospitalState(offer);
}
