/*
 * Builds the store's state and actions from its slices, and puts one gate before all that the
 * slices write. An action's change is first cut down to what differs, then gets tombstones for
 * removed records and stamps for edited settings, and is last put in edit order. The gate wraps
 * only the set function that the slices receive, so a write that reaches the store by another way
 * gets none of this.
 */
import { inEditOrder } from '@/domain/merging/edit-order';
import { nowIso } from '@/platform/clock';
import { changesOf } from './changes-of';
import { withRemovals } from './edits/records';
import { withEditStamps } from './edits/settings';
import type { CreateSlice, UpdateState } from './slice';
import { createAccountSlice } from './slices/account';
import { createAppLockSlice } from './slices/app-lock';
import { createAppearanceSlice } from './slices/appearance';
import { createAuthSlice } from './slices/auth';
import { createAvailabilityProfileSlice } from './slices/availability-profile';
import {
  createCloudBackupSlice,
  createRehydrationSlice,
  createSettingStampsSlice,
  createTombstonesSlice,
} from './slices/backup';
import { createBillingSlice } from './slices/billing';
import { createCalendarSlice } from './slices/calendar';
import { createCmeSlice } from './slices/cme';
import { createCredentialsSlice } from './slices/credentials';
import { createDeductionsSlice } from './slices/deductions';
import { createDrivesSlice } from './slices/drives';
import { createFeedbackSlice } from './slices/feedback';
import { createHomeCurrencySlice } from './slices/home-currency';
import { createMileageSlice } from './slices/mileage';
import { createNotificationsSlice } from './slices/notifications';
import { createReceiptsSlice } from './slices/receipts';
import { createSampleDataSlice } from './slices/sample-data';
import { createSearchSlice } from './slices/search';
import { createShiftsSlice } from './slices/shifts';
import { createRetirementSlice, createTaxHomeSlice } from './slices/taxes';
import { createTimesheetsSlice } from './slices/timesheets';
import { createTransactionsSlice } from './slices/transactions';
import type { StoreState } from './state';

/**
 * All slices share one set and one get, so an action may read and change fields of another slice.
 * Their keys must differ: of two alike, the later spread would win without a word.
 */
const createSlices: CreateSlice<StoreState> = (set, get) => ({
  ...createAuthSlice(set, get),
  ...createShiftsSlice(set, get),
  ...createCalendarSlice(set, get),
  ...createReceiptsSlice(set, get),
  ...createAccountSlice(set, get),
  ...createBillingSlice(set, get),
  ...createMileageSlice(set, get),
  ...createTransactionsSlice(set, get),
  ...createDeductionsSlice(set, get),
  ...createAppLockSlice(set, get),
  ...createCredentialsSlice(set, get),
  ...createTaxHomeSlice(set, get),
  ...createRetirementSlice(set, get),
  ...createCloudBackupSlice(set, get),
  ...createTombstonesSlice(set, get),
  ...createSettingStampsSlice(set, get),
  ...createRehydrationSlice(set, get),
  ...createCmeSlice(set, get),
  ...createTimesheetsSlice(set, get),
  ...createAvailabilityProfileSlice(set, get),
  ...createNotificationsSlice(set, get),
  ...createAppearanceSlice(set, get),
  ...createHomeCurrencySlice(set, get),
  ...createSearchSlice(set, get),
  ...createDrivesSlice(set, get),
  ...createFeedbackSlice(set, get),
  ...createSampleDataSlice(set, get),
});

/**
 * The one way in which actions change the state. It marks what a change removes, stamps the settings
 * that it edits, and sees to the order of edits, so that no action has to remember that other phones
 * know them, too.
 */
export function changing(set: UpdateState): UpdateState {
  return (change) =>
    set((state) => {
      // The change is worked out inside the update, from the state of that moment. It is compared
      // before anything is added to it, since a tombstone or stamp would make even an empty change
      // look real.
      const changes = changesOf(state, typeof change === 'function' ? change(state) : change);
      // Comparing by identity is enough, as changesOf hands back this very object when nothing is
      // left.
      if (changes === state) return state;
      const now = nowIso();
      // What brings tombstones has marked its removals itself, with one moment for all it does.
      const marked = changes.deletedRecords ? changes : withRemovals(state, changes, now);
      // Stamping comes after the removals and sees them as part of the change. Dropping a shift,
      // for example, arrives here as the new shifts together with deletedRecords, and one moment
      // serves for the tombstone and the order.
      return inEditOrder({ ...state }, withEditStamps(state, marked), now);
    });
}

/** The state before anything is loaded. */
export const createState: CreateSlice<StoreState> = (set, get) => createSlices(changing(set), get);
