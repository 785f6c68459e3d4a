/*
 * Serves one route with two views, chosen by the assignment's status: closing out while it is
 * active, following the claim afterwards. The close-out view takes its figures from one report and
 * derives from it which cards appear, whether exporting is possible and what the footer says. The
 * export buttons and the history switch share the state of one export hook, so the choice made on
 * the switch belongs to the export started below it.
 */
import { Stack } from 'expo-router';
import { useMemo } from 'react';
import {
  isCloseoutCandidate,
  sentAlreadyText,
  untilLastShift,
  type CloseoutSummary,
} from '@/domain/assignments/close-out';
import { isNothingDue } from '@/domain/reports/expense-report';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { Card } from '@/ui/components/card';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { shortDate } from '@/ui/format/dates';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { PayLeftOpenCard } from '../invoices/pay-left-open';
import { ExportButtons } from '../reports/export-buttons';
import { HistoryAppendixToggle } from '../reports/report-pieces';
import { UnmatchedReceipts } from '../reports/unmatched-receipts';
import { useReportExport } from '../reports/use-report-export';
import { useActiveShifts } from '../shifts/use-shifts';
import { MissingReceiptsOf } from '../statements/missing-receipts';
import { ClaimedReport, ClaimSummary, StepButton } from './claim-pieces';
import { CLOSE_WITHOUT_REPORT, MARK_SUBMITTED } from './reimbursement-steps';
import { SentClaim } from './sent-claim';
import { useCloseoutSummary } from './use-assignments';

/** Sends an assignment's expense report, then follows it until the money is there. */
export function CloseoutScreen() {
  const { id } = usePathParams<{ id: string }>();
  // There is no summary for an id without a usable assignment, and that case has to be handled
  // before the status is read.
  const summary = useCloseoutSummary(id);
  if (!summary) return <RecordNotFound kind="assignment" />;
  // The choice is made on each render, so once the assignment is no longer active this same screen
  // shows the sent claim, without any navigation.
  return summary.assignment.status === 'active' ? (
    <CloseOut {...summary} />
  ) : (
    <SentClaim assignment={summary.assignment} />
  );
}

/** What the payer owes, and the way to send it. */
function CloseOut({ assignment, report }: CloseoutSummary) {
  const today = useToday();
  const { withHistory, setWithHistory, run } = useReportExport({ isCloseOut: true });
  const shifts = useActiveShifts();
  // The end used on this screen is that of the returned value, not the assignment's own: it
  // decides about the note on closing early and about isCloseoutCandidate. The cards and steps
  // still get the unchanged assignment.
  const lasting = useMemo(() => untilLastShift(shifts)(assignment), [assignment, shifts]);
  const { rows, unmatched, mileage } = report;
  // Mileage alone is enough to send: no rows and two mileage entries still enable the export.
  // Unmatched receipts don't count, as they aren't in the report.
  const hasContent = rows.length > 0 || mileage.length > 0;

  // The two cards that move the assignment on without an export exclude each other through
  // isNothingDue. The one for nothing due also needs that no receipt is unmatched and that the
  // assignment is a candidate for closing. So with nothing due and one unmatched receipt, neither
  // is shown, and the unmatched card tells what is left to do.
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
      <ClaimSummary assignment={assignment} report={report}>
        {lasting.endDate >= today ? (
          <Text style={styles.centered}>
            Ends {shortDate(lasting.endDate)}. You can close out early.
          </Text>
        ) : null}
      </ClaimSummary>
      <PayLeftOpenCard assignment={assignment} />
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
      {unmatched.length === 0 && isNothingDue(report) && isCloseoutCandidate(lasting, today) ? (
        <NothingDue assignment={assignment} report={report} />
      ) : null}
      <ClaimedReport report={report} toSend />
      {isNothingDue(report) ? null : <SentAlready assignment={assignment} report={report} />}
      {hasContent ? <HistoryAppendixToggle value={withHistory} onChange={setWithHistory} /> : null}
    </Screen>
  );
}

/** No report has to go out: the assignment can be closed at once. */
function NothingDue({ assignment, report }: CloseoutSummary) {
  // This card is only rendered when nothing is due, so a single reimbursable row is enough to
  // conclude that such receipts were paid back. Without one there was nothing to claim. The test
  // would not hold for a report with money still due.
  const isPaid = report.rows.some(({ classification }) => classification === 'reimbursable');
  return (
    <Card title={isPaid ? 'All paid back' : 'Nothing to be paid back'}>
      <Text style={type.small}>
        {isPaid
          ? 'Every reimbursable receipt of this assignment was paid back. Close it if none is missing.'
          : 'No reimbursable receipt belongs to this assignment. Close it if none is missing.'}
      </Text>
      <StepButton
        step={CLOSE_WITHOUT_REPORT}
        assignment={assignment}
        report={report}
        variant="secondary"
      />
    </Card>
  );
}

/** The report has gone out, and the app doesn't know. */
function SentAlready({ assignment, report }: CloseoutSummary) {
  // Takes the same kind of step as the card above but with MARK_SUBMITTED, and is left out when
  // nothing is due, since there would be no claim to wait for.
  return (
    <Card title="Sent already?">
      <Text style={type.small}>{sentAlreadyText(report)}</Text>
      <StepButton
        step={MARK_SUBMITTED}
        assignment={assignment}
        report={report}
        variant="secondary"
      />
    </Card>
  );
}

function footerNote(hasContent: boolean, unmatchedCount: number): string {
  // This has to come first: with no content and three unmatched receipts, the reader is told to
  // match them, not that three will be left out of a report that can't be sent yet.
  if (!hasContent) return 'Match receipts to this assignment to send a report.';
  // From here on there is something to send, so zero means complete and any other count becomes
  // the warning.
  if (unmatchedCount === 0) return 'Everything in this assignment is matched.';
  return `${plural(unmatchedCount, 'unmatched receipt')} won’t be included.`;
}

const styles = themedStyles(() => ({ centered: { ...type.small, textAlign: 'center' } }));
