import { z } from 'zod';
import { addDays } from '@/domain/dates/calendar-days';
import { parseUsState } from '@/domain/places/locations';
import {
  OfferCoverageSchema,
  OfferInputSchema,
  OfferTravelModeSchema,
  type Offer,
} from '@/domain/records/offer';
import { PayUnitSchema } from '@/domain/records/pay-terms';
import { CentsSchema, type Cents } from '@/domain/values/cents';
import { DateKeySchema, type DateKey } from '@/domain/values/date-key';
import { parseNumberText } from '@/ui/forms/number-text';

const fieldsSchema = z.object({
  facility: z.string(),
  agency: z.string(),
  location: z.string(),
  state: z.string(),
  rateCents: CentsSchema.nullable(),
  unit: PayUnitSchema,
  startDate: DateKeySchema,
  endDate: DateKeySchema,
  shiftCount: z.string(),
  shiftHours: z.string(),
  shiftStartTime: z.string(),
  callHours: z.string(),
  callRateCents: CentsSchema.nullable(),
  stipendCents: CentsSchema.nullable(),
  covered: OfferCoverageSchema,
  travelMode: OfferTravelModeSchema,
  driveMiles: z.string(),
  airfareCents: CentsSchema.nullable(),
  lodgingNightlyCents: CentsSchema.nullable(),
  rentalDailyCents: CentsSchema.nullable(),
  malpracticeCents: CentsSchema.nullable(),
  notes: z.string(),
});
export type OfferForm = z.input<typeof fieldsSchema>;

/** For a text that can't be read at all; the record's own messages tell of one that doesn't fit. */
const UNREADABLE: Readonly<Record<string, string>> = {
  state: 'Use a two-letter US state code, e.g. TX.',
  shiftCount: 'Enter the number of shifts as a whole number.',
  shiftHours: 'Enter the hours per shift as a number.',
  callHours: 'Enter call or overtime hours as a number.',
  driveMiles: 'Enter the one-way miles as a number.',
};

/** Every field is checked by the rules of the record, so that no offer is saved that breaks one. */
export const offerFormSchema = fieldsSchema.transform((form, context) => {
  const input = OfferInputSchema.safeParse(offerInputFromForm(form), {
    error: ({ path = [] }) => UNREADABLE[String(path[0])],
  });
  if (input.success) return input.data;
  for (const { path, message } of input.error.issues) {
    context.addIssue({ code: 'custom', path, message });
  }
  return z.NEVER;
});

/** What the form says, without what it doesn't ask for as it stands. */
function offerInputFromForm(form: z.output<typeof fieldsSchema>) {
  const { covered, travelMode, state, callHours, callRateCents } = form;
  const flies = travelMode === 'fly';
  const quote = (isAsked: boolean, cents: Cents | null) => (isAsked ? amount(cents) : undefined);
  return {
    ...form,
    agency: text(form.agency),
    location: text(form.location),
    state: parseUsState(state) ?? text(state),
    rateCents: form.rateCents ?? 0,
    shiftCount: number(form.shiftCount) ?? 0,
    shiftHours: number(form.shiftHours) ?? 0,
    shiftStartTime: form.shiftStartTime.trim(),
    callHours: number(callHours),
    // The agreed rate stays without hours. One that is wrong could then be seen nowhere.
    callRateCents: quote(text(callHours) !== undefined || (callRateCents ?? 0) > 0, callRateCents),
    stipendCents: amount(form.stipendCents),
    driveMiles: flies || covered.travel ? undefined : number(form.driveMiles),
    airfareCents: quote(flies && !covered.travel, form.airfareCents),
    lodgingNightlyCents: quote(!covered.lodging, form.lodgingNightlyCents),
    rentalDailyCents: quote(flies && !covered.rentalCar, form.rentalDailyCents),
    malpracticeCents: quote(!covered.malpractice, form.malpracticeCents),
    notes: text(form.notes),
  };
}

const text = (typed: string): string | undefined => typed.trim() || undefined;

const amount = (cents: Cents | null): Cents | undefined => cents ?? undefined;

/** An empty text is none. One that can't be read is no number, or it would pass for an empty one. */
function number(typed: string): number | undefined {
  return text(typed) === undefined ? undefined : (parseNumberText(typed) ?? Number.NaN);
}

/** A new offer begins in a month and lasts two weeks. */
export function offerFormDefaults(offer: Offer | undefined, today: DateKey): OfferForm {
  const startDate = offer?.startDate ?? addDays(today, 30);
  return {
    facility: offer?.facility ?? '',
    agency: offer?.agency ?? '',
    location: offer?.location ?? '',
    state: offer?.state ?? '',
    rateCents: offer?.rateCents ?? null,
    unit: offer?.unit ?? 'hour',
    startDate,
    endDate: offer?.endDate ?? addDays(startDate, 13),
    shiftCount: String(offer?.shiftCount ?? 7),
    shiftHours: String(offer?.shiftHours ?? 12),
    shiftStartTime: offer?.shiftStartTime ?? '07:00',
    callHours: String(offer?.callHours ?? ''),
    callRateCents: offer?.callRateCents ?? null,
    stipendCents: offer?.stipendCents ?? null,
    covered: offer?.covered ?? { travel: true, lodging: true, rentalCar: true, malpractice: true },
    travelMode: offer?.travelMode ?? 'fly',
    driveMiles: String(offer?.driveMiles ?? ''),
    airfareCents: offer?.airfareCents ?? null,
    lodgingNightlyCents: offer?.lodgingNightlyCents ?? null,
    rentalDailyCents: offer?.rentalDailyCents ?? null,
    malpracticeCents: offer?.malpracticeCents ?? null,
    notes: offer?.notes ?? '',
  };
}
