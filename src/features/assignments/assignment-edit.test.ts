/*
 * Checks what saving the assignment editor does to the whole store: the assignment itself, its
 * shifts, hospital, payers, rates and sent invoices. The tests put records into the real store,
 * save through a helper that works out the changed fields as the editor would, and then read the
 * store and the toast. Many go on to press the toast's action, which runs "Undo" or a follow-up on
 * the same store. Order matters within a test, since a later save starts from what the earlier one
 * has stored. Tests whose result depends on today's date set a fake one first.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { workOfAssignment } from '@/domain/billing/assignment-work';
import { proposedInvoiceCents } from '@/domain/billing/invoice-amount';
import { workNote } from '@/domain/billing/invoice-document';
import { defaultBillingProfile, payerLabel } from '@/domain/billing/payers';
import { invoiceOf } from '@/domain/billing/test-records';
import type { Assignment } from '@/domain/records/assignment';
import type { ReceiptCategory, ReimbursementRules } from '@/domain/records/receipt-category';
import type { Shift } from '@/domain/records/shift';
import { OFFER_DRAFT_SHIFT_NOTE } from '@/domain/shifts/one-job';
import { assignmentOf, candidateOf, hospitalOf, shiftOf } from '@/domain/shifts/test-records';
import { findById } from '@/domain/values/find-by-id';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import { useToastSlot } from '@/ui/feedback/toast';
import { settleUndo } from '@/ui/feedback/undo';
import { lostWithAssignmentText, saveAssignmentEdit, type AssignmentEdit } from './assignment-edit';
import {
  assignmentFormDefaults,
  assignmentFormSchema,
  type AssignmentForm,
} from './assignment-form';
import { hospitalFormValues, type HospitalForm } from './hospital-form';

// Vitest moves this call above the imports, so the modules imported above already get the
// replacement.
vi.mock('@/platform/accessibility', () => import('../../../tests/accessibility'));

const alder = hospitalOf('alder', { name: 'Alder' });
/**
 * The title has the very form the app gives one, hospital and dates, which lets it follow later
 * changes of the dates. The seven days from March 2 to 8 are what the shifts below are measured
 * against.
 */
const block = assignmentOf('block', {
  title: 'Alder · 03-02–03-08',
  startDate: '2026-03-02',
  endDate: '2026-03-08',
});

// Puts back just the fields named here. Others, such as payer profiles, candidates or the toast,
// keep what an earlier test has left, so a test that depends on them sets them itself.
beforeEach(() =>
  useStore.setState({
    hospitals: [alder, hospitalOf('birch', { name: 'Birch' })],
    assignments: [block],
    shifts: [],
    globalRules: { reimbursableCategories: ['fuel'], taxDeductibleCategories: ['meals', 'other'] },
  }),
);

/**
 * The second argument fills the form of a new assignment. Without other dates such a form runs
 * from March 2 to March 8, as the titles expected below show.
 */
const formOf = (assignment?: Assignment) =>
  assignmentFormDefaults(assignment, {
    hasHospitals: true,
    hospitalId: 'alder',
    startDate: '2026-03-02',
    payUnit: 'hour',
    reimbursable: ['fuel'],
  });

/** Saves the form with these fields changed, as the editor does. */
function save(
  id: string,
  typed: Partial<AssignmentForm>,
  more: Partial<AssignmentEdit> = {},
): Assignment | undefined {
  // Undefined for an id that isn't stored yet. The form then holds the defaults of a new
  // assignment, and the save adds it under that id.
  const stored = findById(useStore.getState().assignments, id);
  // Both forms go through the schema, so that a value which parsing itself alters doesn't look
  // like a change by the user.
  const before = assignmentFormSchema.parse(formOf(stored));
  const all = assignmentFormSchema.parse({ ...formOf(stored), ...typed });
  // Compared as JSON, because nested values such as `pay` are different objects even when nothing
  // in them has changed. A change counts for the whole top-level field: a new rate puts the
  // complete `pay` among the changes.
  const changes = Object.fromEntries(
    Object.entries(all).filter(
      ([name, value]) => JSON.stringify(Reflect.get(before, name)) !== JSON.stringify(value),
    ),
  );
  saveAssignmentEdit({ id, changes, all, ...more });
  // Read anew, as the save replaces the record in the store; `stored` still shows the state before
  // it.
  return findById(useStore.getState().assignments, id);
}

test('a save keeps what came to the assignment while the editor was open', () => {
  const pay = { rateCents: 120_000, unit: 'day' } as const;
  // Made from `block` as it was when the editor opened, so it knows nothing of the rate and status
  // that the next line stores.
  const { all } = { all: assignmentFormSchema.parse({ ...formOf(block), notes: 'Gate 4' }) };
  useStore.setState({ assignments: [{ ...block, pay, status: 'submitted' }] });
  // `changes` names the notes alone. Were the other fields taken from `all`, the rate would be
  // lost again.
  saveAssignmentEdit({ id: 'block', changes: { notes: 'Gate 4' }, all });
  expect(useStore.getState().assignments[0]).toMatchObject({
    notes: 'Gate 4',
    pay,
    status: 'submitted',
  });
});

test('a title that the app made follows the dates, one of the user’s stays', () => {
  // A title of nothing but spaces counts as none, and the app makes one.
  expect(save('new', { title: ' ' })?.title).toBe('Alder · 03-02–03-08');
  expect(save('block', { endDate: '2026-03-09' })?.title).toBe('Alder · 03-02–03-09');
  // From here on the title no longer matches what the app would make, so the next change of dates
  // leaves it alone.
  save('block', { title: 'Spring' });
  expect(save('block', { endDate: '2026-03-10' })?.title).toBe('Spring');
});

