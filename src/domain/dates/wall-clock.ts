import type { DateKey } from '../values/date-key';
import { remembered } from '../values/remembered';
import { DAY_MS, MINUTE_MS } from './durations';

/** What a clock on the wall shows at an instant. */
export type WallClock = {
  date: DateKey;
  /** After local midnight. */
  minutes: number;
};

// Making a formatter is slow, and the events of a sync are read in one or two zones.
const formatters = new Map<string, Intl.DateTimeFormat>();

function formatterOf(timeZone: string): Intl.DateTimeFormat | undefined {
  let formatter = formatters.get(timeZone);
  if (!formatter) {
    try {
      formatter = new Intl.DateTimeFormat('en-US', {
        timeZone,
        year: 'numeric',
        month: '2-digit',
        day: '2-digit',
        hour: '2-digit',
        minute: '2-digit',
        hourCycle: 'h23',
      });
    } catch {
      return undefined;
    }
    formatters.set(timeZone, formatter);
  }
  return formatter;
}

/** The local time of an instant in a zone; without a usable zone, the time as it is written. */
export function localWallClock(instant: string, timeZone?: string): WallClock | undefined {
  const time = Date.parse(instant);
  const shown = timeZone === undefined ? undefined : wallClockAt(time, timeZone);
  return shown ?? writtenWallClock(instant);
}

/** What clocks show in a zone; nothing when the time or the zone is none. */
export function wallClockAt(time: number, timeZone: string): WallClock | undefined {
  const formatter = Number.isNaN(time) ? undefined : formatterOf(timeZone);
  if (!formatter) return undefined;
  const offset = steadyOffset(time, formatter);
  if (offset === undefined) return formattedClock(time, formatter);
  const wall = time + offset;
  return {
    date: new Date(wall).toISOString().slice(0, 10),
    minutes: Math.floor((wall % DAY_MS) / MINUTE_MS),
  };
}

function formattedClock(time: number, formatter: Intl.DateTimeFormat): WallClock {
  // US English writes "04/30/2024, 19:00". Some phones write midnight as 24:00.
  const [month = '', day = '', year = '', hour, minute] =
    formatter.format(time).match(/\d+/g) ?? [];
  return {
    date: `${year.padStart(4, '0')}-${month}-${day}`,
    minutes: (Number(hour) % 24) * 60 + Number(minute),
  };
}

/** No clock is changed twice within so long. */
const STEADY_MS = 14 * DAY_MS;

/** Before, some clocks differed from UTC by seconds, too. */
const WHOLE_MINUTES_SINCE = Date.UTC(1973, 0);
const LAST_YEAR = Date.UTC(9999, 0);

const knownOffsets = remembered((_formatter: Intl.DateTimeFormat) => new Map<number, number>());

/**
 * How far clocks are ahead of UTC, in milliseconds; nothing near a change. To format a time is slow,
 * above all on phones, and ten years of shifts are read at once: so only the ends of each fortnight
 * are formatted, and where they agree, what lies between them agrees, too.
 */
function steadyOffset(time: number, formatter: Intl.DateTimeFormat): number | undefined {
  if (time < WHOLE_MINUTES_SINCE || time >= LAST_YEAR) return undefined;
  const offsets = knownOffsets(formatter);
  const offsetAt = (end: number) => {
    let offset = offsets.get(end);
    if (offset === undefined) {
      const { date, minutes } = formattedClock(end, formatter);
      offset = Date.parse(date) + minutes * MINUTE_MS - end;
      offsets.set(end, offset);
    }
    return offset;
  };
  const start = Math.floor(time / STEADY_MS) * STEADY_MS;
  const offset = offsetAt(start);
  return offset === offsetAt(start + STEADY_MS) ? offset : undefined;
}

function writtenWallClock(text: string): WallClock | undefined {
  const written = /^(\d{4}-\d\d-\d\d)(?:T(\d\d):(\d\d))?/.exec(text);
  const [, date, hour = '0', minute = '0'] = written ?? [];
  return date === undefined ? undefined : { date, minutes: Number(hour) * 60 + Number(minute) };
}

/** `localWallClock` of instants that are written as real times: "T24:00" has no start hour. */
export function readableWallClock(instant: string, timeZone?: string): WallClock | undefined {
  if (Number.isNaN(Date.parse(instant))) return undefined;
  const [, hour = '0', minute = '0'] = /^\d{4}-\d\d-\d\dT(\d\d):(\d\d)/.exec(instant) ?? [];
  if (Number(hour) >= 24 || Number(minute) >= 60) return undefined;
  return localWallClock(instant, timeZone);
}
