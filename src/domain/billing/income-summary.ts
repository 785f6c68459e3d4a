import { isWithin } from '../dates/calendar-days';
import { timestampToDateKey } from '../dates/local-dates';
import type { Period } from '../dates/periods';
import { activityYears } from '../dates/report-years';
import { sumCents } from '../money/sums';
import type { Assignment } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import { compareNames, compareText } from '../text/compare-text';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Timestamp } from '../values/timestamp';
import { workOfAssignment, type WorkRecords } from './assignment-work';
import {
  daysOfCountedYears,
  unansweredCounts,
  unansweredWithin,
  type UnansweredCounts,
} from './counted-shifts';
import { depositedByInvoice, possibleIncome } from './deposits';
import { invoiceLines, type InvoiceStatusRow } from './invoices';
import { neverInvoicedCents } from './open-pay';
import { payersByAssignment } from './payers';
import { periodShifts, unpricedCounts, type UnpricedCounts } from './priced-shifts';

/** What a payer's work earned, and what the payer paid and owes. */
export type PayerIncome = {
  payer: string;
  /** The payer reports this income on a 1099-NEC form. */
  issues1099: boolean;
  earnedCents: Cents;
  receivedCents: Cents;
  outstandingCents: Cents;
};

/** What the work of a period earned, what payers paid in it and what they still owe. */
export type IncomeSummary = UnpricedCounts & {
  period: Period;
  /** Pay of the shifts that are over, with what is signed for hours on call. */
  earnedCents: Cents;
  /** Pay of the shifts that aren't over. */
  scheduledCents: Cents;
  receivedCents: Cents;
  outstandingCents: Cents;
  overdueCents: Cents;
  /** What may be pay, and counts as nothing until the user has judged it. */
  undecided: {
    deposits: number;
    cents: Cents;
    /** What matched deposits brought beyond their invoices. */
    beyondInvoicesCents: Cents;
    /** What shifts of the period brought that no invoice asks for. It may have come all the same. */
    neverInvoicedCents: Cents;
  };
  /** Who earned the user most comes first. */
  payers: PayerIncome[];
  unanswered: UnansweredCounts;
  /** The invoices sent or paid in the period, by the date on which they were sent. */
  invoices: InvoiceStatusRow[];
  generatedAt: Timestamp;
};

export type IncomeRecords = WorkRecords & { deposits?: readonly Deposit[] };

/** An amount of the payer of an assignment. */
type Entry = { assignment: Assignment } & Partial<
  Pick<PayerIncome, 'earnedCents' | 'receivedCents' | 'outstandingCents'>
>;

export function buildIncomeSummary(
  period: Period,
  records: IncomeRecords,
  generatedAt: Timestamp,
): IncomeSummary {
  const { earned, ...shiftIncome } = incomeOfShifts(period, records, Date.parse(generatedAt));
  const invoices = invoicesOf(period, records, timestampToDateKey(generatedAt));
  const payers = incomeByPayer(records, [
    ...earned,
    ...depositedIncome(period, records),
    ...invoicedIncome(period, records, invoices),
  ]);
  const overdue = invoices.filter(({ status }) => status === 'overdue');
  return {
    period,
    earnedCents: sumCents(payers.map((payer) => payer.earnedCents)),
    receivedCents: sumCents(payers.map((payer) => payer.receivedCents)),
    outstandingCents: sumCents(payers.map((payer) => payer.outstandingCents)),
    overdueCents: sumCents(overdue.map(({ balanceCents }) => balanceCents)),
    ...shiftIncome,
    unanswered: unansweredCounts(unansweredWithin(period, records)),
    undecided: undecidedIncome(period, records, earned, generatedAt),
    payers,
    invoices,
    generatedAt,
  };
}

/** Money that was received says nothing here: it may be for work of another year. */
export function isIncomeSummaryEmpty(summary: IncomeSummary): boolean {
  const { earnedCents, scheduledCents, invoices } = summary;
  return earnedCents === 0 && scheduledCents === 0 && invoices.length === 0;
}

/** The years of which there is income to show, and the current one, newest first. */
export function incomeYears(records: WorkRecords, currentYear: number): number[] {
  const invoiceDays = records.assignments
    .flatMap(({ invoices = [] }) => invoices.flatMap(({ sentOn, paidOn }) => [sentOn, paidOn]))
    .filter((day) => day !== undefined);
  return activityYears([...daysOfCountedYears(records), ...invoiceDays], currentYear);
}