test('what a payer doesn’t pay back is deducted, but for what the user calls personal', () => {
  const globalRules: ReimbursementRules = {
    reimbursableCategories: ['lodging', 'ground'],
    taxDeductibleCategories: ['meals'],
  };
  // An older list, by which a ride that isn't paid back would be a private one.
  const rules = { reimbursableCategories: ['lodging' as const], taxDeductibleCategories: [] };
  // The hospital's own list pays back lodging and deducts nothing. The expected results show that
  // it doesn't decide what is deducted once the assignment gets a list.
  useStore.setState({ globalRules, hospitals: [{ ...alder, rules }] });
  const listsAfter = (...reimbursable: ReceiptCategory[]) => {
    const saved = save('block', { reimbursable })?.rules;
    return [saved?.reimbursableCategories, saved?.taxDeductibleCategories];
  };
  // The global lists name lodging, ground and meals between them. Lodging is paid back, which
  // leaves meals and ground to be deducted. Fuel is in neither global list, counts as personal,
  // and so turns up nowhere.
  expect(listsAfter('lodging', 'other')).toEqual([
    ['lodging', 'other'],
    ['meals', 'ground'],
  ]);
  // With meals paid back, the other two of those three are deducted.
  expect(listsAfter('meals')).toEqual([['meals'], ['lodging', 'ground']]);

  const own = useStore.getState().assignments[0]?.rules;
  // `toBe` asks for the same object: a save that doesn't touch the categories must not rebuild the
  // rules.
  expect(save('block', { notes: 'Gate 4' })?.rules).toBe(own);
});

/**
 * Twelve hours long, so at 200.00 an hour one shift is worth 240,000 cents. The invoice tests
 * further down count on that.
 */
const day = (id: string, date: string, fields = {}) =>
  shiftOf(id, `${date} 07:00`, `${date} 19:00`, fields);
/** What accepting an offer has left of a shift that nobody touched. */
const DRAFT = {
  assignmentId: 'block',
  notes: OFFER_DRAFT_SHIFT_NOTE,
  userEditedAt: block.createdAt,
};
/**
 * A function, since saves and actions replace the toast.
 */
const toast = () => useToastSlot.getState().toast;
/**
 * Deleted shifts stay in the store with `deletedAt` set and have to be left out. The ids come in
 * the order of the store, which the expectations rely on.
 */
const idsIn = (assignment: string) =>
  useStore
    .getState()
    .shifts.filter(({ assignmentId, deletedAt }) => assignmentId === assignment && !deletedAt)
    .map(({ id }) => id);

// "loose" fits by hospital and date. "at-birch" has the wrong hospital, while "named" has the
// wrong hospital and the wrong month, but is the shift the assignment is made for.
test('it takes in the loose shifts of its days, and the one it was made for in any case', () => {
  useStore.setState({
    shifts: [
      day('loose', '2026-03-02'),
      day('at-birch', '2026-03-03', { hospitalId: 'birch' }),
      day('named', '2026-04-01', { hospitalId: 'birch' }),
      day('deleted', '2026-03-04', { deletedAt: block.createdAt }),
    ],
  });
  save('new', {}, { shiftId: 'named' });
  // Filters without a look at `deletedAt`, so a deleted shift that had joined would show up here.
  const own = useStore.getState().shifts.filter(({ assignmentId }) => assignmentId === 'new');
  expect(own.map(({ id, hospitalId }) => [id, hospitalId])).toEqual([
    ['loose', 'alder'],
    ['named', 'alder'],
  ]);
});

test('the shifts that join are told, and "Undo" takes out those alone, for good', () => {
  // "later" lies one day after the end of the new assignment and must stay out until the dates
  // reach it.
  const others = [day('two', '2026-03-03'), day('three', '2026-03-04'), day('later', '2026-03-09')];
  useStore.setState({ shifts: [day('first', '2026-03-02'), ...others] });
  save('new', { notes: 'Gate 4' }, { shiftId: 'first' });
  expect(idsIn('new')).toEqual(['first', 'two', 'three']);
  // Three shifts belong to it now, but the first is the one it was made for and isn't news, so the
  // message counts two.
  expect(toast()?.message).toBe('2 shifts in these dates joined Alder');

  toast()?.action?.onPress();
  expect(idsIn('new')).toEqual(['first']);
  // A save that leaves the dates alone must not bring back the two shifts that "Undo" has taken
  // out.
  expect(save('new', { notes: 'Gate 5' })).toMatchObject({ notes: 'Gate 5' });
  expect(idsIn('new')).toEqual(['first']);
  // The longer range covers "two" and "three" as well, yet only the shift of the added day joins.
  // The refusal outlasts a change of dates.
  save('new', { endDate: '2026-03-09' });
  expect(idsIn('new')).toEqual(['first', 'later']);
  expect(toast()?.message).toBe('1 shift in these dates joined Alder');
});

describe('an assignment with several shifts that gets another hospital', () => {
  const hospital = { ...hospitalFormValues(), name: 'Liberty Hospital' };
  const here = { hospitalId: 'alder', assignmentId: 'block' };
  // They belong to the assignment already, so they move with it instead of joining.
  const own = ['02', '03', '04'].map((date) => day(date, `2026-03-${date}`, here));
  // Reduces the store to names and links. Ids made for a new hospital and times of editing would
  // make the comparison before and after "Undo" fail for no good reason.
  const placesOf = () => {
    const { assignments, hospitals, shifts } = useStore.getState();
    return {
      hospitals: hospitals.map(({ name }) => name),
      assignments: assignments.map(({ hospitalId, title }) => [hospitalId, title]),
      shifts: shifts.map((shift) => [shift.assignmentId, shift.hospitalId]),
    };
  };

  // The second case adds two loose shifts, and one message has to tell of both groups. The first
  // column only completes the name of the test.
  test.each([
    ['', own, '3 shifts moved to Liberty Hospital'],
    [
      ' and takes in others',
      [...own, day('loose', '2026-03-05'), day('too', '2026-03-06')],
      '3 shifts moved to Liberty Hospital, and 2 joined',
    ],
  ])('says so%s, and "Undo" takes back the whole save', (_what, shifts, message) => {
    useStore.setState({ shifts });
    const before = placesOf();
    save('block', { hospitalMode: 'add', hospital });
    expect(toast()?.message).toBe(message);
    // Every pair of assignment and hospital becomes a string, so a set of one means that all
    // shifts ended up in the same place.
    expect(new Set(placesOf().shifts.map(String)).size).toBe(1);
    // One press has to take back the moved shifts, those that joined, and the added hospital with
    // them.
    toast()?.action?.onPress();
    expect(placesOf()).toEqual(before);
  });

  test('keeps the new hospital after "Undo" where other work has come there since', () => {
    useStore.setState({ shifts: own });
    const { hospitalId } = save('block', { hospitalMode: 'add', hospital })!;
    // Stands for work entered between the save and the press. Taking the hospital away would leave
    // this assignment pointing at nothing.
    const later = assignmentOf('later', { hospitalId });
    useStore.setState(({ assignments }) => ({ assignments: [...assignments, later] }));
    toast()?.action?.onPress();
    expect(placesOf().hospitals).toEqual(['Alder', 'Birch', 'Liberty Hospital']);
  });
});

