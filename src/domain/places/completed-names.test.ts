/*
 * Checks which hospital names count as one, with pairs that must match and near misses that must
 * not.
 */
import { expect, test } from 'vitest';
import { isNameCompleted } from './completed-names';

test.each([
  ['Lakeshore General', 'Lakeshore General Hospital', true],
  ['Mercy Center', 'MERCY Medical Center', true],
  ['St. Mary’s', 'Saint Mary’s Health System', true],
  ['Mercy', 'Mercy Hospital South', false],
  ['Cedar', 'Red Cedar Hospital', false],
  ['Mercy', 'Mercy Clinic', false],
  // Two houses of a town may be called so.
  ['Mercy Hospital', 'Mercy Medical Center', false],
  ['Hospital 1', 'Hospital 2', false],
  ['Hospital', 'Medical Center', false],
])('whether %j and %j are one name: %j', (name, other, isOne) => {
  expect(isNameCompleted(name, other)).toBe(isOne);
  // The shorter name is found by its word count, so swapping the arguments must not change the
  // answer.
  expect(isNameCompleted(other, name)).toBe(isOne);
});
