/*
 * Shows a year's deductible expenses by Schedule C line, together with the income, meals, fuel and
 * adjustments that belong to the same tax picture. One hook supplies the year and its summary, and
 * the cards draw their figures from that summary. The meals and fuel cards also write: they change
 * the tax options or a receipt in the store, and the new figures come back through a rebuilt
 * summary rather than through state kept here. Exporting passes only the year and the format.
 */
import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { yearOf } from '@/domain/dates/calendar-days';
import { formatDateKey } from '@/domain/dates/format-dates';
import { currencyNotes } from '@/domain/money/currency-conversion';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathToYear } from '@/domain/paths';
import { TAX_DISCLAIMER } from '@/domain/printing/disclaimers';
import { receiptVehicle } from '@/domain/receipts/fuel-vehicle';
import type { MealMethod } from '@/domain/records/tax-settings';
import { mealsByMethod, withMealMethod } from '@/domain/tax/deductible-meals';
import { netProfitFromTaxSummary } from '@/domain/tax/self-employment-tax';
import { isTaxSummaryEmpty, type TaxSummary, type TaxSummaryLine } from '@/domain/tax/tax-summary';
import { personalNotes, scheduleCNotes, undecidedNotes } from '@/domain/tax/tax-summary-notes';
import { compareText } from '@/domain/text/compare-text';
import { keepTogether, plural } from '@/domain/text/phrases';
import { timesCents } from '@/domain/values/cents';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { exportTaxSummary, previewTaxSummary } from '@/services/exports/tax-reports';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Button } from '@/ui/components/button';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { InfoNote } from '@/ui/components/info-note';
import { Screen } from '@/ui/components/screen';
import { Segmented } from '@/ui/components/segmented';
import { SmallNotes } from '@/ui/components/small-notes';
import { SwitchLine } from '@/ui/components/switch-line';
import { shortDate } from '@/ui/format/dates';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { SCAN_A_RECEIPT } from '../receipts/capture/scan-action';
import { changeReceipt } from '../receipts/change-receipt';
import { PossibleDeductionsCard } from '../recurring/possible-deductions-card';
import { CurrencyRatesCard } from '../reports/currency-rates-card';
import { ExportButtons } from '../reports/export-buttons';
import { FormLine } from '../reports/form-line';
import { HeadlineCard } from '../reports/headline-card';
import { YearPicker } from '../reports/period-picker';
import { AdjustmentsCard } from './adjustments-card';
import { useTaxYearPreview } from './use-tax-year';

/** What a year's work cost, by the lines of Schedule C, and what else lowers the tax on it. */
export function TaxSummaryScreen() {
  const router = useRouter();
  // The imported function is passed as it is, not wrapped in an arrow function: the hook's memo
  // depends on its identity, and a new function at every draw would rebuild the summary each time.
  const { years, year, setYear, value: summary } = useTaxYearPreview(previewTaxSummary);
  const { lines, totalCents, receipts, mileage } = summary;
  // The export is disabled by `isTaxSummaryEmpty`, whereas the empty state depends on the lines
  // alone. In that state the undecided, personal and currency notes are still shown, each keyed by
  // its own text, so they have to differ from one another. `AdjustmentsCard` has the year as its
  // key: another year mounts a fresh card, and nothing that it holds for one year carries over to
  // the next.
  return (
    <Screen
      footer={
        <ExportButtons
          report="taxSummary"
          disabled={isTaxSummaryEmpty(summary)}
          onExport={(format) => exportTaxSummary(year, format)}
        />
      }
    >
      <YearPicker years={years} value={year} onChange={setYear} />
      <HeadlineCard
        label="Deductible business expenses"
        value={money(totalCents)}
        detail={`${plural(receipts, 'receipt')} · ${mileage.miles} business mi`}
      />
      {lines.length === 0 ? (
        <>
          <EmptyState
            icon="document-text-outline"
            title={`Nothing for ${year} yet`}
            message="Tax-deductible receipts, unreimbursed expenses and business trips will appear here by Schedule C line."
            action={{ ...SCAN_A_RECEIPT, icon: 'camera' }}
          />
          {[...undecidedNotes(summary), ...personalNotes(summary), ...currencyNotes(summary)].map(
            (note) => (
              <InfoNote key={note} text={note} />
            ),
          )}
        </>
      ) : (
        <ScheduleCard summary={summary} />
      )}
      <PossibleDeductionsCard year={year} />
      <IncomeCard summary={summary} />
      <MealsCard year={year} summary={summary} />
      <FuelCard summary={summary} />
      <AdjustmentsCard key={year} year={year} adjustments={summary.adjustments} />
      <CurrencyRatesCard currencies={summary.currencies} />
      <Button
        label="Retirement contributions"
        icon="trending-up-outline"
        variant="secondary"
        onPress={() => router.push(pathToYear(year, 'retirement'))}
      />
      <InfoNote text={TAX_DISCLAIMER} />
    </Screen>
  );
}