// Both jobs start with two drafts and meet one known shift on March 10. The job that moves to
// March 9–15 ends with two shifts, as the known one takes the place of a draft. The job that grows
// to March 2–15 keeps both drafts and has three.
test.each([
  ['moves to known shifts has as many as were offered', { startDate: '2026-03-09' }, ['draft-02']],
  ['gets longer by known shifts has those beside its drafts', {}, ['draft-02', 'draft-04']],
])('a job that %s', (_rule, fields, left) => {
  const drafts = ['02', '04'].map((date) => day(`draft-${date}`, `2026-03-${date}`, DRAFT));
  const known = day('known', '2026-03-10', { hospitalId: 'alder' });
  useStore.setState({ shifts: [...drafts, known] });
  save('block', { endDate: '2026-03-15', ...fields });
  expect(toast()?.message).toBe('1 shift in these dates joined Alder');
  expect(idsIn('block')).toEqual([...left, 'known']);
  // Takes out the known shift alone. The draft it replaced in the first case doesn't come back.
  toast()?.action?.onPress();
  expect(idsIn('block')).toEqual(left);
});

test('a job that ends early tells of the shifts after that, which go at a tap and come back', () => {
  const own = ['04', '05', '06', '07', '08'].map((date) =>
    day(date, `2026-03-${date}`, { assignmentId: 'block' }),
  );
  // Marks the shift of March 7 as billed, with the times and the amount an invoice has noted for
  // it.
  const billed = { id: '07', start: own[3]!.start, end: own[3]!.end, cents: 100_000 };
  useStore.setState({
    assignments: [{ ...block, invoices: [invoiceOf('i', { billedShifts: [billed] })] }],
    shifts: own,
  });
  // A longer job has no shift beyond its end, so there is nothing to tell.
  save('block', { endDate: '2026-03-09' });
  expect(toast()?.message).not.toContain('planned');
  // Three shifts lie after March 5, but the billed one isn't counted.
  save('block', { endDate: '2026-03-05' });
  expect(toast()?.message).toBe('2 shifts still planned after Mar 5');
  // The action of this toast deletes. It shows a toast of its own, whose action is the undo
  // pressed further down.
  toast()?.action?.onPress();
  expect(toast()?.message).toBe('2 shifts deleted');
  // March 7 survives the deletion because an invoice names it.
  expect(idsIn('block')).toEqual(['04', '05', '07']);
  toast()?.action?.onPress();
  expect(idsIn('block')).toHaveLength(5);
});

test('a job that gets shorter tells of the planned shifts that go with its days', () => {
  // Fakes the date alone, so real timers go on running. On March 1 the drafts are still ahead,
  // which is what makes them planned shifts.
  vi.useFakeTimers({ now: new Date('2026-03-01T12:00:00Z'), toFake: ['Date'] });
  const drafts = ['02', '05', '08'].map((date) =>
    day(date, `2026-03-${date}`, { ...DRAFT, hospitalId: 'alder' }),
  );
  useStore.setState({ shifts: drafts });
  // Unlike shifts the user has entered, drafts outside the new range go without being asked about:
  // here those of March 5 and 8.
  save('block', { endDate: '2026-03-04' });
  expect(toast()?.message).toBe('2 planned shifts outside the new dates deleted');
  // The longer range brings both back. That is why the next save, which starts on March 4, loses
  // one shift and not more.
  save('block', { endDate: '2026-03-08' });
  save('block', { startDate: '2026-03-04' });
  expect(toast()?.message).toBe('1 planned shift outside the new dates deleted');
  save('block', { startDate: '2026-03-02' });
  expect(idsIn('block')).toEqual(['02', '05', '08']);
  vi.useRealTimers();
});

test('an assignment whose proposed rate was cleared pays nothing for the shifts of another job', () => {
  const pay = { rateCents: 20_000, unit: 'hour' } as const;
  const shifts = ['04', '07', '08'].map((date) =>
    day(date, `2026-03-${date}`, { assignmentId: 'block', hospitalId: 'alder' }),
  );
  const dates = { startDate: '2026-03-07', endDate: '2026-03-13' };
  // Runs the steps from the same starting point, checks that the new job has its two shifts, and
  // gives the rates in the order of the store: the old job first.
  const ratesAfter = (steps: () => void) => {
    useStore.setState({ assignments: [{ ...block, pay }], shifts });
    steps();
    expect(idsIn('new')).toEqual(['07', '08']);
    return useStore.getState().assignments.map((one) => one.pay?.rateCents);
  };
  // Made for the shift of March 7 and saved without a rate, although the shift was paid at 200.00
  // in the other job.
  const unpaid = () => save('new', dates, { shiftId: '07' });
  const shorten = () => save('block', { endDate: '2026-03-06' });
  // The array literal just runs the two calls from left to right. The new job holds a rate of 0
  // and not a missing one, and whether the old job is shortened before or after makes no
  // difference.
  expect(ratesAfter(() => [unpaid(), shorten()])).toEqual([20_000, 0]);
  expect(ratesAfter(() => [shorten(), unpaid()])).toEqual([20_000, 0]);
});

test('a job that is divided tells of its later shifts once the others have gone to their stay', () => {
  // The stay lies inside the days of the first job, so two of its shifts have a better place to go
  // once the job ends on March 5.
  const dates = { startDate: '2026-03-06', endDate: '2026-03-07' };
  useStore.setState({
    assignments: [block, { ...block, id: 'stay', ...dates }],
    shifts: ['05', '06', '07', '08'].map((date) =>
      day(date, `2026-03-${date}`, { assignmentId: 'block' }),
    ),
  });
  save('block', { endDate: '2026-03-05' });
  expect(toast()?.message).toBe('2 shifts moved to the assignment of their dates');
  // Closes the chance to undo the move, after which the second message gets its turn. March 8
  // belongs to neither job and is the one shift it counts.
  settleUndo();
  expect(toast()?.message).toBe('1 shift still planned after Mar 5');
});

