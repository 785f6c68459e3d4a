import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { isReadyToClose, type CloseoutSummary } from '@/domain/assignments/close-out';
import { pathTo } from '@/domain/paths';
import type { Assignment, AssignmentStatus } from '@/domain/records/assignment';
import type { ExpenseReport } from '@/domain/reports/expense-report';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { AnimatedNumber } from '@/ui/components/animated-number';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { ROW_INSET } from '@/ui/components/row-size';
import { Screen } from '@/ui/components/screen';
import { ASSIGNMENT_STATUS_META } from '@/ui/format/badges';
import { shortDate } from '@/ui/format/dates';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useTitleLines } from '@/ui/theme/use-text-scale';
import { CapWarningList } from '../reports/cap-warning-list';
import { ExportButtons } from '../reports/export-buttons';
import { HistoryAppendixToggle, PerDiemReportCard, ReportLines } from '../reports/report-pieces';
import { UnmatchedReceipts } from '../reports/unmatched-receipts';
import { useReportExport } from '../reports/use-report-export';
import { MissingReceiptsOf } from '../statements/missing-receipts';
import { ReimbursementStages } from './reimbursement-stages';
import {
  CLOSE_WITHOUT_REPORT,
  MARK_APPROVED,
  MARK_PAID,
  stepBack,
  takeStep,
  type ReimbursementStep,
} from './reimbursement-steps';
import { useCloseoutSummary } from './use-assignments';

/** Sends an assignment's expense report, then follows it until the money is there. */
export function CloseOutScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const summary = useCloseoutSummary(id);
  if (!summary) return <RecordNotFound kind="assignment" />;
  return summary.assignment.status === 'active' ? (
    <CloseOut {...summary} />
  ) : (
    <Reimbursement {...summary} />
  );
}

/** What the payer owes, and the way to send it. */
function CloseOut({ assignment, report }: CloseoutSummary) {
  const today = useToday();
  const { withHistory, setWithHistory, run } = useReportExport();
  const { rows, unmatched, mileage } = report;
  const hasContent = rows.length > 0 || mileage.length > 0;
  const nothingIsDue = !rows.some(({ classification }) => classification === 'reimbursable');

  return (
    <Screen
      footerNote={footerNote(hasContent, unmatched.length)}
      footer={
        <ExportButtons
          report="report"
          pdfLabel="Send PDF"
          disabled={!hasContent}
          onExport={(format) => run({ kind: 'assignment', assignmentId: assignment.id }, format)}
        />
      }
    >
      <Stack.Screen options={{ title: 'Close out' }} />
      <Summary assignment={assignment} dueCents={report.totals.reimbursableCents}>
        {assignment.endDate >= today ? (
          <Text style={styles.centered}>
            Ends {shortDate(assignment.endDate)}. You can close out early.
          </Text>
        ) : null}
      </Summary>
      {unmatched.length > 0 ? (
        <Card
          title={`Unmatched · ${unmatched.length}`}
          mode="list"
          footer="Link these to a shift, or they’ll be left out of the report."
        >
          <UnmatchedReceipts receipts={unmatched} />
        </Card>
      ) : null}
      <MissingReceiptsOf assignment={assignment} />
      {nothingIsDue && isReadyToClose(assignment, today) ? (
        <Card title="Nothing to be paid back">
          <Text style={type.small}>
            No reimbursable receipt belongs to this assignment. Close it if none is missing.
          </Text>
          <StepButton
            step={CLOSE_WITHOUT_REPORT}
            assignment={assignment}
            report={report}
            variant="secondary"
          />
        </Card>
      ) : null}
      <ReportCards report={report} toSend />
      {hasContent ? <HistoryAppendixToggle value={withHistory} onChange={setWithHistory} /> : null}
    </Screen>
  );
}

function footerNote(hasContent: boolean, unmatchedCount: number): string {
  if (!hasContent) return 'Match receipts to this assignment to send a report.';
  if (unmatchedCount === 0) return 'Everything in this assignment is matched.';
  return `${plural(unmatchedCount, 'unmatched receipt')} won’t be included.`;
}

const NEXT_STEPS: Readonly<Record<AssignmentStatus, readonly ReimbursementStep[]>> = {
  active: [],
  submitted: [MARK_APPROVED, MARK_PAID],
  approved: [MARK_PAID],
  closed: [],
};

