/** Rounds to one decimal; exactly half a tenth goes up. */
export function roundToTenth(value: number): number {
  return Math.round(value * 10) / 10;
}
