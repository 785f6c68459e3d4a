import { z } from 'zod';
import { retirementInputsSchema, type RetirementInputs } from '@/domain/records/retirement-inputs';
import type { Cents } from '@/domain/values/cents';
import { err, ok, type Result } from '@/domain/values/result';
import { moneyText, readMoneyText } from '@/ui/forms/money-text';
import { parseRateText } from '@/ui/forms/number-text';
import { parsedText } from '@/ui/forms/schema-fields';

// Each field is saved by itself once the user has left it.

const readAge = (text: string) => (/^\d+$/.test(text) ? Number(text) : undefined);
const readPercent = (text: string) => parseRateText(text.replace('%', ''));

export const retirementFormSchema = z.object({
  ageAtYearEnd: parsedText(readAge, 'age'),
  otherDeferralsCents: parsedText(readMoneyText, 'W-2 deferrals'),
  w2SocialSecurityWagesCents: parsedText(readMoneyText, 'W-2 Social Security wages'),
  marginalRatePercent: parsedText(readPercent, 'tax rate'),
  deferralType: retirementInputsSchema.shape.deferralType.unwrap(),
});
export type RetirementForm = z.input<typeof retirementFormSchema>;

export function retirementFormDefaults(inputs: RetirementInputs): RetirementForm {
  return {
    ageAtYearEnd: String(inputs.ageAtYearEnd ?? ''),
    otherDeferralsCents: moneyText(inputs.otherDeferralsCents || null),
    w2SocialSecurityWagesCents: moneyText(inputs.w2SocialSecurityWagesCents || null),
    marginalRatePercent: String(inputs.marginalRatePercent ?? ''),
    deferralType: inputs.deferralType ?? 'pre_tax',
  };
}

const NO_AMOUNT = 'Enter an amount of 0 or more.';

const FIELD_ERRORS = {
  ageAtYearEnd: 'Enter an age from 0 to 120.',
  otherDeferralsCents: NO_AMOUNT,
  w2SocialSecurityWagesCents: NO_AMOUNT,
  marginalRatePercent: 'Enter a rate from 0 to 70%.',
} as const;

/** What to save for the text of a field; nothing clears it. */
export function parseRetirementField(
  field: keyof typeof FIELD_ERRORS,
  text: string,
): Result<number | undefined> {
  const read = retirementFormSchema.shape[field].safeParse(text);
  const checked = retirementInputsSchema.shape[field].safeParse(read.data);
  return read.success && checked.success ? ok(checked.data) : err(FIELD_ERRORS[field]);
}

/** The user's own figure for what Schedule C comes to; below 0 for a loss. */
export const retirementNetProfitFormSchema = z.object({
  netProfitCents: parsedText(readMoneyText, 'Schedule C net'),
});
export type RetirementNetProfitForm = z.input<typeof retirementNetProfitFormSchema>;

export function retirementNetProfitFormDefaults(
  { netProfitOverrides }: RetirementInputs,
  year: number,
): RetirementNetProfitForm {
  return { netProfitCents: moneyText(netProfitOverrides?.[year] ?? null) };
}

export function parseRetirementNetProfit(text: string): Result<Cents | undefined> {
  const read = retirementNetProfitFormSchema.shape.netProfitCents.safeParse(text);
  return read.success ? ok(read.data) : err('Enter an amount, e.g. 250000 or -1200.');
}
