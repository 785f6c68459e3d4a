/**
 * Holds the short estimate notice and a longer one that begins with it.
 */
export const NOT_TAX_ADVICE = 'Estimate for record-keeping only, not tax advice.';

export const TAX_DISCLAIMER = `${NOT_TAX_ADVICE} Category-to-line mapping is a common convention; confirm with a tax professional before filing.`;
