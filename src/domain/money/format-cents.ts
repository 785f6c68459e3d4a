import type { Cents } from '../values/cents';
import { normalizeCurrency } from './currencies';

const amountFormatter = new Intl.NumberFormat('en-US', {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

// A formatter is slow to make on a phone, and a list of receipts shows many amounts.
const currencyFormatters = new Map<string, Intl.NumberFormat>();

function currencyFormatter(code: string): Intl.NumberFormat {
  let formatter = currencyFormatters.get(code);
  if (!formatter) {
    formatter = new Intl.NumberFormat('en-US', { style: 'currency', currency: code });
    currencyFormatters.set(code, formatter);
  }
  return formatter;
}

/** An amount as people read it: "$1,234.56", "-$5.00", "¥1,235". */
export function formatCents(cents: Cents, currency = 'USD'): string {
  const code = normalizeCurrency(currency);
  // The platform refuses any other text, and a stored receipt may hold one such as "EURO".
  if (!/^[A-Z]{3}$/.test(code)) return `${currency} ${format(amountFormatter, cents)}`;
  return format(currencyFormatter(code), cents);
}

function format(formatter: Intl.NumberFormat, cents: Cents): string {
  const text = formatter.format(cents / 100);
  // An amount that rounds to nothing is shown without a minus.
  return text.startsWith('-') && !/[1-9]/.test(text) ? formatter.format(0) : text;
}

/** An amount as files and report tables hold it: "1234.50". */
export function dollars(cents: Cents): string {
  return (cents / 100).toFixed(2);
}
