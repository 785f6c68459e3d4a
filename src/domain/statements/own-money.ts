import type { CardTransaction } from '../records/card-transaction';
import { remembered, rememberedByText } from '../values/remembered';

// What was bought with a card stands on the card's own statement, and must not count twice: neither
// as its purchases and the bill, nor as a cost of every month. What goes to the user's own savings,
// retirement plan or income taxes is no cost of the business either, and no income when it comes back.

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

const RETIREMENT = /\b401 ?\(?k\b|\b(?:sep|simple|roth|traditional)[ -]?ira\b/i;

/**
 * What a state's department of revenue takes may also be a tax on the business, which is deducted:
 * only those count that take no other tax from a physician, and what is called estimated.
 */
const INCOME_TAXES = new RegExp(
  [
    '\\busataxpymt\\b|\\beftps\\b|\\b1040[ -]?es\\b',
    `\\b(?:irs|internal revenue service) (?:tax )?${PAYING}`,
    `\\best(?:imated)?\\.? (?:income )?tax(?:es)?(?: +${PAYING}| *\\d| *$)`,
    '\\bftb\\b|\\bfranchise tax b(?:o|d|oard)\\b|\\bdtf pit\\b',
  ].join('|'),
  'i',
);
const TAX_REFUND = /\birs treas\b|tax ?(?:rfd|ref(?:und)?)\b/i;

/**
 * The user's own account, by how banks name it after "to" or "from". Whose checking account it is
 * stands before it if it is another's, as a landlord's or a payer's; nobody is paid from savings.
 */
const OWN_ACCOUNT = [
  '(?:\\S+ ){0,4}savings\\b',
  '(?:(?:my|own|personal|business|joint|360|everyday|total|interest) ){0,2}(?:checking|money market)\\b',
  '(?:sav|svgs?|sv|chk|ckg|ck|mma|share|acct|account)(?: ending(?: in)?)?[ .*x#\u2026-]*\\d',
  '\\d*(?:x{2,}|[.*#\u2026]+) ?\\d{3}',
].join('|');
const TO_OWN_ACCOUNT = new RegExp(
  `\\b(?:transfer|xfer|withdrawal)\\b.{0,40}\\bto (?:${OWN_ACCOUNT})(.*)`,
  'i',
);
const FROM_OWN_ACCOUNT = new RegExp(
  `\\b(?:transfer|xfer|deposit)\\b.{0,40}\\bfrom (?:${OWN_ACCOUNT})(.*)`,
  'i',
);
/** How Ally Bank, where many keep their savings, signs what it takes and what it gives back. */
const OTHER_BANK = /\bbank (?:des:)?\$transfer\b/i;
/** A wire and Zelle name the account of the other side. */
const WIRE_OR_ZELLE = /\b(?:wire|zelle)\b/i;
/** What no bank says of an account, without a digit: the name of its owner, or what was paid. */
const NAME =
  / (?!\S*\d)(?!(?:acct|account|ending|in|on|for|to|ref|transaction|confirmation|chk|checking|sav|savings)\b)[a-z]/i;

function isOwnTransfer(text: string, ownAccount: RegExp): boolean {
  if (OTHER_BANK.test(text)) return true;
  const after = ownAccount.exec(text)?.[1];
  return after !== undefined && !NAME.test(after) && !WIRE_OR_ZELLE.test(text);
}

/** Whether money that came in was the user's before, and so no income. */
export function isOwnMoneyBack(description: string): boolean {
  return isOwnTransfer(description, FROM_OWN_ACCOUNT) || TAX_REFUND.test(description);
}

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
  if (isOwnTransfer(text, TO_OWN_ACCOUNT)) return true;
  return [CARD_THEN_PAYING, PAYING_TO_CARD, RETIREMENT, INCOME_TAXES].some((kind) =>
    kind.test(text),
  );
}
