import type { AccountSlice } from './slices/account';
import type { AppLockSlice } from './slices/app-lock';
import type { AppearanceSlice } from './slices/appearance';
import type { AuthSlice } from './slices/auth';
import type { AvailabilityProfileSlice } from './slices/availability-profile';
import type {
  CloudBackupSlice,
  RehydrationSlice,
  SettingStampsSlice,
  TombstonesSlice,
} from './slices/backup';
import type { BillingSlice } from './slices/billing';
import type { CalendarSlice } from './slices/calendar';
import type { CmeSlice } from './slices/cme';
import type { CredentialsSlice } from './slices/credentials';
import type { DeductionsSlice } from './slices/deductions';
import type { DrivesSlice } from './slices/drives';
import type { FeedbackSlice } from './slices/feedback';
import type { HomeCurrencySlice } from './slices/home-currency';
import type { MileageSlice } from './slices/mileage';
import type { NotificationsSlice } from './slices/notifications';
import type { ReceiptsSlice } from './slices/receipts';
import type { SampleDataSlice } from './slices/sample-data';
import type { SearchSlice } from './slices/search';
import type { ShiftsSlice } from './slices/shifts';
import type { RetirementSlice, TaxHomeSlice } from './slices/taxes';
import type { TimesheetsSlice } from './slices/timesheets';
import type { TransactionsSlice } from './slices/transactions';

/**
 * Everything the app knows, with the actions that change it. Slices import this type alone: the
 * assembled store imports them.
 */
export type StoreState = AuthSlice &
  ShiftsSlice &
  CalendarSlice &
  ReceiptsSlice &
  AccountSlice &
  BillingSlice &
  MileageSlice &
  TransactionsSlice &
  DeductionsSlice &
  AppLockSlice &
  CredentialsSlice &
  TaxHomeSlice &
  RetirementSlice &
  CloudBackupSlice &
  TombstonesSlice &
  SettingStampsSlice &
  RehydrationSlice &
  CmeSlice &
  TimesheetsSlice &
  AvailabilityProfileSlice &
  NotificationsSlice &
  AppearanceSlice &
  HomeCurrencySlice &
  SearchSlice &
  DrivesSlice &
  FeedbackSlice &
  SampleDataSlice;
