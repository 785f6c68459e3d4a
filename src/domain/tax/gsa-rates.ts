import { yearOf } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import { placeSegments, placeWords, stateFromLocation } from '../places/locations';
import type { UsState } from '../places/us-states';
import type { PerDiemSettings } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import { toCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';

// The daily allowance for meals and incidental expenses (M&IE) that the General Services
// Administration (GSA) sets for each fiscal year. A year runs from October to September and is
// named after the one it ends in.

/** What a day's allowance is made up of. */
export type MieTier = { breakfast: Cents; lunch: Cents; dinner: Cents; incidentals: Cents };

/** The years whose rates the app knows. */
export const GSA_FISCAL_YEARS: readonly number[] = [2026, 2027];
export const GSA_RATES_FISCAL_YEAR = 2027;

/** The parts of each daily amount. */
export const GSA_MIE_TIERS: Readonly<Record<Cents, MieTier>> = {
  6800: { breakfast: 1600, lunch: 1900, dinner: 2800, incidentals: 500 },
  7400: { breakfast: 1800, lunch: 2000, dinner: 3100, incidentals: 500 },
  8000: { breakfast: 2000, lunch: 2200, dinner: 3300, incidentals: 500 },
  8600: { breakfast: 2200, lunch: 2300, dinner: 3600, incidentals: 500 },
  9200: { breakfast: 2300, lunch: 2600, dinner: 3800, incidentals: 500 },
};

export const GSA_MIE_TIERS_BY_YEAR: Readonly<Record<number, typeof GSA_MIE_TIERS>> = {
  2026: GSA_MIE_TIERS,
  2027: GSA_MIE_TIERS,
};

/** The daily amount wherever no locality has one of its own. */
export const GSA_STANDARD_MIE_CENTS = 6800;
export const GSA_STANDARD_MIE_CENTS_BY_YEAR: Readonly<Record<number, Cents>> = {
  2026: 6800,
  2027: GSA_STANDARD_MIE_CENTS,
};

export type GsaLocality = {
  label: string;
  cities: readonly string[];
  state: UsState;
  mieCentsByYear: Readonly<Record<number, Cents>>;
};

const inBothYears = (cents: Cents) => ({ 2026: cents, 2027: cents });

export const GSA_LOCALITIES: readonly GsaLocality[] = [
  {
    label: 'New York City, NY',
    cities: [
      'new york',
      'new york city',
      'manhattan',
      'brooklyn',
      'bronx',
      'queens',
      'staten island',
    ],
    state: 'NY',
    mieCentsByYear: inBothYears(9200),
  },
  {
    label: 'Boston / Cambridge, MA',
    cities: ['boston', 'cambridge'],
    state: 'MA',
    mieCentsByYear: inBothYears(9200),
  },
  {
    label: 'San Francisco, CA',
    cities: ['san francisco'],
    state: 'CA',
    mieCentsByYear: inBothYears(9200),
  },
  {
    label: 'Seattle, WA',
    cities: ['seattle'],
    state: 'WA',
    mieCentsByYear: inBothYears(9200),
  },
  {
    label: 'Washington, DC',
    cities: ['washington'],
    state: 'DC',
    mieCentsByYear: inBothYears(9200),
  },
  {
    label: 'Chicago, IL',
    cities: ['chicago'],
    state: 'IL',
    mieCentsByYear: inBothYears(9200),
  },
  {
    label: 'Denver / Aurora, CO',
    cities: ['denver', 'aurora'],
    state: 'CO',
    mieCentsByYear: inBothYears(9200),
  },
  {
    label: 'Los Angeles, CA',
    cities: ['los angeles'],
    state: 'CA',
    mieCentsByYear: inBothYears(8600),
  },
  {
    label: 'San Diego, CA',
    cities: ['san diego'],
    state: 'CA',
    mieCentsByYear: inBothYears(8600),
  },
];

export function fiscalYearOf(date: DateKey): number {
  return yearOf(date) + (date.slice(5, 7) >= '10' ? 1 : 0);
}

/** The pieces of a range, one for each fiscal year; counted, as no date follows the end of 9999. */
export function fiscalYearSegments(from: DateKey, to: DateKey): DateRange[] {
  const [first, last] = [fiscalYearOf(from), fiscalYearOf(to)];
  const dateIn = (year: number, day: string) => `${String(year).padStart(4, '0')}-${day}`;
  return Array.from({ length: last - first + 1 }, (_, i) => ({
    from: i === 0 ? from : dateIn(first + i - 1, '10-01'),
    to: first + i === last ? to : dateIn(first + i, '09-30'),
  }));
}

/** The year whose rates hold on a date: its own, else the nearest that is known. */
export function gsaRatesYear(date?: DateKey): {
  travelFiscalYear: number;
  fiscalYear: number;
  isFallback: boolean;
} {
  const travelFiscalYear = date === undefined ? GSA_RATES_FISCAL_YEAR : fiscalYearOf(date);
  const isFallback = !GSA_FISCAL_YEARS.includes(travelFiscalYear);
  const nearest =
    travelFiscalYear > GSA_RATES_FISCAL_YEAR ? GSA_RATES_FISCAL_YEAR : GSA_FISCAL_YEARS[0]!;
  return { travelFiscalYear, fiscalYear: isFallback ? nearest : travelFiscalYear, isFallback };
}

/** Where an allowance is for: a hospital, or the place of an offer. */
export type PerDiemPlace = Pick<Hospital, 'location' | 'state'>;

/** The high-cost place that a location names beyond doubt. */
export function findGsaLocality({ location = '', state }: PerDiemPlace = {}):
  | GsaLocality
  | undefined {
  const words = placeWords(location);
  const ownState = state ?? stateFromLocation(location);
  const [found, ...others] = GSA_LOCALITIES.filter(
    (each) => each.state === ownState && each.cities.some((city) => words.includes(` ${city} `)),
  );
  if (!found || others.length > 0) return undefined;
  // "Boston Heights Clinic, Lowell" lies in Lowell.
  const segments = placeSegments(location);
  const isNamed = found.cities.some(
    (city) => words.endsWith(` ${city} `) || segments.includes(` ${city} `),
  );
  return isNamed ? found : undefined;
}

/** A daily amount, and where it comes from. */
export type MieRate = {
  dailyMieCents: Cents;
  source: 'manual' | 'gsa' | 'standard';
  label: string;
  /** Absent for an amount that the user set. */
  fiscalYear?: number;
  isFallbackYear?: boolean;
};

export function perDiemRate(
  settings?: PerDiemSettings,
  place?: PerDiemPlace,
  date?: DateKey,
): MieRate {
  if (settings?.dailyMieCents) {
    return { dailyMieCents: settings.dailyMieCents, source: 'manual', label: 'Custom rate' };
  }
  const { fiscalYear, isFallback: isFallbackYear } = gsaRatesYear(date);
  const found = findGsaLocality(place);
  const centsByYear = found?.mieCentsByYear ?? GSA_STANDARD_MIE_CENTS_BY_YEAR;
  const suffix = isFallbackYear ? ` (FY${fiscalYear} rates, latest published)` : '';
  return {
    dailyMieCents: centsByYear[fiscalYear] ?? GSA_STANDARD_MIE_CENTS,
    source: found ? 'gsa' : 'standard',
    label: `GSA · ${found?.label ?? 'Standard CONUS'}${suffix}`,
    fiscalYear,
    isFallbackYear,
  };
}

/** The parts of a daily amount; one that is no tier is split like the standard rate. */
export function mieBreakdown(dailyCents: Cents, fiscalYear = GSA_RATES_FISCAL_YEAR): MieTier {
  const tiers = GSA_MIE_TIERS_BY_YEAR[fiscalYear] ?? GSA_MIE_TIERS;
  const tier = tiers[dailyCents];
  if (tier) return tier;
  const standardCents = GSA_STANDARD_MIE_CENTS_BY_YEAR[fiscalYear] ?? GSA_STANDARD_MIE_CENTS;
  const standard = tiers[standardCents]!;
  const scaled = (cents: Cents) => toCents((cents * dailyCents) / standardCents);
  const breakfast = scaled(standard.breakfast);
  const lunch = scaled(standard.lunch);
  const dinner = scaled(standard.dinner);
  return { breakfast, lunch, dinner, incidentals: dailyCents - breakfast - lunch - dinner };
}
