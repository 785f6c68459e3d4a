const FREQUENCIES = ['HOURLY', 'DAILY', 'WEEKLY', 'MONTHLY', 'YEARLY'] as const;
const WEEKDAYS = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA'];

export type WeekdayPick = {
  weekday: number;
  /** The so many-th of its month or year, from the end when negative; 0 for each of them. */
  nth: number;
};

/** How an event repeats. An absent list picks what the event's start says. */
export type RecurrenceRule = {
  frequency: (typeof FREQUENCIES)[number];
  interval: number;
  count?: number;
  /** As written: a day, or a time. */
  until?: string;
  weekStart: number;
  weekdays?: WeekdayPick[];
  months?: number[];
  monthDays?: number[];
  yearDays?: number[];
  weeks?: number[];
  hours?: number[];
  minutes?: number[];
  seconds?: number[];
  /** Which of a period's occurrences count. */
  positions?: number[];
};

/** The largest number that a list may hold, and whether it may count from the end. */
const LISTS = {
  BYMONTH: { field: 'months', least: 1, most: 12 },
  BYMONTHDAY: { field: 'monthDays', least: 1, most: 31, fromEnd: true },
  BYYEARDAY: { field: 'yearDays', least: 1, most: 366, fromEnd: true },
  BYWEEKNO: { field: 'weeks', least: 1, most: 53, fromEnd: true },
  BYSETPOS: { field: 'positions', least: 1, most: 366, fromEnd: true },
  BYHOUR: { field: 'hours', least: 0, most: 23 },
  BYMINUTE: { field: 'minutes', least: 0, most: 59 },
  BYSECOND: { field: 'seconds', least: 0, most: 59 },
} as const;

/** No shift begins more often. */
const MAX_TIMES_A_DAY = 96;

/** Reads "FREQ=WEEKLY;BYDAY=MO,WE"; nothing for a rule that can't be followed to the letter. */
export function parseRecurrenceRule(text: string): RecurrenceRule | undefined {
  const parts = new Map<string, string>();
  for (const part of text.trim().toUpperCase().split(';')) {
    const [name = '', value = ''] = part.split('=');
    if (name !== '' && !name.startsWith('X-')) parts.set(name, value);
  }
  const take = (name: string) => {
    const value = parts.get(name);
    parts.delete(name);
    return value;
  };

  const frequency = FREQUENCIES.find((each) => each === parts.get('FREQ'));
  take('FREQ');
  const interval = wholeNumber(take('INTERVAL') ?? '1', 1, 10_000);
  const count = take('COUNT');
  const weekStart = WEEKDAYS.indexOf(take('WKST') ?? 'MO');
  const until = take('UNTIL');
  if (!frequency || !interval || weekStart === -1) return undefined;
  const rule: RecurrenceRule = { frequency, interval, weekStart, ...(until && { until }) };
  if (count !== undefined) {
    rule.count = wholeNumber(count, 1, 9_999_999);
    if (rule.count === undefined) return undefined;
  }

  const byDay = take('BYDAY');
  if (byDay !== undefined) {
    const weekdays = listOnce(byDay).map(weekdayPick);
    if (!weekdays.every((pick) => pick !== undefined)) return undefined;
    rule.weekdays = weekdays;
  }
  for (const [name, { field, least, most, ...rest }] of Object.entries(LISTS)) {
    const list = take(name);
    const numbers =
      list === undefined
        ? undefined
        : listOnce(list).map((each) => wholeNumber(each, least, most, 'fromEnd' in rest));
    if (numbers?.some((number) => number === undefined)) return undefined;
    if (numbers) rule[field] = (numbers as number[]).sort((a, b) => a - b);
  }
  const { hours = [0], minutes = [0], seconds = [0] } = rule;
  const timesADay = hours.length * minutes.length * seconds.length;
  return parts.size === 0 && timesADay <= MAX_TIMES_A_DAY ? rule : undefined;
}

/** A hostile feed names one day a million times, and each would be looked for on every day. */
function listOnce(list: string): string[] {
  return [...new Set(list.split(','))];
}

function wholeNumber(
  text: string,
  least: number,
  most: number,
  fromEnd = false,
): number | undefined {
  const number = /^[+-]?\d{1,7}$/.test(text) ? Number(text) : Number.NaN;
  const size = fromEnd ? Math.abs(number) : number;
  return size >= least && size <= most ? number : undefined;
}

function weekdayPick(text: string): WeekdayPick | undefined {
  const [, nth = '0', name = ''] = /^([+-]?\d{1,2})?([A-Z]{2})$/.exec(text.trim()) ?? [];
  const weekday = WEEKDAYS.indexOf(name);
  return weekday === -1 ? undefined : { weekday, nth: Number(nth) };
}
