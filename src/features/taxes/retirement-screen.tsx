/*
 * Shows how much can go into a SEP-IRA or Solo 401(k) for a chosen year, the tax that may save and
 * the deadlines. The sizing comes ready-made from a preview for the selected year; the cards only
 * format it. Two self-saving forms write the user's figures to the store by year. The deadlines
 * card works from today's date instead of the chosen year, and its reminder switch changes the
 * stored setting only after notification permission is settled.
 */
import { useMemo } from 'react';
import { View } from 'react-native';
import { formatDateKey } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import type { RetirementInputs } from '@/domain/records/retirement-inputs';
import {
  RETIREMENT_REMINDER_LEAD_DAYS,
  upcomingRetirementDeadlines,
} from '@/domain/tax/retirement-deadlines';
import { withInputsOfYear } from '@/domain/tax/retirement-inputs-of-year';
import { RETIREMENT_DISCLAIMER, type RetirementSizing } from '@/domain/tax/retirement-sizing';
import { withNetProfitOverride } from '@/domain/tax/self-employment-tax';
import { plural } from '@/domain/text/phrases';
import { keyboard } from '@/platform/keyboard';
import { Text } from '@/platform/text';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { previewRetirementSizing } from '@/services/exports/tax-reports';
import { refreshNotificationsAfter } from '@/services/notifications/delivery';
import { requestNotificationPermission } from '@/services/notifications/local-channel';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Card } from '@/ui/components/card';
import { Divided } from '@/ui/components/divided';
import { InfoNote } from '@/ui/components/info-note';
import { Screen } from '@/ui/components/screen';
import { SmallNotes } from '@/ui/components/small-notes';
import { SwitchLine } from '@/ui/components/switch-line';
import { showDialog } from '@/ui/feedback/dialog';
import { FormSegmented } from '@/ui/forms/form-choices';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useSelfSavingForm } from '@/ui/forms/use-self-saving-form';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { HeadlineCard } from '../reports/headline-card';
import { YearPicker } from '../reports/period-picker';
import {
  retirementFormDefaults,
  retirementFormSchema,
  retirementNetProfitFormDefaults,
  retirementNetProfitFormSchema,
} from './retirement-form';
import { useTaxYearPreview } from './use-tax-year';

/** The most that may go into a retirement plan for a year, and when it has to be there. */
export function RetirementScreen() {
  // The year also goes into the keys of the two form cards, so choosing another year mounts them
  // afresh and text typed for one year isn't carried into the next. The "inputs" prefix keeps the
  // two sibling keys distinct.
  const { years, year, setYear, value } = useTaxYearPreview(previewRetirementSizing);
  // The sizing is a Result: when it isn't ok, a short notice takes the place of the earnings card
  // and the result cards are left out. The inputs and deadlines stay, as neither needs a sizing.
  const { sizing, undecided } = value;
  return (
    <Screen>
      <YearPicker years={years} value={year} onChange={setYear} />
      {sizing.ok ? (
        <NetEarningsCard key={year} sizing={sizing.value} undecided={undecided} />
      ) : (
        <Card mode="content">
          <Text style={type.small}>
            Contribution limits for {year} are not available in this version of Velno.
          </Text>
        </Card>
      )}
      <InputsCard key={`inputs ${year}`} year={year} />
      {sizing.ok ? (
        <>
          <ResultsCard sizing={sizing.value} />
          <TaxSavedCard sizing={sizing.value} />
        </>
      ) : null}
      <DeadlinesCard />
      <InfoNote text={RETIREMENT_DISCLAIMER} />
    </Screen>
  );
}

type Props = { sizing: RetirementSizing };

/**
 * The headline shows the calculated earnings, while the field below holds only the user's own
 * override. With no override the field stays empty and the placeholder says that the estimate is
 * used.
 */
