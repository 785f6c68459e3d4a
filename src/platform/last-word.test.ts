import { expect, test } from 'vitest';
import { keepLastWord } from './last-word';

test.each([
  ['Worked plus booked shifts only; new bookings raise it.', 'raise\u00a0it.'],
  ['Once a cost repeats, it shows up here.', 'up\u00a0here.'],
  // Both would fill the line of a narrow row.
  ['Set what you expect of each reimbursement it', 'reimbursement it'],
  ['Every receipt and photo stored on this telephone', 'this telephone'],
  // A button may have room for one word.
  ['Add a shift', 'Add a shift'],
  ['Continue', 'Continue'],
  ['', ''],
])('of “%s”, the last word is not left alone on its line', (text, end) => {
  expect(keepLastWord(text)).toBe(text.slice(0, text.length - end.length) + end);
});
