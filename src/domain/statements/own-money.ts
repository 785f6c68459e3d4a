import type { CardTransaction } from '../records/card-transaction';
import { remembered, rememberedByText } from '../values/remembered';

// What was bought with a card stands on the card's own statement, and must not count twice: neither
// as its purchases and the bill, nor as a cost of every month. What goes to the user's own retirement
// plan or to estimated taxes is no cost of the business either.

const PAYING = '(?:auto ?pay|e-?pay(?:ment)?|payment|pymt|pmt)\\b';

/** "Payment to Chase card ending in 4711": a shop's name goes on otherwise, as Card Factory's. */
const PAYING_TO_CARD =
  /\b(?:payment|pymt|pmt) to (?:\S+ )?(?:card|crd)(?: +(?:ending|online|\d)|\s*$)/i;

const CREDIT_CARD = /\bcredit (?:card|crd)\b/i;
const PAYING_ANYWHERE = new RegExp(`\\b${PAYING}`, 'i');

const CARD =
  '\\b(?:amex|american express|discover|capital one|citi|barclays?|apple ?card|visa|mastercard|cardmember serv)';
/** Anything else means another debt or a purchase: "Discover Student Loans Payment". */
const BETWEEN = '(?:[\\s*.:-]*(?:credit|crd?|cards?|us|gsbank|bank|ach|online|mobile|web|des))*';
const CARD_THEN_PAYING = new RegExp(`${CARD}${BETWEEN}[\\s*.:-]*${PAYING}`, 'i');
const ONLY_CARD = new RegExp(`^${CARD}${BETWEEN}$`, 'i');

const RETIREMENT_OR_TAXES =
  /\b401 ?\(?k\b|\b(?:sep|simple|roth|traditional)[ -]?ira\b|\busataxpymt\b|\beftps\b/i;

/** Whether a charge pays a card's bill, or puts money of the user elsewhere. */
export const movesOwnMoney = remembered(
  ({ description }: Pick<CardTransaction, 'description'>): boolean => tellsOfOwnMoney(description),
);

/**
 * The same of a receipt, or of a cost that comes back, which are named after such a charge. Of
 * "AMERICAN EXPRESS ACH PMT" the name keeps only the issuer.
 */
export function isOwnMoney({ merchant }: { merchant: string }): boolean {
  return isOwnMoneyName(merchant);
}

const isOwnMoneyName = rememberedByText(
  (name): boolean => tellsOfOwnMoney(name) || ONLY_CARD.test(name),
);

function tellsOfOwnMoney(text: string): boolean {
  const start = text.search(CREDIT_CARD);
  if (start !== -1 && PAYING_ANYWHERE.test(text.slice(start))) return true;
  return CARD_THEN_PAYING.test(text) || PAYING_TO_CARD.test(text) || RETIREMENT_OR_TAXES.test(text);
}