// Runs once with the days ahead and once with them past, since drafts might be treated differently
// after their date.
test.each([
  ['ahead', '2026-03-01'],
  ['over', '2026-03-20'],
])(
  'the drafts of a job that is %s keep their days when it is divided, in either order',
  (_, now) => {
    vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] });
    const drafts = ['02', '04', '06', '08'].map((date) =>
      day(date, `2026-03-${date}`, { ...DRAFT, hospitalId: 'alder' }),
    );
    // The stay covers March 2 to 5 and the old job keeps March 6 to 8, so the four drafts split
    // two and two.
    const stayFirst = () => save('new', { startDate: '2026-03-02', endDate: '2026-03-05' });
    const shorten = () => save('block', { startDate: '2026-03-06' });
    // When the old job is shortened first, its early drafts fall outside it before the stay
    // exists, and still have to turn up there. The store is reset for each order.
    for (const steps of [
      [stayFirst, shorten],
      [shorten, stayFirst],
    ]) {
      useStore.setState({ assignments: [block], shifts: drafts });
      for (const step of steps) step();
      expect([idsIn('new'), idsIn('block')]).toEqual([
        ['02', '04'],
        ['06', '08'],
      ]);
    }
    vi.useRealTimers();
  },
);

test('the question before an assignment is deleted counts what goes with it', () => {
  const shifts = [day('own', '2026-03-02', { assignmentId: 'block' })];
  // The shift "own" is in every call but isn't a draft, so it belongs to what is kept and never
  // adds to the count.
  const textWith = (drafts: number, invoices: Assignment['invoices'] = []) => {
    const ids = Array.from({ length: drafts }, (_, at) => `draft-${at}`);
    const all = [...shifts, ...ids.map((id) => day(id, '2026-03-03', DRAFT))];
    return lostWithAssignmentText(
      { id: 'block', invoices },
      { shifts: all, allocations: [], trips: [], timesheets: [] },
    );
  };
  const invoice = { id: 'bill', amountCents: 1, sentOn: '2026-03-01', dueOn: '2026-04-01' };
  const kept = 'Shifts and receipts are kept.';
  // With nothing to lose, the text ends after the first sentence.
  expect(textWith(0)).toBe(kept);
  expect(textWith(1)).toBe(`${kept} 1 draft shift is deleted with it.`);
  expect(textWith(8)).toBe(`${kept} 8 draft shifts are deleted with it.`);
  // Holds the date at the day on which the invoice was sent.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T12:00:00Z') });
  expect(textWith(8, [invoice])).toBe(`${kept} 1 invoice and 8 draft shifts are deleted with it.`);
  vi.useRealTimers();
});

test('a hospital changed in place keeps what the form didn’t change, a new one is added', () => {
  const hospitalBefore = hospitalFormValues(alder);
  // The agency arrives after `hospitalBefore` was read. The form still holds the old agency, and
  // only by comparing the two can the save tell that the user changed nothing but the name.
  useStore.setState({ hospitals: [{ ...alder, agency: 'Came meanwhile' }] });
  const hospital = { ...hospitalBefore, name: 'Alder West' };
  save('block', { hospitalMode: 'edit', hospital }, { hospitalBefore });
  // An array given to `toMatchObject` must match in length too, so this also proves that no second
  // hospital was added.
  expect(useStore.getState().hospitals).toMatchObject([
    { id: 'alder', name: 'Alder West', agency: 'Came meanwhile' },
  ]);

  const added = save('new', {
    hospitalMode: 'add',
    hospital: { ...hospitalBefore, name: 'Cedar' },
  });
  const { hospitals } = useStore.getState();
  // Looked up through the saved assignment, which checks the link along with the name.
  expect(findById(hospitals, added?.hospitalId)?.name).toBe('Cedar');
  expect(added?.title).toBe('Cedar · 03-02–03-08');
});

test('a known hospital that is typed as a new one stays one, and pays as before for earlier work', () => {
  const pay = { rateCents: 20_000, unit: 'hour' } as const;
  useStore.setState({ hospitals: [{ ...alder, pay, agency: 'Northstar' }] });
  const empty = hospitalFormValues();
  // Spaces around the name and its capitals must not make it another hospital. Each call saves the
  // same assignment again.
  const typed = (fields: Partial<HospitalForm>) =>
    save('new', { hospitalMode: 'add', hospital: { ...empty, name: ' ALDER ', ...fields } });

  // No rate was typed, so the assignment gets no pay of its own. The town is new to the hospital
  // and is filled in there.
  expect(typed({ location: 'Duluth, MN' })?.pay).toBeUndefined();
  const raise = { ...empty.pay, rateCents: 25_000 };
  // The hospital already has a rate and an agency. What differs from them goes into the
  // assignment, as its rate and its payer.
  expect(typed({ location: 'Duluth', agency: 'Atlas', pay: raise })).toMatchObject({
    hospitalId: 'alder',
    pay: { rateCents: 25_000, payer: 'Atlas' },
  });
  const { createdAt, id, name } = alder;
  // One hospital is left, with its old rate and agency. The shorter "Duluth" has not replaced
  // "Duluth, MN" either.
  expect(useStore.getState().hospitals).toEqual([
    expect.objectContaining({
      id,
      name,
      createdAt,
      location: 'Duluth, MN',
      pay,
      agency: 'Northstar',
    }),
  ]);
  // Another town means another hospital, even under the same name.
  expect(typed({ location: 'Fargo, ND' })?.hospitalId).not.toBe('alder');
});

