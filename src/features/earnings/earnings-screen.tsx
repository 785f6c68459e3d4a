/*
 * Shows what the work of a chosen period earned, grouped by hospital or agency, and shares a
 * profit and loss PDF for the same dates. The screen owns two choices, period and grouping, and
 * one hook turns them into the summary, projection and currencies that the cards below merely
 * format. The picker, projection, currency rates and disclaimer stay outside the empty check, so a
 * period without work can still be changed or show its projection.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { unansweredNotes } from '@/domain/billing/counted-shifts';
import { allDayNotes } from '@/domain/billing/priced-shifts';
import type { EarningsProjection } from '@/domain/earnings/earnings-projection';
import {
  EARNINGS_DISCLAIMER,
  isEarningsSummaryEmpty,
  type EarningsGrouping,
  type EarningsSummary,
  type FacilityEarnings,
  type MonthEarnings,
} from '@/domain/earnings/earnings-summary';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import { plural } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import { Text } from '@/platform/text';
import { exportProfitAndLoss } from '@/services/exports/tax-reports';
import { AmountLine } from '@/ui/components/amount-line';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { HeardAsOne } from '@/ui/components/heard-as-one';
import { InfoNote } from '@/ui/components/info-note';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { Segmented } from '@/ui/components/segmented';
import { SmallNotes } from '@/ui/components/small-notes';
import { StatRow } from '@/ui/components/stat-row';
import { openScreen } from '@/ui/navigation/open-screen';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';
import { useIncomeYears } from '../income/use-income';
import { CurrencyRatesCard } from '../reports/currency-rates-card';
import { ExportButtons } from '../reports/export-buttons';
import { PeriodPicker, usePeriodSelection } from '../reports/period-picker';
import { useEarnings } from './use-earnings';

/**
 * The value goes to the summary builder as it stands and comes back as summary.grouping, which the
 * facilities card uses for its title and icon.
 */
const GROUPINGS: readonly { value: EarningsGrouping; label: string }[] = [
  { value: 'hospital', label: 'Hospital' },
  { value: 'agency', label: 'Agency' },
];

/** What each hospital, or who pays for the work there, was worth. */
export function EarningsScreen() {
  // The selection is what the picker edits, while the period is the range that the figures and the
  // PDF are built from. Sharing one period keeps both on the same dates.
  const { selection, setSelection, period } = usePeriodSelection();
  const [grouping, setGrouping] = useState<EarningsGrouping>('hospital');
  const years = useIncomeYears();
  // Set only when a whole year is picked. For other selections it is undefined, the hook then
  // builds no projection, and the card is left out.
  const year = selection.kind === 'year' ? selection.year : undefined;
  // The net after all costs covers the period's own costs, also those not matched to a shift, so
  // it can differ from the summary's net. The extra line about it shows only when the two differ:
  // with both at 50000 cents it would just repeat the figure above.
  const { summary, projection, netAfterAllCents, currencies } = useEarnings(period, grouping, year);
  // Decides between the empty state and the figures, and also disables the export, so no PDF is
  // shared for a period that the summary calls empty.
  const isEmpty = isEarningsSummaryEmpty(summary);
  // The hourly figure is null when there is none to give, and is then shown as a dash. Zero is a
  // real amount and is formatted as money, hence the strict comparison with null.
  const { netCents, effectiveHourlyCents: hourlyCents } = summary.totals;
  return (
    <Screen
      footerNote="Shares a profit and loss PDF for the selected dates."
      footer={
        <ExportButtons
          formats={['pdf']}
          report="profitAndLoss"
          disabled={isEmpty}
          onExport={() => exportProfitAndLoss(period)}
        />
      }
    >
      <PeriodPicker years={years} value={selection} onChange={setSelection} />
      {projection ? <ProjectionCard projection={projection} /> : null}
      {isEmpty ? (
        <EmptyState
          icon="business-outline"
          title={`No shifts worked in ${period.label}`}
          message="Worked shifts with a pay rate show here by hospital, with the expenses matched to them."
          action={{
            label: 'Open assignments',
            icon: 'briefcase-outline',
            onPress: () => openScreen(pathTo('shifts')),
          }}
        />
      ) : (
        <>
          <StatRow
            stats={[
              { label: 'Net after shift costs', value: netCents, format: 'money' },
              hourlyCents === null
                ? { label: 'Net per hour', value: '—' }
                : { label: 'Net per hour', value: hourlyCents, format: 'money' },
            ]}
          />
          {netAfterAllCents === netCents ? null : (
            <Text style={type.small}>
              {`After all costs of the period, as in the PDF: ${money(netAfterAllCents)}.`}
            </Text>
          )}
          <SmallNotes
            notes={[
              ...allDayNotes(summary.allDayShifts),
              ...unansweredNotes(summary.unanswered).map((note) => `${note}.`),
            ]}
          />
          <Segmented
            accessibilityLabel="Group earnings by"
            options={GROUPINGS}
            value={grouping}
            onChange={setGrouping}
          />
          <FacilitiesCard summary={summary} />
          <MonthsCard summary={summary} />
        </>
      )}
      <CurrencyRatesCard currencies={currencies} />
      <InfoNote text={EARNINGS_DISCLAIMER} />
    </Screen>
  );
}

/**
 * The year's outlook, built from shifts worked and shifts booked. The two projected totals stand
 * out on top, and the lines below show the parts they come from: earned so far, booked ahead and
 * expenses so far.
 */
