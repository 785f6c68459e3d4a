/*
 * Checks the way between the stored profile and the form: what the schema refuses, how form fields
 * turn into profile answers, and what a first saved specialty does to the rest. The form cases
 * start from the default profile and override a few fields, while the last test runs against the
 * shared store, where each step builds on the one before.
 */
import { expect, test } from 'vitest';
import { DEFAULT_AVAILABILITY_PROFILE } from '@/domain/records/availability-profile';
import { mergePersistedSnapshot } from '@/domain/storage/merge-persisted-snapshot';
import { NOW, startFresh, state } from '@/store/test-store';
import {
  answersOf,
  availabilityProfileFormDefaults,
  availabilityProfileFormSchema,
  prefilledFieldOfPath,
  type ProfileForm,
} from './profile-form';
import { saveSpecialty } from './specialty';

startFresh();

const FORM = availabilityProfileFormDefaults(DEFAULT_AVAILABILITY_PROFILE);
const check = (fields: Partial<ProfileForm>) =>
  availabilityProfileFormSchema.safeParse({ ...FORM, ...fields });
const DAY = { from: '2026-03-02', to: '2026-03-02' };

// Each case breaks one rule, and the whole list of messages is compared, so a second message for
// the same mistake would fail too.
test.each<[Partial<ProfileForm>, string]>([
  [{ willingStates: ['TX', 'Tex'] }, 'Use two-letter US state codes, e.g. TX.'],
  [{ minRateCents: 0 }, 'Enter a minimum rate above $0, or leave it blank.'],
  [{ openRanges: Array.from({ length: 25 }, () => DAY) }, 'Keep it to 24 date ranges.'],
  [
    { openRanges: [{ ...DAY, to: '2026-03-01' }] },
    'The last open day must be on or after the first.',
  ],
])('what can’t be saved says why: %o', (fields, message) => {
  expect(check(fields).error?.issues.map((issue) => issue.message)).toEqual([message]);
});

test('the form gives the answers of the profile', () => {
  // The entries tx and Texas both parse to TX, so three entries give two states. The unit comes
  // from the defaults, which fall back to hour.
  const { data } = check({ willingStates: ['tx', 'Texas', 'CA'], minRateCents: 20_000 });
  expect(data).toMatchObject({
    willingStates: ['TX', 'CA'],
    minRate: { cents: 20_000, unit: 'hour' },
  });
  // An empty amount leaves the rate out altogether, though the form still holds a unit.
  expect(check({}).data).not.toHaveProperty('minRate');

  const shown = { ...FORM, minRateCents: 20_000 };
  // Only the unit changes here, so the amount of 20,000 cents has to come from what is shown.
  expect(answersOf({ minRateUnit: 'shift' }, shown)).toEqual({
    minRate: { cents: 20_000, unit: 'shift' },
  });
  expect(answersOf({ minRateCents: null }, shown)).toEqual({ minRate: undefined });
  expect(answersOf({ travelRange: 'anywhere' }, shown)).toEqual({ travelRange: 'anywhere' });
  expect(['openRanges.3.to', 'minRateUnit', 'travelRange'].map(prefilledFieldOfPath)).toEqual([
    'openRanges',
    'minRate',
    undefined,
  ]);
});

test('a stored profile without a way to be reached has nothing to correct', () => {
  // Takes the default out of the stored copy and keeps it as the value expected at the end.
  const { contactPreference, ...stored } = DEFAULT_AVAILABILITY_PROFILE;
  const { state: loaded } = mergePersistedSnapshot(
    { availabilityProfile: { ...stored, travelRange: 'anywhere' } },
    state(),
    NOW,
  );
  const form = availabilityProfileFormDefaults(loaded.availabilityProfile);
  expect(availabilityProfileFormSchema.safeParse(form).data).toMatchObject({
    travelRange: 'anywhere',
    contactPreference,
  });
});

test('a specialty that is saved first leaves everything else to be suggested', () => {
  saveSpecialty('emergency_medicine');
  // The fresh profile already has this specialty, so the call returns before it stores anything.
  expect(state().availabilityProfile).not.toHaveProperty('editedAt');
  saveSpecialty('urgent_care');
  const { editedAt, unreviewed } = state().availabilityProfile;
  expect(editedAt).toBeDefined();
  expect(unreviewed).toEqual(['boardStatus', 'openRanges', 'minRate', 'willingStates']);
  state().setAvailabilityProfile({ unreviewed: [] });
  // By now the profile has been edited, so a new specialty must not bring back the suggestions
  // that were just cleared.
  saveSpecialty('emergency_medicine');
  expect(state().availabilityProfile).toMatchObject({
    specialty: 'emergency_medicine',
    unreviewed: [],
  });
});
