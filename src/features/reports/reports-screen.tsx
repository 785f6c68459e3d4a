/*
 * Lets the user pick a scope of work, previews the expense report for it and exports it. The
 * choice hook yields a scope, which goes with the "Not yet submitted" filter through `useReport`
 * into a preview. That preview decides which cards are drawn, whether export is enabled and what
 * the footer says. Chips and date fields change the scope only through `choose`, while the filter
 * is held by the screen and handed to both preview and export, so that the two leave out the same
 * rows.
 */
import { useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { assignmentLabel } from '@/domain/assignments/assignment-label';
import { latestFirst, nearestFirst } from '@/domain/assignments/assignments-by-day';
import { formatCents } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { ReceiptCategory } from '@/domain/records/receipt-category';
import type { ReportScope } from '@/domain/records/report';
import {
  amountDue,
  submittedBeforeText,
  type ExpenseReport,
} from '@/domain/reports/expense-report';
import type { Cents } from '@/domain/values/cents';
import { Text } from '@/platform/text';
import { previewReport } from '@/services/exports/expense-report';
import { selectReportContext } from '@/store/selectors';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Card } from '@/ui/components/card';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { Segmented } from '@/ui/components/segmented';
import { SmallNotes } from '@/ui/components/small-notes';
import { useDeferredMount } from '@/ui/components/use-deferred-mount';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { AssignmentPicker } from '../assignments/assignment-picker';
import { CapWarningList } from './cap-warning-list';
import { CurrencyRatesCard } from './currency-rates-card';
import { DateRangeFields } from './date-range-fields';
import { ExportButtons } from './export-buttons';
import { HeadlineCard } from './headline-card';
import { HistoryAppendixToggle, PerDiemReportCard, ReportLines } from './report-pieces';
import { ReportSkeleton } from './report-skeleton';
import { UnmatchedReceipts } from './unmatched-receipts';
import { useReportChoice } from './use-report-choice';
import { useReportExport } from './use-report-export';

const KINDS = [
  { value: 'assignment', label: 'Assignment' },
  { value: 'hospital', label: 'Hospital' },
  { value: 'range', label: 'Dates' },
] as const;

/** What a payer owes for some work, to be looked through and sent. */
export function ReportsScreen() {
  // Called once and handed down whole. The hook keeps its choice in local state, so a second call
  // inside a chip row would change a choice that the preview never sees.
  const choice = useReportChoice();
  const { kind, scope, choose } = choice;
  const [notYetSubmitted, setNotYetSubmitted] = useState(false);
  // Undefined for two reasons: there is no scope, or the screen is not drawn yet. The skeleton
  // shows only for the second, which is why it asks for a scope as well.
  const report = useReport(scope, notYetSubmitted);
  // `run` takes the scope and not the preview, so the export builds its own report from the
  // records at that moment. The filter has to be passed here too, or the file would hold rows that
  // the preview left out.
  const { withHistory, setWithHistory, run } = useReportExport({ notYetSubmitted });
  // Mileage alone is enough to send: no rows and two mileage entries still count as content. While
  // the report is undefined this is false, so the export buttons wait, but the footer note also
  // asks for a report and does not claim that nothing is there while one is being built.
  const hasContent = report !== undefined && report.rows.length + report.mileage.length > 0;
  return (
    <Screen
      footerNote={report && !hasContent ? whyNothing(report, notYetSubmitted) : undefined}
      footer={
        scope ? (
          <ExportButtons
            report="report"
            disabled={!hasContent}
            onExport={(format) => run(scope, format)}
          />
        ) : null
      }
    >
      <Segmented
        accessibilityLabel="Report by"
        options={KINDS}
        value={kind}
        onChange={(chosen) => choose({ kind: chosen })}
      />
      {kind === 'assignment' ? <AssignmentChips {...choice} /> : null}
      {kind === 'hospital' ? <HospitalChips {...choice} /> : null}
      {kind === 'range' ? (
        <DateRangeFields value={choice.range} onChange={(range) => choose({ range })} />
      ) : null}
      {scope ? (
        <ChipRow>
          <Chip
            role="checkbox"
            label="Not yet submitted"
            selected={notYetSubmitted}
            onPress={() => setNotYetSubmitted(!notYetSubmitted)}
          />
        </ChipRow>
      ) : null}
      {report ? <Report report={report} /> : null}
      {scope && !report ? <ReportSkeleton label="Loading report preview" /> : null}
      {hasContent ? <HistoryAppendixToggle value={withHistory} onChange={setWithHistory} /> : null}
      <OtherReports />
    </Screen>
  );
}

