/** Rounds to one decimal; exactly half a tenth goes up. */
export function roundToTenth(value: number): number {
  return Math.round(value * 10) / 10;
}

/** The same to two decimals. Fractions of hours don't add up exactly. */
export function roundToHundredth(value: number): number {
  return Math.round(value * 100) / 100;
}