test('who types the name of a known hospital over that of another means the known one', () => {
  const shown = { ...alder, agency: 'Northstar', location: 'Duluth, MN' };
  const birch = hospitalOf('birch', { name: 'Birch' });
  useStore.setState({ hospitals: [shown, birch], assignments: [] });
  const hospitalBefore = hospitalFormValues(shown);
  // The form still carries the agency and town of the hospital it was opened with; only the name
  // is typed over.
  const hospital = { ...hospitalBefore, name: 'birch' };
  expect(save('new', { hospitalMode: 'edit', hospital }, { hospitalBefore })).toMatchObject({
    hospitalId: 'birch',
    title: 'Birch · 03-02–03-08',
  });
  // The first hospital isn't renamed, and the second doesn't inherit the agency that stood in the
  // form.
  expect(useStore.getState().hospitals.map(({ name, agency }) => [name, agency])).toEqual([
    ['Alder', 'Northstar'],
    ['Birch', undefined],
  ]);
});

// The stored name may be the shorter or the longer of the two; the longer one is kept in both
// cases.
test.each([
  ['Lakes', 'Lakes Medical Center'],
  ['Lakes Medical Center', 'Lakes'],
])('%s, only named in the first steps, becomes what is typed of %s', (named, typed) => {
  useStore.setState({ hospitals: [hospitalOf('lakes', { name: named })], assignments: [] });
  const told = { location: 'Des Moines, IA', agency: 'Northstar' };
  const hospital = { ...hospitalFormValues(), ...told, name: typed };
  const added = save('new', { hospitalMode: 'add', hospital });
  const name = 'Lakes Medical Center';
  expect(added).toMatchObject({ hospitalId: 'lakes', title: `${name} · 03-02–03-08` });
  // The hospital had no agency yet, so the typed one becomes the hospital's and isn't noted as a
  // payer of this assignment.
  expect(added?.pay).toBeUndefined();
  expect(useStore.getState().hospitals).toMatchObject([{ id: 'lakes', name, ...told }]);
});

test('a new agency of the hospital pays for the assignment where it is typed, not for earlier ones', () => {
  // Closed work at the same hospital, whose payer must not change with the hospital's record.
  const earlier = assignmentOf('earlier', { hospitalId: 'alder', status: 'closed' });
  const here = { ...block, status: 'submitted' } as const;
  const before = { ...alder, agency: 'Northstar' };
  useStore.setState({ hospitals: [before], assignments: [earlier, here] });
  const hospitalBefore = hospitalFormValues(before);
  const hospital = { ...hospitalBefore, agency: 'Cedar Locums' };
  save('block', { hospitalMode: 'edit', hospital }, { hospitalBefore });
  const { assignments, hospitals } = useStore.getState();
  // Asks for the label against the changed hospital. The earlier assignment still has to give the
  // old agency.
  expect(assignments.map((each) => payerLabel(each, hospitals[0]))).toEqual([
    'Northstar',
    'Cedar Locums',
  ]);
});

test('the name of an agency is completed for the hospital, and a payer is one assignment’s own', () => {
  const pay = { rateCents: 19_000, unit: 'hour', payer: 'Northstar' } as const;
  const later = assignmentOf('later', { hospitalId: 'alder', pay });
  const before = { ...alder, agency: 'Northstar' };
  const profile = defaultBillingProfile('Northstar');
  useStore.setState({
    hospitals: [before],
    assignments: [{ ...block, pay, invoices: [invoiceOf('i')] }, later],
    payerProfiles: [profile],
  });
  // The hospital's agency first, then the payers of the two assignments in the order of the store.
  const payersOf = () => {
    const { assignments, hospitals } = useStore.getState();
    return [hospitals[0]?.agency, ...assignments.map((each) => each.pay?.payer)];
  };
  // The old name with more words after it, which is taken as the same agency spelled out and not
  // as a new one.
  const agency = 'Northstar Locum Partners';
  const hospitalBefore = hospitalFormValues(before);
  save(
    'block',
    { hospitalMode: 'edit', hospital: { ...hospitalBefore, agency } },
    { hospitalBefore },
  );
  // Offers have noted it in both.
  expect(payersOf()).toEqual([agency, agency, agency]);
  // The profile is renamed too. Left under the old name, it would no longer be found for this
  // payer.
  expect(useStore.getState().payerProfiles).toEqual([{ ...profile, payer: agency }]);

  // It may be another company of the same group.
  const payer = `${agency} of Texas`;
  // Extends the name in the same way, but as the payer of one assignment, so neither the hospital
  // nor the other assignment follows.
  save('later', { pay: { ...formOf(later).pay, payer } });
  expect(payersOf()).toEqual([agency, agency, payer]);
});