function incomeOfShifts(period: Period, records: IncomeRecords, now: number) {
  const { worked, booked } = periodShifts(period, records, now);
  const earned = worked.flatMap(({ assignment, payCents }): Entry[] =>
    assignment && payCents !== undefined ? [{ assignment, earnedCents: payCents }] : [],
  );
  const scheduledCents = sumCents(booked.map(({ payCents = 0 }) => payCents));
  return { earned, scheduledCents, ...unpricedCounts([...worked, ...booked]) };
}

/** What deposits of the period paid, whenever the invoices were sent. */
function depositedIncome(period: Period, { assignments, deposits = [] }: IncomeRecords): Entry[] {
  const applications = deposits
    .filter(({ date }) => isIn(period, date))
    .flatMap((deposit) => deposit.applications ?? []);
  return applications.flatMap(({ assignmentId, invoiceId, amountCents }) => {
    const assignment = findById(assignments, assignmentId);
    const isThere = assignment?.invoices?.some(({ id }) => id === invoiceId);
    return assignment && isThere ? [{ assignment, receivedCents: amountCents }] : [];
  });
}

function undecidedIncome(
  period: Period,
  records: IncomeRecords,
  earned: readonly Entry[],
  now: Timestamp,
): IncomeSummary['undecided'] {
  const { deposits = [] } = records;
  const ofPeriod = deposits.filter(({ date }) => isIn(period, date));
  const undecided = possibleIncome(ofPeriod);
  const beyond = ofPeriod
    .filter(({ matchedAt }) => matchedAt)
    .map(({ amountCents, applications = [] }) =>
      Math.max(0, amountCents - sumCents(applications.map((paid) => paid.amountCents))),
    );
  const worked = [...new Set(earned.map(({ assignment }) => assignment.id))];
  const neverInvoiced = worked.map((id) =>
    neverInvoicedCents(workOfAssignment(records, id)!, period, now),
  );
  return {
    deposits: undecided.length,
    cents: sumCents(undecided.map(({ amountCents }) => amountCents)),
    beyondInvoicesCents: sumCents(beyond),
    neverInvoicedCents: sumCents(neverInvoiced),
  };
}

function invoicesOf(period: Period, records: IncomeRecords, today: DateKey): InvoiceStatusRow[] {
  return invoiceLines(records, today)
    .filter(({ invoice }) => isIn(period, invoice.sentOn) || isIn(period, invoice.paidOn))
    .sort((a, b) => compareText(a.invoice.sentOn, b.invoice.sentOn));
}

/** What deposits, of whatever date, haven't told yet. */
function invoicedIncome(
  period: Period,
  { deposits = [] }: IncomeRecords,
  rows: readonly InvoiceStatusRow[],
): Entry[] {
  const deposited = depositedByInvoice(deposits);
  return rows.map(({ assignment, invoice, receivedCents, balanceCents }) => ({
    assignment,
    ...(isIn(period, invoice.paidOn) && {
      receivedCents: receivedCents - (deposited.get(invoice.id) ?? 0),
    }),
    ...(isIn(period, invoice.sentOn) && { outstandingCents: balanceCents }),
  }));
}

function incomeByPayer(records: IncomeRecords, entries: readonly Entry[]): PayerIncome[] {
  const payers = payersByAssignment(records);
  const incomes = new Map<string, PayerIncome>();
  for (const { assignment, earnedCents = 0, receivedCents = 0, outstandingCents = 0 } of entries) {
    const { key, name } = payers.get(assignment.id)!;
    const income = incomes.get(key);
    incomes.set(key, {
      payer: name,
      issues1099: income?.issues1099 || assignment.pay?.issues1099 === true,
      earnedCents: (income?.earnedCents ?? 0) + earnedCents,
      receivedCents: (income?.receivedCents ?? 0) + receivedCents,
      outstandingCents: (income?.outstandingCents ?? 0) + outstandingCents,
    });
  }
  return [...incomes.values()].sort(
    (a, b) => b.earnedCents - a.earnedCents || compareNames(a.payer, b.payer),
  );
}

function isIn({ from, to }: Period, day: DateKey | undefined): boolean {
  return day !== undefined && isWithin(day, from, to);
}
