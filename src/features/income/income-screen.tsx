/*
 * Shows the income of one chosen period from top to bottom: totals, what is still to come, notes
 * on what is left out, then payers and invoices. The picked selection gives a period, the period
 * gives one summary, and that summary feeds the cards that depend on the period. The overdue card
 * and the pay that is not invoiced yet read the store by themselves, so they stay the same when
 * another period is picked. The export gets the period and a format, not the summary on screen.
 * Cards without rows render nothing, so an empty period shrinks to its totals, an invitation to
 * set a rate, and what holds for any period.
 */
import { useRouter } from 'expo-router';
import { INCOME_DISCLAIMER } from '@/domain/billing/income-report';
import {
  isIncomeSummaryEmpty,
  type IncomeSummary,
  type PayerIncome,
} from '@/domain/billing/income-summary';
import { invoiceTitle } from '@/domain/billing/invoices';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import { keepTogether } from '@/domain/text/phrases';
import { exportIncomeSummary } from '@/services/exports/income-summary';
import { selectOpenPay } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Button } from '@/ui/components/button';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { InfoNote } from '@/ui/components/info-note';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { StatRow } from '@/ui/components/stat-row';
import { openScreen } from '@/ui/navigation/open-screen';
import { useToday } from '@/ui/now';
import { useOverdueInvoices } from '../assignments/use-assignments';
import { NotIncomeCard, PossibleIncomeCard } from '../deposits/deposit-cards';
import { InvoiceRow } from '../invoices/invoice-row';
import { openInvoice } from '../invoices/open-invoice';
import { OverdueInvoiceRow } from '../invoices/overdue-invoice-row';
import { ExportButtons } from '../reports/export-buttons';
import { PeriodPicker, usePeriodSelection } from '../reports/period-picker';
import { useWorkNow } from '../reports/use-work-now';
import { NotCounted } from './not-counted';
import { useIncomeSummary, useIncomeYears } from './use-income';

/** What was earned, what came in, and who still owes. */
export function IncomeScreen() {
  const router = useRouter();
  // The selection is what the picker edits, and the period is what the summary is computed from.
  // Both come from one hook, so they can't drift apart.
  const { selection, setSelection, period } = usePeriodSelection();
  const years = useIncomeYears();
  const summary = useIncomeSummary(period);
  // One flag both disables the export and shows the empty state, so a user who is told that there
  // is no income can't export it either.
  const isEmpty = isIncomeSummaryEmpty(summary);
  return (
    <Screen
      footer={
        <ExportButtons
          report="yearReport"
          disabled={isEmpty}
          onExport={(format) => exportIncomeSummary(period, format)}
        />
      }
    >
      <PeriodPicker years={years} value={selection} onChange={setSelection} />
      <StatRow
        stats={[
          { label: 'Earned', value: summary.earnedCents, format: 'money' },
          { label: 'Received', value: summary.receivedCents, format: 'money' },
        ]}
      />
      <StillToCome summary={summary} />
      <NotCounted summary={summary} />
      <OverdueCard />
      <PossibleIncomeCard />
      {isEmpty ? (
        <EmptyState
          icon="cash-outline"
          title={`No income in ${period.label}`}
          message="Set a pay rate on an assignment to see what each shift earns, then add invoices to track when you’re paid."
          action={{
            label: 'Open assignments',
            icon: 'briefcase-outline',
            onPress: () => openScreen(pathTo('shifts')),
          }}
        />
      ) : null}
      <PayersCard payers={summary.payers} />
      <InvoicesCard invoices={summary.invoices} />
      <NotIncomeCard />
      <Button
        label="Earnings by hospital"
        icon="business-outline"
        variant="secondary"
        onPress={() => router.push(pathTo('earnings'))}
      />
      <InfoNote text={INCOME_DISCLAIMER} />
    </Screen>
  );
}

/**
 * Mixes two scopes in one card: outstanding and scheduled amounts belong to the period of the
 * summary, while the pay not invoiced yet is selected without a period. That is why only the first
 * label names the period.
 */
function StillToCome({ summary }: { summary: IncomeSummary }) {
  const { outstandingCents, period, scheduledCents } = summary;
  // The moment is worked out from the shifts and handed to the selector below, so the open pay is
  // judged anew when that moment changes, not only when a record does.
  const now = useWorkNow(useStore(({ shifts }) => shifts));
  const openPayCents = useStore((state) => selectOpenPay(state, now));
  // The outstanding line stays even at zero, as the card would otherwise be blank when nothing is
  // open. The other two appear only above zero.
  return (
    <Card mode="content">
      <AmountLine label={`Outstanding invoices of ${period.label}`} cents={outstandingCents} />
      {openPayCents > 0 ? <AmountLine label="Not invoiced yet" cents={openPayCents} /> : null}
      {scheduledCents > 0 ? (
        <AmountLine label="Scheduled shifts ahead" cents={scheduledCents} />
      ) : null}
    </Card>
  );
}

/** Whatever the period: who owes since last year is to be reminded too. */
function OverdueCard() {
  const overdue = useOverdueInvoices();
  // Runs before the early return below, because React needs the same hooks in the same order at
  // every render. The other capped cards here keep to that order as well.
  const { shown, toggle } = useCapped(overdue);
  // The test and the title count the full list, not the capped rows, so the number in the title
  // stays right while some rows are folded away.
  if (overdue.length === 0) return null;
  return (
    <Card title={`Overdue · ${overdue.length}`} mode="list">
      {shown.map((row) => (
        <OverdueInvoiceRow key={row.invoice.id} {...row} />
      ))}
      {toggle}
    </Card>
  );
}

function PayersCard({ payers }: Pick<IncomeSummary, 'payers'>) {
  // The payer's name serves as the key of its row further down, so the summary has to list each
  // payer once.
  const { shown, toggle } = useCapped(payers);
  if (payers.length === 0) return null;
  return (
    <Card title="By payer" mode="list">
      {shown.map((payer) => (
        <ListRow
          key={payer.payer}
          icon="business-outline"
          title={payer.payer}
          subtitle={payerDetails(payer)}
          value={money(payer.earnedCents)}
          valueNote="earned"
        />
      ))}
      {toggle}
    </Card>
  );
}

/**
 * Joins only the parts that apply. With 120000 cents received, nothing outstanding and a 1099
 * issued, the result is "$1,200.00 received · 1099".
 */
function payerDetails({ receivedCents, outstandingCents, issues1099 }: PayerIncome): string {
  return [
    `${money(receivedCents)} received`,
    ...(outstandingCents > 0 ? [keepTogether(`${money(outstandingCents)} outstanding`)] : []),
    ...(issues1099 ? ['1099'] : []),
  ].join(' · ');
}

/** The last one sent comes first. */
function InvoicesCard({ invoices }: Pick<IncomeSummary, 'invoices'>) {
  const today = useToday();
  // Copies before reversing, because reverse works in place. The array belongs to the memoised
  // summary, and without the copy the order would flip again at each render.
  const { shown, toggle } = useCapped([...invoices].reverse());
  if (invoices.length === 0) return null;
  return (
    <Card title={`Invoices · ${invoices.length}`} mode="list">
      {shown.map((row) => (
        <InvoiceRow
          key={row.invoice.id}
          invoice={row.invoice}
          title={`${row.assignment.title} · ${invoiceTitle(row.invoice, today)}`}
          valueBelow
          onPress={() => openInvoice(row)}
        />
      ))}
      {toggle}
    </Card>
  );
}
