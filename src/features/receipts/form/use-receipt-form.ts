import { useMemo, useState } from 'react';
import { useStore as useZustand } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { normalizeCurrency } from '@/domain/money/currencies';
import { receiptFormCurrency } from '@/domain/money/currency-picks';
import {
  applyMerchantRule,
  findMerchantRule,
  type RuleContext,
} from '@/domain/receipts/merchant-rules';
import { findPossibleDuplicates } from '@/domain/receipts/possible-duplicates';
import { READ_FIELDS, userFields } from '@/domain/receipts/reading/field-review';
import {
  categoryOfName,
  fitsBothWays,
  namesOtherMoney,
} from '@/domain/receipts/reading/parse-receipt-text';
import type { ExtractedFields } from '@/domain/records/draft';
import type { MerchantRule } from '@/domain/records/merchant-rule';
import type { Receipt } from '@/domain/records/receipt';
import type { ExpenseClass } from '@/domain/records/receipt-category';
import { isHealthInsurer, isPaidForWork } from '@/domain/recurring/common-costs';
import { matchTransactions } from '@/domain/statements/match-transactions';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { once } from '@/domain/values/once';
import { photoAt } from '@/services/photos/store-photo';
import { selectRuleClassification } from '@/store/selectors';
import { useStore } from '@/store/store';
import { haptic } from '@/ui/feedback/haptic';
import { useFormReview, type ReviewFlags } from '@/ui/forms/use-form-review';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useFormPhotos } from '../../photos/use-form-photos';
import type { Deduct } from './new-receipt';
import {
  receiptFormDefaults,
  receiptFormExtracted,
  receiptFormSchema,
  reviewFromExtracted,
  saveBlocker,
  SUGGESTED_CLASSIFICATION_REVIEW,
  type ReceiptFormExtras,
  type ReceiptFormOutput,
  type ReceiptFormValues,
} from './receipt-form';

type Options = Partial<ReceiptFormExtras> & {
  /**
   * How the user's rules for merchants take part: "suggest" files what was read as the rule says
   * and asks for a look; "default" follows the merchant as the user types it. Without, they don't.
   */
  merchantRules?: 'suggest' | 'default';
  /** Where the receipt belongs, for rules that hold there only. */
  ruleContext?: RuleContext;
  /** Opens as tax-deductible what the rules take for a private cost. */
  deduct?: Deduct;
  /** The text that the fields were read from. */
  rawText?: string;
  /** The saved receipt that is edited; untouched fields follow it. */
  editingId?: Id;
  /** The charge of a statement that it is the receipt of. */
  transactionId?: Id;
};

export type ReceiptFormHandle = ReturnType<typeof useReceiptForm>;

/** A saved receipt as the form shows it. A type that the rules gave goes on following them. */
function valuesOf(receipt: Receipt): ReceiptFormValues {
  const { classification, classificationSetByUser, currency, imageUri, notes } = receipt;
  return receiptFormDefaults(userFields(receipt), {
    classification: classificationSetByUser ? classification : null,
    currency: receiptFormCurrency(currency, useStore.getState().homeCurrency),
    notes: notes ?? null,
    photo: photoAt(imageUri, undefined) ?? null,
  });
}

function isDeductedBy(
  deduct: Deduct | undefined,
  { merchant, category }: ExtractedFields,
  byMerchant: ExpenseClass | undefined,
): boolean {
  // What is only proposed gives way to what the user once said of the merchant.
  if (!deduct || (deduct === 'confirm' && byMerchant)) return false;
  if (isHealthInsurer(merchant.value ?? '')) return false;
  const byCategory =
    category.value && selectRuleClassification(useStore.getState(), undefined, category.value);
  return (byMerchant ?? byCategory) === 'personal';
}

/** What was read, with what the rule for its merchant adds. */
type Suggested = { rule: MerchantRule | undefined; fields: ExtractedFields };