function ProjectionCard({ projection }: { projection: EarningsProjection }) {
  // With large text the two figures are stacked, since side by side each would get only about half
  // the card's width for its amount.
  const large = useLargeText();
  const { workedShifts, bookedShifts } = projection;
  return (
    <Card title={`${projection.year} projection`}>
      <View style={[styles.figures, large && styles.stacked]}>
        <Figure label="Projected gross" cents={projection.projectedGrossCents} />
        <Figure label="Projected net" cents={projection.projectedNetCents} />
      </View>
      <AmountLine
        label={`Earned so far · ${plural(workedShifts, 'shift')}`}
        cents={projection.ytdGrossCents}
      />
      <AmountLine
        label={`Booked ahead · ${plural(bookedShifts, 'shift')}`}
        cents={projection.bookedGrossCents}
      />
      <AmountLine label="Expenses you bear so far" cents={projection.ytdExpensesCents} />
      <Text style={type.small}>Worked plus booked shifts only; new bookings raise it.</Text>
    </Card>
  );
}

/**
 * Label and amount are read out as one phrase, so a screen reader doesn't stop at a bare number.
 * On screen the amount stays on one line and shrinks to fit, as a wrapped figure would be hard to
 * read.
 */
function Figure({ label, cents }: { label: string; cents: Cents }) {
  return (
    <HeardAsOne label={`${label}, ${money(cents)}`} style={styles.figure}>
      <Text style={type.label}>{label}</Text>
      <Text numberOfLines={1} adjustsFontSizeToFit style={type.h2}>
        {money(cents)}
      </Text>
    </HeardAsOne>
  );
}

/**
 * The title counts all rows, while the list shows only those that the cap lets through. With 12
 * rows and some of them held back, it still says 12.
 */
function FacilitiesCard({ summary: { grouping, rows } }: { summary: EarningsSummary }) {
  // The hook decides how many rows appear and supplies the control that shows the others, which
  // has to stay in the card after the rows for them to be reachable.
  const { shown, toggle } = useCapped(rows);
  return (
    <Card title={`By ${grouping} · ${rows.length}`} mode="list">
      {shown.map((row) => (
        <ListRow
          key={row.key}
          icon={grouping === 'hospital' ? 'business-outline' : 'people-outline'}
          title={row.label}
          subtitle={workText(row)}
          value={money(row.netCents)}
          valueNote="net"
          footer={<Text style={type.small}>{moneyText(row)}</Text>}
        />
      ))}
      {toggle}
    </Card>
  );
}

/**
 * Parts that don't apply are spread in as empty arrays, so no stray separator is left behind.
 * Three shifts of 36 hours in all, without a detail and at 8000 cents an hour, give "3 shifts",
 * "36 h" and the hourly net, joined by dots; with a null hourly figure the last part drops out.
 */
function workText({ detail, shifts, hours, effectiveHourlyCents }: FacilityEarnings): string {
  return [
    ...(detail ? [detail] : []),
    plural(shifts, 'shift'),
    `${hours} h`,
    ...(effectiveHourlyCents === null ? [] : [`${money(effectiveHourlyCents)}/h net`]),
  ].join(' · ');
}

/**
 * Gross and expenses always appear, so the net beside them can be followed. The two counts at the
 * end show only above zero and warn that the row's figures leave something open: shifts without a
 * rate, or without hours.
 */
function moneyText(row: FacilityEarnings): string {
  // Null days means there is no average to show. A zero is kept and printed, because the test is
  // for null and not for a falsy value.
  const { averageDaysToPay: days, unpricedShifts, shiftsWithoutHours } = row;
  return [
    `${money(row.grossCents)} gross`,
    `${money(row.expensesCents)} expenses`,
    ...(days === null ? [] : [`paid in ~${plural(days, 'day')}`]),
    ...(unpricedShifts > 0 ? [`${plural(unpricedShifts, 'shift')} without a rate`] : []),
    ...(shiftsWithoutHours > 0 ? [`${plural(shiftsWithoutHours, 'shift')} without hours`] : []),
  ].join(' · ');
}

/**
 * Either month may be missing, and each row is dropped on its own. The early return keeps a titled
 * card with nothing in it from showing when both are.
 */
function MonthsCard({ summary }: { summary: EarningsSummary }) {
  const { busiestMonth, topEarningMonth } = summary;
  if (!busiestMonth && !topEarningMonth) return null;
  return (
    <Card title="Months" mode="list">
      {busiestMonth ? <MonthRow title="Busiest" icon="pulse-outline" month={busiestMonth} /> : null}
      {topEarningMonth ? (
        <MonthRow title="Highest earning" icon="trending-up-outline" month={topEarningMonth} />
      ) : null}
    </Card>
  );
}

/**
 * Serves both rows with the same three facts, so the busiest and the highest earning month can be
 * compared directly. The amount is gross, unlike the net that the facility rows lead with.
 */
function MonthRow({ title, icon, month }: { title: string; icon: IconName; month: MonthEarnings }) {
  const { label, shifts, hours, grossCents } = month;
  return (
    <ListRow
      icon={icon}
      title={`${title} · ${label}`}
      subtitle={`${plural(shifts, 'shift')} · ${hours} h · ${money(grossCents)}`}
    />
  );
}

/**
 * The figures may grow and shrink alike, which shares the row between them and lets a long amount
 * adjust its size instead of pushing the other one out.
 */
const styles = StyleSheet.create({
  figures: { flexDirection: 'row', gap: space.md },
  stacked: { flexDirection: 'column' },
  figure: { flexGrow: 1, flexShrink: 1, gap: 2 },
});
