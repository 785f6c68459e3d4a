/*
 * Holds what a user may do in a random history: each act gets the store and a source of chance,
 * and plays one step through the store's own actions. Most acts go through `toOne`, which picks a
 * record that is there and does nothing without one. Ids, days and names often come from small
 * pools, so that phones meet in the same records. The lists at the end choose acts by their names
 * as plain strings, so an act that is renamed here has to be renamed there too.
 */
import { workOfAssignment, type AssignmentWork } from '@/domain/billing/assignment-work';
import { billableShifts, tickedCents, withBilledWork } from '@/domain/billing/invoice-amount';
import { invoiceDocumentLines, invoicesWithLines } from '@/domain/billing/invoice-document';
import type { BillingDay } from '@/domain/billing/invoice-work';
import { ratesUntil } from '@/domain/billing/pay';
import { isStanding } from '@/domain/calendar/event-links';
import type { Random } from '@/domain/calendar/test-world/random-play';
import { addDays } from '@/domain/dates/calendar-days';
import { HOUR_MS } from '@/domain/dates/durations';
import { AssignmentStatusSchema } from '@/domain/records/assignment';
import { SPECIALTIES } from '@/domain/records/availability-profile';
import type { StoredDraft } from '@/domain/records/draft';
import type { ReimbursementRules } from '@/domain/records/receipt-category';
import { isCalledOff } from '@/domain/shifts/confirmation';
import { defaultShiftTitle } from '@/domain/shifts/shift-titles';
import { withMealMethod } from '@/domain/tax/deductible-meals';
import { timesheetLinesFromShifts } from '@/domain/timesheets/lines';
import { reopenTimesheet } from '@/domain/timesheets/sign-off';
import { findById } from '@/domain/values/find-by-id';
import { nowIso } from '@/platform/clock';
import type { StoreState } from '../state';

/** Something that the user may do; nothing where there is nothing to do it to. */
type Act = (store: StoreState, random: Random) => unknown;

/**
 * The day on which receipts, trips, courses and statement lines fall, and from which the days of
 * new shifts and the ends of earlier rates are counted.
 */
const DAY = '2026-03-01';
/**
 * Seven days, from a Monday to the Sunday that is DAY. New shifts start around this week, so that
 * timesheets find some.
 */
const WEEK = { from: '2026-02-23', to: DAY };
const blank = { value: null, confidence: 0 };
/**
 * The same id gives the same draft each time, whether it is forwarded once more, comes in on
 * another phone or is brought back after it was discarded.
 */
const draftOf = (id: string): StoredDraft => ({
  id,
  source: 'email',
  fields: {
    merchant: blank,
    amountCents: blank,
    taxCents: blank,
    date: blank,
    category: blank,
  },
  rawText: '',
  receivedAt: `${DAY}T00:00:00.000Z`,
});
/**
 * Amounts run from 1000 to 9999 cents before the sign. An edit draws all of this anew, while a
 * correction of the amount takes nothing but `amountCents` from it.
 */
const receiptOf = (random: Random) =>
  ({
    merchant: `Shop ${random.below(1000)}`,
    // A few are refunds.
    amountCents: (1000 + random.below(9000)) * (random.below(8) === 0 ? -1 : 1),
    date: DAY,
    category: 'lodging',
    source: 'manual',
  }) as const;

/**
 * Lodging is the category that `receiptOf` gives, so switching it on and off concerns the very
 * receipts that the other acts make.
 */
const rulesOf = (random: Random): ReimbursementRules => ({
  reimbursableCategories: random.next() < 0.5 ? ['lodging'] : [],
  taxDeductibleCategories: [],
});

/** Lets the user do something to one of these, if there is any. */
function toOne<Item>(
  itemsOf: (store: StoreState) => readonly Item[],
  act: (store: StoreState, item: Item, random: Random) => unknown,
): Act {
  // The items are looked up when the act is played, not when the table is built, so they are those
  // of the phone whose turn it is.
  return (store, random) => {
    // An empty list gives undefined, and the act is skipped. The check is against undefined alone,
    // so that an item that is merely falsy would still count.
    const item = random.pick(itemsOf(store));
    if (item !== undefined) act(store, item, random);
  };
}

