import type { Receipt } from '../records/receipt';
import { remembered } from '../values/remembered';

export type CommonCostKind =
  | 'cme'
  | 'malpractice'
  | 'phone_internet'
  | 'professional_dues'
  | 'health_insurance';

/** A cost that most physicians have in a year. */
export type CommonCost = {
  kind: CommonCostKind;
  /** The words by which receipts and statement lines are known to tell of it. */
  terms: RegExp;
  title: string;
  detail: string;
};

const CME =
  /\b(?:cme|uptodate|dynamed|medscape|visualdx|epocrates|rosh ?review|peerprep|board review|conference|course)\b/i;

/** Anthem is a town, too. */
const HEALTH_INSURANCE =
  /\b(?:health (?:insurance|plan)|blue ?cross|blue ?shield|bcbs\w*|anthem (?:blue|health|ins|premium)|aetna|cigna|uhc|united ?health(?:care|one)?|kaiser|humana|oscar (?:health|insurance)|ambetter|molina|highmark|premera|florida blue|delta dental)\b/i;

export const COMMON_COSTS: readonly CommonCost[] = [
  {
    kind: 'cme',
    terms: CME,
    title: 'CME and clinical subscriptions',
    detail:
      'Courses, conferences, board review and tools like UpToDate are commonly recorded as business costs.',
  },
  {
    kind: 'malpractice',
    terms:
      /\b(?:malpractice|liability insurance|tail coverage|medpro|doctors company|proassurance|coverys)\b/i,
    title: 'Malpractice or tail coverage',
    detail:
      'If you paid your own malpractice or tail premium (not covered by an agency), record it.',
  },
  {
    kind: 'phone_internet',
    terms:
      /\b(?:verizon|at&t|at ?t ?wireless|t-?mobile|sprint|comcast|xfinity|spectrum|cox|google fi|mint mobile|wireless|internet|broadband)\b/i,
    title: 'Phone and internet (business share)',
    detail:
      'The share of your phone or home internet used for work is commonly recorded; keep a note of how you estimated it.',
  },
  {
    kind: 'professional_dues',
    terms:
      /\b(?:acep|aaem|ama|american medical association|medical society|college of emergency|dues|membership)\b/i,
    title: 'Professional dues',
    detail:
      'Memberships such as ACEP, AAEM or a state medical society are commonly recorded as business costs.',
  },
  {
    kind: 'health_insurance',
    terms: HEALTH_INSURANCE,
    title: 'Self-employed health insurance',
    detail:
      'Premiums you pay yourself may be an above-the-line adjustment rather than a Schedule C expense; keep the statements. To deduct them, enter “Premiums paid” below.',
  },
];

/** Whether a merchant is one whom physicians pay for their work. What keeps them well is private. */
export function isPaidForWork(merchant: string): boolean {
  return !isHealthInsurer(merchant) && COMMON_COSTS.some(({ terms }) => terms.test(merchant));
}

/**
 * Whose premiums the tax summary deducts once they are entered there: no receipt may do it again.
 * Banks call them "Kaiser Dues" or "Aetna Internet Pmt", but a course at Kaiser is one.
 */
export function isHealthInsurer(merchant: string): boolean {
  return HEALTH_INSURANCE.test(merchant) && !CME.test(merchant);
}

/**
 * The common costs that a receipt tells of. Remembered, as it searches all the text that was read.
 */
export const costsMentioned = remembered(
  ({ merchant, notes, rawText }: Receipt): readonly CommonCostKind[] => {
    const text = [merchant, notes, rawText].filter(Boolean).join(' ');
    return COMMON_COSTS.filter(({ terms }) => terms.test(text)).map(({ kind }) => kind);
  },
);