describe('a hospital that was entered twice', () => {
  // The two records complete each other: this one has the agency, the other the town, and the
  // names differ by one word. Nothing in them contradicts.
  const general = hospitalOf('general', { name: 'Lakeshore General', agency: 'Northstar' });
  const second = hospitalOf('second', {
    name: 'Lakeshore General Hospital',
    location: 'Duluth, MN',
  });
  const february = { ...block, hospitalId: 'second' };
  // Moves the only assignment of the second record to the first, which is what can set off the
  // merger.
  const pick = () => save('block', { hospitalMode: 'pick', hospitalId: 'general' });
  const idsOf = (records: readonly { id: string }[]) => records.map(({ id }) => id);

  test('is one again when its assignment moves to the other, and so is all that names it', () => {
    const location = 'Lakeshore General Hospital, Duluth, MN';
    const rule = { merchantKey: 'inn', updatedAt: block.createdAt };
    const waiting = candidateOf('waiting', '2026-03-06 07:00', '2026-03-06 19:00', { location });
    const next = candidateOf('next', '2026-03-07 07:00', '2026-03-07 19:00', { location });
    // A guess made before the merger, which names the record that is about to go.
    const hospitalId = { value: 'second', confidence: 0.5, needsReview: true, reason: '' };
    useStore.setState({
      hospitals: [general, second],
      assignments: [february],
      shifts: [
        day('own', '2026-03-02', { hospitalId: 'second', assignmentId: 'block' }),
        day('two', '2026-03-03', { hospitalId: 'second', title: second.name }),
        day('three', '2026-03-04', { hospitalId: 'second' }),
        day('later', '2026-04-04', { hospitalId: 'second' }),
      ],
      candidates: [{ ...waiting, inference: { hospitalId } }],
      merchantRules: [
        { ...rule, hospitalId: 'second', category: 'meals' },
        { ...rule, hospitalId: 'general', category: 'lodging' },
        { ...rule, merchantKey: 'garage', hospitalId: 'second', category: 'fuel' },
      ],
    });
    pick();
    const { hospitals, merchantRules, shifts } = useStore.getState();
    // The town of the removed record isn't lost but fills the gap in the one that stays.
    expect(hospitals).toMatchObject([{ id: 'general', location: 'Duluth, MN' }]);
    // Two loose shifts lie within the dates. That of April 4 is too late to join, though its
    // hospital is rewritten like the others.
    expect(toast()?.message).toBe('2 shifts in these dates joined Lakeshore General');
    expect(idsIn('block')).toEqual(['own', 'two', 'three']);
    expect(new Set(shifts.map((shift) => shift.hospitalId))).toEqual(new Set(['general']));
    // The title was the old hospital's name, so it follows the hospital.
    expect(findById(shifts, 'two')?.title).toBe('Lakeshore General');
    // Both records had a rule for the same merchant, and the one of the hospital that stays wins.
    // The rule for the other merchant had no rival and moves over.
    expect(merchantRules.map((each) => [each.hospitalId, each.category])).toEqual([
      ['general', 'lodging'],
      ['general', 'fuel'],
    ]);

    // Arrives after the merger and without a guess, with the name of the removed record in its
    // location.
    useStore.setState(({ candidates }) => ({
      candidates: [...candidates, { ...next, inference: {} }],
    }));
    useStore.getState().acceptCandidates(['waiting', 'next']);
    // The three shifts from before and the two accepted ones: both the old guess and the old name
    // lead to the hospital that is left.
    expect(idsIn('block')).toHaveLength(5);
  });

  test('leaves nothing behind where its name was mistyped, unless shifts are there', () => {
    const mistyped = { ...second, name: 'Lakeshore Genral' };
    // Sets up both records anew, moves the assignment away from the mistyped one and tells which
    // are left.
    const left = (...shifts: Shift[]) => {
      useStore.setState({ hospitals: [general, mistyped], assignments: [february], shifts });
      pick();
      return idsOf(useStore.getState().hospitals);
    };
    const own = day('own', '2026-03-02', { hospitalId: 'second', assignmentId: 'block' });
    expect(left(own)).toEqual(['general']);
    // The shift of April 4 belongs to no assignment, and it alone keeps the mistyped hospital in
    // place.
    expect(left(own, day('later', '2026-04-04', { hospitalId: 'second' }))).toHaveLength(2);
  });

  // Each case changes one thing in a pair that would otherwise become one. The last has no
  // contradiction in the records themselves: a shift places the first hospital in another town
  // than the second.
  test.each<[string, Partial<StoreState>]>([
    [
      'work of its own',
      { assignments: [february, { ...february, id: 'past', endDate: '2026-03-03' }] },
    ],
    ['another name', { hospitals: [general, { ...second, name: 'Lakeshore General Clinic' }] }],
    ['another town', { hospitals: [{ ...general, location: 'Fargo, ND' }, second] }],
    ['another agency', { hospitals: [general, { ...second, agency: 'Cedar' }] }],
    [
      'a rate that the other lacks',
      { hospitals: [general, { ...second, pay: { rateCents: 20_000, unit: 'hour' } }] },
    ],
    [
      'shifts that are known to be elsewhere',
      {
        hospitals: [general, second],
        shifts: [
          day('there', '2026-05-03', {
            hospitalId: 'general',
            location: 'Lakeshore General, Fargo, ND',
          }),
        ],
      },
    ],
  ])('stays where one of the two has %s', (_what, records) => {
    // The records of the case come last, so that they replace the plain ones.
    useStore.setState({ hospitals: [general, second], assignments: [february], ...records });
    // Read after the setup and before the move, since a case may bring hospitals of its own.
    const before = idsOf(useStore.getState().hospitals);
    pick();
    expect(idsOf(useStore.getState().hospitals)).toEqual(before);
  });
});

describe('what was mistyped in a new assignment, once it is put right', () => {
  // The pay and allowance of an untouched new form, from which the wrong and the right entries are
  // built.
  const { pay, perDiem } = formOf();
  const rated = { ...pay, rateCents: 20_000 };

  // Pairs of what was typed first and what it is corrected to. Several corrections go back to an
  // empty value, which has to clear the field and not count as nothing typed.
  test.each<[Partial<AssignmentForm>, Partial<AssignmentForm>]>([
    [{ startDate: '2026-03-03' }, { startDate: '2026-03-02' }],
    [{ endDate: '2026-03-04' }, { endDate: '2026-03-08' }],
    [{ title: 'Sprnig' }, { title: '' }],
    [{ notes: 'Gate 5' }, { notes: '' }],
    [{ away: 'home' }, { away: 'auto' }],
    [{ pay: { ...rated, rateCents: 2_000 } }, { pay: rated }],
    [{ pay: { ...rated, unit: 'shift' } }, { pay: rated }],
    [{ pay: { ...rated, callRateCents: 500, netDays: '3', payer: 'Altas' } }, { pay: rated }],
    [{ perDiem: { ...perDiem, enabled: true } }, { perDiem }],
    [{ spendingCaps: [{ category: 'meals', cents: 60 }] }, { spendingCaps: [] }],
    [{ reimbursable: ['meals'] }, { reimbursable: ['fuel'] }],
  ])('%j is as if it had never been', (wrong, right) => {
    // The second shift falls out when the end is mistyped as March 4, and has to join once it is
    // put right.
    const shifts = [day('worked', '2026-03-03'), day('last', '2026-03-07')];
    const savedAs = (...saves: Partial<AssignmentForm>[]) => {
      useStore.setState({ assignments: [], shifts });
      for (const typed of saves) save('new', typed);
      // These four hold times of saving, which differ between the two runs. What is left,
      // including any trace of an earlier rate, takes part in the comparison.
      const {
        createdAt: _made,
        updatedAt: _at,
        userEditedAt: _by,
        partsEditedAt: _of,
        ...own
      } = useStore.getState().assignments[0]! as Assignment & { partsEditedAt?: unknown };
      return { own, shifts: idsIn('new') };
    };
    // The left side saves twice and the right side once, and both must end with the same record
    // and the same shifts.
    expect(savedAs(wrong, right)).toEqual(savedAs(right));
  });
});