type Props = { summary: TaxSummary };

/**
 * Drawn only when there are lines. The line's number serves as the key, so a number may occur only
 * once in a summary. Each line gets the whole summary as well, because the miles and per diem days
 * are kept there and not on the line.
 */
function ScheduleCard({ summary }: Props) {
  return (
    <Card title="Schedule C" mode="content">
      {summary.lines.map((line) => (
        <ScheduleLine key={line.line} line={line} summary={summary} />
      ))}
      <SmallNotes notes={scheduleCNotes(summary)} />
    </Card>
  );
}

function ScheduleLine({ line, summary }: Props & { line: TaxSummaryLine }) {
  const { receipts, grossCents, deductibleCents } = line;
  const { mileage, meals } = summary;
  const isPerDiem = meals.method === 'per_diem' && meals.perDiemAssignments > 0;
  return (
    <FormLine
      code={line.line}
      label={line.label}
      details={[
        receipts > 0 && plural(receipts, 'receipt'),
        line.line === '9' && mileage.miles !== 0 && `${mileage.miles} mi`,
        line.line === '24b' && isPerDiem && plural(meals.perDiemDays, 'per diem day'),
        grossCents !== deductibleCents && `${money(grossCents)} spent`,
      ]}
      value={money(deductibleCents)}
    />
  );
}

function IncomeCard({ summary }: Props) {
  // A summary without income counts as 0 for both amounts, and the card is then left out. If
  // either amount differs from 0 it is drawn, so shifts worked but not yet paid show up beside a
  // received amount of 0.
  const { receivedCents = 0, earnedCents = 0 } = summary.income ?? {};
  if (receivedCents === 0 && earnedCents === 0) return null;
  return (
    <Card title="Gross receipts (line 1)" mode="content">
      <AmountLine
        label="Received from payers"
        detail={
          earnedCents === 0
            ? 'Record invoice payments to track this'
            : `${money(earnedCents)} earned from shifts worked`
        }
        cents={receivedCents}
      />
      <AmountLine label="Received less deductions" cents={netProfitFromTaxSummary(summary)} />
    </Card>
  );
}

const MEAL_METHODS: readonly { value: MealMethod; label: string }[] = [
  { value: 'actual', label: 'Meal receipts' },
  { value: 'per_diem', label: 'Per diem' },
];

/**
 * Lets the user choose how meals are deducted and shows the result of both methods side by side,
 * whichever is chosen. The text after the per diem amount has three cases: the days that count,
 * assignments whose per diem doesn't count because they are at the tax home, or no assignment with
 * per diem at all.
 */
