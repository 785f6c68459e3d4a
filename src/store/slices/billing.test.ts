/*
 * Follows invoices, their numbers and the payers' profiles through the actions of the real store.
 * Most tests save an assignment, add invoices to it and then claim numbers with `numberInvoice`,
 * which reads and advances the profile of the payer it is given. The middle group changes a
 * payer's name in various ways and checks which profile the billing details end up in. Tests that
 * look at edit stamps move the clock between the steps, so that a stamp shows which step set it.
 */
import { describe, expect, test } from 'vitest';
import { payerLabel } from '@/domain/billing/payers';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { LATER, NOW, setClock, startFresh, state } from '../test-store';

startFresh();

const invoice = { amountCents: 100_000, sentOn: '2026-03-01', dueOn: '2026-03-31' };

function saveAssignment(hospitalId = 'h1'): Id {
  return state().saveAssignment({
    hospitalId,
    title: 'February block',
    startDate: '2026-02-01',
    endDate: '2026-02-28',
    status: 'active',
  });
}

test('invoices live in their assignment, which carries their edits', () => {
  const assignmentId = saveAssignment();
  // The assignment was saved before this, so `LATER` in its `userEditedAt` can only come from the
  // invoices.
  setClock(LATER);
  const id = state().saveInvoice(assignmentId, invoice);
  // Passing the id replaces the invoice: the list still has one.
  state().saveInvoice(assignmentId, { ...invoice, id, paidOn: '2026-03-20' });
  expect(state().assignments).toMatchObject([
    { invoices: [{ id, paidOn: '2026-03-20' }], userEditedAt: LATER },
  ]);
  state().deleteInvoice(assignmentId, id);
  // The id of a deleted invoice stays behind in the assignment with a time.
  expect(state().assignments).toMatchObject([
    { invoices: [], removedInvoiceIds: { [id]: '2026-03-03T16:00:00.002Z' } },
  ]);
});

test('invoices take their payer’s next number once and keep it', () => {
  const assignmentId = saveAssignment();
  const ids = [1, 2].map(() => state().saveInvoice(assignmentId, invoice));
  const [first = '', second = ''] = ids;
  expect(state().numberInvoice(assignmentId, first, 'Acme Staffing')).toBe('INV-0001');
  // Capitals and extra spaces make no other payer, so this claim goes on from the first one's
  // counter.
  expect(state().numberInvoice(assignmentId, second, ' ACME  staffing')).toBe('INV-0002');

  const before = state();
  expect(state().numberInvoice(assignmentId, first, 'Acme Staffing')).toBe('INV-0001');
  expect(state().numberInvoice(assignmentId, 'unknown', 'Acme Staffing')).toBe('');
  // Neither a repeated claim nor an unknown invoice may write anything: the state is still the
  // same object.
  expect(state()).toBe(before);
  expect(state().payerProfiles).toEqual([
    { payer: 'Acme Staffing', invoicePrefix: 'INV-', nextInvoiceNumber: 3 },
  ]);

  // The user has given the payer's next number to another invoice.
  state().saveInvoice(assignmentId, { ...invoice, reference: 'INV-0003' });
  const third = state().saveInvoice(assignmentId, invoice);
  // The profile stood at 3, but that number is taken by a reference, so the claim skips to 4 and
  // leaves the counter at 5.
  expect(state().numberInvoice(assignmentId, third, 'Acme Staffing')).toBe('INV-0004');

  const own = state().saveInvoice(assignmentId, { ...invoice, reference: ' 2026/7 ' });
  // An invoice with a reference of its own gets that back, trimmed, and uses up no number.
  expect(state().numberInvoice(assignmentId, own, 'Acme Staffing')).toBe('2026/7');
  expect(state().payerProfiles).toMatchObject([{ nextInvoiceNumber: 5 }]);
});

test('a payer’s profile carries the user’s edit, which a claimed number is not', () => {
  const profile = { payer: 'Acme', invoicePrefix: 'A-', nextInvoiceNumber: 12_345 };
  state().savePayerProfile(profile);
  const assignmentId = saveAssignment();
  const id = state().saveInvoice(assignmentId, invoice);
  setClock(LATER);
  // Numbers are filled up to four digits, as in INV-0001, but longer ones are not cut.
  expect(state().numberInvoice(assignmentId, id, 'Acme')).toBe('A-12345');
  // The counter has moved on at `LATER`, yet the stamp is still that of the user's own edit.
  expect(state().payerProfiles).toEqual([
    { ...profile, nextInvoiceNumber: 12_346, userEditedAt: NOW },
  ]);
});

