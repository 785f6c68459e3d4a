import type { MergedSetting } from '@/domain/merging/changed-settings';
import type { CloudBackupSettings } from '@/domain/records/cloud-backup-settings';

/** What a merge may change of settings, within a sentence. */
export const SETTING_NAMES: Readonly<Record<MergedSetting, string>> = {
  billingIdentity: 'billing details',
  reminderTemplate: 'payment reminders',
  homeCurrency: 'home currency',
  globalRules: 'reimbursable and tax-deductible categories',
  taxHome: 'tax home',
  taxHomeRecord: 'tax-home status and evidence',
  taxOptions: 'tax summary and exchange rates',
  retirementInputs: 'retirement contributions',
  availabilityProfile: 'availability profile',
  travelBufferHours: 'travel and rest buffer',
  filterRules: 'which events are shifts',
  calendarAutoAdd: 'adding shifts automatically',
  detectionLearning: 'what Velno learned from your calendar reviews',
};

/** How a merge decides, below the numbers of what it brings. `source` is as in "the backup". */
export function mergeRules(source: string): string {
  return `For each record, the most recent edit wins. A record is removed only if it was deleted there after your last edit. When both copies changed at the same moment, ${source}’s copy is added beside yours.`;
}

/** Said before this device alone goes back to earlier data: that deletes nothing on the others. */
export function comingBackNote({ autoSync, enabled }: CloudBackupSettings): string {
  return enabled && autoSync ? ' Syncing brings back what your other devices have.' : '';
}
