import { toCents, type Cents } from '../values/cents';

/** Reads an amount as people type or paste it, or gives null. */
export function parseAmountToCents(text: string): Cents | null {
  const amount = text
    // Statements are often typeset with a true minus sign; without it a refund becomes a charge.
    .replaceAll('\u2212', '-')
    .replace(/[^\d.,-]/g, '')
    .replace(/,(?=\d{3}(\D|$))/g, '')
    .replace(',', '.');
  if (amount === '' || !/^-?\d*\.?\d{0,2}$/.test(amount)) return null;
  const cents = toCents(Number(amount) * 100);
  // Beyond that, no record could hold it.
  return Number.isSafeInteger(cents) ? cents : null;
}
