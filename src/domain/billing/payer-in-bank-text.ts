import { foldText } from '../text/fold-text';
import { rememberedByText } from '../values/remembered';

/** How much of a payer's name a bank's description holds, from 0 to 1. */
export function payerNameSimilarity(payer: string, description: string): number {
  const [name, bank] = [nameForms(payer), nameForms(description)];
  if (isWhollyIn(bank, name)) return 1;
  if (name.words.size === 0) return 0;
  return [...name.words].filter((word) => bank.words.has(word)).length / name.words.size;
}

/** "MERCY HOSP" names Mercy Hospital, "HOSPITAL PAYROLL" may be any: the first word tells. */
export function isNamedIn(payer: string, description: string): boolean {
  const [name, bank] = [nameForms(payer), nameForms(description)];
  return bank.words.has(name.first) || isWhollyIn(bank, name);
}

/** Banks also write a name as one word. */
function isWhollyIn(bank: NameForms, { compact }: NameForms): boolean {
  return compact.length >= 4 && bank.compact.includes(compact);
}

/** Words that say nothing about who pays. */
// prettier-ignore
const STOP_WORDS = new Set([
  'ach', 'credit', 'deposit', 'dep', 'payment', 'pmt', 'ppd', 'ccd', 'corp', 'inc', 'llc', 'ltd',
  'co', 'the', 'and', 'from', 'transfer', 'direct', 'group', 'services',
]);

type NameForms = {
  compact: string;
  words: ReadonlySet<string>;
  /** The first of the words; empty when none tells who pays. */
  first: string;
};

const nameForms = rememberedByText((text): NameForms => {
  const words = foldText(text).split(/[^a-z0-9]+/);
  const telling = words.filter(
    (word) => word.length >= 3 && !/^\d+$/.test(word) && !STOP_WORDS.has(word),
  );
  return { compact: words.join(''), words: new Set(telling), first: telling[0] ?? '' };
});
