/*
 * Converts between the stored retirement figures and the texts the two retirement forms edit.
 * Reading goes from text to number and then through the stored field's own schema, so form and
 * storage share the same bounds. The defaults go the other way and pick out one year.
 */
import { z } from 'zod';
import { retirementInputsSchema, type RetirementInputs } from '@/domain/records/retirement-inputs';
import { retirementInputsOfYear } from '@/domain/tax/retirement-inputs-of-year';
import { moneyText, readMoneyText } from '@/ui/forms/money-text';
import { parseRateText } from '@/ui/forms/number-text';
import { parsedText } from '@/ui/forms/schema-fields';

/**
 * Taking the limits from the record's schema means that a changed bound applies here as well; only
 * the messages spell out the range and have to be kept in step.
 */
const stored = retirementInputsSchema.shape;

/** A text for a figure within the bounds of the stored field. */
function figureText(
  read: (text: string) => number | null | undefined,
  field: z.ZodType<number | undefined>,
  message: string,
) {
  // A text that can't be read becomes NaN, which Zod's number check refuses. A failed parse
  // carries no data, so unreadable and out-of-range texts both come out as undefined.
  return parsedText((text) => field.safeParse(read(text) ?? Number.NaN).data, message);
}

/** Nothing and $0.00 are the same, and an empty field shows both. */
const amountText = (field: z.ZodType<number | undefined>) =>
  figureText(readMoneyText, field, 'Enter an amount of 0 or more.').transform(
    (cents) => cents || undefined,
  );

/**
 * Digits only: "45" gives 45, while "45.5", "-3" and an empty text give undefined.
 */
const readAge = (text: string) => (/^\d+$/.test(text) ? Number(text) : undefined);
/**
 * Drops the first percent sign, so "35%" is parsed as "35".
 */
const readPercent = (text: string) => parseRateText(text.replace('%', ''));

export const retirementFormSchema = z.object({
  ageAtYearEnd: figureText(readAge, stored.ageAtYearEnd, 'Enter an age from 0 to 120.'),
  otherDeferralsCents: amountText(stored.otherDeferralsCents),
  w2SocialSecurityWagesCents: amountText(stored.w2SocialSecurityWagesCents),
  marginalRatePercent: figureText(
    readPercent,
    stored.marginalRatePercent,
    'Enter a rate from 0 to 70%.',
  ),
  deferralType: stored.deferralType.unwrap(),
});
export type RetirementForm = z.input<typeof retirementFormSchema>;

/**
 * The parameter hides the schema shape of the same name above. Amounts use || so that 0 shows as
 * an empty field, while age and rate use ?? and show a stored 0 as "0".
 */
export function retirementFormDefaults(stored: RetirementInputs, year: number): RetirementForm {
  const inputs = retirementInputsOfYear(stored, year);
  return {
    ageAtYearEnd: String(inputs.ageAtYearEnd ?? ''),
    otherDeferralsCents: moneyText(inputs.otherDeferralsCents || null),
    w2SocialSecurityWagesCents: moneyText(inputs.w2SocialSecurityWagesCents || null),
    marginalRatePercent: String(inputs.marginalRatePercent ?? ''),
    deferralType: inputs.deferralType ?? 'pre_tax',
  };
}

/** The user's own figure for what Schedule C comes to; below 0 for a loss. */
export const retirementNetProfitFormSchema = z.object({
  netProfitCents: parsedText(readMoneyText, 'Enter an amount, e.g. 250000 or -1200.'),
});
export type RetirementNetProfitForm = z.input<typeof retirementNetProfitFormSchema>;

export function retirementNetProfitFormDefaults(
  { netProfitOverrides }: RetirementInputs,
  year: number,
): RetirementNetProfitForm {
  // Here ?? keeps an entered profit of 0 apart from no entry, since 0 is a real override of the
  // estimate.
  return { netProfitCents: moneyText(netProfitOverrides?.[year] ?? null) };
}
