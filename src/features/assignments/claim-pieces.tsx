/*
 * Holds the parts that the views of a claim share: the summary with its headline amount, the
 * content of the report, and the button that takes a reimbursement step. The summary and the
 * content only draw the report they are given. The button also reads the receipts from the store
 * when it is pressed, because a row alone doesn't tell how its receipt is classified now.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { CloseoutSummary } from '@/domain/assignments/close-out';
import { formatCents } from '@/domain/money/format-cents';
import { sumCents } from '@/domain/money/sums';
import type { AssignmentStatus } from '@/domain/records/assignment';
import { amountDue, isPaidBack, type ExpenseReport } from '@/domain/reports/expense-report';
import { keepDots } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { AnimatedNumber } from '@/ui/components/animated-number';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ROW_INSET } from '@/ui/components/row-size';
import { ASSIGNMENT_STATUS_META } from '@/ui/format/badges';
import { shortDate } from '@/ui/format/dates';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useTitleLines } from '@/ui/theme/use-text-scale';
import { SCAN_A_RECEIPT } from '../receipts/capture/scan-action';
import { CapWarningList } from '../reports/cap-warning-list';
import { PerDiemReportCard, ReportLines } from '../reports/report-pieces';
import { takeStep, type ReimbursementStep } from './reimbursement-steps';

// What a claim shows before and after it was sent.

type StepButtonProps = CloseoutSummary & {
  /**
   * The step brings the label and says what a press does; the remaining props only change how the
   * button looks.
   */
  step: ReimbursementStep;
  variant: 'primary' | 'secondary' | 'ghost';
  size?: 'sm';
  width?: 'fill';
};

/**
 * The look is spread first, so the label, the haptic setting and the press handler set here win
 * over it. What was paid back is worked out on the press, not on render, and so goes by the
 * receipts as they are at that moment, while the amount due is that of the report last rendered.
 */
export function StepButton({ step, assignment, report, ...look }: StepButtonProps) {
  const { id, title } = assignment;
  const { dueCents } = report.totals;
  return (
    <Button
      {...look}
      label={step.label}
      // The step itself can be felt.
      haptic={null}
      onPress={() =>
        takeStep(step, { id, title, dueCents, paidBackCents: paidBackWithClaim(report) })
      }
    />
  );
}

/** Without a part that was paid back of a receipt deducted since: it moves with no claim. */
function paidBackWithClaim({ rows }: ExpenseReport): Cents {
  // This runs inside a press handler, where a hook can't be called, so the state is read directly.
  const { receipts } = useStore.getState();
  // A row counts if it was paid back, has no currency set and its receipt is still reimbursable.
  // Of paid back rows of 4000, of 2500 whose receipt is now deducted, and of 3000 with a currency,
  // only the 4000 is summed. A row whose receipt isn't found drops out too, since undefined is not
  // 'reimbursable'.
  const moving = rows.filter(
    (row) =>
      isPaidBack(row) &&
      row.currency === undefined &&
      findById(receipts, row.receiptId)?.classification === 'reimbursable',
  );
  return sumCents(moving.map(({ amountCents }) => amountCents));
}

/**
 * The badge and the headline both follow this status, so a caller that passes one changes the two
 * together and leaves the assignment as it is.
 */
type SummaryProps = CloseoutSummary & {
  /** That of the money, where it isn't that of the assignment. */
  status?: AssignmentStatus;
  children?: ReactNode;
};

export function ClaimSummary({
  assignment,
  report,
  status = assignment.status,
  children,
}: SummaryProps) {
  const { title, startDate, endDate } = assignment;
  // This sum is shown in one of two places. With 12000 paid back, a closed claim has it as the
  // headline; any other status puts it in a small line below the amount due, and leaves that line
  // out when it is zero.
  const { paidBackCents } = report.totals;
  const isPaid = status === 'closed';
  // Only 'closed' gets the fixed label. Otherwise amountDue picks both the label and the cents
  // from the totals, so the two have to be taken from the same result.
  const headline = isPaid
    ? { label: 'Reimbursed', cents: paidBackCents }
    : amountDue(report.totals);
  const titleLines = useTitleLines(2);
  return (
    <View style={styles.summary}>
      <Text accessibilityRole="header" numberOfLines={titleLines} style={styles.title}>
        {keepDots(title)}
      </Text>
      <Text style={type.small}>
        {shortDate(startDate)} – {shortDate(endDate)}
      </Text>
      <Badge {...ASSIGNMENT_STATUS_META[status]} style={styles.badge} />
      <Text style={styles.label}>{headline.label}</Text>
      {/* It shrinks to fit the whole width, and needs to know it. */}
      <View style={styles.stretched}>
        <AnimatedNumber
          value={headline.cents}
          format="money"
          numberOfLines={1}
          adjustsFontSizeToFit
          style={styles.amount}
        />
      </View>
      {!isPaid && paidBackCents !== 0 ? (
        <Text style={type.small}>Paid back: {formatCents(paidBackCents)}</Text>
      ) : null}
      {children}
    </View>
  );
}

type ClaimedReportProps = {
  report: ExpenseReport;
  /** It has yet to go out. */
  toSend?: boolean;
};

/** What the report holds. */
export function ClaimedReport({ report, toSend = false }: ClaimedReportProps) {
  // The card of rows stays even with no rows, with a count of 0 and an offer to scan a receipt.
  // The hint to tap a line needs both rows and toSend, as there would be nothing to tap or nothing
  // left to send. Notes on currencies are joined into one footer.
  const { rows, capWarnings, currencyNotes, perDiem } = report;
  return (
    <>
      <Card title={`Included · ${rows.length}`} mode="list" footer={currencyNotes.join(' ')}>
        {rows.length > 0 && toSend ? (
          <Text style={claimStyles.caption}>Tap a line to review its type before sending.</Text>
        ) : null}
        {rows.length > 0 ? (
          <ReportLines rows={rows} />
        ) : (
          <EmptyState
            size="inline"
            icon="receipt-outline"
            title="No receipts matched yet"
            message="Only matched receipts go into the report."
            action={SCAN_A_RECEIPT}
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
  stretched: { alignSelf: 'stretch' },
  amount: { ...type.title, fontSize: 34, textAlign: 'center' },
}));

/**
 * Exported because the caption has to line up with the rows of a list card, whose inset it takes
 * from the shared row size.
 */
export const claimStyles = themedStyles(() => ({
  /** A line of text in a card of rows. */
  caption: { ...type.small, paddingHorizontal: ROW_INSET, paddingBottom: space.xs },
}));
