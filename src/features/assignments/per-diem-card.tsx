import { useMemo } from 'react';
import { View } from 'react-native';
import { dollars, formatCents } from '@/domain/money/format-cents';
import type { PerDiemSettings } from '@/domain/records/assignment';
import { perDiemRate, type MieRate, type PerDiemPlace } from '@/domain/tax/gsa-rates';
import {
  gsaRatesCaption,
  perDiemDaysLabel,
  perDiemSummary,
  type PerDiemSummary,
} from '@/domain/tax/per-diem';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { AmountLine } from '@/ui/components/amount-line';
import type { ChoiceOption } from '@/ui/components/segmented';
import { FormSegmented } from '@/ui/forms/form-choices';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';
import type { PerDiemForm } from './allowance-form';
import type { AssignmentFormState } from './use-assignment-form';

const RATES: readonly ChoiceOption<PerDiemForm['rate']>[] = [
  { value: 'gsa', label: 'GSA rate' },
  { value: 'custom', label: 'Custom' },
];

const MEALS = [
  { name: 'perDiem.meals.breakfast', label: 'Breakfasts' },
  { name: 'perDiem.meals.lunch', label: 'Lunches' },
  { name: 'perDiem.meals.dinner', label: 'Dinners' },
] as const;

type Preview = {
  /** What the government allows there, whatever the user set. */
  readonly gsa: MieRate;
  readonly summary: PerDiemSummary | null;
  readonly caption: string;
};

function usePerDiemPreview(
  startDate: DateKey,
  endDate: DateKey,
  perDiem: PerDiemSettings | undefined,
  place: PerDiemPlace | undefined,
): Preview {
  return useMemo(() => {
    const summary = perDiemSummary({ startDate, endDate, perDiem }, place);
    const rates = summary?.rates ?? [perDiemRate(perDiem, place, startDate)];
    return {
      gsa: perDiemRate(undefined, place, startDate),
      summary,
      caption: gsaRatesCaption(rates),
    };
  }, [endDate, perDiem, place, startDate]);
}

type Props = {
  editor: AssignmentFormState;
  perDiem: PerDiemSettings | undefined;
  place: PerDiemPlace | undefined;
  /** The assignment isn't away from the tax home. */
  isAtHome: boolean;
};

/** The daily allowance for meals, and what it comes to over the assignment. */
export function PerDiemCard({ editor, perDiem, place, isAtHome }: Props) {
  const { control, values } = editor;
  const large = useLargeText();
  const preview = usePerDiemPreview(values.startDate, values.endDate, perDiem, place);
  const { gsa, summary, caption } = preview;
  return (
    <>
      <FormSwitch
        control={control}
        name="perDiem.enabled"
        label="Per diem (M&IE)"
        hint="Meals & incidentals for each assignment day"
      />
      {perDiem?.enabled ? (
        <>
          <FormSegmented
            control={control}
            name="perDiem.rate"
            accessibilityLabel="Per diem rate"
            options={RATES}
          />
          {values.perDiem.rate === 'gsa' ? (
            <Text style={type.small}>{gsaRateText(gsa, place?.location)}</Text>
          ) : (
            <FormMoneyField
              control={control}
              name="perDiem.dailyMieCents"
              label="Daily rate"
              placeholder={dollars(gsa.dailyMieCents)}
            />
          )}
          <View style={[styles.meals, large && styles.stacked]}>
            {MEALS.map(({ name, label }) => (
              <View key={name} style={!large && styles.meal}>
                <FormTextField
                  control={control}
                  name={name}
                  label={label}
                  placeholder="0"
                  keyboardType="number-pad"
                />
              </View>
            ))}
          </View>
          <Text style={type.small}>
            Meals the agency or hospital provided are deducted at the GSA meal rate.
          </Text>
          {summary ? (
            <View style={styles.lines}>
              <AmountLine label={perDiemDaysLabel(summary)} cents={summary.grossCents} />
              {summary.providedMealsCents !== 0 ? (
                <AmountLine label="Provided meals" cents={-summary.providedMealsCents} />
              ) : null}
              <AmountLine label="Per diem total" cents={summary.totalCents} total />
              {caption ? <Text style={type.small}>{caption}</Text> : null}
              <Text style={type.small}>
                {isAtHome
                  ? 'Not deducted in your taxes: this assignment isn’t away from your tax home.'
                  : 'Per diem isn’t for days at home: if you went home in between, make each stay its own assignment. In a job with a W-2, it isn’t deductible.'}
              </Text>
            </View>
          ) : null}
        </>
      ) : null}
    </>
  );
}

function gsaRateText({ label, dailyMieCents, source }: MieRate, city = ''): string {
  const rate = `${label} · ${formatCents(dailyMieCents)}/day`;
  if (source !== 'standard') return rate;
  const why = city.trim()
    ? `no locality match for “${city.trim()}”`
    : 'add a hospital city for a local rate';
  return `${rate} (${why}). Your place may have a higher rate. Look it up and enter it under “Custom”.`;
}

const styles = themedStyles(() => ({
  meals: { flexDirection: 'row', gap: space.md },
  stacked: { flexDirection: 'column' },
  meal: { flex: 1 },
  lines: { gap: space.sm },
}));
