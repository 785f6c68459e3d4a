/*
 * Pins down which entries typing or leaving a token field adds, starting from a list that holds
 * "ER", and what text and problem remain.
 */
import { expect, it } from 'vitest';
import { commitToken, typeTokens } from './token-entry';

const noBad = (entry: string) => (entry.startsWith('bad') ? `Not ${entry}` : undefined);

// In the fourth row the blank piece is dropped and "icu" repeats "ICU", so two tokens are added.
it.each([
  ['ICU', ['ER'], 'ICU', undefined],
  ['er,', ['ER'], '', undefined],
  ['ICU, nocturnist', ['ER', 'ICU'], ' nocturnist', undefined],
  ['ICU\n , icu,Trauma\n', ['ER', 'ICU', 'Trauma'], '', undefined],
  ['good, bad, rest', ['ER', 'good'], 'bad', 'Not bad'],
])('typing %j', (typed, tokens, text, problem) => {
  expect(typeTokens(['ER'], typed, noBad)).toEqual({ tokens, text, problem });
});

it.each([
  [' ICU ', ['ER', 'ICU'], '', undefined],
  ['', ['ER'], '', undefined],
  ['bad', ['ER'], 'bad', 'Not bad'],
])('leaving the field with %j in it', (typed, tokens, text, problem) => {
  expect(commitToken(['ER'], typed, noBad)).toEqual({ tokens, text, problem });
});
