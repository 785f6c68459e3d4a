/*
 * Checks which listed calendars are read at first and which stay chosen after a new sign-in.
 */
import { expect, it } from 'vitest';
import { preselectCalendarIds, reselectCalendarIds } from './calendar-choice';

const named = (...names: string[]) => names.map((name) => ({ id: name, name }));

// "Homework" passes because `work` may match inside a word, while "Bedroom", "Overtime" and
// "Callum" fail because `ed`, `er` and `call` must stand alone. With no match at all, the last row
// keeps the whole list.
it.each([
  [named('Family', 'ER schedule', 'Homework', 'Bedroom', 'Overtime'), ['ER schedule', 'Homework']],
  [named('Family', 'On-call', 'Duty roster', 'ICU', 'Callum'), ['On-call', 'Duty roster', 'ICU']],
  [[...named('Family'), { id: 'me', name: 'Me', primary: true }], ['me']],
  [named('Family', 'Travel'), ['Family', 'Travel']],
])('reads what looks like work, else everything: %j', (listed, selected) => {
  expect([...preselectCalendarIds(listed)]).toEqual(selected);
});

it('keeps the user’s choice for the same account, whatever public calendars it shows', () => {
  const holidays = { id: 'en.usa#holiday@group.v.calendar.google.com', name: 'Holidays' };
  const stored = [
    { ...holidays, selected: false },
    { id: 'me', name: 'Me', selected: false },
    { id: 'er', name: 'ER', selected: true },
  ];
  // "new work" stays out although its name matches: a known account keeps its stored choice.
  const same = [holidays, ...named('me', 'er', 'new work')];
  expect([...reselectCalendarIds(stored, same)]).toEqual(['er']);
  // Only the public holiday id is shared here, which proves no account, so names decide again.
  const other = [holidays, ...named('other work')];
  expect([...reselectCalendarIds(stored, other)]).toEqual(['other work']);
});