describe('a new rate', () => {
  const hourly = { unit: 'hour', callRateCents: null, netDays: '' } as const;
  // Gives the complete pay, because the form's `pay` is replaced as a whole.
  const typed = (rateCents: number | null) => ({
    pay: { ...hourly, rateCents, payer: '', issues1099: false },
  });
  const worked = day('worked', '2026-03-02', { assignmentId: 'block' });
  // A former rate as the record keeps it: it holds for shifts before the day in `before`, and from
  // that day on the next rate does.
  const keeps = (rateCents: number, before: string) => ({ before, rateCents, unit: 'hour' });

  // Today is March 5, three days after the shift that was worked at 200.00. Vitest runs the
  // returned function after each test, which brings back the real clock.
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T18:00:00Z') });
    const pay = { rateCents: 20_000, unit: 'hour' } as const;
    useStore.setState({ assignments: [{ ...block, pay }], shifts: [worked] });
    return () => vi.useRealTimers();
  });

  test('is for the shifts from today on, from another day, or for all', () => {
    // Without a day given, the old rate is kept for the days before today. `before` is set to
    // undefined since the current rate has none, and `toEqual` treats that like a missing key.
    expect(save('block', typed(25_000))?.pay).toEqual({
      ...keeps(25_000, ''),
      before: undefined,
      earlier: [keeps(20_000, '2026-03-05')],
    });
    // The answer was wrong, then the rate.
    expect(save('block', { rateSince: '2026-03-04' })?.pay?.earlier).toEqual([
      keeps(20_000, '2026-03-04'),
    ]);
    // Still one former rate: 250.00 was a slip and leaves no entry of its own.
    expect(save('block', { ...typed(26_000), rateSince: '2026-03-04' })?.pay).toMatchObject({
      rateCents: 26_000,
      earlier: [keeps(20_000, '2026-03-04')],
    });
    expect(save('block', { notes: 'Gate 4' })?.pay?.earlier).toHaveLength(1);
    // Null means all shifts, so the former rate goes away altogether.
    expect(save('block', { rateSince: null })?.pay).toEqual({ rateCents: 26_000, unit: 'hour' });
  });

  test('corrects all shifts on the day on which the assignment was made, also those added later', () => {
    // 240,000 cents are the twelve hours at 200.00, the rate from before the correction.
    const sent = invoiceOf('i', { amountCents: 240_000, sentOn: '2026-03-05' });
    const pay = { rateCents: 20_000, unit: 'hour' } as const;
    // Made a few hours before now. On that day a changed rate is taken for a correction, not a
    // raise.
    const made = { ...block, createdAt: '2026-03-05T14:00:00.000Z', pay, invoices: [sent] };
    useStore.setState({ assignments: [made] });
    const corrected = save('block', typed(25_000));
    expect(corrected?.pay).toEqual({ rateCents: 25_000, unit: 'hour' });
    // The correction reaches all shifts but not the sent invoice, which notes the amount it asked
    // for.
    expect(corrected?.invoices?.[0]?.lines).toMatchObject([{ amountCents: 240_000 }]);

    // The user may still say that it is a raise, and then correct the new rate alone.
    save('block', { ...typed(30_000), rateSince: '2026-03-04' });
    // With a raise on record, a change without a new day replaces 300.00 alone and leaves the
    // 250.00 before March 4.
    expect(save('block', typed(31_000))?.pay).toMatchObject({
      rateCents: 31_000,
      earlier: [keeps(25_000, '2026-03-04')],
    });
    // A day later the grace is over: 310.00 becomes a second former rate.
    vi.setSystemTime(new Date('2026-03-06T18:00:00Z'));
    expect(save('block', typed(32_000))?.pay?.earlier).toHaveLength(2);
  });

  test('corrects all shifts once the work is over, unless the job goes on with it', () => {
    // Four weeks after the job's last day no shift is left to which a raise could apply.
    vi.setSystemTime(new Date('2026-04-05T18:00:00Z'));
    expect(save('block', typed(25_000))?.pay).toEqual({ rateCents: 25_000, unit: 'hour' });
    // The new end date reaches past today, so there are days ahead again and the old rate is kept
    // for those before.
    expect(save('block', { ...typed(26_000), endDate: '2026-04-30' })?.pay?.earlier).toEqual([
      keeps(25_000, '2026-04-05'),
    ]);
  });

  test('that is cleared takes back the pay of all days, but for the hours on call', () => {
    // `keeps` types its unit as a plain string, so it is narrowed here to fit the record.
    const earlier = [{ ...keeps(18_000, '2026-03-03'), unit: 'hour' as const }];
    const pay = { rateCents: 20_000, unit: 'hour', payer: 'Northstar', earlier } as const;
    useStore.setState({ assignments: [{ ...block, pay }] });
    const { payer } = pay;
    // The former rate of 180.00 goes as well, while the payer stays.
    expect(save('block', { pay: { ...typed(null).pay, payer } })?.pay).toEqual({
      rateCents: 0,
      unit: 'hour',
      payer,
    });

    const [raised] = earlier.map((rate) => ({ ...rate, callRateCents: 4_000 }));
    const onCall = { ...pay, callRateCents: 5_000, earlier: [raised!] };
    useStore.setState({ assignments: [{ ...block, pay: onCall }] });
    const left = { ...typed(null).pay, callRateCents: 5_000 };
    // The pay for being on call wasn't cleared. The former entry has to remain for its own on-call
    // rate of 40.00, with 0 for the hours.
    expect(save('block', { pay: left })?.pay).toEqual({
      rateCents: 0,
      unit: 'hour',
      callRateCents: 5_000,
      earlier: [{ ...raised!, rateCents: 0 }],
    });
  });

  test('that is dated back leaves alone what an invoice was sent with, and the rest is open', () => {
    // The first invoice equals the worth of the shift, the second doesn't and asks for something
    // else.
    const sent = invoiceOf('i', { amountCents: 240_000, sentOn: '2026-03-03' });
    const other = invoiceOf('cost', { amountCents: 38_000, sentOn: '2026-03-03' });
    const { assignments } = useStore.getState();
    useStore.setState({ assignments: [{ ...assignments[0]!, invoices: [sent, other] }] });
    const [first, cost] = save('block', { ...typed(25_000), rateSince: null })?.invoices ?? [];
    // The line is written down at the old rate, so that the invoice goes on explaining its amount
    // after the change.
    expect(first?.lines).toMatchObject([{ basis: '12 h × $200.00/hr', amountCents: 240_000 }]);
    // No line can be made out for a cost, so this invoice stays as it was.
    expect(cost).toEqual(other);
    const work = workOfAssignment(useStore.getState(), 'block')!;
    expect(workNote(work, first!)).toBeUndefined();
    // Twelve hours at 250.00 make 300,000 cents, of which 240,000 were billed. The 38,000 for the
    // cost don't count against the work.
    expect(proposedInvoiceCents(work, '2026-03-05')).toBe(60_000);
  });

  test('that is dated back changes no line of an invoice that asks for a cost as well', () => {
    // The 240,000 of the shift plus 38,000 for a cost in one amount. The line must name the part
    // for work alone.
    const invoices = [invoiceOf('i', { amountCents: 278_000, sentOn: '2026-03-03' })];
    const { assignments } = useStore.getState();
    useStore.setState({ assignments: [{ ...assignments[0]!, invoices }] });
    const saved = save('block', { ...typed(25_000), rateSince: null });
    expect(saved?.invoices?.[0]?.lines).toMatchObject([{ amountCents: 240_000 }]);
  });

  test('of the hospital that is for all shifts leaves alone what an invoice was sent with', () => {
    const pay = { rateCents: 20_000, unit: 'hour' } as const;
    const sent = invoiceOf('i', { amountCents: 240_000, sentOn: '2026-03-03' });
    // The assignment has no rate of its own and is paid by the hospital's, so the change reaches
    // it from there.
    useStore.setState({
      hospitals: [{ ...alder, pay }],
      assignments: [{ ...block, invoices: [sent] }],
    });
    const hospitalBefore = hospitalFormValues({ ...alder, pay });
    const hospital = { ...hospitalBefore, pay: { ...hourly, rateCents: 25_000 } };
    const typedThere = { hospitalMode: 'edit', hospital, rateSince: null } as const;
    const saved = save('block', typedThere, { hospitalBefore });
    expect(saved?.invoices?.[0]?.lines).toMatchObject([{ amountCents: 240_000 }]);
  });

  test('asks nothing before the first shift is over, nor for the first rate', () => {
    // The single shift is tomorrow, so no work has been paid at the old rate and none is kept.
    useStore.setState({ shifts: [day('ahead', '2026-03-06', { assignmentId: 'block' })] });
    expect(save('block', typed(25_000))?.pay).toEqual({ rateCents: 25_000, unit: 'hour' });
    // Here the shift is worked but had no rate, and there is nothing to keep either.
    useStore.setState({ assignments: [block], shifts: [worked] });
    expect(save('block', typed(25_000))?.pay).toEqual({ rateCents: 25_000, unit: 'hour' });

    // Who was only on call gets a new rate for that, and the missing one for being called in.
    const pay = { rateCents: 0, unit: 'hour', callRateCents: 4_000 } as const;
    useStore.setState({ assignments: [{ ...block, pay }] });
    const both = { pay: { ...typed(25_000).pay, callRateCents: 5_000 } };
    // The former entry keeps the on-call rate of 40.00 but takes the new 250.00 for the hours: the
    // 0 was a gap, not a rate.
    expect(save('block', both)?.pay?.earlier).toEqual([
      { ...keeps(25_000, '2026-03-05'), callRateCents: 4_000 },
    ]);
  });

  test('of the hospital leaves alone what its assignments have paid', () => {
    const pay = { rateCents: 20_000, unit: 'hour' } as const;
    // Three assignments that differ in what ties them to the hospital's rate: one with a worked
    // shift and no rate, one with its own rate, one without shifts.
    const own = assignmentOf('own', { pay: { rateCents: 30_000, unit: 'hour' } });
    const ahead = assignmentOf('ahead');
    useStore.setState({ hospitals: [{ ...alder, pay }], assignments: [block, own, ahead] });
    const hospitalBefore = hospitalFormValues({ ...alder, pay });
    const hospital = { ...hospitalBefore, pay: { ...hourly, rateCents: 25_000 } };
    // The editor has read the assignment before its hospital is saved.
    save('block', { hospitalMode: 'edit', hospital, notes: 'Gate 4' }, { hospitalBefore });
    const { assignments, hospitals } = useStore.getState();
    expect(hospitals[0]?.pay?.rateCents).toBe(25_000);
    // Only the first needs a note of the 200.00 for the days before today. The second has its own
    // rate, and the third has no work to protect.
    expect(assignments.map((each) => each.pay)).toEqual([
      { rateCents: 0, unit: 'hour', earlier: [keeps(20_000, '2026-03-05')] },
      own.pay,
      undefined,
    ]);

    // A second change on the same day. The 250.00 held for no day before today, so it leaves no
    // entry.
    useStore.getState().saveHospital({ ...hospitals[0]!, pay: { ...pay, rateCents: 27_000 } });
    expect(useStore.getState().assignments[0]?.pay?.earlier).toEqual([keeps(20_000, '2026-03-05')]);
  });

  test('of the hospital changes no line of an invoice for a shift of today', () => {
    const pay = { rateCents: 20_000, unit: 'hour' } as const;
    const hospital = { ...alder, pay };
    // Two shifts of 240,000 each, one of them today's.
    const invoices = [invoiceOf('i', { amountCents: 480_000, sentOn: '2026-03-05' })];
    useStore.setState({
      hospitals: [hospital],
      assignments: [{ ...block, invoices }],
      shifts: [worked, day('today', '2026-03-05', { assignmentId: 'block' })],
    });
    // Today's shift falls under the new rate and would be worth 300,000, yet the sent invoice
    // keeps both lines as billed.
    useStore.getState().saveHospital({ ...hospital, pay: { ...pay, rateCents: 25_000 } });
    const lines = [{ amountCents: 240_000 }, { amountCents: 240_000 }];
    expect(useStore.getState().assignments).toMatchObject([{ invoices: [{ lines }] }]);
  });
});
