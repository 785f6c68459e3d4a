/*
 * Shows the less used parts of the assignment editor as folds whose closed rows sum up what is
 * set. The form's raw values are first turned into the records they would be saved as, and the
 * rates, cap warnings and texts are worked out from those, so that a row changes while the user
 * types. The tax home comes from the store, everything else from the editor and the report. The
 * cards get the derived values handed down instead of working them out again.
 */
import { useMemo } from 'react';
import { useController } from 'react-hook-form';
import { formatCents } from '@/domain/money/format-cents';
import { hospitalState } from '@/domain/places/hospital-state';
import type { UsState } from '@/domain/places/us-states';
import { capWarnings } from '@/domain/receipts/reimbursement/spending-caps';
import type { TaxHome } from '@/domain/records/tax-settings';
import type { ExpenseReport } from '@/domain/reports/expense-report';
import { isAwayFromTaxHome } from '@/domain/tax/away-from-tax-home';
import { perDiemRate } from '@/domain/tax/gsa-rates';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Fold } from '@/ui/components/fold';
import { Section } from '@/ui/components/section';
import type { ChoiceOption } from '@/ui/components/segmented';
import { CategoryFold } from '@/ui/forms/category-multi-picker';
import { FormSegmented } from '@/ui/forms/form-choices';
import { FormTextField } from '@/ui/forms/form-text-field';
import { type } from '@/ui/theme/text-styles';
import { perDiemFromForm, spendingCapsFromForm } from './allowance-form';
import { AWAY_FROM_TAX_HOME, type AwayChoice } from './assignment-form';
import { PerDiemCard } from './per-diem-card';
import { SpendingCapsCard } from './spending-caps-card';
import type { AssignmentFormState } from './use-assignment-form';

const AWAY: readonly ChoiceOption<AwayChoice>[] = [
  { value: 'auto', label: 'Auto' },
  { value: 'away', label: 'Away' },
  { value: 'home', label: 'Not away' },
];

type Props = {
  editor: AssignmentFormState;
  /** What was spent for a stored assignment. */
  report: ExpenseReport | undefined;
};

/** What most assignments leave as it is: each part is a row that says what is set in it. */
export function AssignmentDetails({ editor, report }: Props) {
  const { control, values, issues, hospital } = editor;
  const taxHome = useStore((state) => state.taxHome);

  // Undefined when the allowance is off and nothing typed in it is worth keeping. An allowance
  // that is off but has a custom rate or provided meals still gives a record, so `enabled` has to
  // be checked as well.
  const perDiem = useMemo(() => perDiemFromForm(values.perDiem), [values.perDiem]);
  const { location, state } = hospital ?? {};
  // Depends on the two strings and not on the hospital object, so that `place` stays the same
  // object while other fields of the hospital are typed.
  const place = useMemo(
    () => ({ location, state: hospitalState({ location, state }) }),
    [location, state],
  );
  // Undefined stands for "Off" in the row below. The rate is looked up for the start date, so
  // moving that date can change the amount shown.
  const mealCents = perDiem?.enabled
    ? perDiemRate(perDiem, place, values.startDate).dailyMieCents
    : undefined;
  // Rows without an amount are dropped here, so two rows of which one is empty count as "1 cap".
  // The pattern for "None" is anchored at both ends, which keeps "10 caps" from matching.
  const caps = spendingCapsFromForm(values.spendingCaps);
  // Amounts without an exchange rate can't be held against a cap in dollars.
  const spent = (report?.rows ?? []).filter(({ currency }) => currency === undefined);
  const warnings = capWarnings(spent, caps, values);
  // Compares the whole field name, so an issue has to be filed under exactly "perDiem" or
  // "spendingCaps" to mark its fold.
  const hasIssue = (name: string) => issues.some(({ field }) => field === name);
  const away = awayTexts(values.away, place.state, taxHome);
  const choice = AWAY_FROM_TAX_HOME[values.away];
  // Compared with false itself: an answer that is undefined must not pass for being at home.
  const isAtHome = isAwayFromTaxHome(place.state, taxHome, choice) === false;

  return (
    <Section>
      <Fold label="Title and notes" detail={values.title.trim() || 'Auto: hospital + dates'}>
        <FormTextField
          control={control}
          name="title"
          label="Title (optional)"
          placeholder="Auto: hospital + dates"
          autoCapitalize="sentences"
        />
        <FormTextField
          control={control}
          name="notes"
          label="Notes"
          multiline
          autoCapitalize="sentences"
        />
      </Fold>
      <Fold label="Away from tax home" value={away.value}>
        <FormSegmented
          control={control}
          name="away"
          accessibilityLabel="Away from tax home"
          options={AWAY}
        />
        <Text style={type.small}>{away.caption}</Text>
      </Fold>
      <ReimbursedCategories editor={editor} />
      <Fold
        label="Per diem"
        value={mealCents === undefined ? 'Off' : `${formatCents(mealCents)}/day`}
        hasIssue={hasIssue('perDiem')}
      >
        <PerDiemCard editor={editor} perDiem={perDiem} place={place} isAtHome={isAtHome} />
      </Fold>
      <Fold
        label="Daily spending caps"
        value={
          warnings.length > 0
            ? `${warnings.length} over`
            : plural(Object.keys(caps ?? {}).length, 'cap').replace(/^0 caps$/, 'None')
        }
        hasIssue={hasIssue('spendingCaps')}
      >
        <SpendingCapsCard editor={editor} mealCents={mealCents} warnings={warnings} />
      </Fold>
    </Section>
  );
}

/**
 * A component of its own because `useController` is a hook that subscribes to this one field.
 */
function ReimbursedCategories({ editor }: { editor: AssignmentFormState }) {
  const { field } = useController({ control: editor.control, name: 'reimbursable' });
  return (
    <CategoryFold label="Reimbursed categories" value={field.value} onChange={field.onChange} />
  );
}

/** What the row says, and why. */
function awayTexts(
  choice: AwayChoice,
  state: UsState | undefined,
  taxHome: TaxHome,
): { value: string; caption: string } {
  // A manual choice wins before the places are looked at, so it needs neither a tax home nor a
  // state.
  if (choice !== 'auto') {
    const value = choice === 'away' ? 'Away' : 'Not away';
    return { value, caption: 'Marked manually; used in the work-by-state report.' };
  }
  // The tax home is asked for first: with both states missing, the user is sent to Settings before
  // being asked for the hospital's state.
  if (!taxHome.state) {
    return {
      value: 'Auto',
      caption: 'Set your tax home in Settings to detect this automatically.',
    };
  }
  if (!state) {
    return { value: 'Auto', caption: 'Add the hospital’s state to detect this automatically.' };
  }
  // Called without a choice, so that the places alone decide. Both states are known by now.
  const found = isAwayFromTaxHome(state, taxHome) ? 'away' : 'not away';
  return {
    value: `Auto: ${found}`,
    caption: `Auto: ${found} — hospital in ${state}, tax home in ${taxHome.state}.`,
  };
}
