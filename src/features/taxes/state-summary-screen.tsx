/*
 * Shows for one chosen year how work days, hours, income and expenses spread over the states, and
 * offers that report for export. The tax records in the store give the years on offer; the chosen
 * year and the same records then give one summary, which feeds the headline, the card of states
 * and the check that disables the export. The export is handed only the year and the format, not
 * the summary on the screen. The tax home card stands apart from the year: it reads the store
 * itself and leads to the profile for editing.
 */
import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { yearOf } from '@/domain/dates/calendar-days';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import { taxHomeLabel } from '@/domain/tax/away-from-tax-home';
import { stateSummaryYears, type StateRow, type StateSummary } from '@/domain/tax/state-summary';
import {
  showsAwayDays,
  STATE_DISCLAIMER,
  stateSummaryNotes,
} from '@/domain/tax/state-summary-report';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { exportStateSummary, previewStateSummary } from '@/services/exports/tax-reports';
import { useStore } from '@/store/store';
import { selectTaxRecords } from '@/store/tax-selectors';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { InfoNote } from '@/ui/components/info-note';
import { Screen } from '@/ui/components/screen';
import { SmallNotes } from '@/ui/components/small-notes';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { ExportButtons } from '../reports/export-buttons';
import { FormLine } from '../reports/form-line';
import { HeadlineCard } from '../reports/headline-card';
import { YearPicker } from '../reports/period-picker';
import { useWorkNow } from '../reports/use-work-now';
import { useTaxYear } from './use-tax-year';

/** In which states a year's work was done. */
export function StateSummaryScreen() {
  const router = useRouter();
  const records = useStore(selectTaxRecords);
  const currentYear = yearOf(useToday());
  // The order of these hooks matters: the records give the years, the years give the chosen year,
  // and only then can the summary be built. Both memos depend on `records`, so a change to the
  // records renews the list of years and the summary.
  const years = useMemo(() => stateSummaryYears(records, currentYear), [currentYear, records]);
  const [year, setYear] = useTaxYear(years);
  const now = useWorkNow(records.shifts);
  const summary = useMemo(() => previewStateSummary(year, records, now), [now, records, year]);
  // Rows decide this, not the day count: a row can stand without any shift, so a headline of 0
  // work days doesn't by itself mean that there is nothing to export.
  const isEmpty = summary.rows.length === 0;
  return (
    <Screen
      footer={
        <ExportButtons
          report="stateSummary"
          disabled={isEmpty}
          onExport={(format) => exportStateSummary(year, format)}
        />
      }
    >
      <YearPicker years={years} value={year} onChange={setYear} />
      <HeadlineCard
        label="Work days"
        value={String(summary.totals.days)}
        detail={totalsText(summary)}
      />
      {isEmpty ? (
        <EmptyState
          icon="map-outline"
          title={`No shifts in ${year}`}
          message="Work days, hours, income and matched expenses will appear here grouped by the state of each shift's location."
          action={{
            label: 'Add shift',
            icon: 'add',
            onPress: () => router.push(pathTo('shift', 'new')),
          }}
        />
      ) : (
        <StatesCard summary={summary} />
      )}
      <TaxHomeCard />
      <InfoNote text={STATE_DISCLAIMER} />
    </Screen>
  );
}

/**
 * Joins the parts under the headline. The row without a state is not counted as a state, so rows
 * for TX, CA and an unknown place give "2 states". Income is left out when it is 0, while expenses
 * are named even then.
 */
function totalsText(summary: StateSummary): string {
  const { awayDays, shifts, incomeCents, expensesCents } = summary.totals;
  return [
    plural(summary.rows.filter(({ state }) => state).length, 'state'),
    ...(showsAwayDays(summary) ? [`${awayDays} away from tax home`] : []),
    plural(shifts, 'shift'),
    ...(incomeCents === 0 ? [] : [`${money(incomeCents)} income`]),
    `${money(expensesCents)} expenses`,
  ].join(' · ');
}

function StatesCard({ summary }: { summary: StateSummary }) {
  // Work whose location gave no state sits in a row with an empty `state`. Its hint below the list
  // starts with the number of shifts, or with "Work" when that row has none, so it never speaks of
  // 0 shifts.
  const unknown = summary.rows.find(({ state }) => !state);
  return (
    <Card title="By state" mode="content">
      {summary.rows.map((row) => (
        <StateLine key={row.label} row={row} showsAway={showsAwayDays(summary)} />
      ))}
      {unknown ? (
        <Text style={type.small}>
          {`${unknown.shifts > 0 ? plural(unknown.shifts, 'shift') : 'Work'} with no recognizable state. Add a city and state (e.g. "Austin, TX") to the shift or hospital location, or set the hospital's state.`}
        </Text>
      ) : null}
      <SmallNotes notes={stateSummaryNotes(summary)} />
    </Card>
  );
}

/**
 * Each detail that has nothing to tell becomes `false` in the list. Hours depend on the shift
 * count, so a row of mere receipts shows no "0 h". Amounts are compared with `!== 0`, so a
 * negative sum is still shown. The day count stands at the end of the line even when it is 0.
 */
function StateLine({ row, showsAway }: { row: StateRow; showsAway: boolean }) {
  const { state, label, days, awayDays, shifts, hours, receipts } = row;
  return (
    <FormLine
      code={state ?? '—'}
      label={label}
      details={[
        row.incomeCents !== 0 && `${money(row.incomeCents)} income`,
        showsAway && awayDays > 0 && `${plural(awayDays, 'day')} away`,
        shifts > 0 && plural(shifts, 'shift'),
        shifts > 0 && `${hours} h`,
        receipts > 0 && plural(receipts, 'receipt'),
        row.expensesCents !== 0 && `${money(row.expensesCents)} expenses`,
      ]}
      value={plural(days, 'day')}
    />
  );
}

/**
 * `taxHome.state` alone decides both the button's label and the text, so a tax home without a
 * state counts as not set. The card is drawn for an empty year too.
 */
function TaxHomeCard() {
  const router = useRouter();
  const taxHome = useStore((state) => state.taxHome);
  return (
    <Card
      title="Tax home"
      mode="content"
      action={{
        label: taxHome.state ? 'Edit' : 'Set',
        onPress: () => router.push(pathTo('profile')),
      }}
    >
      <Text style={type.small}>
        {taxHome.state
          ? taxHomeLabel(taxHome)
          : 'Set your tax home state in your profile to count work days away from it.'}
      </Text>
    </Card>
  );
}
