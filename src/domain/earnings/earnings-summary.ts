import { hospitalOfShift } from '../assignments/shift-hospital';
import type { WorkRecords } from '../billing/assignment-work';
import {
  countedDay,
  unansweredCounts,
  unansweredWithin,
  type UnansweredCounts,
} from '../billing/counted-shifts';
import { payerKey, payerLabel, payersByAssignment } from '../billing/payers';
import {
  allDayCount,
  periodShifts,
  unpricedCounts,
  workedHours,
  type PricedShift,
  type UnpricedCounts,
} from '../billing/priced-shifts';
import { daysBetween, isWithin } from '../dates/calendar-days';
import { monthTitle } from '../dates/format-dates';
import type { Period } from '../dates/periods';
import type { CurrencyConversion } from '../money/currency-conversion';
import { sumCents } from '../money/sums';
import { NOT_TAX_ADVICE } from '../printing/disclaimers';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { shiftInstants } from '../shifts/shift-days';
import {
  conversionOf,
  costsOfShifts,
  costsWithin,
  totalOf,
  type CostRecords,
  type Costs,
} from '../tax/own-costs';
import { compareNames, compareText } from '../text/compare-text';
import { joinAnd, plural } from '../text/phrases';
import { appendTo } from '../values/append-to';
import { toCents, type Cents } from '../values/cents';
import { findById } from '../values/find-by-id';
import { roundToTenth } from '../values/rounding';
import type { Timestamp } from '../values/timestamp';

// What the work of a period brought, after what it cost: by hospital or by payer, and by month.

export const EARNINGS_DISCLAIMER = `${NOT_TAX_ADVICE} Gross is estimated from each assignment's pay rate and shift times. Expenses are the business costs you bear: tax-deductible receipts plus reimbursable ones not yet paid back. Per hospital, only receipts matched to that hospital's shifts count. Foreign-currency receipts are converted to USD at the rates you enter on the tax summary; receipts without a rate for their year are left out of the totals until you enter one.`;

export type EarningsInputs = WorkRecords & CostRecords;

/** By the hospital or by who pays for the work there. */
export type EarningsGrouping = 'hospital' | 'agency';

export type EarningsTotals = UnpricedCounts & {
  shifts: number;
  hours: number;
  grossCents: Cents;
  /** Of the receipts that the shifts hold, whatever their dates. */
  expensesCents: Cents;
  netCents: Cents;
  /** Null where the hours of a paid shift aren't known. */
  effectiveHourlyCents: Cents | null;
};

export type FacilityEarnings = EarningsTotals & {
  key: string;
  label: string;
  detail?: string;
  /** From sending an invoice to its money; null while none of the period is paid. */
  averageDaysToPay: number | null;
};

export type MonthEarnings = {
  /** "2026-03" */
  month: string;
  label: string;
  shifts: number;
  hours: number;
  grossCents: Cents;
};

export type EarningsSummary = CurrencyConversion & {
  period: Period;
  grouping: EarningsGrouping;
  /** What brought most comes first. */
  rows: FacilityEarnings[];
  months: MonthEarnings[];
  busiestMonth: MonthEarnings | null;
  topEarningMonth: MonthEarnings | null;
  totals: EarningsTotals;
  /** The shifts that add nothing to the hours. */
  allDayShifts: number;
  /** Of those that would be over. */
  unanswered: UnansweredCounts;
  generatedAt: Timestamp;
};

export function buildEarningsSummary(
  period: Period,
  grouping: EarningsGrouping,
  records: EarningsInputs,
  generatedAt: Timestamp,
): EarningsSummary {
  const now = Date.parse(generatedAt);
  const { worked } = periodShifts(period, records, now);
  const isOver = (shift: Shift) => shiftInstants(shift).end <= now;
  const groups = groupsOf(period, grouping, worked, records).map((group) => {
    const costs = costsOfShifts(
      group.work.map(({ shift }) => shift),
      records,
    );
    return { costs, row: earningsRow(group, totalOf(costs.costs)) };
  });
  const rows = groups.map(({ row }) => row);
  const months = toMonths(worked, records);
  return {
    period,
    grouping,
    rows: rows.sort((a, b) => b.netCents - a.netCents || compareNames(a.label, b.label)),
    months,
    busiestMonth: highest(months, ({ hours }) => hours),
    topEarningMonth: highest(months, ({ grossCents }) => grossCents),
    totals: earningsOf(worked, sumCents(rows.map(({ expensesCents }) => expensesCents))),
    allDayShifts: allDayCount(worked),
    unanswered: unansweredCounts(unansweredWithin(period, records), isOver),
    ...conversionOf(
      groups.map(({ costs }) => costs),
      records.rates,
    ),
    generatedAt,
  };
}

/** The currencies of what the user carries of a period's receipts, whether a shift holds them or not. */
export function periodExpenseCurrencies(period: Period, records: EarningsInputs): string[] {
  return conversionOf([costsWithin(period, records)], records.rates).currencies;
}

/** What is left of a period's pay after all that the user spent in it, for whichever shift. */
export function netAfterAllCosts(grossCents: Cents, { costs }: Costs): Cents {
  return grossCents - totalOf(costs);
}

export function isEarningsSummaryEmpty({ rows }: EarningsSummary): boolean {
  return rows.length === 0;
}

/** A shift, or the paid invoices of an assignment, with where they belong. */
type Entry = {
  assignment?: Assignment;
  hospital?: Hospital;
  work: PricedShift[];
  daysToPay: number[];
};

