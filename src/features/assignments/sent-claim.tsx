/*
 * Shows a claim after its report was sent: how far its money has come, the buttons that move it on
 * or back, and the report itself. The sent report and the receipts that came in later are worked
 * out together, then a status to show is derived from the stored one. That derived status picks
 * the buttons in the footer, the step back and the stages of the ring. Later receipts get a card
 * of their own with a separate export.
 */
import { Stack } from 'expo-router';
import { View } from 'react-native';
import type { CloseoutSummary } from '@/domain/assignments/close-out';
import { formatCents } from '@/domain/money/format-cents';
import type { Assignment, AssignmentStatus } from '@/domain/records/assignment';
import { dueRows } from '@/domain/reports/expense-report';
import { Text } from '@/platform/text';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { ROW_INSET } from '@/ui/components/row-size';
import { Screen } from '@/ui/components/screen';
import { PayLeftOpenCard } from '../invoices/pay-left-open';
import { ExportButtons } from '../reports/export-buttons';
import { ReportLines } from '../reports/report-pieces';
import { useReportExport } from '../reports/use-report-export';
import { ClaimedReport, claimStyles, ClaimSummary, StepButton } from './claim-pieces';
import { ReimbursementStages } from './reimbursement-stages';
import { MARK_APPROVED, MARK_PAID, stepBack, type ReimbursementStep } from './reimbursement-steps';
import { useSentClaims } from './use-assignments';

/**
 * A submitted claim can skip approval and go straight to paid. An empty list means that the screen
 * has no footer. The step constants are used here themselves, not copies, since the footer
 * compares them by identity to choose variant and width.
 */
const NEXT_STEPS: Readonly<Record<AssignmentStatus, readonly ReimbursementStep[]>> = {
  active: [],
  submitted: [MARK_APPROVED, MARK_PAID],
  approved: [MARK_PAID],
  closed: [],
};

/** Where the money of a sent report is. */
export function SentClaim({ assignment }: { assignment: Assignment }) {
  const { sent: report, notYetSubmitted } = useSentClaims(assignment);
  // What was sent after the rest was paid is on its way like any other.
  const isPaidInPart = assignment.status === 'closed' && dueRows(report).length > 0;
  // Only the view changes: a closed assignment whose sent report still has rows due is shown as
  // 'submitted', so the ring reads 1/3, while the stored status stays 'closed'. With no rows due
  // it is shown as closed, 3/3.
  const status = isPaidInPart ? 'submitted' : assignment.status;
  // The usual steps for 'submitted' include one whose target is 'approved', which would be a move
  // backwards for an assignment that is stored as closed. So just the step to 'closed' is offered
  // here.
  const next = isPaidInPart ? [MARK_PAID] : NEXT_STEPS[status];
  // The step back is worked out from the status that is shown. For a claim paid in part that
  // differs from the stored one, so no way back is offered.
  const back = isPaidInPart ? undefined : stepBack(status);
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
                // It takes the place of the button that has just sent the report, which nobody has paid.
                variant={step === MARK_PAID && status !== 'submitted' ? 'primary' : 'secondary'}
                // The other one takes no more room than its label, so that none is cut.
                width={step === MARK_PAID ? 'fill' : undefined}
              />
            ))}
          </ButtonRow>
        ) : null
      }
    >
      <Stack.Screen options={{ title: 'Reimbursement' }} />
      <ClaimSummary assignment={assignment} status={status} report={report} />
      <PayLeftOpenCard assignment={assignment} />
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
      {notYetSubmitted.rows.length > 0 ? (
        <NotSentYet assignment={assignment} report={notYetSubmitted} />
      ) : null}
      <ClaimedReport report={report} />
    </Screen>
  );
}

/** What has come in since the report was sent, and a way to claim it alone. */
function NotSentYet({ assignment, report }: CloseoutSummary) {
  const { run } = useReportExport({ notYetSubmitted: true });
  // These rows and totals belong to what was not sent, so the amount in the card's title is apart
  // from that of the sent report. The caller renders the card just when there is at least one row,
  // which is why the caption handles one and several but not none.
  const { rows, totals, currencyNotes } = report;
  return (
    <Card title={`Not sent yet · ${formatCents(totals.dueCents)}`} mode="list">
      <Text style={claimStyles.caption}>
        {`${rows.length === 1 ? 'This came in' : 'These came in'} after the report was sent.`}
      </Text>
      <ReportLines rows={rows} />
      {currencyNotes.length > 0 ? (
        <Text style={claimStyles.caption}>{currencyNotes.join(' ')}</Text>
      ) : null}
      <View style={{ padding: ROW_INSET }}>
        <ExportButtons
          report="report-not-yet-submitted"
          pdfLabel="Send PDF"
          disabled={false}
          onExport={(format) => run({ kind: 'assignment', assignmentId: assignment.id }, format)}
        />
      </View>
    </Card>
  );
}
