import { withReimbursedCategories } from '@/domain/receipts/classification';
import type { ReceiptCategory, ReimbursementRules } from '@/domain/records/receipt-category';
import { useStore } from '@/store/store';

type Answers = {
  readonly keywords: readonly string[];
  readonly minDurationHours: number;
  readonly hospitals: readonly string[];
  readonly reimbursed: readonly ReceiptCategory[];
};

/** Those that are not among the known names, whatever their case. */
function newNames(entered: readonly string[], known: readonly string[]): string[] {
  const lowered = new Set(known.map((name) => name.toLowerCase()));
  return entered.filter((name) => !lowered.has(name.toLowerCase()));
}

/** Rules of their own for hospitals that don't pay back what the user's others do. */
function hospitalRules(
  globalRules: ReimbursementRules,
  reimbursed: readonly ReceiptCategory[],
): ReimbursementRules | undefined {
  const usual = globalRules.reimbursableCategories;
  const isUsual =
    reimbursed.length === usual.length && reimbursed.every((category) => usual.includes(category));
  return isUsual ? undefined : withReimbursedCategories(globalRules, reimbursed);
}

/** Adds what the user told in the first steps; nothing that is stored already changes. */
export function saveOnboardingRules(answers: Answers): void {
  const { filterRules, globalRules, hospitals, presetFilterRules, saveHospital } =
    useStore.getState();
  const { includeKeywords } = filterRules;
  presetFilterRules({
    includeKeywords: [...includeKeywords, ...newNames(answers.keywords, includeKeywords)],
    minDurationHours: answers.minDurationHours,
  });

  const rules = hospitalRules(globalRules, answers.reimbursed);
  const stored = hospitals.map((hospital) => hospital.name);
  for (const name of newNames(answers.hospitals, stored)) {
    saveHospital({ name, ...(rules && { rules }) });
  }
}
