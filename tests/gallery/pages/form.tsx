/*
 * Puts a whole form on one page: a schema, fields bound to it, values that wait for confirmation,
 * and a list whose rows can be removed. The fields write into the form, from which the hook for
 * issues derives the current values and problems, while the review tracks what is still to be
 * confirmed. Both feed one blocker text that disables the save button. A successful submit prints
 * its output under the live values, so input and result can be compared.
 */
import { useState } from 'react';
import { useFieldArray } from 'react-hook-form';
import { ScrollView, View } from 'react-native';
import { z } from 'zod';
import { CentsSchema } from '@/domain/values/cents';
import { DateKeySchema } from '@/domain/values/date-key';
import { TimestampSchema } from '@/domain/values/timestamp';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { fieldArrayPath } from '@/ui/forms/field-binding';
import { FormReviewProvider } from '@/ui/forms/field-review';
import { FormSegmented } from '@/ui/forms/form-choices';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormInlineMoneyField } from '@/ui/forms/form-inline-money-field';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useFormIssues } from '@/ui/forms/use-form-issues';
import { useFormReview } from '@/ui/forms/use-form-review';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

/**
 * The payer is trimmed before its length is checked, so a name of spaces fails with the message
 * given here. Money is in cents, and null means that no amount is entered, which is different from
 * zero.
 */
const schema = z.object({
  payer: z.string().trim().min(1, 'Add who pays to save.'),
  rateCents: CentsSchema.nullable(),
  callRateCents: CentsSchema.nullable(),
  unit: z.enum(['hour', 'shift']),
  start: TimestampSchema,
  due: DateKeySchema.nullable(),
  invoiced: z.boolean(),
  caps: z.array(z.object({ meal: z.string(), cents: CentsSchema.nullable() })),
});

/**
 * The const assertion keeps the values as the literals 'hour' and 'shift', matching the schema's
 * enum, where they would otherwise widen to string.
 */
const UNITS = [
  { value: 'hour', label: 'Hourly' },
  { value: 'shift', label: 'Per shift' },
] as const;

export default function FormPage() {
  const [saved, setSaved] = useState('');
  // The defaults have the stored shape, not the displayed one: 25_000 is $250.00, and the start is
  // a UTC timestamp.
  const form = useSchemaForm(schema, {
    defaultValues: {
      payer: 'Northside Staffing',
      rateCents: 25_000,
      callRateCents: null,
      unit: 'hour',
      start: '2025-03-05T13:00:00.000Z',
      due: null,
      invoiced: false,
      caps: [
        { meal: 'Breakfast', cents: 1_500 },
        { meal: 'Lunch', cents: 2_000 },
        { meal: 'Dinner', cents: 3_000 },
      ],
    },
  });
  const { control } = form;
  // Rows are keyed by the id that the field array hands out, but bound by position. When Lunch at
  // index 1 is removed, Dinner moves to index 1 and its path changes, while its key, and with it
  // its mounted input, stays the same.
  const caps = useFieldArray({ control, name: 'caps' });
  const { values, issues } = useFormIssues(form, schema);
  // Payer, rate and unit are marked as needing confirmation. The due date is listed without that
  // demand, and fields such as the call rate are left out altogether.
  const review = useFormReview(() => ({
    payer: { mustConfirm: true },
    rateCents: { mustConfirm: true },
    unit: { mustConfirm: true, editConfirms: true },
    due: {},
  }));

  const toConfirm = review.pending.length;
  // Schema problems come before confirmations, and only the first is shown. An empty payer gives
  // "Add who pays to save."; with no problems and two fields pending it is "Confirm 2 to save.";
  // an empty string means nothing blocks.
  const blocker = issues[0]?.message ?? (toConfirm > 0 ? `Confirm ${toConfirm} to save.` : '');

  // Runs the callback only if validation passes. It does not look at the blocker, so "Save
  // anyway", which stays enabled, can save a valid form that still has fields to confirm.
  const save = form.handleSubmit((output) => setSaved(JSON.stringify(output)));

  return (
    <ScrollView
      contentContainerStyle={{ padding: space.lg, gap: space.lg }}
      keyboardShouldPersistTaps="handled"
    >
      <FormReviewProvider review={review}>
        <FormTextField control={control} name="payer" label="Paid by" />
        <FormMoneyField control={control} name="rateCents" label="Rate" />
        <FormMoneyField
          control={control}
          name="callRateCents"
          label="On-call rate per hour"
          placeholder="Optional"
        />
        <FormSegmented
          control={control}
          name="unit"
          label="Paid"
          accessibilityLabel="Pay unit"
          options={UNITS}
        />
        <FormDateField control={control} name="start" mode="datetime" label="Start" />
        <FormDateField control={control} name="due" clearable label="Payment due" />
        <FormSwitch
          control={control}
          name="invoiced"
          label="Invoiced"
          hint="The payer has the bill"
        />
        {caps.fields.map(({ id, meal }, index) => (
          <View
            key={id}
            style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.sm }}
          >
            <Text style={[type.body, { flex: 1 }]}>{meal}</Text>
            <FormInlineMoneyField
              control={control}
              name={fieldArrayPath('caps', index, 'cents')}
              accessibilityLabel={`${meal} cap`}
            />
            <Button
              label="Remove"
              accessibilityLabel={`Remove ${meal}`}
              size="sm"
              variant="ghost"
              onPress={() => caps.remove(index)}
            />
          </View>
        ))}
      </FormReviewProvider>
      <Text style={type.small}>{blocker || 'Ready to save'}</Text>
      <Button label="Save" disabled={blocker !== ''} onPress={() => void save()} />
      <Button label="Save anyway" variant="secondary" onPress={() => void save()} />
      <Button
        label="Suggest $300"
        variant="secondary"
        onPress={() => form.setValue('rateCents', 30_000)}
      />
      <Text style={type.small} testID="values">
        {JSON.stringify(values)}
      </Text>
      <Text style={type.small} testID="saved">
        {saved}
      </Text>
    </ScrollView>
  );
}
