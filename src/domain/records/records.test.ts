/*
 * Checks which records the schemas accept and refuse, and how the event and shift-length helpers
 * treat odd input. The constants below are base records that pass their schemas as they stand or
 * with small additions. Two tables spread them and change a detail, so that a refusal can be put
 * down to that change. The last three tests call the email intake schema and the helper functions
 * directly.
 */
import { expect, test } from 'vitest';
import type { z } from 'zod';
import { AssignmentSchema } from './assignment';
import { AssignmentSuggestionSchema } from './assignment-suggestion';
import { DetectionLearningSchema } from './detection-learning';
import { ReceiptDraftSchema, StoredDraftSchema } from './draft';
import { EmailIntakeSchema } from './email-intake';
import { ExtractionRuleSchema } from './extraction-rule';
import { HospitalSchema } from './hospital';
import { ReceiptSchema } from './receipt';
import { ShiftSchema } from './shift';
import { durationRangeError } from './shift-filter';
import { storedEvent, withoutStoredEventDescriptions } from './stored-event';
import { taxHomeRecordSchema } from './tax-home-record';
import { TaxSummaryOptionsSchema } from './tax-settings';

const NOW = '2025-03-05T10:00:00.000Z';
const tracked = { id: 'x1', createdAt: NOW, updatedAt: NOW };
const hospital = { ...tracked, name: '' };
/**
 * The end lies a week before the start on purpose: the first assignment row in the accepting table
 * depends on it.
 */
const assignment = {
  ...tracked,
  hospitalId: 'h1',
  title: 'March block',
  startDate: '2025-03-08',
  endDate: '2025-03-01',
  status: 'active',
};
/**
 * Start and end are the same instant, so this also shows that a shift of zero length is accepted.
 */
const shift = { ...tracked, title: 'Night', start: NOW, end: NOW, source: 'manual' };
/**
 * `as const` keeps values such as 'google' literal, so that `storedEvent` takes this as a calendar
 * event. It has no description, which lets it double as the expected result further down.
 */
const event = {
  provider: 'google',
  externalId: 'e1',
  calendarId: 'c1',
  title: 'Night shift',
  start: NOW,
  end: NOW,
  allDay: false,
  status: 'confirmed',
  updated: '2025-03-05T10:00:00-06:00',
} as const;
const suggestion = { id: 's1', event, reasons: [], status: 'pending', discoveredAt: NOW };
const receipt = {
  ...tracked,
  merchant: 'Harbor Hotel',
  amountCents: 1000,
  currency: 'XYZ',
  date: '2025-03-05',
  category: 'lodging',
  classification: 'personal',
  source: 'manual',
  reimbursement: 'none',
};
/**
 * Stands for a field that couldn't be read; all five fields of the draft share this one object.
 */
const unread = { value: null, confidence: 0 };
const draft = {
  id: 'd1',
  source: 'email',
  fields: {
    merchant: unread,
    amountCents: unread,
    taxCents: unread,
    date: unread,
    category: unread,
  },
  rawText: '',
  receivedAt: NOW,
};
const taxOptions = { mealMethod: 'actual', dotHoursOfService: false };
const rule = {
  id: 'rule_1',
  match: { kind: 'event', value: 'e1' },
  effect: {},
  hits: 0,
  createdAt: NOW,
  updatedAt: NOW,
};

/**
 * The loose types let one table hold different schemas, and let records be wrong without a compile
 * error.
 */
const passing: [name: string, schema: z.ZodType, record: object][] = [
  ['a hospital without a name', HospitalSchema, hospital],
  ['an assignment that ends before it starts', AssignmentSchema, assignment],
  [
    'spending caps for one category',
    AssignmentSchema,
    { ...assignment, spendingCaps: { fuel: 1 } },
  ],
  [
    'a hospital in a time zone that this phone does not know',
    HospitalSchema,
    { ...hospital, timeZone: 'America/Newtown' },
  ],
  [
    'an answer about the tax home to a question of a newer version',
    taxHomeRecordSchema,
    { answers: { returns_home: 'yes', owns_boat: 'no' }, evidence: {} },
  ],
  ['a shift made by hand', ShiftSchema, shift],
  ['a suggested assignment', AssignmentSuggestionSchema, suggestion],
  ['a receipt in an unknown currency', ReceiptSchema, receipt],
  ['a draft of which nothing was read', ReceiptDraftSchema, draft],
  ['a draft of a recurring cost', StoredDraftSchema, { ...draft, source: 'manual' }],
  [
    'exchange rates and adjustments by year',
    TaxSummaryOptionsSchema,
    {
      ...taxOptions,
      usdRatesByYear: { 2024: { EUR: 0.92 } },
      adjustments: { 2025: { hsaCatchUp: true } },
    },
  ],
  ['a learned rule', ExtractionRuleSchema, rule],
];

