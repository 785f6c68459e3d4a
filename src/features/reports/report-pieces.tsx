/*
 * Holds the parts of an expense report that screens put together: its rows, the switch for the
 * change history, and the per diem card. The amounts arrive worked out in the report, in cents,
 * and are only formatted here. Nothing is written to the store; a tap on a row leads to its
 * receipt, and the switch reports to its parent.
 */
import { useRouter } from 'expo-router';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import { isPaidBack, type ExpenseReport, type ReportRow } from '@/domain/reports/expense-report';
import { gsaRatesCaption, perDiemDaysLabel } from '@/domain/tax/per-diem';
import { Text } from '@/platform/text';
import { AmountLine } from '@/ui/components/amount-line';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { CLASS_META } from '@/ui/format/badges';
import { shortDate } from '@/ui/format/dates';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { type } from '@/ui/theme/text-styles';

// What every screen with an expense report shows of it.

/** The shares that make up a report. */
export function ReportLines({ rows }: { rows: readonly ReportRow[] }) {
  const router = useRouter();
  // Long lists start out cut short, and the toggle is drawn below the rows that are shown.
  const { shown, toggle } = useCapped(rows);
  // The position is part of each key because the receipt id alone would repeat where several rows
  // come from the same receipt. Being paid back takes precedence over the classification in the
  // subtitle, and each amount is shown in its row's own currency.
  return (
    <>
      {shown.map((row, position) => (
        <ListRow
          key={`${row.receiptId} ${position}`}
          icon={CATEGORY_META[row.category].icon}
          title={row.merchant}
          subtitle={`${shortDate(row.date)} · ${
            isPaidBack(row) ? 'Paid back' : CLASS_META[row.classification].label
          }`}
          value={money(row.amountCents, row.currency)}
          onPress={() => router.push(pathTo('receipt', row.receiptId))}
        />
      ))}
      {toggle}
    </>
  );
}

type HistoryAppendixToggleProps = { value: boolean; onChange: (value: boolean) => void };

/**
 * Keeps no state of its own: the switch moves only when the parent passes the new value back.
 */
export function HistoryAppendixToggle({ value, onChange }: HistoryAppendixToggleProps) {
  return (
    <Section>
      <SectionRow
        label="Change history in PDF"
        detail="Appends each receipt’s original values and every edit, for audits."
        toggle={{ value, onValueChange: onChange }}
      />
    </Section>
  );
}

/** What the allowance for meals of an assignment comes to. */
export function PerDiemReportCard({ perDiem }: { perDiem: NonNullable<ExpenseReport['perDiem']> }) {
  // The total is taken from the report and not added up here, so the lines above it explain it but
  // can't change it. The actual meal receipts appear only in the small print, as a comparison.
  const { rate, rates, grossCents, providedMealsCents, totalCents, actualMealsCents } = perDiem;
  const caption = gsaRatesCaption(rates);
  // Provided meals arrive as a positive amount and are negated for display, so 1800 cents are
  // shown as a deduction of 1800. With zero the line is left out, as there is nothing to deduct.
  return (
    <Card title="Per diem">
      <AmountLine label={`Daily M&IE · ${rate.label}`} cents={rate.dailyMieCents} />
      <AmountLine label={perDiemDaysLabel(perDiem)} cents={grossCents} />
      {providedMealsCents === 0 ? null : (
        <AmountLine label="Provided meals" cents={-providedMealsCents} />
      )}
      <AmountLine label="Per diem total" cents={totalCents} total />
      <Text style={type.small}>
        Not part of the amount due. If your payer owes you a per diem, add it to an invoice.
      </Text>
      <Text style={type.small}>
        {`Actual meal receipts: ${money(actualMealsCents)}.${caption && ` ${caption}.`}`}
      </Text>
    </Card>
  );
}
