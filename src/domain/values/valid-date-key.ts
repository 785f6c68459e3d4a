const DATE_KEY_FORM = /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/;

/** Dates found valid so far: loading and long lists ask for the same few thousand every time. */
const validKeys = new Set<string>();

/** Whether the text is a date of the calendar, written as "YYYY-MM-DD". */
export function isValidDateKey(text: string): boolean {
  if (validKeys.has(text)) return true;
  if (!DATE_KEY_FORM.test(text)) return false;
  const time = Date.parse(text);
  // The parser carries 30 February over into March, so the date must read back as it was written.
  if (Number.isNaN(time) || !new Date(time).toISOString().startsWith(text)) return false;
  validKeys.add(text);
  return true;
}
