/*
 * Checks the edits of a tax home record, above all that each returns a new record and that removed
 * photos stay remembered.
 */
import { expect, test } from 'vitest';
import { EMPTY_TAX_HOME_RECORD } from '../records/tax-home-record';
import {
  addEvidenceAttachment,
  answerTaxHomeQuestion,
  removeEvidenceAttachment,
  setEvidenceOnFile,
} from './tax-home-record';

test('an answer can be changed and taken back', () => {
  const yes = answerTaxHomeQuestion(EMPTY_TAX_HOME_RECORD, 'returns_home', 'yes');
  const both = answerTaxHomeQuestion(yes, 'works_near_home', 'no');
  expect(both.answers).toEqual({ returns_home: 'yes', works_near_home: 'no' });
  // Leaving out the answer deletes its key and leaves the other answer alone.
  expect(answerTaxHomeQuestion(both, 'returns_home').answers).toEqual({ works_near_home: 'no' });
  // The shared empty record must stay empty after the edits above.
  expect(EMPTY_TAX_HOME_RECORD).toEqual({ answers: {}, evidence: {} });
});

test('evidence keeps its mark and its photos apart', () => {
  const addedAt = '2026-03-01T12:00:00.000Z';
  const photo = (id: string) => ({ id, imageUri: `${id}.jpg`, addedAt });
  const first = addEvidenceAttachment(EMPTY_TAX_HOME_RECORD, 'utilities', photo('a'));
  const both = addEvidenceAttachment(first, 'utilities', photo('b'));
  const marked = setEvidenceOnFile(both, 'utilities', true);
  // Removing a photo keeps the mark and notes the id in `removedIds`.
  const removed = removeEvidenceAttachment(marked, 'utilities', 'a');
  expect(removed.evidence).toEqual({
    utilities: { onFile: true, attachments: [photo('b')], removedIds: ['a'] },
  });
  // Adding the same photo again gives it a new id, because "a" stays on the list of removed ones.
  expect(addEvidenceAttachment(removed, 'utilities', photo('a')).evidence).toEqual({
    utilities: {
      onFile: true,
      attachments: [photo('b'), { ...photo('a'), id: 'a~again' }],
      removedIds: ['a'],
    },
  });
  // Marking one kind leaves the others untouched, and a false mark is stored, not dropped.
  expect(setEvidenceOnFile(first, 'drivers_license', false).evidence).toEqual({
    utilities: { attachments: [photo('a')] },
    drivers_license: { onFile: false, attachments: [] },
  });
});
