/*
 * Pins when a label gains a year: its start lies in another year than today and its title doesn't
 * hold that year.
 */
import { expect, it } from 'vitest';
import { assignmentLabel } from './assignment-label';

// The third case ends in 2026, but the start's year counts.
it.each([
  ['Alder · 02-16–02-26', '2026-02-16', 'Alder · 02-16–02-26'],
  ['Alder · 02-16–02-26', '2025-02-16', 'Alder · 02-16–02-26, 2025'],
  ['Alder · 12-28–01-05', '2025-12-28', 'Alder · 12-28–01-05, 2025'],
  ['Alder in 2025', '2025-02-16', 'Alder in 2025'],
])('"%s" from %s on is "%s" in 2026', (title, startDate, label) => {
  expect(assignmentLabel({ title, startDate }, '2026-03-10')).toBe(label);
});
