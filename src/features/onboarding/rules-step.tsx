/*
 * Shows an optional setup page where the user names shift title words, a shortest shift, hospitals
 * and what those pay back. The stored filter rules and reimbursable categories fill in the form,
 * and three watched fields drive the error text and the category picker. Continue gathers the
 * answers and hands them to `saveOnboardingRules`, then leaves through `onDone`; Skip calls
 * `onDone` alone, so nothing is written.
 */
import { useRef } from 'react';
import { useWatch } from 'react-hook-form';
import { durationRangeError } from '@/domain/records/shift-filter';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { CategoryMultiPicker } from '@/ui/forms/category-multi-picker';
import { FormTextField } from '@/ui/forms/form-text-field';
import { FormTokenField } from '@/ui/forms/form-token-field';
import type { TokenFieldHandle } from '@/ui/forms/token-field';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import {
  hoursFromText,
  onboardingRulesFormDefaults,
  onboardingRulesFormSchema,
} from './onboarding-rules-form';
import { saveOnboardingRules } from './save-onboarding-rules';
import { StepLayout } from './step-layout';

/** Optional hints that help to find the user's shifts. */
export function RulesStep({ onDone }: { onDone: () => void }) {
  // The longest duration can't be edited here. It is read only so that the shortest one can be
  // checked against it.
  const { minDurationHours, maxDurationHours } = useStore((state) => state.filterRules);
  const form = useSchemaForm(onboardingRulesFormSchema, {
    defaultValues: onboardingRulesFormDefaults(
      minDurationHours,
      useStore.getState().globalRules.reimbursableCategories,
    ),
  });
  // These handles let `save` reach text that was typed but not yet turned into a token, which the
  // form values alone would miss.
  const keywords = useRef<TokenFieldHandle>(null);
  const hospitals = useRef<TokenFieldHandle>(null);

  // Watching makes the page render again on each change, so the range error and the category
  // picker follow the input at once.
  const [minHours, entered, reimbursed] = useWatch({
    control: form.control,
    name: ['minHours', 'hospitals', 'reimbursed'],
  });
  const shortest = hoursFromText(minHours, minDurationHours);
  const problem = durationRangeError({ minDurationHours: shortest, maxDurationHours });

  // This reads the values directly instead of going through a form submit, so the disabled
  // Continue button is what keeps a bad range out. With `??`, an empty list from `commit` still
  // counts; the form's value is used only when there is no handle or no result.
  const save = () => {
    const values = form.getValues();
    saveOnboardingRules({
      minDurationHours: shortest,
      reimbursed: values.reimbursed,
      // What is still being typed counts too.
      keywords: keywords.current?.commit() ?? values.keywords,
      hospitals: hospitals.current?.commit() ?? values.hospitals,
    });
    onDone();
  };

  return (
    <StepLayout
      icon="options-outline"
      title="Help us spot your shifts"
      message="Optional. Tell us how your shifts look and where you work, and we'll find them more reliably. You can change this later in Settings."
      actions={
        <>
          <Button label="Continue" disabled={problem !== undefined} onPress={save} />
          <Button label="Skip for now" variant="ghost" onPress={onDone} />
        </>
      }
    >
      <FormTokenField
        ref={keywords}
        control={form.control}
        name="keywords"
        label="Words in your shift titles"
        placeholder="e.g. anesthesia, NICU"
        hint="Added to the words we already look for, like shift, locum and ER."
      />
      <FormTextField
        control={form.control}
        name="minHours"
        label="Shortest shift (hours)"
        inputMode="numeric"
        error={problem}
      />
      <FormTokenField
        ref={hospitals}
        control={form.control}
        name="hospitals"
        label="Hospitals you work at"
        placeholder="e.g. Lakeshore General"
        hint="Events that mention these places are treated as likely shifts."
      />
      {entered.length > 0 ? (
        <CategoryMultiPicker
          label="Usually reimbursed by these hospitals"
          value={reimbursed}
          onChange={(categories) => form.setValue('reimbursed', categories)}
        />
      ) : null}
    </StepLayout>
  );
}
