import { useEffect } from 'react';
import { View } from 'react-native';
import { DEFAULT_NET_DAYS } from '@/domain/billing/invoices';
import { callRateLabel, hasRate, payRateLabel, ratesOf } from '@/domain/billing/pay';
import { dateKeyToDate, toDateKey } from '@/domain/dates/local-dates';
import { dollars } from '@/domain/money/format-cents';
import type { DefaultPayTerms, EarlierRate, PayUnit } from '@/domain/records/pay-terms';
import { plural } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import { isSame } from '@/domain/values/is-same';
import { Text } from '@/platform/text';
import { AmountLine } from '@/ui/components/amount-line';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { Disclosure } from '@/ui/components/disclosure';
import { Segmented, type ChoiceOption } from '@/ui/components/segmented';
import { DateField } from '@/ui/forms/date-field';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useIsUnreadable } from '@/ui/forms/unreadable-amounts';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { payTermsFromForm } from './pay-form';
import type { AssignmentFormState } from './use-assignment-form';

const UNITS: readonly ChoiceOption<PayUnit>[] = [
  { value: 'hour', label: 'Hourly' },
  { value: 'shift', label: 'Per shift' },
  { value: 'day', label: 'Daily' },
];

type TermsProps = {
  editor: AssignmentFormState;
  /** Whose terms these are: the assignment's, or those of the hospital that the form changes. */
  prefix: 'pay' | 'hospital.pay';
  /** What holds where the terms say nothing. */
  defaults?: DefaultPayTerms;
  /** Whether the user has come to enter the rate. */
  focusRate?: boolean;
};

export function PayTermsFields(props: TermsProps) {
  return (
    <>
      <RateFields {...props} />
      <MoreTermsFields {...props} />
    </>
  );
}

/** The rate and what it is paid per: the hospital's, as long as the assignment has none. */
function RateFields({ editor, prefix, defaults, focusRate }: TermsProps) {
  const { form, control, values } = editor;
  const { rateCents, unit } = prefix === 'pay' ? values.pay : values.hospital.pay;
  const unitName = `${prefix}.unit` as const;

  // Who deletes a rate to type another one still means the unit it had.
  const hadRate = Boolean(form.formState.defaultValues?.pay?.rateCents);
  const isUnitChosen = form.getFieldState(unitName, form.formState).isTouched || hadRate;
  const inForce = defaults?.rateCents && !rateCents ? defaults : undefined;
  const shownUnit = inForce && !isUnitChosen ? inForce.unit : unit;
  const fits = inForce?.unit === shownUnit;

  const setUnit = (chosen: PayUnit) =>
    form.setValue(unitName, chosen, { shouldDirty: true, shouldTouch: true });
  /** A rate is for the unit that stood there when the user began to type it. */
  const keepShownUnit = () => {
    if (unit !== shownUnit) form.setValue(unitName, shownUnit, { shouldDirty: true });
  };

  return (
    <View style={styles.rate}>
      <Segmented
        accessibilityLabel="Paid per"
        options={UNITS}
        value={shownUnit}
        onChange={setUnit}
      />
      <FormMoneyField
        control={control}
        name={`${prefix}.rateCents`}
        label={`Rate per ${shownUnit}`}
        autoFocus={focusRate}
        placeholder={inForce && fits ? dollars(inForce.rateCents) : '0.00'}
        onChange={keepShownUnit}
      />
      {inForce ? (
        <Text style={type.small}>
          {fits
            ? `Left blank, the hospital default of ${payRateLabel(inForce)} applies.`
            : `Enter a rate per ${shownUnit} to replace the hospital default of ${payRateLabel(inForce)}.`}
        </Text>
      ) : null}
    </View>
  );
}

type RaiseProps = Pick<TermsProps, 'editor' | 'defaults'> & {
  /** Whether the rate is another one than that of some earlier work. */
  isRaise: boolean;
  /** What was paid before, with the present answer. */
  earlier: readonly EarlierRate[];
};

