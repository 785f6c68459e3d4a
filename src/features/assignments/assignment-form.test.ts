/*
 * Tests how an assignment's form is filled, checked and turned back into stored fields, as plain
 * functions without a screen or a store. Most schema tests start from one shared valid form and
 * override the fields they are about, then read the resulting messages or the parsed record. The
 * pay, hospital and allowance conversions are also called directly, to pin down when an empty or
 * zero entry is kept and when it is dropped.
 */
import { expect, test } from 'vitest';
import { formIssues } from '@/ui/forms/form-issues';
import { UNREADABLE_AMOUNT } from '@/ui/forms/money-text';
import { perDiemFormValues, perDiemFromForm, spendingCapsFromForm } from './allowance-form';
import {
  assignmentFormDefaults,
  assignmentFormSchema,
  type AssignmentForm,
} from './assignment-form';
import { hospitalFormFields, hospitalFormValues } from './hospital-form';
import { assignmentPayFormValues, assignmentPayFromForm, withLikelyPay } from './pay-form';

/**
 * With hospitals to choose from and no new one described, this form is in `pick` mode. Tests
 * spread it and never change it, as they all share it.
 */
const fresh = assignmentFormDefaults(undefined, {
  hasHospitals: true,
  hospitalId: 'alder',
  startDate: '2026-03-02',
  payUnit: 'hour',
  reimbursable: ['lodging'],
});

// The end is the later of the start plus six days and the last shift's day. From 2026-03-02 that
// is 2026-03-08, which outlasts a shift on the 7th but not one on the 28th.
test.each([
  ['2026-03-07', '2026-03-08'],
  ['2026-03-28', '2026-03-28'],
])('one whose last shift is on %s ends on %s', (lastShiftDay, endDate) => {
  const context = { hasHospitals: true, payUnit: 'hour', reimbursable: [] } as const;
  const start = { startDate: '2026-03-02', lastShiftDay };
  expect(assignmentFormDefaults(undefined, { ...context, ...start }).endDate).toBe(endDate);
});

/**
 * The merge is shallow, so a nested part such as `pay` or `hospital` has to be given whole.
 */
const messages = (form: Partial<AssignmentForm>) =>
  formIssues(assignmentFormSchema, { ...fresh, ...form }).map(({ message }) => message);

test('a new assignment lasts a week, and what is empty clears the stored value', () => {
  expect(fresh.endDate).toBe('2026-03-08');
  const saved = assignmentFormSchema.parse({ ...fresh, title: ' Spring ', away: 'home' });
  // Strict equality also demands the keys whose value is undefined. They have to be there, because
  // they are what clears a stored value.
  expect(saved).toStrictEqual({
    hospitalMode: 'pick',
    hospitalId: 'alder',
    hospital: undefined,
    startDate: '2026-03-02',
    endDate: '2026-03-08',
    title: 'Spring',
    notes: undefined,
    awayFromTaxHome: false,
    pay: undefined,
    rateSince: '',
    perDiem: undefined,
    spendingCaps: undefined,
    reimbursable: ['lodging'],
  });
});

test('all that keeps an assignment from being saved is named', () => {
  const typed = (name: string, state: string): Partial<AssignmentForm> => ({
    hospitalMode: 'add',
    hospital: { ...hospitalFormValues(), name, state },
  });
  // Both problems are reported in one pass, in the order in which the schema checks them.
  expect(messages({ hospitalId: undefined, endDate: '2026-03-01' })).toEqual([
    'Choose a hospital to save.',
    'End date must be on or after the start date.',
  ]);
  // A name of spaces counts as empty, while a state written out in full is accepted.
  expect(messages(typed(' ', 'Georgia'))).toEqual(['Add a hospital name to save.']);
  expect(messages(typed('Alder', 'GX'))).toEqual(['Fix the hospital state to save.']);
  // An assignment may begin and end on the same day.
  expect(messages({ endDate: '2026-03-02' })).toEqual([]);
  // As another phone has stored it.
  const far = { ...hospitalFormValues(), name: 'Alder', timeZone: 'Mars/Jezero' };
  expect(messages({ hospitalMode: 'edit', hospital: far })).toEqual([]);
});

