/*
 * Runs `saveOnboardingRules` against the real store and reads the result back from it. One test
 * covers answers that are partly known already, the other a hospital whose paid categories differ
 * from the defaults.
 */
import { beforeEach, expect, it } from 'vitest';
import { GLOBAL_DEFAULT_RULES } from '@/domain/receipts/classification';
import { initialState, useStore } from '@/store/store';
import { saveOnboardingRules } from './save-onboarding-rules';

const USUAL = GLOBAL_DEFAULT_RULES.reimbursableCategories;

// `true` replaces the whole state instead of merging into it, so hospitals and keywords of one
// test can't leak into the next.
beforeEach(() => useStore.setState(initialState, true));

/**
 * Keeps just the name and rules, so the expectations don't depend on other fields of a stored
 * hospital.
 */
const storedHospitals = () =>
  useStore.getState().hospitals.map(({ name, rules }) => ({ name, rules }));

it('adds only what is not known yet, whatever its case', () => {
  const { saveHospital, setFilterRules } = useStore.getState();
  saveHospital({ name: 'Lakeshore General' });
  setFilterRules({ includeKeywords: ['Shift'], maxDurationHours: 30 });

  saveOnboardingRules({
    keywords: ['SHIFT', 'nocturnist'],
    minDurationHours: 6,
    hospitals: ['lakeshore general', 'Pine Valley'],
    reimbursed: USUAL.toReversed(),
  });

  expect(useStore.getState().filterRules).toMatchObject({
    includeKeywords: ['Shift', 'nocturnist'],
    minDurationHours: 6,
    maxDurationHours: 30,
  });
  // 'lakeshore general' matches the stored name once both are lowercased, so 1 + 1 = 2 hospitals.
  expect(storedHospitals()).toHaveLength(2);
  // The reversed categories are the same set as the usual ones. Order doesn't count, so no rules
  // are stored.
  expect(storedHospitals()).toContainEqual({ name: 'Pine Valley', rules: undefined });
});

it('gives hospitals rules of their own when they pay back other things than usual', () => {
  saveOnboardingRules({
    keywords: [],
    minDurationHours: 4,
    hospitals: ['Pine Valley'],
    reimbursed: ['lodging', 'meals'],
  });
  expect(storedHospitals()).toEqual([
    {
      name: 'Pine Valley',
      rules: {
        reimbursableCategories: ['lodging', 'meals'],
        // What these hospitals don't pay back is still a cost of the work.
        taxDeductibleCategories: [
          'licensing',
          'supplies',
          'airfare',
          'ground',
          'rental_car',
          'fuel',
          'parking',
        ],
      },
    },
  ]);
});