/**
 * The ids come from the same store that is searched, so the work is there for each of them.
 */
const works = (store: StoreState) =>
  store.assignments.map(({ id }) => workOfAssignment(store, id)!);
/**
 * The pool for acts on shifts in general. Keeping a shift that was called off looks through all
 * shifts instead, and the answers to calendar changes go by `changedShiftIds`.
 */
const live = ({ shifts }: StoreState) => shifts.filter(isStanding);
/**
 * Pairs each invoice with the id of its assignment, because the store's actions on invoices ask
 * for both. An assignment without invoices adds nothing.
 */
const invoices = ({ assignments }: StoreState) =>
  assignments.flatMap(({ id: assignmentId, invoices: own = [] }) =>
    own.map((invoice) => ({ assignmentId, invoice })),
  );

/** Asks for the open work, at times without one shift, for a part of its price, or with a fee. */
function billed<Fields extends BillingDay>(work: AssignmentWork, invoice: Fields, random: Random) {
  const shifts = billableShifts(work, invoice);
  // The index is drawn from twice the number of shifts, and one past the end removes nothing. With
  // three shifts, 0 to 2 leave one out and 3 to 5 keep them all, so about half of the invoices ask
  // for everything.
  const ticked = shifts.map(({ id }) => id).toSpliced(random.below(2 * shifts.length), 1);
  const cents = tickedCents(shifts, ticked);
  const feeCents = random.below(999);
  // The full price stands twice among four choices and so comes up half of the time. For 30,000
  // cents and a fee of 250 the choices are 30,000, 30,000, 15,000 and 30,250. If the chosen amount
  // is 0, the fee alone is asked for.
  const amountCents =
    random.pick([cents, cents, Math.round(cents / 2), cents + feeCents])! || feeCents;
  // The other fields pass through, so that an edited invoice keeps its id, while a new one brings
  // just its two dates.
  return withBilledWork(work, { ...invoice, amountCents }, ticked);
}

const offers = (store: StoreState) => store.offers;
/**
 * Only the documents under utilities, since that is where the act that adds one puts it. Without
 * such evidence the list is empty.
 */
const photos = ({ taxHomeRecord }: StoreState) =>
  taxHomeRecord.evidence.utilities?.attachments ?? [];

