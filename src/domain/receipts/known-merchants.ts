/**
 * Recognises well-known merchants in free text by trying a fixed list of patterns from top to
 * bottom. Each row pairs the name to show with a case-insensitive pattern, and the lookup hands
 * back the whole row or undefined. Where one name begins another, a lookahead keeps the shorter
 * from matching: the first row refuses its word before "eats" and so leaves that text to the
 * second.
 */
export type KnownMerchant = {
  name: string;
  /** Recognises the merchant anywhere in a text. */
  pattern: RegExp;
};

/** When several match a text, the first row wins, whatever their places in the text. */
export const KNOWN_MERCHANTS: readonly KnownMerchant[] = [
  { name: 'Uber', pattern: /\buber\b(?!\s*eats\b)/i },
  { name: 'Uber Eats', pattern: /\buber\s*eats\b/i },
  { name: 'Lyft', pattern: /\blyft\b/i },
  { name: 'Delta Air Lines', pattern: /\bdelta\b(?!\s+(?:dental|faucet|hotels?)\b)/i },
  { name: 'United Airlines', pattern: /\bunited airlines\b/i },
  { name: 'American Airlines', pattern: /\bamerican airlines\b/i },
  { name: 'Southwest Airlines', pattern: /\bsouthwest\b/i },
  { name: 'Alaska Airlines', pattern: /\balaska airlines\b/i },
  { name: 'JetBlue', pattern: /\bjetblue\b/i },
  { name: 'Marriott', pattern: /\b(?:marriott|courtyard|residence inn)\b/i },
  { name: 'Hilton', pattern: /\b(?:hilton|hampton inn|home2)\b/i },
  { name: 'Hyatt', pattern: /\bhyatt\b/i },
  { name: 'IHG', pattern: /\b(?:holiday inn|ihg)\b/i },
  { name: 'Airbnb', pattern: /\bairbnb\b/i },
  { name: 'Expedia', pattern: /\bexpedia\b/i },
  { name: 'Hertz', pattern: /\bhertz\b/i },
  { name: 'Enterprise', pattern: /\benterprise rent/i },
  { name: 'Avis', pattern: /\bavis\b/i },
  { name: 'National', pattern: /\bnational car\b/i },
  { name: 'Shell', pattern: /\bshell\b/i },
  { name: 'Chevron', pattern: /\bchevron\b/i },
  { name: 'Exxon', pattern: /\b(?:exxon|mobil)\b/i },
  { name: 'Starbucks', pattern: /\bstarbucks\b/i },
  { name: 'Chipotle', pattern: /\bchipotle\b/i },
  { name: 'DoorDash', pattern: /\bdoordash\b/i },
];

export function findKnownMerchant(text: string): KnownMerchant | undefined {
  // The patterns are shared between calls, so they must stay without the `g` flag: with it, `test`
  // would start from where the last match ended and could miss a merchant.
  return KNOWN_MERCHANTS.find(({ pattern }) => pattern.test(text));
}