/** Undefined until the tab stands: building the report must not hold up the way there. */
function useReport(
  scope: ReportScope | undefined,
  notYetSubmitted: boolean,
): ExpenseReport | undefined {
  const isDrawn = useDeferredMount();
  const records = useStore(selectReportContext);
  // Building is kept to real changes. That rests on `useReportChoice` returning the same scope
  // object while its kind, ids and dates stay equal; a fresh object on each render would build the
  // report again each time. The options object is made inside for the same reason.
  return useMemo(() => {
    if (!scope || !isDrawn) return undefined;
    return previewReport(scope, { notYetSubmitted }, records);
  }, [isDrawn, notYetSubmitted, records, scope]);
}

/**
 * Meant for a report without rows or mileage, and the order of the checks matters. With three
 * unmatched receipts and the filter on, the user is told to match them, since "Nothing is left to
 * send" would hide work that can still be done.
 */
function whyNothing({ unmatched }: ExpenseReport, notYetSubmitted: boolean): string {
  if (unmatched.length > 0) return 'Match receipts to shifts to send a report.';
  return notYetSubmitted
    ? 'Nothing is left to send.'
    : 'No receipts are matched to these shifts yet.';
}

/**
 * Taken from the hook's return value, because the type of that name beside the hook is not
 * exported.
 */
type ReportChoice = ReturnType<typeof useReportChoice>;

/** The others stand in a list: over the years there come to be hundreds. */
const CHIPS = 5;

/**
 * Offers the nearest few assignments as chips, adds the chosen one if it is not among them, and
 * leaves the rest to a picker at the end of the row.
 */
function AssignmentChips({ assignment, choose }: ReportChoice) {
  const router = useRouter();
  const stored = useStore((state) => state.assignments);
  const today = useToday();
  const assignments = useMemo(() => latestFirst(stored), [stored]);
  // Cut down before the chosen assignment is looked at, so that choosing one does not reorder the
  // chips under the user's finger.
  const first = useMemo(
    () => nearestFirst(assignments, today).slice(0, CHIPS),
    [assignments, today],
  );
  // With no assignments stored, the choice hook falls back to dates, so this shows only once the
  // assignment kind was chosen outright. The return has to stay below the hooks above, which must
  // run on every render.
  if (!assignment) {
    return (
      <EmptyState
        icon="briefcase-outline"
        title="No assignments yet"
        message="An assignment report totals what one hospital owes you."
        action={{
          label: 'Add assignment',
          icon: 'add',
          onPress: () => router.push(pathTo('assignment', 'new')),
        }}
        secondaryAction={{ label: 'Report by dates', onPress: () => choose({ kind: 'range' }) }}
      />
    );
  }
  // Compared by identity, which works as long as the sorting helpers pass on the store's own
  // objects. Of twelve assignments with the ninth nearest chosen, six chips show and the picker
  // follows, as 6 < 12. Of six with the last one chosen, all six show and there is no picker.
  const shown = first.includes(assignment) ? first : [...first, assignment];
  return (
    <ChipRow role="radiogroup" accessibilityLabel="Assignment" scroll>
      {shown.map((each) => (
        <Chip
          key={each.id}
          label={assignmentLabel(each, today)}
          selected={each === assignment}
          onPress={() => choose({ assignmentId: each.id })}
        />
      ))}
      {shown.length < assignments.length ? (
        <AssignmentPicker
          placement="chip"
          assignments={assignments}
          value={assignment.id}
          onChange={(assignmentId) => choose({ assignmentId })}
        />
      ) : null}
    </ChipRow>
  );
}

