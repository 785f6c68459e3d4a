import { expect, test, vi } from 'vitest';
import { fullAllocation } from '@/domain/receipts/matching/splits';
import { SAMPLE_COLLECTIONS } from '@/domain/sample-removal';
import { LATER, setClock, startFresh, state } from '@/store/test-store';
import { demoCalendarProvider } from '../calendars/demo-calendar';
import { refreshNotifications } from '../notifications/delivery';
import { signOut } from '../session/sign-out';
import { hasSampleToRemove, removeSample } from './leave-demo';
import { signInOrStartReviewDemo } from './start-demo';

vi.mock('@/platform/build-settings', async (importOriginal) => {
  const { buildSettings } = await importOriginal<typeof import('@/platform/build-settings')>();
  const values = { reviewDemoEmail: 'review@velno.example', reviewDemoPassword: 'Open up' };
  return { buildSettings: { ...buildSettings, values } };
});

startFresh();

const startDemo = () => signInOrStartReviewDemo('review@velno.example', 'Open up');

/** The names of the lists that hold records, without those deleted. */
function filledLists(): string[] {
  const collections = state();
  return SAMPLE_COLLECTIONS.filter((name) =>
    collections[name].some((record) => !('deletedAt' in record && record.deletedAt)),
  );
}

test('a demo is filled around its day, and leaves nothing behind', async () => {
  for (const [day, firstShift] of [
    ['2026-03-02', '2026-02-27'],
    ['2026-03-12', '2026-03-09'],
  ]) {
    setClock(`${day}T16:00:00.000Z`);
    await startDemo();
    const { shifts, candidates, assignments, offers, receipts, allocations } = state();
    expect(state()).toMatchObject({ onboarded: true, session: { provider: 'demo' } });
    expect(shifts.map(({ start }) => start.slice(0, 10))[0]).toBe(firstShift);
    expect(shifts.every(({ assignmentId }) => assignmentId)).toBe(true);
    expect(assignments.map(({ invoices = [] }) => invoices.length)).toEqual([1, 0, 2]);
    expect([offers.length, receipts.length, allocations.length]).toEqual([2, 3, 1]);

    const pending = candidates.filter(({ status }) => status === 'pending');
    expect(pending).toHaveLength(1);
    setClock(`${day}T17:00:00.000Z`);
    state().acceptCandidates(pending.map(({ id }) => id));
    await refreshNotifications();
    expect(state().notificationInbox).toHaveLength(3);
    expect(hasSampleToRemove()).toBe(true);
    await removeSample();
    expect(filledLists()).toEqual([]);
    expect(state().notificationInbox).toEqual([]);
    expect(state().calendar.provider).toBeNull();
    expect(hasSampleToRemove()).toBe(false);
    await signOut();
  }
});

test.each(['event', 'title'] as const)(
  'a waiting shift that was ignored by its %s waits again in the next demo',
  async (remember) => {
    const waiting = () => state().candidates.filter(({ status }) => status === 'pending');
    await startDemo();
    const [first] = waiting();
    setClock(LATER);
    state().ignoreCandidates([first!.id], remember);
    await removeSample();
    expect(filledLists()).toEqual([]);
    await signOut();
    await startDemo();
    expect(waiting()).toMatchObject([{ event: { title: first!.event.title } }]);
  },
);

test('trying out the sample’s offers, invoices and receipts makes none of it the user’s own', async () => {
  await Promise.all([startDemo(), startDemo()]);
  expect(state().offers).toHaveLength(2);
  setClock(LATER);
  for (const { id } of state().offers) state().acceptOffer(id);
  for (const { id, invoices = [] } of state().assignments) {
    for (const invoice of invoices) state().saveInvoice(id, { ...invoice, paidOn: '2026-03-02' });
  }
  const shiftId = state().shifts[1]!.id;
  for (const receipt of state().receipts) {
    state().setAllocations(receipt.id, fullAllocation(receipt, [shiftId]));
  }
  await removeSample();
  expect(filledLists()).toEqual([]);
});

test('no news stays of what was deleted while the sample was tried out', async () => {
  await startDemo();
  setClock(LATER);
  await refreshNotifications();
  const [first, , invoiced] = state().assignments;
  for (const { id } of invoiced!.invoices!) state().deleteInvoice(invoiced!.id, id);
  state().deleteAssignment(first!.id);
  await removeSample();
  expect(state().notificationInbox).toEqual([]);
});

test('what is typed into the work of an accepted offer stays with what it needs', async () => {
  await startDemo();
  setClock(LATER);
  const assignmentId = state().acceptOffer(state().offers[0]!.id)!;
  const [shift] = state().shifts.filter((each) => each.assignmentId === assignmentId);
  const [invoiced] = state().assignments;
  const days = { sentOn: '2026-03-01', dueOn: '2026-03-31' };
  state().saveInvoice(invoiced!.id, { amountCents: 100, ...days });
  setClock('2026-03-04T16:00:00.000Z');
  state().saveShift({ ...shift!, notes: 'Bring the badge' });

  await removeSample();
  expect(filledLists()).toEqual(['hospitals', 'assignments', 'shifts']);
  expect(state().assignments.map(({ id }) => id)).toEqual([invoiced!.id, assignmentId]);
  expect(state().shifts.filter(({ deletedAt }) => !deletedAt)).toMatchObject([{ id: shift!.id }]);
});

test('what the user adds stays with all that it needs, and no demo is filled over it', async () => {
  await startDemo();
  setClock(LATER);
  const [shift] = state().shifts;
  const receipt = {
    merchant: 'Own',
    amountCents: 100,
    date: '2026-03-01',
    category: 'meals',
  } as const;
  const receiptId = state().saveReceipt({ ...receipt, source: 'manual' });
  state().setAllocations(receiptId, [{ shiftId: shift!.id, amountCents: 100 }]);
  await removeSample();
  expect(filledLists()).toEqual(['hospitals', 'assignments', 'receipts', 'allocations', 'shifts']);
  expect(state().receipts).toMatchObject([{ merchant: 'Own' }]);

  await signOut();
  await startDemo();
  expect(state().receipts).toHaveLength(1);
  expect(state().sampleSeed).toBeNull();
});

test('a demo that can’t be filled knows what was added until then', async () => {
  vi.spyOn(demoCalendarProvider, 'listCalendars').mockRejectedValueOnce(new Error('Offline'));
  await expect(startDemo()).rejects.toThrow('Offline');
  expect(state()).toMatchObject({ session: { provider: 'demo' }, sampleSeed: { ids: [] } });
  await signInOrStartReviewDemo('someone@clinic.example', 'x');
  expect(state().session?.provider).toBe('dev');
});
