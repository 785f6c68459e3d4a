/*
 * Edits one year's health insurance and HSA entries and shows the deductions that follow from
 * them. The fields save themselves into the store's tax options, where adjustments are kept by
 * year. The results aren't computed here: they arrive as a prop, and the rows, total and notes are
 * all taken from that one object. What the user types therefore reaches the lines below only
 * through the store and the parent.
 */
import { formatCents as money } from '@/domain/money/format-cents';
import type { HsaCoverage } from '@/domain/records/tax-adjustments';
import {
  taxAdjustmentNotes,
  taxAdjustmentRows,
  type TaxAdjustments,
} from '@/domain/tax/tax-adjustments';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Card } from '@/ui/components/card';
import { SmallNotes } from '@/ui/components/small-notes';
import { FormSegmented } from '@/ui/forms/form-choices';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useSelfSavingForm } from '@/ui/forms/use-self-saving-form';
import { type } from '@/ui/theme/text-styles';
import { FormLine } from '../reports/form-line';
import {
  taxAdjustmentsFormDefaults,
  taxAdjustmentsFormSchema,
  withTaxAdjustmentsForm,
} from './tax-adjustments-form';

const COVERAGES: readonly { value: HsaCoverage; label: string }[] = [
  { value: 'self_only', label: 'Self-only' },
  { value: 'family', label: 'Family' },
];

/**
 * The year decides which entries are read and written, while adjustments holds the results, so the
 * caller has to pass both for the same year. Without results the fields can still be edited and
 * only the lines under them are left out.
 */
type Props = {
  /** The card of another year is another one. */
  year: number;
  /** What the year's entries come to. */
  adjustments: TaxAdjustments | undefined;
};

/** Health insurance and the health savings account, which Schedule 1 deducts. */
export function AdjustmentsCard({ year, adjustments }: Props) {
  // This holds the entries of all years; the form defaults pick out the one shown.
  const byYear = useStore((state) => state.taxOptions.adjustments);
  const { control } = useSelfSavingForm(taxAdjustmentsFormSchema, {
    stored: taxAdjustmentsFormDefaults(byYear, year),
    save(changes) {
      // The newest options are read here because the value saved covers all years. Building it
      // from the rendered copy could put back an older state of another year's entries.
      const { taxOptions, setTaxOptions } = useStore.getState();
      // Only the adjustments are handed over, with the changes placed under this card's year.
      setTaxOptions({ adjustments: withTaxAdjustmentsForm(taxOptions.adjustments, year, changes) });
    },
    together: true,
  });
  return (
    <Card title="Adjustments (Schedule 1)" mode="content">
      <Text style={type.small}>
        Health insurance and HSA deductions lower income tax, not SE tax, and are not part of the
        Schedule C total.
      </Text>
      <Text accessibilityRole="header" style={type.section}>
        Self-employed health insurance
      </Text>
      <FormMoneyField
        control={control}
        name="seHealthPremiumsCents"
        label={`Premiums paid in ${year}`}
      />
      <FormTextField
        control={control}
        name="employerPlanEligibleMonths"
        label="Months you could join an employer health plan"
        keyboardType="number-pad"
        placeholder="0"
      />
      <FormMoneyField
        control={control}
        name="retirementContributionsCents"
        label="SEP or Solo 401(k) contributions you deduct"
      />
      <Text accessibilityRole="header" style={type.section}>
        HSA
      </Text>
      <FormSegmented
        control={control}
        name="hsaCoverage"
        label="HDHP coverage"
        accessibilityLabel="HSA coverage"
        options={COVERAGES}
      />
      <FormMoneyField
        control={control}
        name="hsaContributionsCents"
        label="Your contributions, not through payroll"
      />
      <FormMoneyField
        control={control}
        name="hsaEmployerContributionsCents"
        label="Employer contributions"
      />
      <FormTextField
        control={control}
        name="hsaEligibleMonths"
        label="Months HSA-eligible"
        keyboardType="number-pad"
        placeholder="12"
      />
      <FormSwitch
        control={control}
        name="hsaCatchUp"
        label="55 or older by Dec 31"
        hint="Adds the $1,000 catch-up. Not while on Medicare."
      />
      {adjustments ? <AdjustmentLines adjustments={adjustments} /> : null}
    </Card>
  );
}

/**
 * Each row is keyed by its form line, so a line may appear only once among the rows. The total is
 * the one already in the adjustments and not a sum of the rows shown, so a new kind of deduction
 * has to be counted there too.
 */
function AdjustmentLines({ adjustments }: { adjustments: TaxAdjustments }) {
  return (
    <>
      {taxAdjustmentRows(adjustments).map(({ line, label, deductibleCents }) => (
        <FormLine key={line} code={line} label={label} value={money(deductibleCents)} />
      ))}
      <AmountLine label="Total adjustments" cents={adjustments.totalCents} total />
      <SmallNotes notes={taxAdjustmentNotes(adjustments)} />
    </>
  );
}
