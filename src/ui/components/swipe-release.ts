/*
 * What a horizontal swipe over a row comes to. It runs on the display thread. Offsets and speeds
 * grow to the right, where the leading action shows.
 */

/** The width of a revealed action, and so the place where an open row rests. */
export const ACTION_WIDTH = 88;

const REVEAL_FRACTION = 0.5;
const COMMIT_FRACTION = 0.5;
const COMMIT_VELOCITY = 1_500;
const RUBBER_BAND = 0.2;

export type SwipeSide = 'leading' | 'trailing';

/** The sides that have an action. */
export type SwipeSides = Readonly<Record<SwipeSide, boolean>>;

export function sideOf(offset: number): SwipeSide {
  'worklet';
  return offset > 0 ? 'leading' : 'trailing';
}

/** Where the finger has moved the row: towards a side without an action it hardly gives way. */
export function swipedTo(wanted: number, has: SwipeSides): number {
  'worklet';
  return wanted === 0 || has[sideOf(wanted)] ? wanted : wanted * RUBBER_BAND;
}

/** Whether letting go here runs the action. A narrow row has no room for that. */
export function isArmed(offset: number, rowWidth: number, has: SwipeSides): boolean {
  'worklet';
  const distance = rowWidth * COMMIT_FRACTION;
  return distance > ACTION_WIDTH && Math.abs(offset) >= distance && has[sideOf(offset)];
}

/** What letting go does: run the action of that side, leave it revealed, or close the row. */
export function releaseOf(
  offset: number,
  velocity: number,
  armed: boolean,
  has: SwipeSides,
): 'commit' | 'reveal' | 'close' {
  'worklet';
  if (!has[sideOf(offset)]) return 'close';
  const distance = Math.abs(offset);
  const isFling =
    distance > ACTION_WIDTH && Math.abs(velocity) > COMMIT_VELOCITY && velocity * offset > 0;
  if (armed || isFling) return 'commit';
  return distance >= ACTION_WIDTH * REVEAL_FRACTION ? 'reveal' : 'close';
}
