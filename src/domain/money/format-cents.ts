import type { Cents } from '../values/cents';
import { normalizeCurrency } from './currencies';

// A formatter is slow to make on a phone, and a list of receipts shows many amounts.
const formatters = new Map<string, Intl.NumberFormat>();

/** Stands for an amount without a currency. */
const PLAIN = 'plain';

function formatterFor(code: string): Intl.NumberFormat {
  let formatter = formatters.get(code);
  if (!formatter) {
    formatter = new Intl.NumberFormat(
      'en-US',
      code === PLAIN
        ? { minimumFractionDigits: 2, maximumFractionDigits: 2 }
        : { style: 'currency', currency: code },
    );
    formatters.set(code, formatter);
  }
  return formatter;
}

/** An amount as people read it: "$1,234.56", "-$5.00", "¥1,235". */
export function formatCents(cents: Cents, currency = 'USD'): string {
  const code = normalizeCurrency(currency);
  // The platform refuses any other text, and a stored receipt may hold one such as "EURO".
  if (!/^[A-Z]{3}$/.test(code)) return `${currency} ${format(formatterFor(PLAIN), cents)}`;
  return format(formatterFor(code), cents);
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