type Named = Pick<FacilityEarnings, 'key' | 'label' | 'detail'>;
type Group = Named & Pick<Entry, 'work' | 'daysToPay'>;

function groupsOf(
  period: Period,
  grouping: EarningsGrouping,
  worked: readonly PricedShift[],
  records: EarningsInputs,
): Group[] {
  const { assignments, hospitals } = records;
  const ofShifts = worked.map((each): Entry => {
    const hospital = hospitalOfShift(each.shift, records);
    return { assignment: each.assignment, hospital, work: [each], daysToPay: [] };
  });
  const ofInvoices = assignments.map((assignment): Entry => {
    const hospital = findById(hospitals, assignment.hospitalId);
    return { assignment, hospital, work: [], daysToPay: daysToPay(assignment, period) };
  });

  const payerOf = payerNames(records);
  const nameOf = grouping === 'hospital' ? hospitalName : payerOf;
  const entries = new Map<string, Entry[]>();
  for (const entry of [...ofShifts, ...ofInvoices.filter((each) => each.daysToPay.length > 0)]) {
    appendTo(entries, nameOf(entry).key, entry);
  }
  return [...entries.values()].map((own) => ({
    ...(grouping === 'agency' ? hospitalCount(own) : agenciesOf(own, payerOf)),
    ...nameOf(own[0]!),
    work: own.flatMap(({ work }) => work),
    daysToPay: own.flatMap((each) => each.daysToPay),
  }));
}

const NO_HOSPITAL = 'No hospital';

function hospitalName({ hospital }: Entry): Named {
  if (!hospital) return { key: 'none', label: NO_HOSPITAL };
  return { key: hospital.id, label: hospital.name };
}

/** Those that paid for this work: the hospital may have another one by now. */
function agenciesOf(
  entries: readonly Entry[],
  payerOf: (entry: Entry) => Named,
): Pick<Named, 'detail'> {
  const { hospital } = entries[0]!;
  const payers = new Set(entries.map((entry) => payerOf(entry).label));
  const agencies = [...payers].filter((payer) => hospital && payer !== hospital.name);
  return agencies.length > 0 ? { detail: joinAnd(agencies) } : {};
}

/** Who pays for work, also where it has no assignment, in the spelling that other screens show. */
function payerNames(records: EarningsInputs): (entry: Entry) => Named {
  const payers = payersByAssignment(records);
  const names = new Map([...payers.values()].map(({ key, name }) => [key, name]));
  return ({ assignment, hospital }) => {
    // An assignment that names no payer can have shifts at a hospital of another agency.
    const label = assignment || hospital ? payerLabel(assignment ?? {}, hospital) : NO_HOSPITAL;
    const key = payerKey(label);
    return { key: `payer:${key}`, label: names.get(key) ?? label };
  };
}

function hospitalCount(entries: readonly Entry[]): Pick<Named, 'detail'> {
  const ids = new Set(entries.flatMap(({ hospital }) => hospital?.id ?? []));
  return ids.size > 0 ? { detail: plural(ids.size, 'hospital') } : {};
}

/** For each invoice that was sent in the period and is paid, whenever that was. */
function daysToPay({ invoices = [] }: Assignment, { from, to }: Period): number[] {
  return invoices.flatMap(({ sentOn, paidOn }) =>
    paidOn && isWithin(sentOn, from, to) ? [Math.max(0, daysBetween(sentOn, paidOn))] : [],
  );
}

function earningsRow(
  { work, daysToPay: days, ...named }: Group,
  expenses: Cents,
): FacilityEarnings {
  const average = days.reduce((sum, each) => sum + each, 0) / days.length;
  return {
    ...named,
    ...earningsOf(work, expenses),
    averageDaysToPay: days.length > 0 ? Math.round(average) : null,
  };
}

function earningsOf(work: readonly PricedShift[], expensesCents: Cents): EarningsTotals {
  const grossCents = grossOf(work);
  const netCents = grossCents - expensesCents;
  return {
    shifts: work.length,
    hours: hoursOf(work),
    grossCents,
    expensesCents,
    netCents,
    effectiveHourlyCents: hourlyCents(netCents, work),
    ...unpricedCounts(work),
  };
}

export function grossOf(work: readonly PricedShift[]): Cents {
  return sumCents(work.map(({ payCents = 0 }) => payCents));
}

function hoursOf(work: readonly PricedShift[]): number {
  return roundToTenth(workedHours(work));
}

function hourlyCents(netCents: Cents, work: readonly PricedShift[]): Cents | null {
  const paid = work.filter(({ lacks }) => !lacks);
  const hours = workedHours(paid);
  return hours === 0 || allDayCount(paid) > 0 ? null : toCents(netCents / hours);
}

function toMonths(worked: readonly PricedShift[], records: EarningsInputs): MonthEarnings[] {
  const months = new Map<string, PricedShift[]>();
  for (const each of worked) appendTo(months, countedDay(each.shift, records).slice(0, 7), each);
  return [...months]
    .sort(([a], [b]) => compareText(a, b))
    .map(([month, work]) => ({
      month,
      label: monthTitle(month),
      shifts: work.length,
      hours: hoursOf(work),
      grossCents: grossOf(work),
    }));
}

/** The earliest of those with the highest value above 0. */
function highest(
  months: readonly MonthEarnings[],
  valueOf: (month: MonthEarnings) => number,
): MonthEarnings | null {
  const most = Math.max(0, ...months.map(valueOf));
  return (most > 0 && months.find((month) => valueOf(month) === most)) || null;
}
