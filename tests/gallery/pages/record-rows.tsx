/*
 * Lines up the rows for shifts, receipts and reimbursements with the pieces of an expense report,
 * all on fixed test records. The records are built and the store is filled when the module loads,
 * before the page renders. The page itself keeps only which receipt is picked and whether the
 * history is switched on. The receipts in the rows are a different set from the unmatched ones,
 * which go both to the store and to their list.
 */
import { useState } from 'react';
import type { ReceiptView } from '@/domain/receipts/receipt-views';
import { allocationOf, receiptOf } from '@/domain/receipts/test-records';
import { allDayShiftOf, shiftOf } from '@/domain/shifts/test-records';
import { perDiemSummary } from '@/domain/tax/per-diem';
import { ReceiptRow } from '@/features/receipts/receipt-row';
import { ReimbursementRow } from '@/features/reimbursement/reimbursement-row';
import { HistoryAppendixToggle, PerDiemReportCard } from '@/features/reports/report-pieces';
import { UnmatchedReceipts } from '@/features/reports/unmatched-receipts';
import { ShiftRow } from '@/features/shifts/shift-row';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { Screen } from '@/ui/components/screen';

const nothing = () => undefined;

const place = { title: 'ED night shift', location: 'Lakeshore General, Duluth, MN' };
/**
 * Covers the awkward spans: two nights in a row at one place, an evening that ends exactly at
 * midnight and so on the next date, a block of 60 hours over three dates, and an all-day entry
 * with a fixed UTC offset.
 */
const shifts = [
  shiftOf('n1', '2026-03-05 19:00', '2026-03-06 07:00', place),
  shiftOf('n2', '2026-03-06 19:00', '2026-03-07 07:00', place),
  shiftOf('evening', '2026-03-09 16:00', '2026-03-10 00:00', { title: 'Urgent care evening' }),
  shiftOf('block', '2026-03-16 07:00', '2026-03-18 19:00', { title: 'Backup call' }),
  allDayShiftOf('week', ['2026-03-23', '2026-03-26'], '-05:00', { title: 'Hospitalist week' }),
];

/**
 * Turns a test receipt into a view. The given fields come after the default date and can replace
 * it, but the allocated amount is set last and stays zero whatever is passed. Without a status the
 * receipt is unmatched.
 */
const receipt = (id: string, fields: Partial<ReceiptView>): ReceiptView => ({
  ...receiptOf({ id, date: '2026-03-05', ...fields }),
  status: fields.status ?? 'unmatched',
  allocatedCents: 0,
});
const receipts = [
  receipt('r1', { merchant: 'Chipotle', category: 'meals', amountCents: 1_486 }),
  receipt('r2', { merchant: 'Hotel Adlon Kempinski', currency: 'EUR', category: 'lodging' }),
  receipt('r3', { merchant: 'Delta Air Lines', category: 'airfare', status: 'submitted' }),
];

/**
 * The position decides what makes a receipt special: index 1 is lodging, 3 is dated in January and
 * 5 is a negative amount. The others grow by 977 cents per step, so Uber at index 3 costs 1_486 +
 * 3 × 977 = 4_417 cents.
 */
const loose = ['Chipotle', 'Hilton Garden Inn', 'Shell', 'Uber', 'Hertz', 'A refund'].map(
  (merchant, i) =>
    receiptOf({
      id: `loose${i}`,
      merchant,
      date: i === 3 ? '2026-01-05' : '2026-03-05',
      amountCents: i === 5 ? -900 : 1_486 + i * 977,
      category: i === 1 ? 'lodging' : 'meals',
    }),
);

// The one allocation names receipt "x", which matches none of the ids loose0 to loose5, so it
// covers none of them.
useStore.setState({ shifts, receipts: loose, allocations: [allocationOf({ receiptId: 'x' })] });

/**
 * Twelve calendar days, counting both ends, with four breakfasts provided. The result can be
 * empty, and the page then leaves the per diem card out.
 */
const summary = perDiemSummary(
  {
    startDate: '2026-03-02',
    endDate: '2026-03-13',
    perDiem: { enabled: true, providedMeals: { breakfast: 4 } },
  },
  { location: 'Duluth, MN', state: 'MN' },
);

/** The rows that show stored records on many screens, and the pieces of an expense report. */
export default function RecordRowsPage() {
  // Null means that nothing is being selected. A long press picks one receipt and puts all the
  // rows into selecting mode; another long press moves the pick, and nothing here sets it back to
  // null.
  const [picked, setPicked] = useState<string | null>(null);
  const [withHistory, setWithHistory] = useState(false);
  return (
    <Screen>
      <Card title="Shifts">
        {shifts.map((shift) => (
          <ShiftRow key={shift.id} shift={shift} onPress={nothing} />
        ))}
      </Card>
      <Card title="Receipts">
        {receipts.map((each) => (
          <ReceiptRow
            key={each.id}
            receipt={each}
            selecting={picked !== null}
            selected={picked === each.id}
            onPress={nothing}
            onLongPress={() => setPicked(each.id)}
          />
        ))}
      </Card>
      <Card title="Reimbursement">
        <ReimbursementRow
          title="Lakeshore General March"
          status="active"
          matchedCount={3}
          unmatchedCount={2}
          reimbursableCents={12_000}
          onPress={nothing}
        />
        <ReimbursementRow
          title="Mercy Valley Hospital March"
          status="approved"
          matchedCount={0}
          unmatchedCount={0}
          onPress={nothing}
        />
      </Card>
      <Card title="Unmatched receipts" mode="list">
        <UnmatchedReceipts receipts={loose} />
      </Card>
      {summary ? <PerDiemReportCard perDiem={{ ...summary, actualMealsCents: 18_240 }} /> : null}
      <HistoryAppendixToggle value={withHistory} onChange={setWithHistory} />
    </Screen>
  );
}
