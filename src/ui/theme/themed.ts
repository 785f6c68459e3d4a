import { paletteVersion } from './colors';

/**
 * A view of what `build` returns that follows the palette: the first read after a palette change
 * builds it anew, every other read is free. The keys are those of the first result.
 */
export function themed<Built extends object>(build: () => Built): Readonly<Built> {
  let built = build();
  let builtFor = paletteVersion();

  const current = (): Built => {
    if (builtFor !== paletteVersion()) {
      built = build();
      builtFor = paletteVersion();
    }
    return built;
  };

  // The starting value only gives the view its type and its keys: each one becomes a getter.
  const view = { ...built };
  for (const key in built) {
    Object.defineProperty(view, key, { enumerable: true, get: () => current()[key] });
  }
  return view;
}