/** Where the money of a sent report is. */
function Reimbursement({ assignment, report }: CloseoutSummary) {
  const { status } = assignment;
  const next = NEXT_STEPS[status];
  const back = stepBack(status);
  return (
    <Screen
      footer={
        next.length > 0 ? (
          <ButtonRow>
            {next.map((step) => (
              <StepButton
                key={step.to}
                step={step}
                assignment={assignment}
                report={report}
                // The other one takes no more room than its label, so that none is cut.
                {...(step === MARK_PAID
                  ? { variant: 'primary', width: 'fill' }
                  : { variant: 'secondary' })}
              />
            ))}
          </ButtonRow>
        ) : null
      }
    >
      <Stack.Screen options={{ title: 'Reimbursement' }} />
      <Summary assignment={assignment} dueCents={report.totals.reimbursableCents} />
      <Card title="Reimbursement" mode="content">
        <ReimbursementStages status={status} />
        {back ? (
          <StepButton
            step={back}
            assignment={assignment}
            report={report}
            variant="ghost"
            size="sm"
          />
        ) : null}
      </Card>
      <ReportCards report={report} />
    </Screen>
  );
}

type StepButtonProps = CloseoutSummary & {
  step: ReimbursementStep;
  variant: 'primary' | 'secondary' | 'ghost';
  size?: 'sm';
  width?: 'fill';
};

function StepButton({ step, assignment, report, ...look }: StepButtonProps) {
  const { id, title } = assignment;
  const dueCents = report.totals.reimbursableCents;
  return (
    <Button
      {...look}
      label={step.label}
      // The step itself can be felt.
      haptic={null}
      onPress={() => takeStep(step, { id, title, dueCents })}
    />
  );
}

type SummaryProps = { assignment: Assignment; dueCents: number; children?: ReactNode };

function Summary({ assignment, dueCents, children }: SummaryProps) {
  const { title, startDate, endDate, status } = assignment;
  const titleLines = useTitleLines(2);
  return (
    <View style={styles.summary}>
      <Text accessibilityRole="header" numberOfLines={titleLines} style={styles.title}>
        {title}
      </Text>
      <Text style={type.small}>
        {shortDate(startDate)} – {shortDate(endDate)}
      </Text>
      <Badge {...ASSIGNMENT_STATUS_META[status]} style={styles.badge} />
      <Text style={styles.label}>{status === 'closed' ? 'Reimbursed' : 'Amount due'}</Text>
      <AnimatedNumber value={dueCents} format="money" style={styles.amount} />
      {children}
    </View>
  );
}

type ReportCardsProps = {
  report: ExpenseReport;
  /** It has yet to go out. */
  toSend?: boolean;
};

/** What the report holds. */
function ReportCards({ report, toSend = false }: ReportCardsProps) {
  const router = useRouter();
  const { rows, capWarnings, currencyNotes, perDiem } = report;
  return (
    <>
      <Card title={`Included · ${rows.length}`} mode="list" footer={currencyNotes.join(' ')}>
        {rows.length > 0 && toSend ? (
          <Text style={styles.review}>Tap a line to review its type before sending.</Text>
        ) : null}
        {rows.length > 0 ? (
          <ReportLines rows={rows} />
        ) : (
          <EmptyState
            size="inline"
            icon="receipt-outline"
            title="No receipts matched yet"
            message="Only matched receipts go into the report."
            action={{
              label: 'Scan a receipt',
              icon: 'camera-outline',
              onPress: () =>
                router.push({
                  pathname: pathTo('receipt', 'capture'),
                  params: { source: 'camera' },
                }),
            }}
          />
        )}
      </Card>
      <CapWarningList warnings={capWarnings} />
      {perDiem ? <PerDiemReportCard perDiem={perDiem} /> : null}
    </>
  );
}

const styles = themedStyles(() => ({
  summary: { alignItems: 'center', gap: space.xs },
  title: { ...type.h2, textAlign: 'center' },
  badge: { alignSelf: 'center', marginVertical: space.xs },
  label: { ...type.label, marginTop: space.xs },
  amount: { ...type.title, fontSize: 34 },
  centered: { ...type.small, textAlign: 'center' },
  review: { ...type.small, paddingHorizontal: ROW_INSET, paddingBottom: space.xs },
}));