function HospitalChips({ hospital, choose }: ReportChoice) {
  const router = useRouter();
  const hospitals = useStore((state) => state.hospitals);
  // Undefined only when no hospital is stored, since the choice hook ends its search with the
  // first one in the list.
  if (!hospital) {
    return (
      <EmptyState
        icon="business-outline"
        title="No hospitals yet"
        message="Hospitals are added with an assignment, then report across all of its assignments."
        action={{
          label: 'Add assignment',
          icon: 'add',
          onPress: () => router.push(pathTo('assignment', 'new')),
        }}
      />
    );
  }
  // Every hospital gets a chip, in the order of the store and without a cap, so the chosen one
  // needs no special place here.
  return (
    <ChipRow role="radiogroup" accessibilityLabel="Hospital" scroll>
      {hospitals.map(({ id, name }) => (
        <Chip
          key={id}
          label={name}
          selected={id === hospital.id}
          onPress={() => choose({ hospitalId: id })}
        />
      ))}
    </ChipRow>
  );
}

/**
 * Draws the totals even for a report without rows. With no rows and four unmatched receipts, the
 * "Included" card is left out, while "Not included · 4 unmatched" tells the user what is missing.
 */
function Report({ report }: { report: ExpenseReport }) {
  const { rows, perDiem, capWarnings, unmatched, currencies, currencyNotes } = report;
  const submittedBefore = submittedBeforeText(report);
  return (
    <>
      {submittedBefore ? <Text style={type.small}>{submittedBefore}</Text> : null}
      <ReportTotals report={report} />
      <CapWarningList warnings={capWarnings} />
      {perDiem ? <PerDiemReportCard perDiem={perDiem} /> : null}
      {rows.length > 0 ? (
        <Card title={`Included · ${rows.length}`} mode="list" footer={currencyNotes.join(' ')}>
          <ReportLines rows={rows} />
        </Card>
      ) : null}
      <CurrencyRatesCard currencies={currencies} />
      {unmatched.length > 0 ? (
        <Card
          title={`Not included · ${unmatched.length} unmatched`}
          mode="list"
          footer="Match these to a shift to add them to the report."
        >
          <UnmatchedReceipts receipts={unmatched} />
        </Card>
      ) : null}
    </>
  );
}

function ReportTotals({ report: { title, totals } }: { report: ExpenseReport }) {
  const { allCents, reimbursableCents, paidBackCents, byCategory, mileage } = totals;
  // Label and amount come from one call, so the headline cannot name one figure and show another.
  const due = amountDue(totals);
  // What is not reimbursable is found by subtraction: 50000 cents in all less 42000 reimbursable
  // leaves 8000, shown as its own line. At zero the line is left out.
  const ownCents = allCents - reimbursableCents;
  // `Object.entries` gives plain string keys, and the cast makes them categories again without a
  // check. Each key needs an entry in `CATEGORY_META`, or reading its label below would throw.
  const categories = Object.entries(byCategory) as [ReceiptCategory, Cents][];
  return (
    <HeadlineCard
      label={`${due.label} · ${title}`}
      value={formatCents(due.cents)}
      detail={`${
        paidBackCents === 0 ? '' : `Paid back: ${formatCents(paidBackCents)}. `
      }Only reimbursable expenses count toward the amount due.`}
    >
      <AmountLine label="Reimbursable" cents={reimbursableCents} />
      {ownCents !== 0 ? <AmountLine label="Personal and tax-deductible" cents={ownCents} /> : null}
      <AmountLine label="Total expenses" cents={allCents} total />
      {categories.length > 0 ? <Text style={type.section}>By category</Text> : null}
      {categories.map(([category, cents]) => (
        <AmountLine key={category} label={CATEGORY_META[category].label} cents={cents} />
      ))}
      {mileage.trips > 0 ? (
        <AmountLine label={`Mileage · ${mileage.miles} mi`} cents={mileage.deductionCents} />
      ) : null}
      <SmallNotes notes={mileage.rateNotes} />
    </HeadlineCard>
  );
}

/**
 * Depends on neither scope nor kind, so these links stay reachable before there is anything to
 * report on.
 */
function OtherReports() {
  return (
    <Section>
      <SectionRow label="Income and payments" href={pathTo('income')} />
      <SectionRow label="Year-end tax summary" href={pathTo('tax-summary')} />
      <SectionRow label="Mileage log" href={pathTo('mileage')} />
      <SectionRow label="Work days by state" href={pathTo('state-summary')} />
      <SectionRow label="Accountant package" href={pathTo('accountant-package')} />
    </Section>
  );
}
