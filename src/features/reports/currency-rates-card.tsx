/*
 * Shows a text field for each currency and year that the receipts call for, and writes what is
 * entered back to the tax options in the store. The outer card works out the pairs and decides
 * whether there is anything to ask; the inner part owns the form for exactly those pairs. Stored
 * rates flow from the store into the form's texts, and changes flow back through withRatesForm.
 * Beside that, stored rates that look doubtful get a note and a way to confirm them, which is kept
 * in component state and not in the store.
 */
import { useMemo, useState } from 'react';
import { View } from 'react-native';
import { currencyRateYears, type CurrencyYear } from '@/domain/money/currency-conversion';
import { storedUsdRate } from '@/domain/money/exchange-rates';
import type { RateBook } from '@/domain/money/rate-book';
import { RATE_REVIEW_TEXT, rateFieldKey, rateReview } from '@/domain/money/rate-editing';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { FormReviewProvider, type FieldReviewSource } from '@/ui/forms/field-review';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useSelfSavingForm } from '@/ui/forms/use-self-saving-form';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import {
  currencyRatesFormDefaults,
  currencyRatesFormSchema,
  withRatesForm,
} from './currency-rates-form';

/**
 * Asks for the exchange rates of a report's currencies, by year. It needs all of them, also those
 * with a rate, or a field would go with the first figure that is entered in it.
 */
export function CurrencyRatesCard({ currencies }: { currencies: readonly string[] }) {
  const receipts = useStore((state) => state.receipts);
  const pairs = useMemo(() => currencyRateYears(receipts, currencies), [currencies, receipts]);
  // No receipt needs a rate in these currencies, so there is no card at all. The return stands
  // after the hooks, which have to run in the same order on every render.
  if (pairs.length === 0) return null;
  // Joined, these make the React key of RateFields, such as "EUR_2025,EUR_2026". When a pair is
  // added or dropped the key changes, and the form mounts anew with a schema and defaults that fit
  // its fields. A new array with the same pairs leaves it mounted, along with what is being typed.
  const keys = pairs.map(({ currency, year }) => rateFieldKey(currency, year));
  return (
    <Card title="Currency conversion">
      <Text style={type.small}>
        Enter how many US dollars one unit was worth in each year, e.g. your bank&apos;s rate or the
        IRS yearly average. The same rates apply to the tax summary, earnings and P&amp;L. Receipts
        without a rate for their year are left out of the totals.
      </Text>
      <RateFields key={keys.join()} pairs={pairs} />
    </Card>
  );
}

function RateFields({ pairs }: { pairs: readonly CurrencyYear[] }) {
  const book = useStore((state) => state.taxOptions);
  const schema = useMemo(() => currencyRatesFormSchema(pairs), [pairs]);
  const { control, issueOf } = useSelfSavingForm(schema, {
    stored: currencyRatesFormDefaults(book, pairs),
    // Reads the options from the store at the moment of saving, not from the book of the last
    // render, so that a save builds on whatever was stored just before it.
    save(changes) {
      const { taxOptions, setTaxOptions } = useStore.getState();
      setTaxOptions(withRatesForm(ratesOf(taxOptions), changes, pairs));
    },
  });
  const { review, noteOf } = useRateReview(book, pairs);
  return (
    <FormReviewProvider review={review}>
      {pairs.map(({ currency, year }) => {
        const key = rateFieldKey(currency, year);
        const note = noteOf(key);
        return (
          <View key={key} style={styles.field}>
            <FormTextField
              control={control}
              name={key}
              label={`USD per 1 ${currency} · ${year}`}
              placeholder="1.08"
              keyboardType="decimal-pad"
              error={issueOf(key)}
            />
            {note ? <Text style={styles.note}>{note}</Text> : null}
          </View>
        );
      })}
    </FormReviewProvider>
  );
}

/**
 * Takes just the two rate fields out of the tax options, so withRatesForm starts from nothing
 * else. Where usdRates is missing the key is left out altogether, not set to undefined.
 */
function ratesOf({ usdRates, usdRatesByYear }: RateBook): RateBook {
  return { ...(usdRates && { usdRates }), usdRatesByYear };
}

/** Has the user look again at stored rates that may be wrong. */
function useRateReview(book: RateBook, pairs: readonly CurrencyYear[]) {
  /** By field, the rate that the user has confirmed: another one is asked about anew. */
  const [confirmed, setConfirmed] = useState<Readonly<Record<string, number>>>({});
  // Built anew on each render from the stored book. A pair without a stored rate, or whose rate
  // rateReview finds no reason to doubt, gets no entry.
  const doubts = new Map(
    pairs.flatMap(({ currency, year }) => {
      const rate = storedUsdRate(currency, year, book);
      const reason = rate === undefined ? undefined : rateReview(currency, year, rate, book);
      return rate !== undefined && reason ? [[rateFieldKey(currency, year), { rate, reason }]] : [];
    }),
  );
  // Compares rates, not just keys: after 1.08 was confirmed, a stored 1.8 that is in doubt is
  // asked about again. A key with neither a doubt nor a confirmation counts as confirmed, being
  // undefined on both sides, so both callers look for the doubt first.
  const isConfirmed = (key: string) => confirmed[key] === doubts.get(key)?.rate;
  const review: FieldReviewSource = {
    flag(key) {
      const doubt = doubts.get(key);
      return (
        doubt && {
          needsReview: true,
          confirmed: isConfirmed(key),
          onConfirm: () => setConfirmed((earlier) => ({ ...earlier, [key]: doubt.rate })),
        }
      );
    },
    // The doubt is about the stored rate, whatever is being typed.
    edited: () => undefined,
  };
  return {
    review,
    // The note goes once the rate is confirmed, while flag goes on reporting the field as one to
    // review, with confirmed set.
    noteOf(key: string) {
      const doubt = doubts.get(key);
      return doubt && !isConfirmed(key) ? RATE_REVIEW_TEXT[doubt.reason] : undefined;
    },
  };
}

const styles = themedStyles(() => ({
  field: { gap: space.xs },
  note: { ...type.small, color: colors.warn },
}));