function NetEarningsCard({ sizing, undecided }: Props & { undecided: readonly string[] }) {
  const { year, netProfitCents, netProfitEntered, halfSeTaxCents, netSeEarningsCents } = sizing;
  const inputs = useStore((state) => state.retirementInputs);
  const { control } = useSelfSavingForm(retirementNetProfitFormSchema, {
    stored: retirementNetProfitFormDefaults(inputs, year),
    // The changed profit is renamed to tell it apart from the one in the sizing, which may be the
    // estimate.
    save({ netProfitCents: own }) {
      // Overrides of all years sit in one object, so the newest one is read at the time of saving
      // and changed for this year alone. The copy from the last render could be out of date.
      const { retirementInputs, setRetirementInputs } = useStore.getState();
      setRetirementInputs({
        netProfitOverrides: withNetProfitOverride(retirementInputs.netProfitOverrides, year, own),
      });
    },
  });
  // Tells the user whether the profit in the headline's detail is their own figure or the
  // estimate.
  const source = netProfitEntered ? 'as you entered it' : 'from your tax summary';
  return (
    <HeadlineCard
      label="Net self-employment earnings"
      value={money(netSeEarningsCents)}
      detail={`Schedule C net ${money(netProfitCents)} ${source}, less half of SE tax ${money(halfSeTaxCents)}`}
    >
      <SmallNotes notes={undecided} />
      <FormTextField
        control={control}
        name="netProfitCents"
        label={`Your ${year} Schedule C net (optional)`}
        // A year may end in a loss.
        keyboardType={keyboard.withMinus}
        prefix="$"
        placeholder="Use tax summary estimate"
      />
    </HeadlineCard>
  );
}

/**
 * The type comes from the stored field without its undefined, so the choices can't drift from what
 * can be saved. One of the two is preselected, because the form defaults fall back to 'pre_tax'.
 */
const DEFERRAL_TYPES: readonly {
  value: NonNullable<RetirementInputs['deferralType']>;
  label: string;
}[] = [
  { value: 'pre_tax', label: 'Pre-tax' },
  { value: 'roth', label: 'Roth' },
];

/**
 * Holds the figures that the tax summary doesn't supply. It takes the year as a prop and not from
 * the sizing, so it also works for a year without contribution limits.
 */
function InputsCard({ year }: { year: number }) {
  const inputs = useStore((state) => state.retirementInputs);
  const { control } = useSelfSavingForm(retirementFormSchema, {
    stored: retirementFormDefaults(inputs, year),
    save(changes) {
      // Read afresh for the same reason as in NetEarningsCard: both forms, and the reminder
      // switch, write to this one record.
      const { retirementInputs, setRetirementInputs } = useStore.getState();
      setRetirementInputs(withInputsOfYear(retirementInputs, year, changes));
    },
  });
  return (
    <Card title="About you" mode="content">
      <FormTextField
        control={control}
        name="ageAtYearEnd"
        label={`Age on Dec 31, ${year}`}
        keyboardType="number-pad"
        placeholder="45"
      />
      <FormTextField
        control={control}
        name="otherDeferralsCents"
        label={`Deferrals to a W-2 job's 401(k) in ${year}`}
        keyboardType="decimal-pad"
        prefix="$"
        placeholder="0"
      />
      <FormTextField
        control={control}
        name="w2SocialSecurityWagesCents"
        label={`W-2 Social Security wages in ${year} (box 3 + box 7)`}
        keyboardType="decimal-pad"
        prefix="$"
        placeholder="0"
      />
      <FormTextField
        control={control}
        name="marginalRatePercent"
        label="Marginal tax rate (federal + state, %)"
        keyboardType="decimal-pad"
        placeholder="35"
      />
      <FormSegmented
        control={control}
        name="deferralType"
        label="Solo 401(k) employee deferrals"
        accessibilityLabel="Solo 401(k) employee deferrals"
        options={DEFERRAL_TYPES}
      />
    </Card>
  );
}