test.each(passing)('accepts %s, and keeps the fields of a newer version', (_, schema, record) => {
  // A plain Zod object would drop the unknown `colour`, and the strict comparison below would then
  // fail.
  const newer = { ...record, colour: 'blue' };
  expect(schema.parse(newer)).toStrictEqual(newer);
});

// Numeric keys become strings, so the year 25 is tested as '25' and fails the four-digit pattern,
// while 2024 above passes it.
test.each<[name: string, schema: z.ZodType, record: object]>([
  ['a state in lower case', HospitalSchema, { ...hospital, state: 'ga' }],
  ['a null for an absent field', HospitalSchema, { ...hospital, agency: null }],
  ['an assignment without a status', AssignmentSchema, { ...assignment, status: undefined }],
  ['a unit of pay that does not exist', AssignmentSchema, { ...assignment, pay: { unit: 'week' } }],
  ['an unknown source', ShiftSchema, { ...shift, source: 'paper' }],
  ['a mark that says no', AssignmentSuggestionSchema, { ...suggestion, datesChanged: false }],
  [
    'an event that is neither on nor off',
    AssignmentSuggestionSchema,
    { ...suggestion, event: { ...event, status: 'tentative' } },
  ],
  [
    'a fraction of a change',
    ReceiptSchema,
    { ...receipt, collapsedHistory: { count: 2.5, from: NOW, to: NOW } },
  ],
  ['a server draft made by hand', ReceiptDraftSchema, { ...draft, source: 'manual' }],
  ['a year in two digits', TaxSummaryOptionsSchema, { ...taxOptions, adjustments: { 25: {} } }],
  [
    'a rule that matches nothing',
    ExtractionRuleSchema,
    { ...rule, match: { kind: 'event', value: '' } },
  ],
  [
    'a newer form of learning',
    DetectionLearningSchema,
    { version: 2, bias: 0, weights: {}, steps: 0 },
  ],
])('refuses %s', (_, schema, record) => {
  // Only the outcome is compared, not the reason, so a record with a second mistake would hide a
  // rule that no longer works.
  expect(schema.safeParse(record).success).toBe(false);
});

test('a newer server never costs the user a draft', () => {
  // The role 'related', the kind 'video' and the reason 'virus' must each fall back to a known
  // value instead of making `parse` throw.
  const part = { role: 'related', contentType: 'video/mp4', size: 1, depth: 0 };
  const intake = {
    parts: [{ ...part, kind: 'video', status: 'skipped', reason: 'virus' }],
    receipts: 1,
  };
  expect(EmailIntakeSchema.parse(intake).parts[0]).toMatchObject({
    kind: 'other',
    role: 'attachment',
    reason: 'other',
  });
});

test('stored events carry no description, whatever an older version kept', () => {
  expect(storedEvent({ ...event, description: 'Patient list' })).toStrictEqual(event);

  // The same item goes in everywhere, but `shifts` isn't a collection that gets cleaned, so its
  // description stays there. Under `deletedRecords`, `assignmentSuggestions` is an object and not
  // an array, so it passes unchanged too.
  const item = { id: 'c1', event: { title: 'Night', description: 'Patient list' } };
  const clean = { id: 'c1', event: { title: 'Night' } };
  const state = {
    shifts: [item],
    candidates: [item, null, { event: 'none' }],
    deletedRecords: { candidates: [item], assignmentSuggestions: { event: item } },
  };
  expect(withoutStoredEventDescriptions(state)).toStrictEqual({
    shifts: [item],
    candidates: [clean, null, { event: 'none' }],
    deletedRecords: { candidates: [clean], assignmentSuggestions: { event: item } },
  });
  // Equality is by content: `{ shifts: [] }` comes back as a new object, null as itself.
  for (const untouched of [{ shifts: [] }, { candidates: 'none' }, [item], null, undefined]) {
    expect(withoutStoredEventDescriptions(untouched)).toStrictEqual(untouched);
  }
});

test('the longest shift is at least as long as the shortest', () => {
  const errorOf = (minDurationHours: number, maxDurationHours: number) =>
    durationRangeError({ minDurationHours, maxDurationHours });
  expect(errorOf(4, 26)).toBeUndefined();
  expect(errorOf(12, 12)).toBeUndefined();
  const message = 'The shortest shift must be between 0 and 8 hours.';
  // The message names only the longest shift, so 12, -1 and NaN against 8 all give the same text.
  expect([errorOf(12, 8), errorOf(-1, 8), errorOf(Number.NaN, 8)]).toEqual(Array(3).fill(message));
  // 0 is below Infinity, so it is the check for finite numbers that refuses this range.
  expect(errorOf(0, Infinity)).toBeDefined();
});
