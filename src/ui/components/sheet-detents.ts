/*
 * The arithmetic of a sheet that a finger drags. All of it runs on the display thread, except for
 * the heights themselves. Distances grow downward, as the finger's do.
 */

export type Detent = 'medium' | 'large';

const WINDOW_SHARE: Readonly<Record<Detent, number>> = { medium: 0.5, large: 0.9 };
/** Of the movement where there is nothing to drag to. */
const RUBBER_BAND = 0.2;
const DISMISS_FRACTION = 0.25;
const DISMISS_VELOCITY = 1_000;
/** The seconds for which a release is thought to go on at its speed. */
const PROJECTION = 0.15;

/** The heights at which a sheet can rest, from small to large. */
export function detentHeights(detents: readonly Detent[], windowHeight: number): number[] {
  return [...new Set(detents)]
    .map((detent) => Math.round(windowHeight * WINDOW_SHARE[detent]))
    .sort((a, b) => a - b);
}

/** Where a panel with detents is after a movement: its height, and how far it is pushed down. */
export function draggedPanel(heights: readonly number[], start: number, movement: number) {
  'worklet';
  const smallest = heights[0] ?? 0;
  const largest = heights[heights.length - 1] ?? 0;
  const wanted = start - movement;
  if (wanted > largest) return { height: largest + (wanted - largest) * RUBBER_BAND, drag: 0 };
  if (wanted < smallest) return { height: smallest, drag: smallest - wanted };
  return { height: wanted, drag: 0 };
}

/** How far a panel without detents is pushed: it only gives way downward. */
export function draggedDown(movement: number): number {
  'worklet';
  return movement > 0 ? movement : movement * RUBBER_BAND;
}

/** Whether letting go asks to close: the panel was pulled far down, or quickly. */
export function dismisses(drag: number, velocity: number, panelHeight: number): boolean {
  'worklet';
  return drag > DISMISS_FRACTION * panelHeight || (drag > 0 && velocity > DISMISS_VELOCITY);
}

/** The index of the height at which a released panel comes to rest. */
export function restingDetent(heights: readonly number[], height: number, velocity: number) {
  'worklet';
  const projected = height - velocity * PROJECTION;
  let nearest = 0;
  heights.forEach((candidate, index) => {
    const best = heights[nearest] ?? 0;
    if (Math.abs(candidate - projected) < Math.abs(best - projected)) nearest = index;
  });
  return nearest;
}
