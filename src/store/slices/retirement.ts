import { withCategoryPreference, type RetirementInputs } from '@/domain';
import { addMarks } from './marks';
import { stampedSettings } from './records';
import type { CreateSlice } from './slice';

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

  setRetirementInputs: (inputs) =>
    set((state) => {
      const retirementInputs = { ...state.retirementInputs, ...inputs };
      return {
        retirementInputs,
        settingStamps: stampedSettings(state, 'retirementInputs', retirementInputs),
        ...('remindDeadlines' in inputs && {
          notificationPreferences: withCategoryPreference(
            state.notificationPreferences,
            'retirement_deadline',
            inputs.remindDeadlines ?? false,
          ),
        }),
      };
    }),

  markRetirementReminders: (keys) => addMarks(set, 'retirementReminderKeys', keys),
});