function ResultsCard({ sizing: { sepCents, solo, differenceCents, notes } }: Props) {
  // The catch-up part appears only when there is one. With catchUpCents at 0 the detail reads as
  // employee + employer; otherwise the catch-up stands between the two.
  const parts = [
    `${money(solo.employeeCents)} employee`,
    ...(solo.catchUpCents === 0 ? [] : [`${money(solo.catchUpCents)} catch-up`]),
    `${money(solo.employerCents)} employer`,
  ];
  return (
    <Card title="Maximum contributions" mode="content">
      <AmountLine label="SEP-IRA" detail="Employer only: 20% of net SE earnings" cents={sepCents} />
      <AmountLine label="Solo 401(k)" detail={parts.join(' + ')} cents={solo.totalCents} />
      <AmountLine label="Solo 401(k) over SEP" cents={differenceCents} />
      <SmallNotes notes={notes} />
    </Card>
  );
}

/**
 * The savings are absent until a marginal rate is known, and the card then asks for it instead of
 * showing zeros.
 */
function TaxSavedCard({ sizing: { year, taxSaved } }: Props) {
  return (
    <Card title={`Estimated tax saved for ${year}`} mode="content">
      {taxSaved ? (
        <>
          <AmountLine label="With a SEP-IRA" cents={taxSaved.sepCents} />
          <AmountLine label="With a Solo 401(k)" cents={taxSaved.soloCents} />
          <AmountLine label="Difference" cents={taxSaved.differenceCents} />
        </>
      ) : (
        <Text style={type.small}>
          Enter your marginal tax rate above to estimate the income tax each plan defers.
        </Text>
      )}
    </Card>
  );
}

function DeadlinesCard() {
  const today = useToday();
  // Computed again only when the day changes. A deadline with daysLeft at 0 reads "Today", and the
  // others give the number of days.
  const deadlines = useMemo(() => upcomingRetirementDeadlines(today), [today]);
  return (
    <Card title="Deadlines" mode="content">
      <Divided>
        {deadlines.map(({ key, label, date, detail, daysLeft }) => (
          <View key={key} style={styles.deadline}>
            <Text style={type.body}>{label}</Text>
            <Text style={type.label}>{formatDateKey(date)}</Text>
            <Text style={type.small}>
              {daysLeft === 0 ? 'Today' : `In ${plural(daysLeft, 'day')}`}. {detail}
            </Text>
          </View>
        ))}
        <RemindMe />
      </Divided>
    </Card>
  );
}

function RemindMe() {
  // A setting that was never stored counts as off. The switch shows the stored value and not the
  // tap, so it stays off when permission is refused.
  const isOn = useStore((state) => state.retirementInputs.remindDeadlines ?? false);
  return (
    <SwitchLine
      label="Remind me"
      detail={`A notification ${RETIREMENT_REMINDER_LEAD_DAYS} days before each deadline.`}
      accessibilityLabel="Remind me before retirement contribution deadlines"
      toggle={{ value: isOn, onValueChange: (on) => void remindOfDeadlines(on) }}
    />
  );
}

/** Reminders that the phone wouldn't show are no use: they are switched on with its permission. */
async function remindOfDeadlines(isOn: boolean): Promise<void> {
  const detail = { operation: 'requestPermission' };
  // Prepared up front as the handler for a rejected permission request, so that an error is
  // reported as a warning instead of escaping from a call nobody awaits.
  const failed = reportHandledAs('notifications', { level: 'warning', detail });
  // Permission is asked for only when switching on; switching off skips the request and goes
  // straight to saving.
  if (isOn && !(await requestNotificationPermission().catch(failed))) {
    showDialog(
      'Notifications are off',
      'Allow notifications for Velno in system settings to get deadline reminders.',
    );
    // Leaves before the write, so the stored setting keeps its old value.
    return;
  }
  // Passes only the reminder flag, so no copy of the year figures is carried along from an earlier
  // read.
  useStore.getState().setRetirementInputs({ remindDeadlines: isOn });
  // Runs for both on and off, and after the write, so that a refresh reading the store finds the
  // new setting.
  refreshNotificationsAfter('remindDeadlines');
}

const styles = themedStyles(() => ({
  deadline: { gap: space.xs },
}));
