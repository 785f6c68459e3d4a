/*
 * Validates the tax-home fields and turns a stored home into the form's starting texts.
 */
import { z } from 'zod';
import type { TaxHome } from '@/domain/records/tax-settings';
import { optionalText, usStateText } from '@/ui/forms/schema-fields';

export const taxHomeFormSchema = z.object({
  address: optionalText,
  state: usStateText('Use a two-letter US state code, e.g. TX.'),
});
export type TaxHomeForm = z.input<typeof taxHomeFormSchema>;

export function taxHomeFormDefaults(taxHome: TaxHome): TaxHomeForm {
  // Both fields are text inputs, so a missing value becomes an empty string.
  return { address: taxHome.address ?? '', state: taxHome.state ?? '' };
}