/** The type that a form opens with, or null to follow the rules, and whether it is only proposed. */
function openingClass({ rule, fields }: Suggested, { merchantRules, ...options }: Options) {
  if (options.classification) return { classification: options.classification };
  const isForWork = merchantRules === 'suggest' && isPaidForWork(fields.merchant.value ?? '');
  const deduct = options.deduct ?? (isForWork ? 'confirm' : undefined);
  const byRule = rule?.classification;
  return isDeductedBy(deduct, fields, byRule)
    ? { classification: 'tax_deductible' as const, isProposed: deduct === 'confirm' }
    : { classification: byRule ?? null, isProposed: byRule !== undefined };
}

/** What the form begins with. */
function openedWith(suggested: Suggested, options: Options) {
  const { rule, fields } = suggested;
  const { classification, isProposed } = openingClass(suggested, options);
  return {
    rule,
    values: receiptFormDefaults(fields, {
      classification,
      currency: receiptFormCurrency(options.currency, useStore.getState().homeCurrency),
      notes: options.notes ?? null,
      photo: options.photo ?? null,
    }),
    flags: {
      ...reviewFromExtracted(fields),
      ...(isProposed && { classification: SUGGESTED_CLASSIFICATION_REVIEW }),
    },
  };
}

/** Asks about a date or a currency that the text of the receipt puts in doubt. */
function useDoubts(
  review: ReviewFlags,
  { currency, date }: ReceiptFormValues,
  { rawText = '', readDate }: { rawText: string | undefined; readDate: DateKey | null },
): void {
  // The text may name no currency, and the user knows only here that the receipt is from abroad.
  const isDateDoubtful = useMemo(
    () =>
      normalizeCurrency(currency) !== 'USD' &&
      date !== null &&
      date === readDate &&
      fitsBothWays(rawText, date),
    [currency, date, rawText, readDate],
  );
  useDoubt(review, 'date', isDateDoubtful);

  // Only the amount is read, and would be saved in the user's own currency.
  const isCurrencyDoubtful = useMemo(() => namesOtherMoney(rawText, currency), [currency, rawText]);
  useDoubt(review, 'currency', isCurrencyDoubtful);
}

/** Has a field confirmed each time that what it says comes into doubt. */
function useDoubt(review: ReviewFlags, field: string, isDoubtful: boolean): void {
  const [wasDoubtful, setWasDoubtful] = useState(false);
  if (isDoubtful === wasDoubtful) return;
  setWasDoubtful(isDoubtful);
  if (isDoubtful) review.flagField(field, { mustConfirm: true });
}

