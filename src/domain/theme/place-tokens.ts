import type { ColorToken } from './palettes';

/** The colours that tell places (hospitals) apart in the calendar, in the order they are given. */
export const PLACE_TOKENS = [
  'primary',
  'info',
  'ink',
  'success',
  'muted',
] as const satisfies readonly ColorToken[];
export type PlaceToken = (typeof PLACE_TOKENS)[number];

/** The colour of the place with this number; after the last colour it starts over. */
export function placeToken(index: number): PlaceToken {
  const count = PLACE_TOKENS.length;
  return PLACE_TOKENS[((index % count) + count) % count] ?? 'primary';
}
