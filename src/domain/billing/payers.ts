import { isMistyped, isNameCompleted } from '../places/completed-names';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { PayTerms } from '../records/pay-terms';
import type { PayerBillingProfile } from '../records/payer-profile';
import { compareNames } from '../text/compare-text';
import { foldText } from '../text/fold-text';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { rememberedByText } from '../values/remembered';

export const DEFAULT_INVOICE_PREFIX = 'INV-';

/** Who pays for an assignment. Invoices, deposits and billing profiles find each other by it. */
export function payerLabel(
  assignment: Pick<Assignment, 'pay'>,
  hospital?: Pick<Hospital, 'agency' | 'name'>,
): string {
  return (
    assignment.pay?.payer?.trim() || hospital?.agency?.trim() || hospital?.name || 'Unknown payer'
  );
}

/** Letter case, accents and extra blanks never make a second payer. */
export const payerKey = rememberedByText((payer): string =>
  foldText(payer).replace(/\s+/g, ' ').trim(),
);

/**
 * The assignments that go on naming the agency that their hospital had: they are over, or their
 * invoices or claims went to it. A name that is only corrected holds for all of them.
 */
export function assignmentsOfOldAgency(
  before: Hospital,
  after: Hospital,
  assignments: readonly Assignment[],
  today: DateKey,
): Assignment[] {
  const payer = before.agency?.trim();
  if (!payer || isRespelled(payer, after.agency ?? '')) return [];
  return assignments
    .filter(({ hospitalId, pay }) => hospitalId === after.id && !pay?.payer?.trim())
    .filter((assignment) => assignment.endDate < today || wasPayerAsked(assignment))
    .map((assignment) => ({
      ...assignment,
      pay: { rateCents: 0, unit: 'hour', ...assignment.pay, payer },
    }));
}

/** Whether invoices or claims of an assignment went to its payer. */
export function wasPayerAsked({
  invoices = [],
  status,
}: Pick<Assignment, 'invoices' | 'status'>): boolean {
  return invoices.length > 0 || status !== 'active';
}

type WithAgency = Pick<Hospital, 'agency'>;

/**
 * The terms of an assignment that names its hospital's agency itself, as one does that was offered,
 * after the name of that agency was completed or corrected.
 */
export function withAgencyCorrected(
  pay: PayTerms | undefined,
  before: WithAgency | undefined,
  after: WithAgency | undefined,
): PayTerms | undefined {
  const [old = '', payer = ''] = [before, after].map((hospital) => hospital?.agency?.trim());
  const isAgency = pay?.payer !== undefined && payerKey(pay.payer) === payerKey(old);
  return isAgency && old !== payer && isRespelled(old, payer) ? { ...pay, payer } : pay;
}

/** Whether a name is another one completed or mistyped. */
export function isRespelled(name: string, other: string): boolean {
  const [short, long] = [payerKey(name), payerKey(other)].sort((a, b) => a.length - b.length);
  if (!short || !long) return false;
  return long.startsWith(short) || isNameCompleted(name, other) || isMistyped(short, long);
}

/** What tells who pays for which work. */
export type PaidRecords = { assignments: readonly Assignment[]; hospitals: readonly Hospital[] };

/** A payer as all its assignments name it: in the spelling of the last of them. */
export type Payer = { key: string; name: string };

/** Who pays for each assignment, by the assignment's id. */
export function payersByAssignment({ assignments, hospitals }: PaidRecords): Map<Id, Payer> {
  const payers = new Map<string, Payer>();
  return new Map(
    assignments.map((assignment) => {
      const name = payerLabel(assignment, findById(hospitals, assignment.hospitalId));
      const key = payerKey(name);
      const payer = payers.get(key) ?? { key, name };
      payer.name = name;
      payers.set(key, payer);
      return [assignment.id, payer];
    }),
  );
}

/** Every payer of an assignment or with a profile, by name. */
export function payersWithProfiles(
  records: PaidRecords,
  profiles: readonly PayerBillingProfile[],
): { payer: string; profile?: PayerBillingProfile }[] {
  const names = new Map([
    ...profiles.map(({ payer }) => [payerKey(payer), payer] as const),
    ...[...payersByAssignment(records).values()].map(({ key, name }) => [key, name] as const),
  ]);
  return [...names.values()]
    .sort(compareNames)
    .map((payer) => ({ payer, profile: billingProfileFor(profiles, payer) }));
}

export function billingProfileFor(
  profiles: readonly PayerBillingProfile[],
  payer: string,
): PayerBillingProfile | undefined {
  const key = payerKey(payer);
  return profiles.find((profile) => payerKey(profile.payer) === key);
}

export function defaultBillingProfile(payer: string): PayerBillingProfile {
  return { payer, invoicePrefix: DEFAULT_INVOICE_PREFIX, nextInvoiceNumber: 1 };
}

export function upsertBillingProfile(
  profiles: readonly PayerBillingProfile[],
  profile: PayerBillingProfile,
): PayerBillingProfile[] {
  const key = payerKey(profile.payer);
  return [...profiles.filter((other) => payerKey(other.payer) !== key), profile];
}

/**
 * The billing profiles after the payer of some work has got another name. One whose name was only
 * completed or corrected keeps its profile, which stays as well where other work has the old name.
 */
export function profilesAfterRenaming(
  profiles: PayerBillingProfile[],
  { before, after }: { readonly before: string; readonly after: string },
  { assignments, hospitals }: PaidRecords,
): PayerBillingProfile[] {
  const profile = billingProfileFor(profiles, before);
  const isKnown = billingProfileFor(profiles, after) !== undefined;
  if (!profile || isKnown || !isRespelled(before, after)) return profiles;
  const key = payerKey(before);
  const isStillNamed =
    hospitals.some((hospital) => payerKey(payerLabel({}, hospital)) === key) ||
    assignments.some(({ pay }) => payerKey(pay?.payer ?? '') === key);
  const renamed = { ...profile, payer: after };
  return isStillNamed
    ? [...profiles, renamed]
    : profiles.map((other) => (other === profile ? renamed : other));
}
