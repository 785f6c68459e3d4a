/** Distances in density-independent points. */
export const space = { xs: 4, sm: 8, md: 12, lg: 16, xl: 24, xxl: 32 } as const;

/** On a tablet or in a browser, lines of text as wide as the window would be hard to read. */
export const column = { width: '100%', maxWidth: 640, alignSelf: 'center' } as const;

/** Corner radii. */
export const radius = { sm: 8, md: 12, lg: 16, pill: 999 } as const;

/** Durations in milliseconds. */
export const motion = { fast: 160, base: 260, exit: 200, count: 600 } as const;

/** The smallest side of anything that answers to a finger. */
export const hit = { min: 44 } as const;

/** The touch area that a control of this height lacks, above and below it. */
export function hitSlopFor(height: number): { readonly top: number; readonly bottom: number } {
  const missing = Math.max(0, (hit.min - height) / 2);
  return { top: missing, bottom: missing };
}
