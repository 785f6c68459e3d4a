/*
 * Keeps the retirement inputs and the keys of delivered reminders, and stores a change of the
 * reminder switch together with the notification setting that follows it.
 */
import { withCategoryPreference } from '@/domain/notifications/notification-settings';
import type { RetirementInputs } from '@/domain/records/retirement-inputs';
import { addMarks } from '../edits/marks';
import { editedSetting } from '../edits/settings';
import type { CreateSlice } from '../slice';

export type RetirementSlice = {
  retirementInputs: RetirementInputs;
  /** The reminders that were delivered. */
  retirementReminderKeys: string[];
  /** Keeps the notification settings in step with the reminder's switch. */
  setRetirementInputs(inputs: Partial<RetirementInputs>): void;
  markRetirementReminders(keys: readonly string[]): void;
};

export const createRetirementSlice: CreateSlice<RetirementSlice> = (set) => ({
  retirementInputs: {},
  retirementReminderKeys: [],

  // `in` tells a switch that was given from one that was left out: without the key the
  // notification settings stay untouched, while a key with undefined counts as off.
  setRetirementInputs: (inputs) =>
    set((state) => ({
      ...editedSetting(state, 'retirementInputs', { ...state.retirementInputs, ...inputs }),
      ...('remindDeadlines' in inputs && {
        notificationPreferences: withCategoryPreference(
          state.notificationPreferences,
          'retirement_deadline',
          inputs.remindDeadlines ?? false,
        ),
      }),
    })),

  markRetirementReminders: (keys) => addMarks(set, 'retirementReminderKeys', keys),
});