describe('a payer whose name is completed or corrected', () => {
  const profile = {
    payer: 'Northstar Staffing',
    billingEmail: 'pay@northstar.example',
    invoicePrefix: 'INV-',
    nextInvoiceNumber: 12,
  };
  const hospital = { id: 'h1', name: 'Harbour' };
  const pay = { rateCents: 20_000, unit: 'hour' } as const;
  const profiles = () =>
    state().payerProfiles.map(({ billingEmail, nextInvoiceNumber, payer }) => [
      payer,
      billingEmail,
      nextInvoiceNumber,
    ]);
  const known = (payer: string) => [payer, profile.billingEmail, 12];

  // Each row has a label, the payer's name at first, a step that puts this name in place and a
  // step that changes it.
  test.each<[string, string, () => void, () => void]>([
    [
      'agency',
      profile.payer,
      () => state().saveHospital({ ...hospital, agency: profile.payer }),
      () => state().saveHospital({ ...hospital, agency: 'Northstar Staffing LLC' }),
    ],
    [
      'hospital',
      'Harbour',
      () => state().saveHospital(hospital),
      () => state().saveHospital({ ...hospital, name: 'Harbour Medical Center' }),
    ],
    [
      'payer of an assignment',
      profile.payer,
      () => {
        const [assignment] = state().assignments;
        state().saveAssignment({ ...assignment!, pay: { ...pay, payer: profile.payer } });
      },
      () => {
        const [assignment] = state().assignments;
        state().saveAssignment({
          ...assignment!,
          pay: { ...pay, payer: 'Northstar Staffing LLC' },
        });
      },
    ],
    [
      'hospital that was entered twice',
      'Harbour Medical Center',
      () => state().saveHospital({ ...hospital, name: 'Harbour Medical Center' }),
      () => {
        // The assignment moves to a second hospital record, which leaves no work under the first
        // name.
        const hospitalId = state().saveHospital({ name: 'Harbour Center' });
        state().saveAssignment({ ...state().assignments[0]!, hospitalId });
      },
    ],
  ])('keeps its billing details: %s', (_who, payer, begin, complete) => {
    // This has to come before `begin`, since some of the steps change the assignment that is
    // already there.
    const assignmentId = saveAssignment();
    begin();
    state().savePayerProfile({ ...profile, payer });
    complete();
    const { assignments, hospitals } = state();
    const name = payerLabel(assignments[0]!, findById(hospitals, assignments[0]!.hospitalId));
    // Makes sure that the step did change the payer; otherwise the next check would pass without
    // showing anything.
    expect(name).not.toBe(payer);
    // One profile, not two: with no work left under the old name, the details move and are not
    // copied.
    expect(profiles()).toEqual([known(name)]);
    const id = state().saveInvoice(assignmentId, invoice);
    expect(state().numberInvoice(assignmentId, id, name)).toBe('INV-0012');
  });

  test('leaves them to other work under the old name, and takes none from the new one', () => {
    const elsewhere = { id: 'h2', name: 'Cedar', agency: profile.payer };
    state().saveHospital({ ...hospital, agency: profile.payer });
    state().saveHospital(elsewhere);
    state().savePayerProfile(profile);
    state().saveHospital({ ...hospital, agency: 'Northstar Staffing LLC' });
    // Cedar still has the old agency, so the old profile stays and the new name gets a copy.
    const both = [known('Northstar Staffing'), known('Northstar Staffing LLC')];
    expect(profiles()).toEqual(both);
    state().savePayerProfile({ ...profile, billingEmail: 'old@northstar.example' });
    state().saveHospital({ ...elsewhere, agency: 'Northstar Staffing LLC' });
    // The old profile now has another e-mail address. When Cedar follows, the details already
    // under the new name must win.
    expect(profiles()).toContainEqual(known('Northstar Staffing LLC'));
  });

  test('gets no number twice while some of its work has the old name', () => {
    state().saveHospital({ ...hospital, agency: profile.payer });
    state().saveHospital({ id: 'h2', name: 'Cedar', agency: profile.payer });
    state().savePayerProfile(profile);
    state().saveHospital({ ...hospital, agency: 'Northstar Staffing LLC' });
    // The claims alternate between the new name and the old. If each profile counted for itself,
    // h2 would get INV-0012 a second time.
    const numbers = ['h1', 'h2', 'h1'].map((hospitalId) => {
      const id = saveAssignment(hospitalId);
      const payer = payerLabel({}, findById(state().hospitals, hospitalId));
      return state().numberInvoice(id, state().saveInvoice(id, invoice), payer);
    });
    expect(numbers).toEqual(['INV-0012', 'INV-0013', 'INV-0014']);
  });

  test('is no other payer, who gets nothing', () => {
    state().saveHospital({ ...hospital, agency: profile.payer });
    state().savePayerProfile(profile);
    state().saveHospital({ ...hospital, agency: 'Cedar Locums' });
    // A wholly different name is not a correction, so the profile stays where it was although h1
    // has moved on.
    expect(profiles()).toEqual([known(profile.payer)]);

    // Two houses, of which each pays by itself.
    state().saveHospital({ id: 'mercy', name: 'Mercy' });
    // One name begins with the other, which alone must not count as completing it. Moving the
    // assignment from one to the other therefore creates no profile for the second.
    state().saveHospital({ id: 'south', name: 'Mercy Hospital South' });
    state().savePayerProfile({ ...profile, payer: 'Mercy' });
    const id = saveAssignment();
    state().saveAssignment({ ...findById(state().assignments, id)!, hospitalId: 'mercy' });
    state().saveAssignment({ ...findById(state().assignments, id)!, hospitalId: 'south' });
    expect(profiles()).toEqual([known(profile.payer), known('Mercy')]);
  });
});

test('billing settings are stamped when they change, each later than the last', () => {
  const identity = { name: 'Dr. Ada Quist' };
  state().setBillingIdentity(identity);
  // The clock goes back by years, yet the next stamp must still come after the first.
  setClock('2020-01-01T00:00:00.000Z');
  state().setReminderTemplate({ subject: 'Reminder', body: 'Please pay.' });
  // A new object with the same content is no change, so `billingIdentity` keeps its first stamp.
  state().setBillingIdentity({ ...state().billingIdentity!, ...identity });
  expect(state().settingStamps).toEqual({
    billingIdentity: NOW,
    reminderTemplate: '2026-03-02T16:00:00.001Z',
  });
});