/** The state of the one form in which receipts are entered, confirmed and changed. */
export function useReceiptForm(read: ExtractedFields, options: Options = {}) {
  const { merchantRules: mode, ruleContext, editingId, rawText, transactionId } = options;
  const receipts = useStore((state) => state.receipts);
  const transactions = useStore((state) => state.transactions);
  const cmeActivities = useStore((state) => state.cmeActivities);
  const editing = findById(receipts, editingId);

  const ruleFor = (merchant: string | null) =>
    findMerchantRule(useStore.getState().merchantRules, merchant, ruleContext);
  const suggest = (fields: ExtractedFields): Suggested => {
    const rule = mode === 'suggest' ? ruleFor(fields.merchant.value) : undefined;
    return { rule, fields: applyMerchantRule(fields, rule, 'suggest') };
  };

  const [opened] = useState(() => openedWith(suggest(read), options));
  const form = useRecordForm(receiptFormSchema, {
    stored: editing && valuesOf(editing),
    initial: () => opened.values,
  });
  const { values, issues } = form;
  const review = useFormReview(() => opened.flags);
  /** The rule that last had a say, for the labels that tell of it. */
  const [rule, setRule] = useState(opened.rule);
  const [resets, setResets] = useState(0);
  const photos = useFormPhotos();

  /**
   * The form shows until its screen has closed. As a state of the store's kind, this one changes in
   * the same draw as the stored records do: a receipt just saved is no duplicate of itself.
   */
  const [done] = useState(() => createStore(() => false));
  const isDone = useZustand(done);
  const { merchant, amountCents, category, currency, date } = values;
  const duplicates = useMemo(() => {
    if (isDone || !merchant.trim() || !amountCents || !date) return [];
    // A receipt that was there before its charge has a text of its own, or none.
    const isOfCharge = ({ id, rawText: text }: Receipt) =>
      transactions.some((each) => each.receiptId === id && each.description === text);
    // Ten years of charges take their time, and few are for a stay.
    const charged = once(() => new Set(matchTransactions(transactions, receipts).values()));
    return findPossibleDuplicates(
      { id: editingId, merchant, amountCents, currency, date, category },
      receipts,
      {
        isByCharge: transactionId !== undefined || (editing !== undefined && isOfCharge(editing)),
        isOfCharge,
        // What is paid after the course may be the next month of a subscription.
        isCourseFee: (stored) =>
          date <= stored.date && cmeActivities.some(({ receiptId }) => receiptId === stored.id),
        awaitsCharge: ({ id }) => transactionId !== undefined && !charged().has(id),
      },
    );
  }, [
    amountCents,
    category,
    cmeActivities,
    currency,
    date,
    editing,
    editingId,
    isDone,
    merchant,
    receipts,
    transactionId,
    transactions,
  ]);

  useDoubts(review, values, { rawText, readDate: read.date.value });

  const blocker = saveBlocker(issues, review.pending.length);
  const canSave = blocker === undefined && !photos.storing;
  const isUntouched = (name: 'category' | 'classification') => !form.getFieldState(name).isTouched;

  // One by one: the form's own reset would forget which fields the user has touched.
  const setFields = (fields: ExtractedFields) => {
    const next = receiptFormExtracted(fields);
    for (const name of READ_FIELDS) {
      form.setValue(name, next[name], { shouldDirty: true });
    }
    review.reset(reviewFromExtracted(fields), ['classification', 'currency']);
    setResets((count) => count + 1);
  };

  return {
    control: form.control,
    values,
    review,
    editingId,
    isDone,
    /** Says that the receipt is being saved, or its draft given up. True only for the first. */
    finish(): boolean {
      if (done.getState()) return false;
      done.setState(true);
      return true;
    },
    /** Rises when all fields were set anew, also those whose text could not be read. */
    resets,
    unconfirmedCount: review.pending.length,
    canSave,
    saveBlocker: blocker,
    photos,
    duplicates,
    edited: form.formState.isDirty,
    fromRule: {
      category: rule !== undefined && rule.category === values.category,
      classification:
        rule?.classification !== undefined && rule.classification === values.classification,
    },

    /** Hands on what the user changed, and beside it all that the form says. */
    submit(save: (changes: Partial<ReceiptFormOutput>, all: ReceiptFormOutput) => void): void {
      if (canSave) form.saveChanges(save)();
      else haptic('warning');
    },

    /** Starts over with these fields. Type, currency, notes and photo stay. */
    reset: setFields,

    /** Takes in what was read of the photo meanwhile. */
    refill(fields: ExtractedFields): void {
      const suggested = suggest(fields);
      const { classification } = openingClass(suggested, options);
      setRule(suggested.rule);
      setFields(suggested.fields);
      if (classification && isUntouched('classification')) {
        form.setValue('classification', classification, { shouldDirty: true });
        review.flagField('classification', SUGGESTED_CLASSIFICATION_REVIEW);
      }
      // None of it is an edit of the user's.
      form.reset(form.getValues(), { keepTouched: true });
    },

    /**
     * Files the receipt as the rule for the typed merchant says, else by its name, and as the form
     * began when that tells nothing: "Uber" is a ride, and "Uber Eats" is not. What the user has
     * picked stays.
     */
    applyDefaultRule(typed: string): void {
      if (mode !== 'default') return;
      const found = ruleFor(typed);
      setRule(found);
      const { category, classification } = opened.values;
      if (isUntouched('category')) {
        const proposed = found?.category ?? categoryOfName(typed) ?? category;
        form.setValue('category', proposed, { shouldDirty: true });
      }
      if (isUntouched('classification')) {
        form.setValue('classification', found?.classification ?? classification, {
          shouldDirty: true,
        });
      }
    },
  };
}