function MealsCard({ year, summary }: Props & { year: number }) {
  const { meals, perDiemAssignmentsAtHome } = summary;
  const taxOptions = useStore((state) => state.taxOptions);
  // The method is set for the shown year, so `withMealMethod` gets that year and the current one
  // along with the present options. The hours-of-service switch below passes no year.
  const setTaxOptions = useStore((state) => state.setTaxOptions);
  const currentYear = yearOf(useToday());
  const { actual, per_diem: perDiem } = mealsByMethod(meals);
  // Puts the deductible part before the full amount. With a share of 0.5, 8,000 cents read "$40.00
  // of $80.00"; with 0.8 they read "$64.00 of $80.00".
  const shareOf = (cents: number) =>
    keepTogether(`${money(timesCents(cents, meals.share))} of ${money(cents)}`);
  return (
    <Card title="Meals (line 24b)" mode="content">
      <Segmented
        accessibilityLabel="Meal deduction method"
        options={MEAL_METHODS}
        value={meals.method}
        onChange={(method) =>
          setTaxOptions(withMealMethod(taxOptions, { year, method, currentYear }))
        }
      />
      <Text style={type.small}>
        {`Receipts: ${shareOf(actual)} · Per diem: ${shareOf(perDiem)}${
          meals.perDiemAssignments > 0
            ? ` over ${plural(meals.perDiemDays, 'day')}`
            : perDiemAssignmentsAtHome > 0
              ? ' (no assignment with per diem is away from your tax home)'
              : ' (turn on per diem for an assignment)'
        }`}
      </Text>
      <SwitchLine
        label="DOT hours-of-service (80%)"
        detail="Only for work under DOT hours-of-service limits; everyone else deducts 50% of meals."
        accessibilityLabel="DOT hours-of-service meal rule"
        toggle={{
          value: taxOptions.dotHoursOfService,
          onValueChange: (value) => setTaxOptions({ dotHoursOfService: value }),
        }}
      />
    </Card>
  );
}

/**
 * Fuel is deducted beside the mileage only where it was for a rental car. What was paid back for it
 * lowers the mileage otherwise, so the user has to tell whose car that was, too.
 */
function FuelCard({ summary }: Props) {
  const { excludedFuel, rentalFuelReceiptIds, reimbursedFuelReceiptIds } = summary;
  // The summary names the receipts only by id, so they are looked up in the store. An id that
  // isn't found there yields an empty list and drops out of the card. As `stored` is a dependency
  // of the memo, an edited receipt shows its new values at once.
  const stored = useStore((state) => state.receipts);
  const receipts = useMemo(
    () =>
      // One that was paid back in part is among two of them.
      [
        ...new Set([
          ...excludedFuel.receiptIds,
          ...rentalFuelReceiptIds,
          ...reimbursedFuelReceiptIds,
        ]),
      ]
        .flatMap((id) => findById(stored, id) ?? [])
        // A switch moves its receipt from list to list, and must not slip away under the finger.
        .sort((a, b) => compareText(a.date, b.date) || compareText(a.id, b.id)),
    [excludedFuel, reimbursedFuelReceiptIds, rentalFuelReceiptIds, stored],
  );
  // This hook has to run before the early return below, since React needs the same hooks in the
  // same order at every draw, even when there are no receipts.
  const { shown, toggle } = useCapped(receipts);
  if (receipts.length === 0) return null;
  return (
    <Card title="Fuel beside mileage" mode="content">
      <Text style={type.small}>
        The mileage rate covers all fuel of your own car. Turn on “Rental car” for any car that
        isn’t yours.
      </Text>
      {shown.map(({ id, merchant, date, amountCents, currency, vehicle }) => (
        <SwitchLine
          key={id}
          label={merchant}
          detail={`${shortDate(date)} · ${money(amountCents, currency)}`}
          caption="Rental car"
          accessibilityLabel={`Rental car fuel, ${merchant} on ${formatDateKey(date)}`}
          toggle={{
            value: receiptVehicle({ vehicle }) === 'rental',
            // Switching off writes "personal" rather than clearing the field. A receipt without a
            // stored vehicle therefore has an explicit one after the switch was turned on and off
            // again.
            onValueChange: (isRental) =>
              changeReceipt(id, { vehicle: isRental ? 'rental' : 'personal' }),
          }}
        />
      ))}
      {toggle}
    </Card>
  );
}