/** By subject, so that neighbours have to do with each other. */
export const ACTS: Readonly<Record<string, Act>> = {
  'forwards an e-mail': (store, random) => store.addDrafts([draftOf(`draft_${random.below(4)}`)]),
  'saves a draft': toOne(
    ({ drafts }) => drafts,
    (store, { id }, random) => store.saveReceipt({ ...receiptOf(random), draftId: id }),
  ),
  'discards a draft': toOne(
    ({ drafts }) => drafts,
    (store, { id }) => store.consumeDraft(id),
  ),
  'brings a draft back': toOne(
    ({ consumedDraftIds }) => consumedDraftIds,
    (store, id) => store.restoreDraft(draftOf(id)),
  ),
  'takes a photo': (store, random) =>
    store.addDrafts([
      { ...draftOf(`photo_${random.below(4)}`), source: 'camera', pendingOcr: true },
    ]),
  'gets a photo read': toOne(
    ({ drafts }) => drafts.filter(({ pendingOcr }) => pendingOcr),
    (store, draft) => store.updateDraft({ ...draft, pendingOcr: false, rawText: 'INN' }),
  ),
  'adds a receipt': (store, random) => store.saveReceipt(receiptOf(random)),
  'edits a receipt': toOne(
    ({ receipts }) => receipts,
    (store, { id }, random) => store.saveReceipt({ ...receiptOf(random), id }),
  ),
  'corrects the amount of a receipt': toOne(
    ({ receipts }) => receipts,
    (store, { id }, random) =>
      store.setReceiptFields(id, { amountCents: receiptOf(random).amountCents }),
  ),
  'claims a receipt': toOne(
    ({ receipts }) => receipts,
    (store, { id }, random) =>
      store.setReimbursement([id], random.pick(['none', 'submitted', 'reimbursed'] as const)!),
  ),
  'dismisses a receipt': toOne(
    ({ receipts }) => receipts,
    (store, { dismissedAt, id }) => store.setDismissed([id], !dismissedAt),
  ),
  'deletes a receipt': toOne(
    ({ receipts }) => receipts,
    (store, { id }) => store.deleteReceipt(id),
  ),
  'links a receipt': toOne(
    ({ receipts }) => receipts,
    (store, { amountCents, id }, random) => {
      const shift = random.pick(live(store));
      // One shift bears the whole amount, with its sign if the receipt is a refund. Without a
      // shift the receipt stays as it was.
      if (shift) store.setAllocations(id, [{ shiftId: shift.id, amountCents }]);
    },
  ),
  'splits a receipt': toOne(
    ({ receipts }) => receipts,
    (store, { amountCents, id }, random) => {
      // Both picks may hit the same shift, and the set then leaves one share instead of two for
      // one shift. Without any shift it holds just undefined, which is dropped below.
      const shiftIds = new Set([random.pick(live(store))?.id, random.pick(live(store))?.id]);
      // Rounds towards zero, so that a refund is split like a charge: 1000 gives 333 and -1000
      // gives -333. Even two shares leave a third or more of the amount without a shift.
      const each = Math.trunc(amountCents / 3);
      const shares = [...shiftIds].flatMap((shiftId) =>
        shiftId ? [{ shiftId, amountCents: each }] : [],
      );
      // Called even with no shares, unlike the act that links a receipt, which then does nothing.
      store.setAllocations(id, shares);
    },
  ),
  'deletes a shift': toOne(live, (store, { id }) => store.deleteShift(id)),
  'notes something on a shift': toOne(live, (store, shift, random) =>
    store.saveShift({ ...shift, notes: `Gate ${random.below(1000)}` }),
  ),
  'adds a shift': (store, random) => {
    // May be undefined. The shift then gets neither an assignment nor a hospital, and is saved all
    // the same.
    const assignment = random.pick(store.assignments);
    // One a day, though another phone may have one there.
    const days = Array.from({ length: 9 }, (_, at) => addDays(DAY, at - 7));
    // Compares the date in UTC at the front of `start`. That fits the shifts made here, which
    // begin at 23:00 UTC on their day, though they end on the next.
    const isFree = (day: string) => !live(store).some(({ start }) => start.startsWith(day));
    // Once all nine days are taken there is nothing to pick, and the act ends without a shift.
    const day = random.pick(days.filter(isFree));
    if (!day) return;
    const shift = {
      start: `${day}T23:00:00.000Z`,
      end: `${addDays(day, 1)}T11:00:00.000Z`,
      source: 'manual',
      ...(assignment && { assignmentId: assignment.id, hospitalId: assignment.hospitalId }),
    } as const;
    // The title is derived from the shift and the store, so the shift has to be put together
    // before it.
    store.saveShift({ ...shift, title: defaultShiftTitle(shift, store) });
  },
  'corrects the end of a shift': toOne(live, (store, shift) => {
    // Counts from the present end, so that repeated corrections add up: 11:00 becomes 13:00, then
    // 15:00. The start stays, and with it the day that the shift occupies.
    const end = new Date(Date.parse(shift.end) + 2 * HOUR_MS).toISOString();
    return store.saveShift({ ...shift, end });
  }),
  'keeps a shift as it is': toOne(
    ({ changedShiftIds }) => changedShiftIds,
    (store, id) => store.confirmShiftChange(id),
  ),
  'keeps a shift that was called off': toOne(
    ({ shifts }) => shifts.filter((shift) => !shift.deletedAt && isCalledOff(shift)),
    (store, { id }) => store.keepCancelledShift(id),
  ),
  'takes a change of the calendar': toOne(
    ({ changedShiftIds }) => changedShiftIds,
    (store, id) => store.takeCalendarVersion(id),
  ),
  'adds an assignment': (store, random) =>
    store.saveAssignment({
      hospitalId: random.pick(store.hospitals)?.id ?? 'none',
      title: `Block ${random.below(1000)}`,
      // Not many, so that two phones now and then make the same one.
      startDate: `2026-02-0${1 + random.below(4)}`,
      endDate: '2026-02-28',
      pay: { unit: 'hour', rateCents: 15_000 },
      status: 'active',
    }),
  'moves an assignment': toOne(
    ({ assignments }) => assignments,
    (store, assignment, random) => {
      // The pick may be the hospital that it has already, and without any hospital the assignment
      // keeps its own. The new title still makes it an edit.
      const hospitalId = random.pick(store.hospitals)?.id ?? assignment.hospitalId;
      store.saveAssignment({ ...assignment, title: `Block ${random.below(1000)}`, hospitalId });
    },
  ),
  'enters the hospital of an assignment again': toOne(
    ({ assignments }) => assignments,
    (store, assignment) => {
      // An assignment made before there was a hospital has the id "none", which need not be found.
      // The name then falls back to "Mercy".
      const { name = 'Mercy' } = findById(store.hospitals, assignment.hospitalId) ?? {};
      // Saved without an id, under a longer name: "Mercy" becomes "Mercy Center", and next time
      // "Mercy Center Center". The assignment can follow only afterwards, as it needs the id that
      // this returns.
      const hospitalId = store.saveHospital({ name: `${name} Center` });
      store.saveAssignment({ ...assignment, hospitalId });
    },
  ),
  'raises the pay': toOne(works, (store, work, random) => {
    // An assignment without pay starts from the rate that new ones get. Pay is taken out of the
    // rest, since it is put together anew below.
    const { pay = { unit: 'hour', rateCents: 15_000 }, ...assignment } = work.assignment;
    // Adds 0 to 800 cents in steps of 100, so now and then the rate stays while the earlier rates
    // still change.
    const rateCents = pay.rateCents + 100 * random.below(9);
    // The old pay goes in with a day between 21 February and 1 March, so the change of rates can
    // fall among shifts that were worked already. It is given whole, with any earlier rates that
    // it has.
    const earlier = ratesUntil(addDays(DAY, -random.below(9)), pay);
    // Worked out from the work as it was before the raise, and so ahead of the save, which stores
    // these invoices together with the new pay.
    const invoices = invoicesWithLines(work);
    store.saveAssignment({ ...assignment, pay: { ...pay, rateCents, earlier }, invoices });
  }),
  'moves an assignment on': toOne(
    ({ assignments }) => assignments,
    (store, { id, status }, random) => {
      // Without the present status among the choices, each play is a real change.
      const others = AssignmentStatusSchema.options.filter((other) => other !== status);
      store.setAssignmentStatus(id, random.pick(others)!);
    },
  ),
  'deletes an assignment': toOne(
    ({ assignments }) => assignments,
    (store, { id }) => store.deleteAssignment(id),
  ),
  'gets an offer': (store, random) =>
    store.saveOffer({
      facility: `Hospital ${random.below(3)}`,
      rateCents: 25_000,
      unit: 'hour',
      startDate: '2026-02-01',
      endDate: '2026-02-09',
      shiftCount: 1 + random.below(3),
      shiftHours: 12,
      shiftStartTime: '19:00',
      covered: { travel: true, lodging: true, rentalCar: false, malpractice: true },
      travelMode: 'fly',
    }),
  'edits an offer': toOne(offers, (store, offer, random) =>
    store.saveOffer({ ...offer, notes: `Gate ${random.below(1000)}` }),
  ),
  'accepts an offer': toOne(offers, (store, { id }) => store.acceptOffer(id)),
  'answers an offer': toOne(offers, (store, { id, status }) =>
    store.setOfferStatus(id, status === 'declined' ? 'open' : 'declined'),
  ),
  'deletes an offer': toOne(offers, (store, { id }) => store.deleteOffer(id)),
  'fills in a timesheet': toOne(works, (store, work, random) =>
    store.saveTimesheet({
      ...random.pick(store.timesheets.filter(({ signOff }) => !signOff)),
      assignmentId: work.assignment.id,
      periodStart: WEEK.from,
      periodEnd: WEEK.to,
      lines: timesheetLinesFromShifts(work, WEEK),
      notes: `Week ${random.below(1000)}`,
    }),
  ),
  'gets a week signed': toOne(
    ({ timesheets }) => timesheets.filter(({ signOff }) => !signOff),
    (store, timesheet) => {
      // Read once, so that the signature and both times of the edit agree. A signed week is passed
      // over when timesheets are filled in or signed, until it is reopened.
      const now = nowIso();
      const signOff = {
        method: 'typed',
        name: 'Ada',
        signedAt: now,
        statement: 'So it is.',
      } as const;
      const times = { updatedAt: now, userEditedAt: now };
      store.replaceTimesheet({ ...timesheet, status: 'approved', signOff, ...times });
    },
  ),
  'reopens a week': toOne(
    ({ timesheets }) => timesheets.filter(({ signOff }) => signOff),
    (store, timesheet) => store.replaceTimesheet(reopenTimesheet(timesheet, nowIso())),
  ),
  'deletes a timesheet': toOne(
    ({ timesheets }) => timesheets,
    (store, { id }) => store.deleteTimesheet(id),
  ),
  'saves a hospital': (store, random) => {
    // Seven times in ten this renames a hospital that is there, whose id comes along with the
    // record. If none is stored, the pick gives undefined and a new one is entered after all.
    const known = random.next() < 0.7 ? random.pick(store.hospitals) : undefined;
    // Some are entered twice, on one phone or on two.
    return store.saveHospital({ ...known, name: `Hospital ${random.below(known ? 1000 : 9)}` });
  },
  'adds an invoice': toOne(works, (store, work, random) =>
    store.saveInvoice(
      work.assignment.id,
      billed(work, { sentOn: DAY, dueOn: '2026-04-01' }, random),
    ),
  ),
  'edits an invoice': toOne(invoices, (store, { assignmentId, invoice }, random) =>
    store.saveInvoice(
      assignmentId,
      billed(workOfAssignment(store, assignmentId)!, invoice, random),
    ),
  ),
  'sends an invoice': toOne(invoices, (store, { assignmentId, invoice }) => {
    // The lines are worked out from the present work and stored with the invoice, so that what was
    // sent is on record.
    const lines = invoiceDocumentLines(workOfAssignment(store, assignmentId)!, invoice);
    store.saveInvoice(assignmentId, { ...invoice, lines });
    // Comes after the save, because the copy saved there was taken before this call and knows
    // nothing of the number it gives.
    store.numberInvoice(assignmentId, invoice.id, 'Mercy');
  }),
  'marks an invoice as paid': toOne(invoices, (store, { assignmentId, invoice }) => {
    // Goes both ways: a paid invoice loses the day and the amount received, and an open one gets a
    // day but no amount.
    const { paidCents: _received, paidOn, ...open } = invoice;
    store.saveInvoice(assignmentId, paidOn ? open : { ...open, paidOn: '2026-03-05' });
  }),
  'deletes an invoice': toOne(invoices, (store, { assignmentId, invoice }) =>
    store.deleteInvoice(assignmentId, invoice.id),
  ),
  'confirms a deposit': toOne(
    ({ deposits }) => deposits,
    (store, { id }, random) => {
      // Any invoice of any assignment will do. Without one the deposit stays unconfirmed.
      const paid = random.pick(invoices(store));
      if (!paid) return;
      const { assignmentId, invoice } = paid;
      // 700 cents is what each imported deposit amounts to, so this one part accounts for all of
      // it.
      const part = { assignmentId, invoiceId: invoice.id, amountCents: 700 };
      store.confirmDeposit(id, [part], random.next() < 0.5);
    },
  ),
  'dismisses a deposit': toOne(
    ({ deposits }) => deposits,
    (store, { dismissedAt, id }) => store.dismissDeposit(id, !dismissedAt),
  ),
  'reminds of an invoice': toOne(invoices, (store, { invoice }) =>
    store.logInvoiceContact({ invoiceId: invoice.id, kind: 'reminder', subject: 'Due' }),
  ),
  'numbers an invoice': toOne(invoices, (store, { assignmentId, invoice }, random) =>
    store.numberInvoice(assignmentId, invoice.id, random.pick(['Mercy', 'mercy '])!),
  ),
  'saves a payer': (store, random) =>
    store.savePayerProfile({
      payer: random.pick(['Mercy', 'mercy ', '__proto__'])!,
      invoicePrefix: `P${random.below(1000)}`,
      nextInvoiceNumber: 1 + random.below(9),
    }),
  'imports a statement': (store, random) => {
    // Five ids for charges and four for deposits make it likely that a line is imported again,
    // here or on another phone. Such a line differs from the first in nothing but the time of its
    // import.
    const line = { date: DAY, description: 'INN', importedAt: nowIso() };
    store.importTransactions([{ ...line, id: `txn_${random.below(5)}`, amountCents: 5 }]);
    store.importDeposits([{ ...line, id: `dep_${random.below(4)}`, amountCents: 700 }]);
  },
  'ignores a charge': toOne(
    ({ transactions }) => transactions,
    (store, { id, ignoredAt }) =>
      ignoredAt ? store.restoreTransaction(id) : store.ignoreTransaction(id),
  ),
  'links a charge': toOne(
    ({ transactions }) => transactions,
    (store, { id }, random) => store.linkTransaction(id, `receipt_${random.below(9)}`),
  ),
  'clears the statements': (store) => store.clearTransactions(),
  'adds a trip': (store, random) =>
    store.saveTrip({
      date: DAY,
      from: 'Home',
      to: 'Mercy',
      purpose: 'Shift',
      roundTrip: true,
      miles: random.below(1000),
    }),
  'edits a trip': toOne(
    ({ trips }) => trips,
    (store, trip, random) => store.saveTrip({ ...trip, miles: random.below(1000) }),
  ),
  'deletes a trip': toOne(
    ({ trips }) => trips,
    (store, { id }) => store.deleteTrip(id),
  ),
  'saves a credential': (store, random) =>
    store.saveCredential({
      ...random.pick(store.credentials),
      type: 'acls',
      number: String(random.below(1000)),
    }),
  'deletes a credential': toOne(
    ({ credentials }) => credentials,
    (store, { id }) => store.deleteCredential(id),
  ),
  'takes a course': (store, random) =>
    store.saveCmeActivity({
      ...random.pick(store.cmeActivities),
      title: `Course ${random.below(1000)}`,
      completedOn: DAY,
      credits: 2,
      category: 'ama_pra_1',
      topics: [],
      feeCents: 5000,
      addFeeReceipt: random.next() < 0.5,
    }),
  'deletes a course': toOne(
    ({ cmeActivities }) => cmeActivities,
    (store, { id }) => store.deleteCmeActivity(id),
  ),
  'takes time off': (store, random) =>
    store.saveTimeOff({
      ...random.pick(store.timeOff),
      kind: 'vacation',
      from: DAY,
      to: DAY,
      note: `Trip ${random.below(1000)}`,
    }),
  'deletes time off': toOne(
    ({ timeOff }) => timeOff,
    (store, { id }) => store.deleteTimeOff(id),
  ),
  'sets an exchange rate': (store, random) => {
    const year = 2024 + random.below(3);
    const { usdRatesByYear } = store.taxOptions;
    // Keeps the other currency of that year: with EUR at 1.1 there, a draw of CAD at 1.4 leaves
    // both. A year without rates starts from nothing.
    const rates = { ...usdRatesByYear?.[year], [random.pick(['EUR', 'CAD'])!]: 1 + random.next() };
    // Hands over the rates of all years, with the one year replaced, so that the others are not
    // lost from the value given.
    store.setTaxOptions({ usdRatesByYear: { ...usdRatesByYear, [year]: rates } });
  },
  'clears the exchange rates': (store) => store.setTaxOptions({ usdRatesByYear: {} }),
  'enters an adjustment': (store, random) => {
    const year = 2025 + random.below(2);
    const { adjustments } = store.taxOptions;
    const field = random.pick(['seHealthPremiumsCents', 'hsaContributionsCents'] as const)!;
    // Three times in ten the amount is taken back. The undefined still overrides the earlier
    // amount when it is spread into the year below, whereas leaving the field out would keep it.
    const cents = random.next() < 0.3 ? undefined : random.below(9000);
    const own = { ...adjustments?.[year], [field]: cents };
    store.setTaxOptions({ adjustments: { ...adjustments, [year]: own } });
  },
  'clears a year of adjustments': (store) =>
    store.setTaxOptions({ adjustments: { ...store.taxOptions.adjustments, 2026: {} } }),
  'chooses how meals count': (store, random) =>
    store.setTaxOptions(
      withMealMethod(store.taxOptions, {
        year: 2025 + random.below(2),
        method: random.pick(['actual', 'per_diem'] as const)!,
        currentYear: 2026,
      }),
    ),
  'answers a question': (store, random) =>
    store.answerTaxHomeQuestion(
      random.pick(['returns_home', 'kept_home_ties'] as const)!,
      random.pick(['yes', 'no', undefined] as const),
    ),
  'has a document on file, or no longer': (store, random) => {
    // Evidence that was never entered counts as not on file, so the first play puts it there and
    // the next takes it away.
    const kind = random.pick(['utilities', 'voter_registration'] as const)!;
    store.setEvidenceOnFile(kind, !store.taxHomeRecord.evidence[kind]?.onFile);
  },
  'adds a document': (store, random) =>
    store.addEvidenceAttachment('utilities', {
      id: `photo_${random.below(1e9)}`,
      imageUri: 'x',
      addedAt: nowIso(),
    }),
  'removes a document': toOne(photos, (store, { id }) =>
    store.removeEvidenceAttachment('utilities', id),
  ),
  'edits the profile': (store, random) =>
    store.setAvailabilityProfile({ specialty: random.pick(SPECIALTIES)! }),
  'shares the profile': (store) => store.setAvailabilityProfile({ visibility: 'anonymous' }),
  'enters billing details': (store, random) =>
    store.setBillingIdentity({
      name: 'Ada',
      ...store.billingIdentity,
      [random.pick(['phone', 'address', 'paymentInstructions'])!]: `No. ${random.below(1000)}`,
    }),
  'writes a reminder': (store, random) =>
    store.setReminderTemplate({ subject: `Invoice ${random.below(1000)}`, body: 'Hello' }),
  'sets a merchant rule': (store, random) =>
    store.setMerchantRule({
      merchantKey: `shop${random.below(3)}`,
      category: random.pick(['meals', 'fuel'] as const)!,
      updatedAt: '',
    }),
  'sets the rules of all receipts': (store, random) => store.setGlobalRules(rulesOf(random)),
  'sets the rules of an assignment': toOne(
    ({ assignments }) => assignments,
    (store, assignment, random) => store.saveAssignment({ ...assignment, rules: rulesOf(random) }),
  ),
  'deletes a merchant rule': toOne(
    ({ merchantRules }) => merchantRules,
    (store, rule) => store.deleteMerchantRule(rule),
  ),
};

/** What decides on the pay that is open, whatever its subject. */
export const ABOUT_PAY = [
  'adds a shift',
  'corrects the end of a shift',
  'deletes a shift',
  'enters the hospital of an assignment again',
  'raises the pay',
  'fills in a timesheet',
  'gets a week signed',
  'adds an invoice',
  'edits an invoice',
  'sends an invoice',
  'marks an invoice as paid',
  'deletes an invoice',
];

/** What asks for work. */
export const BILLING: ReadonlySet<string> = new Set(['adds an invoice', 'edits an invoice']);

/** What offers an "Undo" afterwards. */
export const UNDOABLE: ReadonlySet<string> = new Set([
  'links a receipt',
  'splits a receipt',
  'claims a receipt',
  'dismisses a receipt',
  'deletes a receipt',
  'deletes a shift',
  'deletes an assignment',
  'moves an assignment on',
  'deletes an invoice',
  'confirms a deposit',
  'dismisses a deposit',
  'deletes an offer',
  'deletes a timesheet',
  'deletes a trip',
  'deletes a credential',
  'deletes a course',
  'deletes time off',
]);