test('no amount is below zero', () => {
  const { pay, perDiem } = fresh;
  const hospital = hospitalFormValues();
  expect(messages({ pay: { ...pay, rateCents: -1 } })).toEqual([UNREADABLE_AMOUNT]);
  expect(messages({ pay: { ...pay, callRateCents: -1 } })).toEqual([UNREADABLE_AMOUNT]);

  // What the form no longer shows does not matter.
  const daily = { ...perDiem, enabled: true, dailyMieCents: -1 };
  const custom = { ...daily, rate: 'custom' } as const;
  expect(messages({ perDiem: custom })).toEqual([UNREADABLE_AMOUNT]);
  expect(messages({ perDiem: daily })).toEqual([]);
  expect(messages({ perDiem: { ...custom, enabled: false } })).toEqual([]);
  expect(perDiemFromForm({ ...custom, enabled: false })).toBeUndefined();
  const added = { ...hospital, name: 'Alder', pay: { ...hospital.pay, rateCents: -1 } };
  expect(messages({ hospitalMode: 'add', hospital: added })).toEqual([UNREADABLE_AMOUNT]);
  // The shared form picks a stored hospital, so the fields of an added one are hidden and their
  // bad amount is ignored.
  expect(messages({ hospital: added })).toEqual([]);
});

// The number is taken out of the text and cut to whole days. Zero is a real answer and is kept
// beside a rate, while text without a number leaves the key out.
test.each([
  ['net 45', 45],
  ['30.5', 30],
  ['0', 0],
  ['soon', undefined],
])('payment terms of %j are %s days', (netDays, days) => {
  const pay = { ...assignmentPayFormValues(undefined, 'hour'), netDays };
  expect(assignmentPayFromForm({ ...pay, rateCents: 15_000 })).toEqual({
    rateCents: 15_000,
    unit: 'hour',
    ...(days !== undefined && { netDays: days }),
  });
  // Without a rate, 0 days say nothing.
  expect(assignmentPayFromForm(pay) === undefined).toBe(!days);
});

test('the pay follows the chosen hospital, but for what was typed', () => {
  const formOf = (rateCents: number, unit: 'hour' | 'shift', payer: string) =>
    assignmentPayFormValues({ rateCents, unit, payer }, 'hour');
  const [before, likely] = [formOf(20_000, 'hour', 'Atlas'), formOf(150_000, 'shift', 'Northstar')];
  expect(withLikelyPay(before, before, likely)).toEqual(likely);
  // The typed rate differs from the earlier suggestion, so it stays together with its unit. The
  // payer still equals the suggestion and moves on to the new one.
  expect(withLikelyPay(formOf(25_000, 'hour', 'Atlas'), before, likely)).toEqual(
    formOf(25_000, 'hour', 'Northstar'),
  );
  // The other way round: the typed payer stays, and the untouched rate and unit follow the
  // hospital.
  expect(withLikelyPay(formOf(20_000, 'hour', 'Cedar'), before, likely)).toEqual(
    formOf(150_000, 'shift', 'Cedar'),
  );
  // Who has only chosen a unit has typed no rate.
  expect(withLikelyPay(formOf(20_000, 'shift', 'Atlas'), before, likely)).toEqual(likely);
});

test('a hospital keeps pay only when there is some', () => {
  const form = { ...hospitalFormValues(), name: ' Alder ', state: 'texas' };
  expect(hospitalFormFields(form)).toMatchObject({ name: 'Alder', state: 'TX', pay: undefined });
  // A call rate alone is enough for the pay to be kept; the missing hourly rate is then stored as
  // 0.
  const pay = { ...form.pay, netDays: '0', callRateCents: 2500 };
  expect(hospitalFormFields({ ...form, pay }).pay).toEqual({
    rateCents: 0,
    unit: 'hour',
    callRateCents: 2500,
    netDays: 0,
  });
});

test('allowances and caps are kept as far as they say something', () => {
  const form = perDiemFormValues();
  expect(perDiemFromForm(form)).toBeUndefined();
  // Allowances that are switched off are still stored when a meal was given a value, and 0 counts
  // as one.
  expect(perDiemFromForm({ ...form, meals: { ...form.meals, breakfast: '0' } })).toEqual({
    enabled: false,
    providedMeals: { breakfast: 0 },
  });
  // An amount typed before the choice went back to the government's rate.
  expect(perDiemFromForm({ ...form, enabled: true, dailyMieCents: 9000 })).toEqual({
    enabled: true,
  });
  const rows = [
    { category: 'meals', cents: 5000 },
    { category: 'lodging', cents: null },
  ] as const;
  // A row without an amount is dropped. A list that has only such rows gives an empty object,
  // which differs from no rows at all, which gives undefined.
  expect([rows, rows.slice(1), []].map((each) => spendingCapsFromForm([...each]))).toEqual([
    { meals: 5000 },
    {},
    undefined,
  ]);
});
