/*
 * Keeps the tax home record in the store and applies the user's changes to it. Each action passes
 * `edit` a function from the old record to the new one, and `edit` writes the outcome by way of
 * `editedSetting`. What an answer or a piece of evidence does to the record is up to the domain
 * functions.
 */
import {
  EMPTY_TAX_HOME_RECORD,
  type EvidenceAttachment,
  type TaxHomeAnswer,
  type TaxHomeEvidenceKind,
  type TaxHomeQuestionId,
  type TaxHomeRecord,
} from '@/domain/records/tax-home-record';
import {
  addEvidenceAttachment,
  answerTaxHomeQuestion,
  removeEvidenceAttachment,
  setEvidenceOnFile,
} from '@/domain/tax/tax-home-record';
import { editedSetting } from '../edits/settings';
import type { CreateSlice } from '../slice';

export type TaxHomeSlice = {
  taxHomeRecord: TaxHomeRecord;
  /** Without an answer, the one given before is taken back. */
  answerTaxHomeQuestion(question: TaxHomeQuestionId, answer?: TaxHomeAnswer): void;
  setEvidenceOnFile(kind: TaxHomeEvidenceKind, onFile: boolean): void;
  addEvidenceAttachment(kind: TaxHomeEvidenceKind, attachment: EvidenceAttachment): void;
  removeEvidenceAttachment(kind: TaxHomeEvidenceKind, attachmentId: string): void;
};

export const createTaxHomeSlice: CreateSlice<TaxHomeSlice> = (set) => {
  // The record is read inside `set`, at the moment of writing, so that two edits in a row build on
  // each other.
  function edit(change: (record: TaxHomeRecord) => TaxHomeRecord): void {
    set((state) => editedSetting(state, 'taxHomeRecord', change(state.taxHomeRecord)));
  }

  return {
    taxHomeRecord: EMPTY_TAX_HOME_RECORD,
    answerTaxHomeQuestion: (question, answer) =>
      edit((record) => answerTaxHomeQuestion(record, question, answer)),
    setEvidenceOnFile: (kind, onFile) => edit((record) => setEvidenceOnFile(record, kind, onFile)),
    addEvidenceAttachment: (kind, attachment) =>
      edit((record) => addEvidenceAttachment(record, kind, attachment)),
    removeEvidenceAttachment: (kind, attachmentId) =>
      edit((record) => removeEvidenceAttachment(record, kind, attachmentId)),
  };
};
