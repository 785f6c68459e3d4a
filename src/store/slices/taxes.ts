/*
 * Holds the tax options, the tax home with its record, and the retirement inputs, as two slices of
 * the store. Answers and marks of evidence on file go through `editRecord`, which writes the
 * record alone; photos go through `changePhotos`, which also makes sure that the record has a
 * stamp. The retirement inputs can change the notification preferences in the same write.
 */
import { withCategoryPreference } from '@/domain/notifications/notification-settings';
import type { RetirementInputs } from '@/domain/records/retirement-inputs';
import {
  EMPTY_TAX_HOME_RECORD,
  type EvidenceAttachment,
  type TaxHomeAnswer,
  type TaxHomeEvidenceKind,
  type TaxHomeQuestionId,
  type TaxHomeRecord,
} from '@/domain/records/tax-home-record';
import {
  DEFAULT_TAX_OPTIONS,
  type TaxHome,
  type TaxSummaryOptions,
} from '@/domain/records/tax-settings';
import {
  addEvidenceAttachment,
  answerTaxHomeQuestion,
  removeEvidenceAttachment,
  setEvidenceOnFile,
} from '@/domain/tax/tax-home-record';
import { NEVER_EDITED } from '../edits/settings';
import type { CreateSlice } from '../slice';

export type TaxHomeSlice = {
  taxOptions: TaxSummaryOptions;
  taxHome: TaxHome;
  taxHomeRecord: TaxHomeRecord;
  setTaxOptions(options: Partial<TaxSummaryOptions>): void;
  setTaxHome(taxHome: TaxHome): void;
  /** Without an answer, the one given before is taken back. */
  answerTaxHomeQuestion(question: TaxHomeQuestionId, answer?: TaxHomeAnswer): void;
  setEvidenceOnFile(kind: TaxHomeEvidenceKind, onFile: boolean): void;
  addEvidenceAttachment(kind: TaxHomeEvidenceKind, attachment: EvidenceAttachment): void;
  removeEvidenceAttachment(kind: TaxHomeEvidenceKind, attachmentId: string): void;
};

export const createTaxHomeSlice: CreateSlice<TaxHomeSlice> = (set) => {
  function editRecord(change: (record: TaxHomeRecord) => TaxHomeRecord): void {
    set(({ taxHomeRecord }) => ({ taxHomeRecord: change(taxHomeRecord) }));
  }

  /**
   * Merges join photos one by one. With a stamp of their own, they would take back the answers that
   * were given on another phone since the last ones here; without any, they would stay behind.
   */
  function changePhotos(change: (record: TaxHomeRecord) => TaxHomeRecord): void {
    // The order of the spread decides: a stamp that is already there overrides `NEVER_EDITED`. A
    // record without a stamp gets `NEVER_EDITED`, and one that was stamped for an answer keeps
    // that time, however many photos follow.
    set(({ settingStamps, taxHomeRecord }) => ({
      taxHomeRecord: change(taxHomeRecord),
      settingStamps: { taxHomeRecord: NEVER_EDITED, ...settingStamps },
    }));
  }

  return {
    taxOptions: DEFAULT_TAX_OPTIONS,
    taxHome: {},
    taxHomeRecord: EMPTY_TAX_HOME_RECORD,

    // Merges one level deep: options that are not named keep their value, while a nested object
    // would be replaced whole.
    setTaxOptions: (options) =>
      set(({ taxOptions }) => ({ taxOptions: { ...taxOptions, ...options } })),

    // Replaces the whole object, unlike `setTaxOptions`, so a field left out here is gone
    // afterwards.
    setTaxHome: (taxHome) => set({ taxHome }),

    answerTaxHomeQuestion: (question, answer) =>
      editRecord((record) => answerTaxHomeQuestion(record, question, answer)),
    setEvidenceOnFile: (kind, onFile) =>
      editRecord((record) => setEvidenceOnFile(record, kind, onFile)),
    addEvidenceAttachment: (kind, attachment) =>
      changePhotos((record) => addEvidenceAttachment(record, kind, attachment)),
    removeEvidenceAttachment: (kind, attachmentId) =>
      changePhotos((record) => removeEvidenceAttachment(record, kind, attachmentId)),
  };
};

export type RetirementSlice = {
  retirementInputs: RetirementInputs;
  /** Keeps the notification settings in step with the reminder's switch. */
  setRetirementInputs(inputs: Partial<RetirementInputs>): void;
};

export const createRetirementSlice: CreateSlice<RetirementSlice> = (set) => ({
  retirementInputs: {},

  // Whether the key is there decides, not its value: `{ remindDeadlines: undefined }` switches the
  // category off, while inputs without the key leave the preferences alone, since spreading
  // `false` adds nothing. Both parts are written in one `set`, so no reader sees the switch and
  // the preferences disagree in between.
  setRetirementInputs: (inputs) =>
    set((state) => ({
      retirementInputs: { ...state.retirementInputs, ...inputs },
      ...('remindDeadlines' in inputs && {
        notificationPreferences: withCategoryPreference(
          state.notificationPreferences,
          'retirement_deadline',
          inputs.remindDeadlines ?? false,
        ),
      }),
    })),
});
