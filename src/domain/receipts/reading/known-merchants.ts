import type { ReceiptCategory } from '../../records/receipt-category';
import { wordText } from '../../text/fold-text';

export type KnownMerchant = {
  name: string;
  /** Recognises the merchant anywhere in a text. */
  pattern: RegExp;
  category: ReceiptCategory;
  /**
   * From where it sends receipts. E-mails from these domains are trusted, so only domains that
   * belong to the merchant stand here, never one of a mailing service.
   */
  domains: readonly string[];
};

/** When several match a text, the first row wins, whatever their places in the text. */
export const KNOWN_MERCHANTS: readonly KnownMerchant[] = [
  {
    name: 'Uber',
    pattern: /\buber\b(?!\s*eats\b)/i,
    category: 'ground',
    domains: ['uber.com'],
  },
  {
    name: 'Uber Eats',
    pattern: /\buber\s*eats\b/i,
    category: 'meals',
    domains: ['ubereats.com'],
  },
  { name: 'Lyft', pattern: /\blyft\b/i, category: 'ground', domains: ['lyft.com'] },
  {
    name: 'Delta Air Lines',
    // Towns, hospitals and car washes are called so too. Banks add the number of the ticket, of which
    // the key of a rule keeps seven digits.
    pattern: /\bdelta(?: *(?:air(?: ?lines?)?(?![a-z]|[ -]+cond)|\d{7})|\.com\b)|^ *delta *$/im,
    category: 'airfare',
    domains: ['delta.com'],
  },
  {
    name: 'United Airlines',
    // Banks write the number of the ticket in place of the second word.
    pattern: /\bunited *(?:airlines\b|016\d{10})/i,
    category: 'airfare',
    domains: ['united.com'],
  },
  {
    name: 'American Airlines',
    pattern: /\bamerican air(?:lines\b| *001\d{10})/i,
    category: 'airfare',
    domains: ['aa.com'],
  },
  {
    name: 'Southwest Airlines',
    // Streets, clinics and whole regions are called so too. Banks add the number of the ticket, for
    // which many cut the last letter.
    pattern:
      /\bsouthwes(?:t(?: *air(?:lines?)?(?![a-z]|[ -]+cond)|\.com\b)|t? *\d{10})|^ *southwest *$/im,
    category: 'airfare',
    domains: ['southwest.com', 'luv.southwest.com'],
  },
  {
    name: 'Alaska Airlines',
    pattern: /\balaska air(?:lines\b| *027\d{10})/i,
    category: 'airfare',
    domains: ['alaskaair.com'],
  },
  { name: 'JetBlue', pattern: /\bjet ?blue\b/i, category: 'airfare', domains: ['jetblue.com'] },
  {
    name: 'Marriott',
    pattern: /\b(?:marriott|courtyard|residence inn)\b/i,
    category: 'lodging',
    domains: ['marriott.com'],
  },
  {
    name: 'Hilton',
    pattern: /\b(?:hilton|hampton inn|home2)\b/i,
    category: 'lodging',
    domains: ['hilton.com'],
  },
  { name: 'Hyatt', pattern: /\bhyatt\b/i, category: 'lodging', domains: ['hyatt.com'] },
  {
    name: 'IHG',
    pattern: /\b(?:holiday inn|ihg)\b/i,
    category: 'lodging',
    domains: ['ihg.com'],
  },
  { name: 'Airbnb', pattern: /\bairbnb\b/i, category: 'lodging', domains: ['airbnb.com'] },
  { name: 'Expedia', pattern: /\bexpedia\b/i, category: 'lodging', domains: ['expedia.com'] },
  { name: 'Hertz', pattern: /\bhertz\b/i, category: 'rental_car', domains: ['hertz.com'] },
  {
    name: 'Enterprise',
    pattern: /\benterprise rent/i,
    category: 'rental_car',
    domains: ['enterprise.com'],
  },
  { name: 'Avis', pattern: /\bavis\b/i, category: 'rental_car', domains: ['avis.com'] },
  {
    name: 'National',
    pattern: /\bnational car\b/i,
    category: 'rental_car',
    domains: ['nationalcar.com'],
  },
  { name: 'Shell', pattern: /\bshell\b/i, category: 'fuel', domains: [] },
  { name: 'Chevron', pattern: /\bchevron\b/i, category: 'fuel', domains: [] },
  { name: 'Exxon', pattern: /\b(?:exxon|mobil)\b/i, category: 'fuel', domains: [] },
  { name: 'Starbucks', pattern: /\bstarbucks\b/i, category: 'meals', domains: [] },
  { name: 'Chipotle', pattern: /\bchipotle\b/i, category: 'meals', domains: [] },
  { name: 'DoorDash', pattern: /\bdoordash\b/i, category: 'meals', domains: ['doordash.com'] },
];

export const DEFAULT_TRUSTED_SENDER_DOMAINS: readonly string[] = KNOWN_MERCHANTS.flatMap(
  ({ domains }) => domains,
);

export function findKnownMerchant(
  text: string,
  without?: ReceiptCategory,
): KnownMerchant | undefined {
  return KNOWN_MERCHANTS.find(
    ({ category, pattern }) => category !== without && pattern.test(text),
  );
}

/** The merchant that a name is short for: "United" alone is the airline. */
export function findMerchantByShortName(typed: string): KnownMerchant | undefined {
  const start = wordText(typed);
  return KNOWN_MERCHANTS.find(({ name }) => start.trim() && wordText(name).startsWith(start));
}

/** The merchant whose own domain stands in a text, in a web address or an e-mail address. */
export function findMerchantByDomain(text: string): KnownMerchant | undefined {
  return KNOWN_MERCHANTS.find(({ domains }) =>
    domains.some((domain) => {
      const name = domain.replaceAll('.', String.raw`\.`);
      return new RegExp(String.raw`(?<![\w-])${name}(?![\w@-]|\.\w)`, 'i').test(text);
    }),
  );
}

/** Words that tell what was bought, where the merchant doesn't. The first row that matches wins. */
const CATEGORY_WORDS: readonly (readonly [ReceiptCategory, RegExp])[] = [
  [
    'lodging',
    /\b(?:hotels?|motels?|motel6|inn|suites|extended stay|lodging|room rate|night stay|check-?in)\b/i,
  ],
  ['airfare', /\b(?:airlines?|airfare|flight|boarding|itinerary)\b/i],
  ['rental_car', /\b(?:rental cars?|car rentals?|rent[ -]?a[ -]?car)\b/i],
  ['ground', /\b(?:taxi|cab|ride|trip fare|shuttle|train|transit)\b/i],
  // Taxis have fares too.
  ['airfare', /\b(?:fare|baggage)\b/i],
  ['parking', /\b(?:parking|garage|valet)\b/i],
  ['fuel', /\b(?:gas|fuel|unleaded|diesel|gallons?)\b/i],
  ['meals', /\b(?:restaurant|cafe|coffee|grill|kitchen|bar|diner|pizza|tip|gratuity|server)\b/i],
  ['licensing', /\b(?:license|licensure|dea|board|credential)\b/i],
  ['supplies', /\b(?:scrubs|stethoscope|supplies|office depot|staples)\b/i],
  // Hotels that leave the word out. Taxis name them, too.
  ['lodging', /\b(?:best western|westin|sheraton|radisson|doubletree|la quinta|wyndham|vrbo)\b/i],
];

export function guessCategoryFromText(
  text: string,
  without?: ReceiptCategory,
): ReceiptCategory | null {
  const found = CATEGORY_WORDS.find(
    ([category, words]) => category !== without && words.test(text),
  );
  return found?.[0] ?? null;
}