/** Asks from when on a new rate holds; later the answer can be put right here. */
function RaiseFields({ editor, defaults, isRaise, earlier }: RaiseProps) {
  const { formState, setValue } = editor.form;
  const last = earlier.at(-1);
  const { pay } = editor.values;
  const stored = formState.defaultValues?.pay;
  const isStored = isSame(ratesOf(pay), stored && ratesOf(stored));
  useEffect(() => {
    // The answer for a rate that the user has taken back would move the raise before it.
    if (isStored) setValue('rateSince', '', { shouldDirty: true });
  }, [isStored, setValue]);

  if (!isRaise) return null;
  const isRated = hasRate(payTermsFromForm(pay)) || hasRate(defaults);
  const answer = (since: DateKey | null) =>
    setValue('rateSince', since, { shouldDirty: true, shouldTouch: true });
  return (
    <View style={styles.rate}>
      <DateField
        label="From when does the new rate hold?"
        value={last && dateKeyToDate(last.before)}
        onChange={(date) => answer(toDateKey(date))}
      />
      <Text style={type.small}>
        {last
          ? `Shifts before that day keep ${earlierRateText(last, pay.callRateCents ?? defaults?.callRateCents)}.`
          : isRated
            ? 'The new rate holds for all shifts.'
            : 'Without a rate, no pay is counted.'}
      </Text>
      {last ? (
        <View style={styles.link}>
          <Button
            label="Use the new rate for all shifts"
            variant="link"
            size="sm"
            onPress={() => answer(null)}
          />
        </View>
      ) : null}
    </View>
  );
}

/** With the rate on call only where that has changed, too. */
function earlierRateText(earlier: EarlierRate, presentCallCents: Cents = 0): string {
  const { callRateCents = 0, rateCents } = earlier;
  const rate = payRateLabel(earlier);
  const onCall = `${callRateLabel(earlier)} on call`;
  if (!rateCents) return onCall;
  if (callRateCents === presentCallCents) return rate;
  return callRateCents ? `${rate} and ${onCall}` : `${rate} and no on-call rate`;
}

function MoreTermsFields({ editor, prefix, defaults }: TermsProps) {
  const { control, values } = editor;
  const { callRateCents, netDays = DEFAULT_NET_DAYS } = defaults ?? {};
  const typed = prefix === 'pay' ? values.pay : values.hospital.pay;
  return (
    <>
      <View style={styles.callRate}>
        <FormMoneyField
          control={control}
          name={`${prefix}.callRateCents`}
          label="On-call rate per hour (optional)"
          placeholder={callRateCents ? dollars(callRateCents) : 'Optional'}
        />
        {typed.callRateCents ? (
          <Text style={type.small}>For every hour on call, in place of the rate above.</Text>
        ) : null}
      </View>
      <FormTextField
        control={control}
        name={`${prefix}.netDays`}
        label="Payment due after (days)"
        placeholder={String(netDays)}
        keyboardType="number-pad"
      />
    </>
  );
}

type CardProps = Pick<TermsProps, 'editor' | 'defaults' | 'focusRate'> & {
  isRaise: boolean;
  earlier: readonly EarlierRate[] | undefined;
  defaultPayer?: string;
  expected: { readonly shifts: number; readonly cents: Cents };
  /** Which shifts that leaves out, and why. */
  leftOut: readonly string[];
};

/** What an assignment pays, and who pays it. */
export function PayCard(props: CardProps) {
  const { editor, focusRate, isRaise, earlier = [], defaults } = props;
  const { defaultPayer, expected, leftOut } = props;
  const { control, values } = editor;
  const payer = values.pay.payer.trim() || defaultPayer;
  const terms = payTermsFromForm(values.pay);
  return (
    <Card title="Pay" mode="content">
      <RateFields editor={editor} prefix="pay" defaults={defaults} focusRate={focusRate} />
      <RaiseFields editor={editor} defaults={defaults} isRaise={isRaise} earlier={earlier} />
      {/* It may come from the last assignment there, and its field is out of sight. */}
      {terms.callRateCents ? (
        <Text style={type.small}>{`${callRateLabel(terms)} on call`}</Text>
      ) : null}
      {expected.cents > 0 || leftOut.length > 0 ? (
        <AmountLine
          label={`Expected · ${plural(expected.shifts, 'shift')}`}
          cents={expected.cents}
        />
      ) : null}
      {leftOut.length > 0 ? <Text style={type.small}>{`${leftOut.join('. ')}.`}</Text> : null}
      <Disclosure
        label={payer ? `Paid by ${payer}` : 'Payer and payment'}
        hint="Shows who pays, when, and what on-call hours bring"
        forced={useIsUnreadable(control, 'pay.callRateCents')}
      >
        <View style={styles.more}>
          <FormTextField
            control={control}
            name="pay.payer"
            label="Paid by"
            placeholder={defaultPayer || 'Agency, hospital or group'}
            autoCapitalize="words"
          />
          <MoreTermsFields editor={editor} prefix="pay" defaults={defaults} />
          <FormSwitch
            control={control}
            name="pay.issues1099"
            label="Reported on a 1099"
            hint="The payer sends you a 1099-NEC for this income"
          />
        </View>
      </Disclosure>
    </Card>
  );
}

const styles = themedStyles(() => ({
  rate: { gap: space.md },
  callRate: { gap: space.sm },
  link: { alignItems: 'flex-start' },
  more: { gap: space.md, paddingTop: space.xs },
}));
